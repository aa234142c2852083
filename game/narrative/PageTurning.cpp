#include "game/narrative/PageTurning.h"

#include "game/common/InputNames.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

static int HeldDirection(float deadZone) {
  const InputManager& input = *InputManager::Instance;
  if (!input.IsActiveControllerValid()) deadZone = 0;
  const float push = input.GetAxis(InputNames::horizontal, InputManager::InputType::Gameplay);
  return push < -deadZone ? -1 : push > deadZone ? 1 : 0;
}

void PageTurning::Begin(float deadZone) { heldBefore = HeldDirection(deadZone); }

int PageTurning::Direction(float deadZone) {
  const int held = HeldDirection(deadZone);
  if (held != heldBefore) heldBefore = 0;
  return heldBefore == 0 ? held : 0;
}

}  // namespace VesperinYsra
