#pragma once

#include "engine/physics/LineSink.h"
#include "engine/render/Renderer.h"

namespace engine {

/// A debug drawing of lines in the world, over everything else.
class LineView : public Renderer {
 public:
  float width = 0.03f;

  LineView() { sortingOrder = 10000; }
  Bounds GetBounds() const override;
  void Draw(DrawList& list, const Camera& camera) override;

 protected:
  virtual void AddLines(LineSink& lines) = 0;
};

}  // namespace engine
