#include "game/player/states/PlayerStateZuvi.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/scripting/EventAction.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/view/ZuviView.h"

namespace VesperinYsra {

COMPONENT(PlayerStateZuvi, IPlayerState) {
  FIELD(zuviStatus);
  FIELD(jammedZuviMoveOutDelay);
  FIELD(actionsOnJammed);
  STATE(IsJammedReactionRunning);
}

namespace {
using State = Character::CharacterMovementState;

const AnimatorName activateZuvi = YsraAnimator::Parameter("ActivateZuvi");
const AnimatorName zuviInterrupt = YsraAnimator::Parameter("ZuviInterrupt");

Ref<ZuviView> View() { return GraphicsManager::Instance ? GraphicsManager::Instance->zuviView : nullptr; }
}  // namespace

void PlayerStateZuvi::StartUsingZuvi() {
  if (!player->characterAnimator->GetState().Is(YsraAnimator::zuviJammed)) StartUsingZuviBehaviour();
}

void PlayerStateZuvi::StartUsingZuviBehaviour() {
  if (zuviStatus == ZuviStatus::Normal) {
    // A transfer runs outside anima vision, which must not begin again over it.
    if (player->zuvi->state > Zuvi::ZuviState::Scanning) return;
    player->SetMovementState(State::ZuviDefault);
    player->characterAnimator->ResetTrigger(zuviInterrupt);
    return player->zuvi->ShowAnimaVision();
  }
  const AnimatorState shown = player->characterAnimator->GetState();
  const bool handsAreFree =
      shown.HasTag(YsraAnimator::idleTag) || shown.HasTag(YsraAnimator::groundMovementTag);
  if (zuviStatus == ZuviStatus::Jamed && handsAreFree) {
    Restart(currentZuviJammedBehaviour, ZuviJammedBehaviour());
  } else if (player->currentState != player->groundState) {
    player->SetMovementState(State::Idle);
  }
}

void PlayerStateZuvi::StopUsingZuvi(bool manuallyTriggered) {
  Zuvi& zuvi = *player->zuvi;
  if (zuvi.state == Zuvi::ZuviState::Reverting) player->characterAnimator->SetTrigger(zuviInterrupt);
  zuvi.StopAnimaVision(manuallyTriggered);
  zuvi.Stop();
  if (!player->groundState->CheckForStairs()) player->SetMovementState(State::Idle);
}

// --- The state

void PlayerStateZuvi::StartState() {
  if (player->Flip()) player->FlipCharacter();  // she was about to turn round
  player->characterAnimator->SetTrigger(activateZuvi);
  player->FreezeXPosition();
  player->wings->DisableWings();
}

void PlayerStateZuvi::UpdateState() {
  switch (player->zuvi->state) {
    case Zuvi::ZuviState::Default:
      return player->SetMovementState(State::ZuviDefault);
    case Zuvi::ZuviState::Instilling:
      return player->SetMovementState(State::ZuviInstilling);
    case Zuvi::ZuviState::Distilling:
      return player->SetMovementState(State::ZuviDistilling);
    case Zuvi::ZuviState::Controlling:
      return player->SetMovementState(State::ZuviControlling);
    case Zuvi::ZuviState::Scanning:
      if (Pressed(InputNames::zuvi)) StopUsingZuvi(true);
      return;
    default:
      return;
  }
}

void PlayerStateZuvi::ResetState() {
  // Only this state can end anima vision: in any other she would be left in a world that stands still.
  if (Zuvi* zuvi = player->zuvi.Get(); zuvi && zuvi->InAnimaVision) {
    zuvi->StopAnimaVision(false);
    zuvi->Stop();
    player->characterAnimator->SetTrigger(zuviInterrupt);  // an automatic walk waits for her to lower the arm
  }
  player->wings->EnableWings();
}

// --- Jammed

Routine PlayerStateZuvi::ZuviJammedBehaviour() {
  player->wings->DisableWings();
  if (const Ref<ZuviView> view = View()) view->MoveZuviIn(false);
  GameAction::ActivateAllGameActions(actionsOnJammed);
  if (co_await player->PlayAnimation(YsraAnimator::zuviJammed, 0.0f))
    player->characterAnimator->Play(YsraAnimator::idleAlert);
  if (const Ref<ZuviView> view = View()) view->MoveZuviOut(jammedZuviMoveOutDelay, false);
  player->wings->EnableWings();
}

void PlayerStateZuvi::ResetZuviJammedBehaviour() {
  if (!IsJammedReactionRunning()) return;
  currentZuviJammedBehaviour.Stop();
  if (const Ref<ZuviView> view = View()) view->MoveZuviOut(0, false);
}

}  // namespace VesperinYsra
