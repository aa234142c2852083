/*
 * Brings the player from an end of the stairs onto the flight and serves her climbing state while
 * she is on it. A trigger walks her to its marker, and on arrival sets her sorting and the step
 * flags, then starts the movement in climbingStairsState. StartedClimbing subscribes the flight to
 * her changes of direction and starts the reverb routine; StopStairMovement undoes both. The
 * sorter switched off on arrival is switched on again by SnapAtTop or SnapAtBottom, so a climb has
 * to finish through one of them.
 */
#include "game/traversal/stairs/VerticalStairs.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/ContentCheck.h"
#include "game/common/InputNames.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/edges/EdgeSnapper.h"
#include "game/rendering/sorting/RuntimeSpriteSorter.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/InputManager.h"
#include "game/services/sound/AudioProperties.h"
#include "game/services/sound/SoundReverbZone.h"
#include "game/traversal/Markers.h"
#include "game/traversal/bridges/Bridge.h"
#include "game/traversal/stairs/PlayerStateClimbingStairs.h"

namespace VesperinYsra {

COMPONENT(VerticalStairsTrigger, Interactable) {
  FIELD(activateWhenArrivedAtTarget);
  FIELD(activateWhenReachedTop);
  FIELD(activateWhenReachedBottom);
  FIELD(upper);
  FIELD(climbTime);
  FIELD(connectedBridge);
}

COMPONENT(VerticalStairs, Component) {
  FIELD(climbOppositeSide);
  FIELD(faceRightOnExit);
  FIELD(upperTrigger);
  FIELD(lowerTrigger);
  FIELD(actionsOnGoingUp);
  FIELD(actionsOnGoingDown);
  FIELD(stairEndWaitTime);
  FIELD(triggerActionsOnStep);
  FIELD(triggeringStepNumber);
  FIELD(actionsOnStepUp);
  FIELD(actionsOnStepDown);
  FIELD(snapGround);
  FIELD(snapSorting);
  FIELD(useZTarget);
  FIELD(upperZTarget);
  FIELD(lowerZTarget);
  FIELD(zTargetsFromTriggers);
  FIELD(cameraFollowSpeedX);
  FIELD(cameraFollowSpeedY);
  FIELD(cameraFollowSpeedZ);
  FIELD(depthReverb);
  FIELD(depthReverbSmoothSpeed);
  FIELD(upperTriggerEdgeSnapper);
  FIELD(lowerTriggerEdgeSnapper);
}

// StartActivation and ArrivedAtStairs tell the ends apart by the flag upper alone, so it must
// agree with the slot each trigger fills.
static const ContentRule<VerticalStairs> complete([](const VerticalStairs& self, ContentReport& report) {
  if (!self.upperTrigger || !self.lowerTrigger)
    return report.Add("stairs need their upperTrigger and lowerTrigger");
  if (!self.upperTrigger->upper || self.lowerTrigger->upper)
    report.Add("only the upper trigger has upper=true");
});

// --- The ends

void VerticalStairsTrigger::OnFirstFrame() { verticalStairsParent = GetComponentInParent<VerticalStairs>(); }

void VerticalStairsTrigger::StartActivation(Ref<PlayerBehaviour> caller) {
  using State = Character::CharacterMovementState;
  // The base activation runs even when she turns out to be busy or in the wrong place; only the
  // walk is held back.
  Interactable::StartActivation(caller);
  const bool isBusy = caller->movementState == State::ClimbingStairs ||
                      caller->movementState == State::OnSideStairs ||
                      caller->climbingStairsState->endingStairsMovement || caller->AutoMovement();
  const VerticalStairs& stairs = *verticalStairsParent;
  // Both ends are passed to the check, this one first and the opposite one after it.
  if (isBusy || !Markers::StandsAt(*caller, *this, upper ? *stairs.lowerTrigger : *stairs.upperTrigger))
    return;
  // Set before the walk starts: from the lower end she goes up, from the upper end down.
  caller->climbingStairsState->goingUp = !upper;
  StartRoutine(WalkToStairs(caller));
}

// She walks to the marker's x and depth but keeps her own height. The watcher runs beside the walk
// and may stop it; she begins to climb only if the walk reports success.
Routine VerticalStairsTrigger::WalkToStairs(Ref<PlayerBehaviour> player) {
  const Vector3 top = Markers::TopOf(*this);
  const RoutineHandle walk = player->WalkTo({top.x, player->transform->Position().y, top.z});
  StartRoutine(CheckForInterruptedInput(player, walk));
  if (co_await walk) ArrivedAtStairs(*player);
}

Routine VerticalStairsTrigger::CheckForInterruptedInput(Ref<PlayerBehaviour> player, RoutineHandle walk) {
  // Ends by itself once the walk is over, so it cannot stop a later automatic movement. A jump
  // breaks off the walk even while the button is held.
  while (player && walk.IsRunning() && player->AutoMovement()) {
    if (!CheckInputButtonDown() ||
        InputManager::Instance->GetButtonDown(InputNames::jump, InputManager::InputType::Gameplay)) {
      player->StopAutomovement();
    }
    co_await NextFrame();
  }
}

void VerticalStairsTrigger::ArrivedAtStairs(PlayerBehaviour& player) {
  VerticalStairs& stairs = *verticalStairsParent;
  OnStartedWalkingOnStairs();
  const Ref<RuntimeSpriteSorter> sorter = player.GetComponent<RuntimeSpriteSorter>();
  if (stairs.snapSorting && sorter) {
    // The sorter would otherwise be free to choose another layer during the climb. It stays off
    // until SnapAtEnd.
    sorter->isEnabled = false;
    sorter->SetSortingLayerBasedOnDepth(*player.spriteRenderer, zTarget);
  }
  // The direction in which she cannot go first counts as done.
  stairs.triggeredActionsOnStepUp = upper;
  stairs.triggeredActionsOnStepDown = !upper;
  player.climbingStairsState->StartStairsMovement(stairs, upper, false);
  ActivateAllGameActions(activateWhenArrivedAtTarget);
}

// --- The flight

void VerticalStairs::OnFirstFrame() {
  // Must come first: the lines below hand these depths on to the triggers.
  if (zTargetsFromTriggers) {
    upperZTarget = upperTrigger->transform->Position().z;
    lowerZTarget = lowerTrigger->transform->Position().z;
  }
  // Crosswise on purpose: each trigger holds the depth of the end she is heading for.
  upperTrigger->zTarget = lowerZTarget;
  lowerTrigger->zTarget = upperZTarget;
  if (depthReverb)
    depthReverb->CalculateStartingValue(Markers::FloorAt(*lowerTrigger), Markers::FloorAt(*upperTrigger));
}

// The count includes both ends. If it is 6, the loop adds the four steps between them, at top.y +
// stepsOffsetY less 1 to 4 step heights. Those steps share the x and depth of the top; the last
// point is the lower marker itself, whatever remainder of height is left. A count of 2 or less
// gives just the two ends.
std::vector<Vector3> VerticalStairs::StepsFor(const PlayerStateClimbingStairs& state) const {
  const Vector3 top = Markers::TopOf(*upperTrigger), bottom = Markers::TopOf(*lowerTrigger);
  const int count = Markers::StepsIn(top.y - bottom.y, state.stepHeight);
  std::vector<Vector3> steps{top};
  for (int i = 1; i <= count - 2; ++i) {
    steps.push_back({top.x, top.y + state.stepsOffsetY - state.stepHeight * float(i), top.z});
  }
  steps.push_back(bottom);
  return steps;
}

// Does nothing while there is no main player. The step number is clamped to the new list, so it
// changes if the flight has become shorter.
void VerticalStairs::CalculateSteps() {
  if (!PlayerBehaviour::Instance) return;
  stepPoints = StepsFor(*PlayerBehaviour::Instance->climbingStairsState);
  triggeringStepNumber = std::clamp(triggeringStepNumber, 0, int(stepPoints.size()) - 1);
}

// Pairs with StopStairMovement. Without that call the handlers would stay subscribed, and another
// climb would run their actions twice.
void VerticalStairs::StartedClimbing(Ref<PlayerBehaviour> player) {
  activatingPlayer = player;
  playerSpriteSorter = player->GetComponent<RuntimeSpriteSorter>();
  player->climbingStairsState->ChangedDirectionUp.Add(
      this, &VerticalStairs::ClimbingStairsState_ChangedDirectionUp);
  player->climbingStairsState->ChangedDirectionDown.Add(
      this, &VerticalStairs::ClimbingStairsState_ChangedDirectionDown);
  if (!depthReverb) return;
  depthReverb->EnableInterpolation();
  Restart(depthReverbRoutine, FollowWithReverb());
}

// May be called before any climb: with no activatingPlayer there is nothing to unsubscribe.
void VerticalStairs::StopStairMovement() {
  StopReverbInterpolation();
  if (!activatingPlayer) return;
  activatingPlayer->climbingStairsState->ChangedDirectionUp.RemoveAll(this);
  activatingPlayer->climbingStairsState->ChangedDirectionDown.RemoveAll(this);
}

void VerticalStairs::SnapAtTop() {
  // If she set out from the top, she has been sorted for the lower depth since ArrivedAtStairs.
  // Should she turn back, the layer has to be set again here, before SnapAtEnd enables the sorter.
  if (snapSorting && playerSpriteSorter) {
    playerSpriteSorter->SetSortingLayerBasedOnDepth(*activatingPlayer->spriteRenderer, upperZTarget);
  }
  SnapAtEnd(upperZTarget);
}

void VerticalStairs::SnapAtBottom() { SnapAtEnd(lowerZTarget); }

// Needs activatingPlayer, so StartedClimbing must have run. Only her depth changes; x and y stay.
void VerticalStairs::SnapAtEnd(float depth) {
  const Vector3 place = activatingPlayer->transform->Position();
  if (useZTarget) activatingPlayer->transform->SetPosition({place.x, place.y, depth});
  if (snapSorting && playerSpriteSorter) playerSpriteSorter->isEnabled = true;
}

// --- Reverb

Routine VerticalStairs::FollowWithReverb() {
  // Starts at her present depth, so the reverb does not sweep over from where an earlier climb
  // ended.
  depthReverbZValue = activatingPlayer->transform->Position().z;
  while (activatingPlayer) {
    // Makes the smoothing independent of the frame rate: 0.2 at 60 frames a second stays 0.2, and
    // at 30 it becomes 1 - 0.8 * 0.8 = 0.36. Unscaled time keeps it going at the same pace when
    // game time is slowed.
    const float share = 1 - std::pow(1 - depthReverbSmoothSpeed, Time::UnscaledDelta() * 60);
    const float depth = Lerp(depthReverbZValue, activatingPlayer->transform->Position().z, share);
    // Once the change is too small to count, the sends are left alone.
    if (!Near(depth, depthReverbZValue)) {
      depthReverbZValue = depth;
      depthReverb->UpdateAuxSends(*activatingPlayer->GetAudioProperties(),
                                  Markers::PartOfWay(lowerZTarget, upperZTarget, depth));
    }
    co_await NextFrame();
  }
}

void VerticalStairs::StopReverbInterpolation() {
  // Reached both from StopStairMovement and when the component is disabled; the second call ends
  // here.
  if (!depthReverbRoutine.IsRunning()) return;
  depthReverbRoutine.Stop();
  if (depthReverb && activatingPlayer)
    depthReverb->DisableInterpolation(*activatingPlayer->GetAudioProperties());
}

// --- Actions

void VerticalStairs::ClimbingStairsState_ChangedDirectionUp() {
  GameAction::ActivateAllGameActions(actionsOnGoingUp);
}

void VerticalStairs::ClimbingStairsState_ChangedDirectionDown() {
  GameAction::ActivateAllGameActions(actionsOnGoingDown);
}

// Indices fall on the way up. With a triggering step of 3, steps 5 and 4 do nothing and 3 runs the
// actions; if 3 is passed over, 2 still does. Setting one flag and clearing the other arms the
// opposite direction.
void VerticalStairs::TriggerActionsOnReachedStepUp(int currentStepIndex) {
  if (activatingPlayer->isClone || !triggerActionsOnStep || triggeredActionsOnStepUp) return;
  if (currentStepIndex > triggeringStepNumber) return;
  triggeredActionsOnStepUp = true;
  triggeredActionsOnStepDown = false;
  GameAction::ActivateAllGameActions(actionsOnStepUp);
}

// The mirror of the method above: on the way down the actions run at the triggering step or any
// higher index.
void VerticalStairs::TriggerActionsOnReachedStepDown(int currentStepIndex) {
  if (activatingPlayer->isClone || !triggerActionsOnStep || triggeredActionsOnStepDown) return;
  if (currentStepIndex < triggeringStepNumber) return;
  triggeredActionsOnStepUp = false;
  triggeredActionsOnStepDown = true;
  GameAction::ActivateAllGameActions(actionsOnStepDown);
}

}  // namespace VesperinYsra
