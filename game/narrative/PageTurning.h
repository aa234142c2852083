#pragma once

#include "game/common/InputNames.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

/// Which way the player wants to turn the pages of the diary or a document: -1, 0 or 1.
/// Only a gamepad has the dead zone.
inline int PageTurnDirection(float deadZone) {
  const InputManager& input = *InputManager::Instance;
  if (!input.IsActiveControllerValid()) deadZone = 0;
  const float push = input.GetAxis(InputNames::horizontal, InputManager::InputType::Gameplay);
  return push < -deadZone ? -1 : push > deadZone ? 1 : 0;
}

}  // namespace VesperinYsra
