#include "game/world/switches/Switch_3State.h"

#include "engine/animation/AnimatorNeeds.h"
#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/player/modifiers/AnimationSetModifiers.h"
#include "game/scripting/EventAction.h"
#include "game/world/PlayerMoves.h"

namespace VesperinYsra {

COMPONENT(Switch_3State, SpringActuator) {
  FIELD(playerPosition);
  FIELD(switchAnimator);
  FIELD(canInterruptGrabbing);
  FIELD(actionsOnArrivedAtSwitch);
  FIELD(actionAtCenter);
  FIELD(actionAtTop);
  FIELD(actionAtBottom);
  FIELD(poweredOffActionAtCenter);
  FIELD(poweredOffActionAtTop);
  FIELD(poweredOffActionAtBottom);
  FIELD(releaseStates);
  STATE(handleState);
}

namespace {

AnimatorNeeds<Switch_3State> handle(&Switch_3State::switchAnimator);
const AnimatorName downIn = handle.State("3waySwitch_down_trans_in");
const AnimatorName downOut = handle.State("3waySwitch_down_trans_out");
const AnimatorName upIn = handle.State("3waySwitch_up_trans_in");
const AnimatorName upOut = handle.State("3waySwitch_up_trans_out");

const AnimatorName turnInwards = YsraAnimator::State("Ysra_3switch_turn_inwards");
const AnimatorName turnOutwards = YsraAnimator::State("Ysra_3switch_turn_outwards");
const AnimatorName neutral = YsraAnimator::State("Ysra_3switch_neutral");
const AnimatorName pushUp = YsraAnimator::State("Ysra_3switch_up_trans_in");
const AnimatorName holdUp = YsraAnimator::State("Ysra_3switch_up_neutral");
const AnimatorName backFromUp = YsraAnimator::State("Ysra_3switch_up_trans_out");
const AnimatorName pushDown = YsraAnimator::State("Ysra_3switch_down_trans_in");
const AnimatorName holdDown = YsraAnimator::State("Ysra_3switch_down_neutral");
const AnimatorName backFromDown = YsraAnimator::State("Ysra_3switch_down_trans_out");

}  // namespace

SpringActuator::PositionData Switch_3State::DataOf(int position) const {
  if (position < 0) return {downIn, downOut, actionAtBottom, poweredOffActionAtBottom};
  if (position > 0) return {upIn, upOut, actionAtTop, poweredOffActionAtTop};
  return {{}, {}, actionAtCenter, poweredOffActionAtCenter};
}

std::string_view Switch_3State::Axis() const { return InputNames::vertical; }

void Switch_3State::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  TakePlayer(caller, false);
  if (caller->tramBehaviour && caller->tramBehaviour->isActive) {
    PlayerArrived();
  } else {
    WalkToHandle(playerPosition->Position());
  }
}

void Switch_3State::PlayerArrived() {
  hold.BeginTransition();
  Restart(operation, GrabHandle());
}

Routine Switch_3State::GrabHandle() {
  co_await TurnPlayer(ActivatingPlayer(), true);
  co_await Grab(turnInwards, turnOutwards);
  GameAction::ActivateAllGameActions(actionsOnArrivedAtSwitch);
  if (hold.IsHeld()) co_await HoldInCenter(neutral);
}

Routine Switch_3State::PlayerMove(int from, int to) {
  if (to > 0) return PlayInOrder(ActivatingPlayer(), {pushUp, holdUp});
  if (to < 0) return PlayInOrder(ActivatingPlayer(), {pushDown, holdDown});
  return PlayInOrder(ActivatingPlayer(), {from > 0 ? backFromUp : backFromDown, neutral});
}

void Switch_3State::OnPhysicsStep() {
  if (playerInPosition && ActivatingPlayer()->currentPlatform)
    ActivatingPlayer()->SnapPlayerToGround(false, true);
}

}  // namespace VesperinYsra
