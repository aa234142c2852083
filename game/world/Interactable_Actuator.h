#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// What the player pulls, presses and turns.
class Interactable_Actuator : public Interactable {
 public:
  static inline bool isActivated = false;  ///< one is in her hands
};

}  // namespace VesperinYsra
