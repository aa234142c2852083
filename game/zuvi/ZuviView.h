#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra {

/// The Zuvi in the player's hands, on the screen.
class ZuviView : public Component {
 public:
  void ResetView() {}
  /// Answers whether it begins to go.
  bool MoveZuviOut(float /*delay*/, bool /*unlockZuviView*/) { return false; }
  void Shake() {}
};

}  // namespace VesperinYsra
