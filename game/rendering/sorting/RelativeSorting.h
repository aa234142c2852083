#pragma once

#include "game/common/Engine.h"

namespace engine {
class SpriteRenderer;
}

namespace VesperinYsra {

/// Keeps a sprite just in front of another, or behind it.
class RelativeSorting : public Component {
 public:
  Ref<SpriteRenderer> sortRelativeTo;
  int sortingOrderOffset = 0;

  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  Ref<SpriteRenderer> ownSpriteRenderer;
};

}  // namespace VesperinYsra
