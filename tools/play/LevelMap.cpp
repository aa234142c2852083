/*
 * Draws a level into one PNG: the art as the game renders it, with rulers and the outlines of
 * colliders, camera zones and checkpoints on top. DrawLevelMap first collects the shapes from the
 * sleeping scene, because the size of the map decides the size the game is started with. A wide
 * level is cut into rows, one below the other; left holds where the current row begins in the
 * world, and Pixel depends on it. For each row the game writes its picture to the output file,
 * from where it is read back onto the sheet, and the finished sheet replaces it at the end.
 */
#include "tools/play/LevelMap.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>

#include "engine/app/Application.h"
#include "engine/physics/Collider2D.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "game/camera/zones/CameraZone.h"
#include "game/player/PlayerBehaviour.h"
#include "game/world/areas/CheckPoint.h"
#include "tools/play/Play.h"

namespace play {

namespace {

using namespace VesperinYsra;

constexpr int rowWidth = 1920, highestRow = 2048, rulerSize = 28, fontSize = 13;  ///< pixels
constexpr float mostPixelsPerUnit = 40, leastPixelsPerUnit = 24;
constexpr float margin = 2;  ///< units around what can be touched
/// The art of the stage, without what is far before and behind.
constexpr float nearestZ = -10, farthestZ = 30;
constexpr int rulerStep = 5;  ///< units between numbers
constexpr int settlingFrames = 3;

// Shapes point at the constants below, and the code compares those addresses, so a copy of a style
// would not count as the same.
struct Style {
  const char* meaning;
  Color color;
};
constexpr Style solid{"solid", {0.35f, 1, 0.4f, 1}}, trigger{"trigger", {1, 0.85f, 0.2f, 1}},
    usable{"usable", {1, 0.5f, 0.15f, 1}}, zone{"camera zone", {0.4f, 0.7f, 1, 1}},
    checkpoint{"checkpoint", {1, 0.4f, 0.9f, 1}}, writing{"dashed: switched off", {0.9f, 0.9f, 0.9f, 1}};

/// An outline in the world.
struct Shape {
  std::vector<Vector2> points;
  const Style* style;
  std::string label;
  bool isOn = true;

  Rect Bounds() const {
    // Needs at least one point; OutlineOf falls back to a box where a collider has none.
    Rect bounds{points[0], points[0]};
    for (Vector2 point : points) bounds = bounds.Including({point, point});
    return bounds;
  }
};

// The first corner comes again at the end, because Stroke does not close its lines.
std::vector<Vector2> OutlineOf(const Rect& box) {
  return {box.min, {box.max.x, box.min.y}, box.max, {box.min.x, box.max.y}, box.min};
}

std::vector<Vector2> OutlineOf(const Collider2D& collider) {
  std::vector<Vector2> points;
  if (const auto* box = dynamic_cast<const BoxCollider2D*>(&collider)) {
    // Around zero and not yet in the world, so that the placement below can turn and scale it like
    // the other points.
    points = OutlineOf(Rect::Around({}, box->size));
  } else if (const auto* edge = dynamic_cast<const EdgeCollider2D*>(&collider)) {
    points = edge->points;
  } else if (const auto* polygon = dynamic_cast<const PolygonCollider2D*>(&collider)) {
    points = polygon->points;
    if (!points.empty()) points.push_back(points.front());
  }
  // Other kinds of collider are drawn as their bounds. These are in the world already and must not
  // go through the placement.
  if (points.empty()) return OutlineOf(collider.Bounds());
  const Placement2D placement(*collider.transform);
  // The offset belongs to the collider's own space, so it is added before the placement.
  for (Vector2& point : points) point = placement.Point(point + collider.offset);
  return points;
}

/// From the sleeping scene, so that what is switched off or used up at once is there too.
std::vector<Shape> ShapesOf(const Scene& scene) {
  const auto isOn = [](const Component& component) {
    // One object switched off on the way up to the root is enough to make the shape dashed.
    for (const Transform* at = component.transform; at; at = at->Parent()) {
      if (!at->object->IsActiveSelf()) return false;
    }
    return component.IsEnabled();
  };
  std::vector<Shape> shapes;
  for (const Ref<CameraZone_Bounds>& one : scene.FindAll<CameraZone_Bounds>()) {
    const Rect box = Rect::Around(one->transform->Position(), {one->sizeX, one->sizeY});
    shapes.push_back({OutlineOf(box), &zone, one->object->name, isOn(*one)});
  }
  for (const Ref<Collider2D>& one : scene.FindAll<Collider2D>()) {
    // Asked at the root, so a camera anywhere in that tree leaves out its colliders.
    if (one->transform->Root().object->GetComponentInChildren<Camera>(true)) continue;
    const Ref<Interactable> user = one->GetComponent<Interactable>();
    // The first that fits wins: a checkpoint stays a checkpoint though its collider is a trigger
    // too.
    const Style* style = one->GetComponent<CheckPoint>() ? &checkpoint
                         : user && !user->isTrigger      ? &usable
                         : one->isTrigger                ? &trigger
                                                         : &solid;
    const bool isNamed = style != &solid && !one->GetComponentInParent<PlayerBehaviour>();
    shapes.push_back({OutlineOf(*one), style, isNamed ? one->object->name : "", isOn(*one)});
  }
  for (const Ref<CheckPoint>& one : scene.FindAll<CheckPoint>()) {
    // A pole 1.5 units high with a pennant that comes back to it at 1, so the spot itself shows
    // besides the collider.
    const Vector2 foot = one->transform->Position();
    const std::vector<Vector2> flag{foot, foot + Vector2(0, 1.5f), foot + Vector2(0.6f, 1.25f),
                                    foot + Vector2(0, 1)};
    shapes.push_back({flag, &checkpoint, "", isOn(*one)});
  }
  return shapes;
}

class Map {
 public:
  explicit Map(const Scene& scene) : shapes(ShapesOf(scene)), origin(scene.origin) {
    if (shapes.empty()) throw std::runtime_error(scene.name + " has no colliders to make a map of");
    area = shapes[0].Bounds();
    for (const Shape& shape : shapes) area = area.Including(shape.Bounds());
    area = area.Grown(margin);
    // The height has the last word. An area of 200 by 30 units would get 9.6 pixels a unit, is
    // raised to 24 and becomes 4800 pixels wide, so 3 rows of 720. At a height of 100 the scale
    // drops to 20.48, below the least.
    scale = std::min(std::clamp(rowWidth / area.Width(), leastPixelsPerUnit, mostPixelsPerUnit),
                     highestRow / area.Height());
    rowHeight = int(area.Height() * scale);
    // Where the width fits one row exactly, rounding could give a little over 1; the small
    // deduction prevents an empty second row.
    rows = int(std::ceil(area.Width() * scale / rowWidth - 0.001f));
  }

