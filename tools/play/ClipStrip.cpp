/*
 * Plays a clip in small fixed steps of time and draws the figure into the next picture of a row
 * whenever that picture's time has come. The steps cannot be skipped, because the sway and the way
 * covered build up from one to the next. The drawing of the person is rendered once as a sheet,
 * from which each part is cut by its box and placed by its bone.
 */
#include "tools/play/ClipStrip.h"

#include <cairo.h>
#include <librsvg/rsvg.h>

#include "engine/animation/ClipBook.h"
#include "engine/animation/internal/Clip.h"
#include "engine/animation/internal/FigureParts.h"
#include "engine/scene/Content.h"

namespace engine {
namespace {

/// A cairo surface with the whole sheet, `scale` pixels a point.
cairo_surface_t* DrawSheet(const std::string& file, const std::string& palette, float scale) {
  // Null when the drawing cannot be loaded; otherwise the caller has to destroy the surface.
  RsvgHandle* svg = rsvg_handle_new_from_file(file.c_str(), nullptr);
  if (!svg) return nullptr;
  gchar* style = nullptr;
  gsize length = 0;
  if (g_file_get_contents(palette.c_str(), &style, &length, nullptr)) {
    rsvg_handle_set_stylesheet(svg, reinterpret_cast<const guint8*>(style), length, nullptr);
    g_free(style);
  }
  gboolean known;
  RsvgLength unused;
  RsvgRectangle box{};
  // Only the view box sets the size: 500 points wide at a scale of 4 become 2000 pixels.
  rsvg_handle_get_intrinsic_dimensions(svg, &known, &unused, &known, &unused, &known, &box);
  const double width = box.width, height = box.height;
  cairo_surface_t* sheet = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, static_cast<int>(width * scale),
                                                      static_cast<int>(height * scale));
  cairo_t* cairo = cairo_create(sheet);
  const RsvgRectangle all{0, 0, width * scale, height * scale};
  rsvg_handle_render_document(svg, cairo, &all, nullptr);
  cairo_destroy(cairo);
  g_object_unref(svg);
  return sheet;
}

}  // namespace

bool DrawClipStrip(const std::string& book, const std::string& name, const std::string& pngFile,
                   const StripOptions& options) {
  const std::shared_ptr<const ClipBook> clips = ClipBook::Named(book);
  Clip still;
  const Clip* found = clips->Find(name);
  // A single pose becomes a clip of one pose, so that the rest treats both alike. `still` stands
  // outside because `found` points to it.
  if (Pose pose; !found && clips->FindPose(name, pose)) {
    still.poses.push_back({.pose = pose});
    found = &still;
  }
  if (!found) return false;
  const Clip& clip = *found;
  const FigureParts& figure = *FigureParts::Named(options.person);
  constexpr float detail = 4;
  cairo_surface_t* sheet =
      DrawSheet(Content::Find("art/" + options.person + ".svg"), Content::Find("art/palette.css"), detail);
  if (!sheet) return false;

  const float pixels = static_cast<float>(options.height) / options.unitsHigh;
  const int width = options.height * 3 / 4;
  cairo_surface_t* strip =
      cairo_image_surface_create(CAIRO_FORMAT_RGB24, width * options.pictures, options.height);
  cairo_t* cairo = cairo_create(strip);
  cairo_set_source_rgb(cairo, 0.86, 0.84, 0.79);
  cairo_paint(cairo);

  Sway sway;
  float way = 0, time = 0;
  // The first round lets hair and coat find their swing.
  float next = clip.loops ? -clip.length : 0;
  Vector2 hips;
  bool started = false;
  for (int picture = 0; picture < options.pictures;) {
    // The end of a loop is its start again, so it is left out: 8 pictures of 0.8 s lie 0.1 s apart
    // and end at 0.7. Without a loop, 8 pictures of 1.4 s lie 0.2 s apart and include the end.
    const float shown = clip.length * static_cast<float>(picture) /
                        static_cast<float>(clip.loops ? options.pictures : std::max(options.pictures - 1, 1));
    constexpr float step = 1 / 120.f;
    time = next < 0 ? next + clip.length : next;
    const Pose pose = clip.PoseAt(time);
    const float speed = clip.speed.At(time);
    // With the way added, the sway follows the travel as well as the motion of the hips within the
    // clip.
    const Vector2 now{pose[Pose::HipsX] + way, pose[Pose::HipsY]};
    if (started) sway.Follow(now.x - hips.x, now.y - hips.y, step);
    hips = now;
    started = true;

    // Half a step of tolerance takes the nearest step despite rounding: 0.1 s is drawn at the
    // twelfth step.
    if (next + step * 0.5f >= shown) {
      const float left = static_cast<float>(width * picture);
      cairo_save(cairo);
      cairo_rectangle(cairo, left, 0, width, options.height);
      cairo_clip(cairo);
      const float ground = static_cast<float>(options.height) - options.groundAt * pixels;
      cairo_set_source_rgb(cairo, 0.72, 0.69, 0.63);
      cairo_rectangle(cairo, left, ground, width, options.height);
      cairo_fill(cairo);
      // Marks on the ground pass as fast as it does: a foot that slides shows.
      cairo_set_source_rgb(cairo, 0.45, 0.42, 0.38);
      // The remainder keeps the shift below one gap, so the marks span about 10 units to either
      // side however far the figure has gone.
      for (int mark = -40; mark < 40; ++mark) {
        const float x = static_cast<float>(mark) * 0.25f - std::fmod(way, 0.25f);
        cairo_rectangle(cairo, left + width * 0.5f + x * pixels, ground, 2, mark % 2 ? 5 : 9);
      }
      cairo_fill(cairo);

      const Skeleton skeleton = figure.rig.Solve(pose, sway);
      for (const FigureParts::Part& part : figure.parts[static_cast<int>(pose.view)]) {
        const BoneTransform& bone = skeleton[static_cast<std::size_t>(part.bone)];
        cairo_save(cairo);
        // Cairo applies the last of these to a point first: the joint goes to the origin, points
        // become units with y upward, the bone places the part, and units become pixels above the
        // ground.
        cairo_translate(cairo, left + width * 0.5f, ground);
        cairo_scale(cairo, pixels, -pixels);
        const cairo_matrix_t place{bone.xx, bone.xy, bone.yx, bone.yy, bone.x, bone.y};
        cairo_transform(cairo, &place);
        cairo_scale(cairo, 1 / FigureParts::pointsPerUnit, -1 / FigureParts::pointsPerUnit);
        cairo_translate(cairo, -part.joint.x, -part.joint.y);
        // The box is in points, so it must be set before the scale that fits the sheet's four
        // pixels a point.
        cairo_rectangle(cairo, part.box.min.x, part.box.min.y, part.box.Width(), part.box.Height());
        cairo_clip(cairo);
        cairo_scale(cairo, 1 / detail, 1 / detail);
        cairo_set_source_surface(cairo, sheet, 0, 0);
        cairo_paint(cairo);
        cairo_restore(cairo);
      }
      cairo_restore(cairo);
      ++picture;
    }
    way += speed * step;
    next += step;
  }
  cairo_destroy(cairo);
  const bool written = cairo_surface_write_to_png(strip, pngFile.c_str()) == CAIRO_STATUS_SUCCESS;
  cairo_surface_destroy(strip);
  cairo_surface_destroy(sheet);
  return written;
}

}  // namespace engine
