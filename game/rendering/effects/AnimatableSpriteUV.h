#pragma once

#include "game/common/Engine.h"

namespace engine {
class SkinnedSprite;
}

namespace VesperinYsra {

/// Shows one frame of a sheet on the skinned sprite beside it, whose `part` is the first frame. Columns run to
/// the right, rows down.
class AnimatableSpriteUV : public Component {
 public:
  enum class TraversalMode { Horizontal = 0, Vertical = 1 };  ///< which way the frames run first

  Vector2 originalSpriteSheetSize;  ///< in the numbers of its drawing
  Vector2 uvOffsetInPixels;         ///< from one column and row to the next, in the same numbers
  int totalNumberOfSprites = 2;
  TraversalMode traversalMode = TraversalMode::Horizontal;
  int numberOfSpritesPerSlice = 0;  ///< frames in a row, or in a column
  float secondsApart = 1;           ///< a note for whoever writes the clip
  float currentSpriteIndex = 0;     ///< clips animate it

  void UpdateFrames();

  void OnCreated() override;
  void OnFrame() override { UpdateFrames(); }

 private:
  int previousSpriteIndex = 0;
  Ref<SkinnedSprite> spriteMeshInstance;
};

}  // namespace VesperinYsra
