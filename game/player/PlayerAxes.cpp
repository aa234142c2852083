// What the player's input asks for. Scripts can block or reverse each direction.

#include <cmath>

#include "game/common/InputNames.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

void PlayerBehaviour::AssignAxisInput() {
  auto read = [](std::string_view axis, float positive, float negative) {
    const float value =
        InputManager::Instance ? InputManager::Instance->GetAxis(axis, InputManager::InputType::Gameplay) : 0;
    return value * (value > 0 ? positive : value < 0 ? negative : 1);
  };
  moveValueX = read(InputNames::horizontal, axisXModifierPositive, axisXModifierNegative);
  moveValueY = read(InputNames::vertical, axisYModifierPositive, axisYModifierNegative);
  // A thumb that drags to the right drifts up and down. Up wins, and on a ladder down, too.
  const bool canWin = moveValueY > 0 || movementState == CharacterMovementState::Climbing;
  if (moveValueX > mobileXThresholdForY && !(canWin && IsUpOrDown({moveValueX, moveValueY}))) moveValueY = 0;
}

bool PlayerBehaviour::IsUpOrDown(Vector2 stick) {
  constexpr float leastSlope = 0.6f;
  return std::abs(stick.y) > leastSlope * std::abs(stick.x);
}

bool PlayerBehaviour::CanMoveInCurrentDirection() const {
  return !Near(facingRight ? axisXModifierPositive : axisXModifierNegative, 0);
}

bool PlayerBehaviour::HorizontalAxisIsFree() const {
  return !Near(axisXModifierPositive, 0) && !Near(axisXModifierNegative, 0);
}

void PlayerBehaviour::BlockHorizontalAxis() { axisXModifierPositive = axisXModifierNegative = 0; }
void PlayerBehaviour::BlockVerticalAxis() { axisYModifierPositive = axisYModifierNegative = 0; }
void PlayerBehaviour::ResetHorizontalAxis() { axisXModifierPositive = axisXModifierNegative = 1; }
void PlayerBehaviour::ResetVerticalAxis() { axisYModifierPositive = axisYModifierNegative = 1; }

}  // namespace VesperinYsra
