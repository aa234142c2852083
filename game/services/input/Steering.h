#pragma once

#include "engine/math/Vector.h"
#include "game/common/InputNames.h"
#include "game/services/input/InputManager.h"

/// What machines read of the player's input.
namespace VesperinYsra::Steering {

/// Each axis from -1 to 1.
inline Vector2 Stick() {
  const InputManager& input = *InputManager::Instance;
  return {input.GetAxis(InputNames::horizontal, InputManager::InputType::Gameplay),
          input.GetAxis(InputNames::vertical, InputManager::InputType::Gameplay)};
}
/// Of length 1, or zero.
inline Vector2 Direction() { return Stick().Normalized(); }
inline bool IsInteractHeld() {
  return InputManager::Instance->GetButton(InputNames::interact, InputManager::InputType::Gameplay);
}

}  // namespace VesperinYsra::Steering
