/*
 * Turns an animated frame number into an offset on a sprite sheet. UpdateFrames runs in each
 * frame, but touches the sprite only when the whole number has changed. DescribesSheet serves both
 * the content rule and the running code, and keeps zeros out of the divisions.
 */
#include "game/rendering/effects/AnimatableSpriteUV.h"

#include "engine/object/TypeTable.h"
#include "engine/render/SkinnedSprite.h"
#include "engine/scene/ContentCheck.h"

namespace VesperinYsra {

COMPONENT(AnimatableSpriteUV, Component) {
  FIELD(originalSpriteSheetSize);
  FIELD(uvOffsetInPixels);
  FIELD(totalNumberOfSprites);
  FIELD(traversalMode);
  FIELD(numberOfSpritesPerSlice);
  FIELD(secondsApart);
  FIELD(currentSpriteIndex);
}

static bool DescribesSheet(const AnimatableSpriteUV& self) {
  return self.totalNumberOfSprites > 0 && self.numberOfSpritesPerSlice > 0 &&
         self.originalSpriteSheetSize.x > 0 && self.originalSpriteSheetSize.y > 0;
}

static const ContentRule<AnimatableSpriteUV> hasItsSheet([](const AnimatableSpriteUV& self,
                                                            ContentReport& report) {
  if (!self.GetComponent<SkinnedSprite>()) report.Add("it needs a SkinnedSprite beside it");
  if (!DescribesSheet(self)) {
    report.Add("originalSpriteSheetSize, totalNumberOfSprites and numberOfSpritesPerSlice must be above 0");
  }
});

void AnimatableSpriteUV::OnCreated() { spriteMeshInstance = GetComponent<SkinnedSprite>(); }

void AnimatableSpriteUV::UpdateFrames() {
  int frame = int(currentSpriteIndex);
  if (frame == previousSpriteIndex || !DescribesSheet(*this)) return;
  // The number wraps both ways: with 12 frames, 13 becomes 1, while -1 leaves a remainder of -1,
  // which the next line lifts to 11.
  frame %= totalNumberOfSprites;
  if (frame < 0) frame += totalNumberOfSprites;
  currentSpriteIndex = float(frame);
  previousSpriteIndex = frame;

  // With 4 frames in a slice, frame 6 is column 2 of row 1; when the frames run vertically, it is
  // column 1 of row 2.
  int column = frame % numberOfSpritesPerSlice, row = frame / numberOfSpritesPerSlice;
  if (traversalMode == TraversalMode::Vertical) std::swap(column, row);
  spriteMeshInstance->partOffset = {uvOffsetInPixels.x / originalSpriteSheetSize.x * float(column),
                                    -uvOffsetInPixels.y / originalSpriteSheetSize.y * float(row)};
}

}  // namespace VesperinYsra
