#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// The Zuvi in use, on the screen.
class ZuviView : public Component {
 public:
  void ResetView() {}
  /// Answers whether it begins to go.
  bool MoveZuviOut(float /*delay*/, bool /*unlockZuviView*/) { return false; }
  void Shake() {}
};

}  // namespace VesperinYsra
