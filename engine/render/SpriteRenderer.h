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
  bool CanBeCut() const override;
  bool Cut(OcclusionGrid& grid, bool secondVariant) override;
  void Draw(DrawList& list, const Camera& camera) override;

 private:
  const OcclusionGrid* cutBy = nullptr;  ///< between Cut and Draw
  uint32_t firstCorner = 0, cornerCount = 0;
};

}  // namespace engine
