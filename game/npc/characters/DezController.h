#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// Steers Dez, in the part of the story that is his.
class DezController : public Component {
 public:
  static inline Ref<DezController> Instance;
  bool MovementLocked = false;
};

}  // namespace VesperinYsra
