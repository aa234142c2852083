#pragma once

#include "engine/render/Renderer.h"

namespace engine {

/// Shows where colliders really are, for the debug view: solid ones green, triggers yellow, bounds grey.
class ColliderView : public Renderer {
 public:
  bool solid = true, triggers = true, bounds = false;
  float width = 0.03f;

  ColliderView() { sortingOrder = 10000; }
  Bounds GetBounds() const override;
  void Draw(DrawList& list, const Camera& camera) override;
};

}  // namespace engine
