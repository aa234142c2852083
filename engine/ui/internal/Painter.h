#pragma once

#include <span>
#include <vector>

#include "engine/render/internal/DrawList.h"

namespace engine {

/// What the parts of an interface draw with: flat shapes in the units of the part's own rectangle.
class Painter {
 public:
  struct Corner {
    Vector2 place;
    Vector2 uv;
  };
  /// Points with x * a + y * b + c of 0 or more lie inside.
  struct Edge {
    float a, b, c;
  };

  /// `toPixels` leads from the world to pixels of the screen, and `pixelsPerUnit` is for canvases.
  Painter(DrawList& list, const Matrix& toPixels, float pixelsPerUnit);

  /// A shape without dents, corner after corner. Without a texture it is plain.
  void Add(std::span<const Corner> shape, const Texture* texture, Color color);
  void AddRect(const Rect& area, const Rect& uv, const Texture* texture, Color color);

  /// Leaves what lies inside an edge.
  static void Cut(std::vector<Corner>& shape, Edge edge);

  /// Pixels in which a unit of the part's texts is drawn. While it grows for a moment its letters stay as
  /// they are.
  float PixelsPerUnit() const { return textPixels; }
  /// The nearest place from which letters fall on whole pixels. Turned and growing parts keep the given one.
  Vector2 OnPixels(Vector2 place) const;

  // For the canvas.
  void Begin(const Matrix& partToWorld, const Material* partMaterial, Color partTint);
  void End();
  /// Until it is taken away again, nothing outside this area of a transform is drawn.
  void PushClip(const Matrix& areaToWorld, const Rect& area);
  void PopClip() { clips.pop_back(); }
  /// Whether anything of the part's area can be seen.
  bool Shows(const Rect& area) const;

 private:
  struct Clip {
    Matrix fromWorld;
    Rect area;
  };

  DrawList& list;
  Matrix toPixels;
  float pixelsPerUnit;
  std::vector<Clip> clips;

  Matrix world;
  const Material* material = nullptr;
  Color tint;
  float textPixels = 1;
  std::vector<Edge> edges;

  std::vector<Corner> scratch;
  std::vector<Vertex> vertices;
  std::vector<uint16_t> indices;
  const Texture* current = nullptr;
};

}  // namespace engine
