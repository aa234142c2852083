/*
 * Gives SpringActuator what it needs to work a lever with three positions: animations and actions
 * for each position, the stick's axis and her own moves. The base decides when the handle moves
 * and keeps handlePosition, from which handleState is derived: negative is left, zero is center,
 * positive is right. This code adds the approach from either side, the grab and the change of
 * sides before a pull.
 */
#include "game/world/switches/Lever_3State.h"

#include "engine/animation/AnimatorNeeds.h"
#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/scripting/EventAction.h"
#include "game/world/PlayerMoves.h"

namespace VesperinYsra {

COMPONENT(Lever_3State, SpringActuator) {
  FIELD(playerFacingRightPosition);
  FIELD(playerFacingLeftPosition);
  FIELD(leverAnimator);
  FIELD(actionAtLeft);
  FIELD(actionAtCenter);
  FIELD(actionAtRight);
  FIELD(poweredOffActionAtLeft);
  FIELD(poweredOffActionAtCenter);
  FIELD(poweredOffActionAtRight);
  OPERATION(InterruptHoldLever);
  STATE(handleState);
}

namespace {

AnimatorNeeds<Lever_3State> handle(&Lever_3State::leverAnimator);
const AnimatorName leftIn = handle.State("3wayLever_left_trans_in");
const AnimatorName leftOut = handle.State("3wayLever_left_trans_out");
const AnimatorName rightIn = handle.State("3wayLever_right_trans_in");
const AnimatorName rightOut = handle.State("3wayLever_right_trans_out");

const AnimatorName grab = YsraAnimator::State("Ysra_3waylever_trans_in");
const AnimatorName neutral = YsraAnimator::State("Ysra_3waylever_neutral");
const AnimatorName pull = YsraAnimator::State("Ysra_3waylever_pull");
const AnimatorName pulled = YsraAnimator::State("Ysra_3waylever_pull_neutral");
const AnimatorName pullBack = YsraAnimator::State("Ysra_3waylever_pull_to_neutral");
const AnimatorName letGo = YsraAnimator::State("Ysra_3waylever_trans_out");

}  // namespace

Lever_3State::LeverState Lever_3State::handleState() const {
  return handlePosition < 0 ? LeverState::Left : handlePosition > 0 ? LeverState::Right : LeverState::Center;
}

SpringActuator::PositionData Lever_3State::DataOf(int position) const {
  if (position < 0) return {leftIn, leftOut, actionAtLeft, poweredOffActionAtLeft};
  if (position > 0) return {rightIn, rightOut, actionAtRight, poweredOffActionAtRight};
  // The center has no animations of its own: the base reaches it by playing the way out of the
  // side it leaves.
  return {{}, {}, actionAtCenter, poweredOffActionAtCenter};
}

void Lever_3State::ReachPosition(int position) {
  const std::string name = position < 0 ? "Left" : position > 0 ? "Right" : "Center";
  Log::Info("Changing state to: " + name, this);
  SpringActuator::ReachPosition(position);
}

std::string_view Lever_3State::Axis() const { return InputNames::horizontal; }

std::vector<AnimatorName> Lever_3State::ReleaseStates() const { return {letGo}; }

void Lever_3State::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  TakePlayer(caller, true);
  // Her side on arrival picks the place and the way she faces. With her at x = 2 and the lever at
  // x = 5, cameFromLeft is true: she walks to playerFacingRightPosition and PlayerArrived turns
  // her to the left.
  cameFromLeft = caller->transform->Position().x < transform->Position().x;
  WalkToHandle((cameFromLeft ? playerFacingRightPosition : playerFacingLeftPosition)->Position());
}

void Lever_3State::PlayerArrived() {
  hold.BeginTransition();
  hold.Face(!cameFromLeft);
  Restart(operation, GrabHandle());
}

Routine Lever_3State::GrabHandle() {
  co_await Grab(grab, letGo);
  // The handle follows the stick only after this, since HoldInCenter opens it once the neutral
  // animation has been awaited.
  co_await HoldInCenter(neutral);
}

Routine Lever_3State::PlayerMove(int, int to) {
  const Ref<PlayerBehaviour> player = ActivatingPlayer();
  // On the way back to the center she stays where she is, so the next pull to the same side needs
  // no change of place.
  if (to == 0) return PlayInOrder(player, {pullBack, neutral});
  const bool toRight = to > 0;
  // She must face against the pull. For to = 1 while she faces right, she is flipped to the left
  // and set to the x of playerFacingRightPosition; if she faces left already, she stays put.
  if (player->facingRight == toRight) {
    player->FlipCharacter();
    SetPlayerX(*player, (toRight ? playerFacingRightPosition : playerFacingLeftPosition)->Position().x);
  }
  return PlayInOrder(player, {pull, pulled});
}

}  // namespace VesperinYsra