  int RowHeight() const { return rowHeight; }

  void Draw(const std::filesystem::path& file) {
    // A strip for the legend on top and one below each row for the numbers: 3 rows of 720 need 3 *
    // 748 + 28 = 2272 pixels.
    cairo_surface_t* sheet =
        cairo_image_surface_create(CAIRO_FORMAT_RGB24, rowWidth, rows * (rowHeight + rulerSize) + rulerSize);
    cairo = cairo_create(sheet);
    cairo_set_font_size(cairo, fontSize);
    DrawLegend();
    cairo_translate(cairo, 0, rulerSize);
    for (int row = 0; row < rows; ++row) {
      // At 24 pixels a unit a row shows 80 units, so the second begins 80 further right.
      left = area.min.x + float(row * rowWidth) / scale;
      // Has to come first, as the picture covers the whole row.
      DrawArt(file);
      DrawRulers();
      labels.clear();
      for (const Shape& shape : shapes) DrawShape(shape);
      cairo_translate(cairo, 0, rowHeight + rulerSize);
    }
    cairo_destroy(cairo);
    // The result is kept, so that the surface is freed before anything is thrown.
    const bool isWritten = cairo_surface_write_to_png(sheet, file.c_str()) == CAIRO_STATUS_SUCCESS;
    cairo_surface_destroy(sheet);
    if (!isWritten) throw std::runtime_error(file.string() + " cannot be written");
  }

 private:
  Vector2 Pixel(Vector2 place) const { return {(place.x - left) * scale, (area.max.y - place.y) * scale}; }

  void Use(Color color) { cairo_set_source_rgba(cairo, color.r, color.g, color.b, color.a); }

  void Write(const std::string& text, Vector2 pixel, Color color) {
    // A black copy one pixel off goes below the text, to set it off from the art.
    for (const auto& [shift, ink] : {std::pair{1, Color::Black()}, {0, color}}) {
      Use(ink);
      cairo_move_to(cairo, pixel.x + shift, pixel.y + shift);
      cairo_show_text(cairo, text.c_str());
    }
    // Text leaves a current point behind, and the next Stroke would draw a line from there to its
    // first point.
    cairo_new_path(cairo);
  }

  void Stroke(const std::vector<Vector2>& points, Color color, double width) {
    for (Vector2 point : points) cairo_line_to(cairo, Pixel(point).x, Pixel(point).y);
    Use(color);
    cairo_set_line_width(cairo, width);
    cairo_stroke(cairo);
  }

  void DrawLegend() {
    float x = 10;
    for (const Style* style : {&solid, &trigger, &usable, &zone, &checkpoint, &writing}) {
      Write(style->meaning, {x, rulerSize * 0.65f}, style->color);
      x += 110;
    }
  }

