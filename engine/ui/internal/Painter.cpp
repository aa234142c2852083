/*
 * Turns the shapes of one part at a time into clipped, batched triangles for a DrawList. Begin
 * takes the part's matrix, material and tint and brings the clip areas into the part's own
 * coordinates, where Add cuts shapes against them. Vertices collect until the texture changes, the
 * batch grows too long or End is called. End has to come before the next Begin, or waiting
 * triangles would go out with the new material.
 */
#include "engine/ui/internal/Painter.h"

#include "engine/render/Material.h"

namespace engine {

// From 0 up the place is inside; below 0 it is cut away.
static float Side(Painter::Edge edge, Vector2 place) { return edge.a * place.x + edge.b * place.y + edge.c; }

Painter::Painter(DrawList& list, const Matrix& toPixels, float pixelsPerUnit)
    : list(list), toPixels(toPixels), pixelsPerUnit(pixelsPerUnit) {}

void Painter::Begin(const Matrix& partToWorld, const Material* partMaterial, Color partTint) {
  static const Material plain("Picture");
  world = partToWorld;
  material = partMaterial ? partMaterial : &plain;
  tint = partTint;

  const Matrix pixels = toPixels * world;
  // How much the part's x axis is stretched beyond the usual scale. A factor of 1.3 is then
  // rounded to the nearest half power of two, about 1.41.
  const float grown = std::sqrt(pixels.m[0] * pixels.m[0] + pixels.m[1] * pixels.m[1]) / pixelsPerUnit;
  // In steps, so that growing parts do not fill the atlas with letters of every size.
  textPixels = grown > 0 ? pixelsPerUnit * std::exp2(std::round(std::log2(grown) * 2) / 2) : pixelsPerUnit;

  edges.clear();
  for (const Clip& clip : clips) {
    const Matrix toArea = clip.fromWorld * world;
    // The images of the origin and both unit steps describe the whole mapping, as long as it has
    // no perspective. With a step of 2 and an origin at 10, a left side at 0 becomes 2x + 10,
    // which is 0 at x = -5.
    const Vector2 zero = toArea.Point({0, 0, 0});
    const Vector2 x = Vector2(toArea.Point({1, 0, 0})) - zero, y = Vector2(toArea.Point({0, 1, 0})) - zero;
    edges.push_back({x.x, y.x, zero.x - clip.area.min.x});
    edges.push_back({x.y, y.y, zero.y - clip.area.min.y});
    edges.push_back({-x.x, -y.x, clip.area.max.x - zero.x});
    edges.push_back({-x.y, -y.y, clip.area.max.y - zero.y});
  }
}

void Painter::PushClip(const Matrix& areaToWorld, const Rect& area) {
  // Takes effect with the next Begin, which builds the edges.
  clips.push_back({areaToWorld.Inverse(), area});
}

bool Painter::Shows(const Rect& area) const {
  for (Edge edge : edges) {
    // Hidden only if all four corners lie beyond the same edge. An area past a corner of the clip
    // may still count as shown; Add then cuts it away.
    if (Side(edge, area.min) < 0 && Side(edge, area.max) < 0 && Side(edge, {area.min.x, area.max.y}) < 0 &&
        Side(edge, {area.max.x, area.min.y}) < 0) {
      return false;
    }
  }
  return true;
}

void Painter::Cut(std::vector<Corner>& shape, Edge edge) {
  static std::vector<Corner> left;
  left.clear();
  for (size_t i = 0; i < shape.size(); ++i) {
    const Corner& from = shape[i];
    const Corner& to = shape[(i + 1) % shape.size()];
    const float before = Side(edge, from.place), after = Side(edge, to.place);
    if (before >= 0) left.push_back(from);
    if ((before < 0) != (after < 0)) {
      // From 3 to -1 the edge is crossed at 3 / 4 of the way. The signs differ here, so the
      // divisor is never 0.
      const float way = before / (before - after);
      left.push_back({Lerp(from.place, to.place, way), Lerp(from.uv, to.uv, way)});
    }
  }
  shape.swap(left);
}

void Painter::Add(std::span<const Corner> shape, const Texture* texture, Color color) {
  if ((color * tint).a <= 0) return;
  for (Edge edge : edges) {
    bool isInside = true;
    for (const Corner& corner : shape) isInside = isInside && Side(edge, corner.place) >= 0;
    if (isInside) continue;
    if (shape.data() != scratch.data()) scratch.assign(shape.begin(), shape.end());
    Cut(scratch, edge);
    // Cut swaps the storage of `scratch`, so the span has to be taken again.
    shape = scratch;
  }
  if (shape.size() < 3) return;

  constexpr size_t mostVertices = 60000;
  // Indices have 16 bits; stopping at 60000 leaves room for the corners of this shape. End has to
  // run before `current` changes, as it sends the batch with the old texture.
  if (texture != current || vertices.size() > mostVertices) End();
  current = texture;
  const Color32 shown = color * tint;
  const auto first = uint16_t(vertices.size());
  for (const Corner& corner : shape) vertices.push_back({world.Point(corner.place), corner.uv, shown});
  // A fan around the first corner, which needs a convex shape: four corners give 0 1 2 and 0 2 3.
  for (uint16_t i = 2; i < shape.size(); ++i) {
    indices.insert(indices.end(), {first, uint16_t(first + i - 1), uint16_t(first + i)});
  }
}

void Painter::AddRect(const Rect& area, const Rect& uv, const Texture* texture, Color color) {
  const Corner corners[]{{area.min, uv.min},
                         {{area.min.x, area.max.y}, {uv.min.x, uv.max.y}},
                         {area.max, uv.max},
                         {{area.max.x, area.min.y}, {uv.max.x, uv.min.y}}};
  Add(corners, texture, color);
}

void Painter::End() {
  if (!indices.empty()) list.Add({.material = material, .texture = current}, vertices, indices);
  vertices.clear();
  indices.clear();
}

Vector2 Painter::OnPixels(Vector2 place) const {
  const Matrix pixels = toPixels * world;
  const float across = pixels.m[0], up = pixels.m[5];
  // Moves the place only if the part is upright and shown at just the scale for which its letters
  // are drawn; otherwise they would not meet the pixels anyway.
  if (!Near(across, textPixels, 1e-3f) || !Near(up, textPixels, 1e-3f) || std::abs(pixels.m[1]) > 1e-4f)
    return place;
  const Vector2 at = pixels.Point(place);
  // At pixel 10.3 and 2 pixels to a unit, the place moves by -0.3 / 2 = -0.15 units.
  return place + Vector2{(std::round(at.x) - at.x) / across, (std::round(at.y) - at.y) / up};
}

}  // namespace engine
