#pragma once

#include "engine/render/Renderer.h"

namespace engine {

/// A line of any width through points: ropes, wires, beams.
class LineRenderer : public Renderer {
 public:
  std::vector<Vector3> points;
  bool inWorld = true;  ///< else the points are seen from the object
  bool isClosed = false;
  float startWidth = 0.1f, endWidth = 0.1f;
  Color startColor, endColor;

  Bounds GetBounds() const override;
  void Draw(DrawList& list, const Camera& camera) override;
};

}  // namespace engine
