#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra {

/// A point that fog is measured from.
class GlobalShadeTracker : public Component {
 public:
  /// Without a tracker of the normal world nothing happens.
  static void SnapNormalWorldTo(Vector3) {}
};

}  // namespace VesperinYsra
