#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"

namespace engine {

/// Shows a sprite at the object's place.
class SpriteRenderer : public Renderer {
 public:
  Ref<Sprite> sprite;
  Color color;
  bool flipX = false, flipY = false;  ///< mirrored about the pivot

  Bounds GetBounds() const override;
  void Draw(DrawList& list, const Camera& camera) override;
};

}  // namespace engine