  /// The running game draws it, by way of the file.
  void DrawArt(const std::filesystem::path& file) {
    // This also switches off the camera made for the row before.
    for (const Ref<Camera>& other : Camera::AllEnabled()) other->SetEnabled(false);
    for (const Ref<Canvas>& canvas : SceneObject::FindAll<Canvas>()) canvas->SetEnabled(canvas->isInWorld);
    Camera& camera = SceneObject::Create("Map").AddComponent<Camera>();
    camera.isOrthographic = true;
    camera.orthographicSize = float(rowHeight) / scale / 2;
    // Counted from the camera, which stands at nearestZ: 30 - -10 = 40 reaches farthestZ.
    camera.farPlane = farthestZ - nearestZ;
    camera.background = {0.1f, 0.11f, 0.14f, 1};
    // The middle of the row, with the upper edge at area.max.y, so that the art lies exactly under
    // what Pixel places.
    camera.transform->SetPosition(
        {left + rowWidth / scale / 2, area.max.y - camera.orthographicSize, nearestZ});
    Screen::SetResolution(rowWidth, rowHeight);
    Screen::SetWatched(true);
    // Only asks for the picture; the file can be read once the frame after it has run.
    Screen::Capture(file);
    Application::RunFrame(Play::frameSeconds);
    cairo_surface_t* art = cairo_image_surface_create_from_png(file.c_str());
    cairo_set_source_surface(cairo, art, 0, 0);
    cairo_paint(cairo);
    cairo_surface_destroy(art);
  }

  void DrawRulers() {
    const float right = left + rowWidth / scale;
    const auto shade = [](int mark) { return writing.color.WithAlpha(mark % rulerStep ? 0.06f : 0.25f); };
    // Counts in units from the scene's origin, while the lines are placed in the world.
    for (int x = int(std::ceil(left - origin.x)); float(x) + origin.x < right; ++x) {
      const Vector2 foot{float(x) + origin.x, area.min.y};
      Stroke({foot, {foot.x, area.max.y}}, shade(x), 1);
      if (x % rulerStep == 0) Write(std::to_string(x), Pixel(foot) + Vector2(-4, 15), writing.color);
    }
    for (int y = int(std::ceil(area.min.y - origin.y)); float(y) + origin.y < area.max.y; ++y) {
      const Vector2 start{left, float(y) + origin.y};
      Stroke({start, {right, start.y}}, shade(y), 1);
      if (y % rulerStep == 0) Write(std::to_string(y), Pixel(start) + Vector2(3, -3), writing.color);
    }
  }

  void DrawShape(const Shape& shape) {
    const double dash = 5;
    // No dashes at all means an unbroken line.
    cairo_set_dash(cairo, &dash, shape.isOn ? 0 : 1, 0);
    Stroke(shape.points, shape.style->color, shape.style == &solid ? 2 : 1.2);
    cairo_set_dash(cairo, nullptr, 0, 0);
    const Rect bounds = shape.Bounds();
    if (bounds.max.x < left || shape.label.empty()) return;
    // A shape that began in an earlier row gets its label again, at the left edge.
    WriteLabel(shape.label, Pixel({std::max(bounds.min.x, left), bounds.max.y}) + Vector2(3, fontSize),
               shape.style->color);
  }

  /// Below the labels that are there already.
  void WriteLabel(const std::string& text, Vector2 pixel, Color color) {
    cairo_text_extents_t size;
    cairo_text_extents(cairo, text.c_str(), &size);
    // Looks at pixel anew in each call, so it moves down with it. One pixel less than a line keeps
    // neighbouring lines from overlapping.
    const auto box = [&] { return Rect{pixel, pixel + Vector2(float(size.width), fontSize - 1)}; };
    while (std::ranges::any_of(labels, [&](const Rect& other) { return other.Overlaps(box()); }))
      pixel.y += fontSize;
    labels.push_back(box());
    Write(text, pixel, color);
  }

  const std::vector<Shape> shapes;
  const Vector2 origin;
  Rect area;
  float scale;  ///< pixels for a unit
  int rows, rowHeight;

  cairo_t* cairo = nullptr;
  float left = 0;            ///< where the row begins in the world
  std::vector<Rect> labels;  ///< of the row, in pixels
};

}  // namespace

void DrawLevelMap(const std::string& sceneName, const std::filesystem::path& pngFile) {
  Log::SetOutput(false);
  std::optional<Map> map;
  // The map copies points, labels and origin, so it needs nothing of the scene afterwards.
  Scenes::Inspect(sceneName, [&](const Scene& scene) { map.emplace(scene); });
  Application::Start({.width = rowWidth, .height = map->RowHeight(), .showsWindow = false, .isPlay = true});
  Screen::SetWatched(false);
  Scenes::LoadNow(sceneName);
  // Lets the loaded scene run a little before its picture is taken.
  for (int frame = 0; frame < settlingFrames; ++frame) Application::RunFrame(Play::frameSeconds);
  map->Draw(pngFile);
  Application::Close();
}

}  // namespace play
