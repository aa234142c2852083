#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra {

/// The Zuvi in the player's hands, on the screen.
class ZuviView : public Component {
 public:
  void ResetView() {}
  bool MoveZuviOut(float, bool) { return false; }
  void Shake() {}
};

}  // namespace VesperinYsra
