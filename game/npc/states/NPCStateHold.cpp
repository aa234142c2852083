/*
 * Holds two ways of waiting. NPCStateHold measures time, an animation or a set of conditions in
 * UpdateState, and once IsOver agrees it chooses an exit state and changes to it.
 * NPCStateWaitPlatform does nothing in its updates: it listens to the platforms and leaves when
 * one of them reaches the pickup point.
 */
#include "game/npc/states/NPCStateHold.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/math/Random.h"
#include "game/npc/grid/GridObject.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/world/props/Ubereact.h"

namespace VesperinYsra {

COMPONENT(NPCStateHold, NPCStateBase) {
  FIELD(lookDirection);
  FIELD(lookObject);
  FIELD(holdType);
  FIELD(useUnscaledTime);
  FIELD(holdTime);
  FIELD(holdMax);
  FIELD(animationTriggerHash);
  FIELD(onStartUbereact);
  FIELD(onEndUbereact);
  FIELD(exitStateOptions);
  FIELD(exitStates);
  FIELD(conditions);
  FIELD(sawPlayer);
  FIELD(lostPlayer);
  STATE(timePassed);
}

COMPONENT(NPCStateWaitPlatform, NPCStateBase) {
  FIELD(nextState);
  FIELD(pickupPoint);
  FIELD(grabbablePlatforms);
}

void NPCStateHold::OnEnter() {
  // Forgotten here so that UpdateState looks the player up again, also when she appears only after
  // the hold has begun.
  if (lookDirection == ForceLookDirection::Player) lookObject = nullptr;
  npc->LookToSide(lookDirection);
  timePassed = 0;
  enteredFrame = Time::FrameCount();
  hasNoExit = false;
  // Drawn once for each entry: with 2 and 10, InRange settles on a length between them, while
  // Exact takes 2.
  duration = holdType == HoldState::InRange ? Random::Range(holdTime, holdMax) : holdTime;
  if (onStartUbereact) onStartUbereact->Activate();
  completed.Watch(*this, conditions);
  npc->SetAnimatorTrigger(animationTriggerHash);
}

void NPCStateHold::UpdateState() {
  const bool facesPlayer = lookDirection == ForceLookDirection::Player;
  if (facesPlayer && !lookObject && PlayerBehaviour::Instance)
    lookObject = PlayerBehaviour::Instance->transform;
  if ((facesPlayer || lookDirection == ForceLookDirection::Object) && lookObject) {
    npc->LookAt(lookObject->Position() - npc->transform->Position());
  }
  // Unscaled time keeps the hold running at its usual pace while the game is slowed or paused.
  timePassed += useUnscaledTime ? Time::UnscaledDelta() : Time::Delta();
  // Once the search for an exit has failed, hasNoExit keeps the error from being logged at each
  // update.
  if (!hasNoExit && IsOver()) HoldTimePassed();
}

void NPCStateHold::OnExit() {
  if (onEndUbereact) onEndUbereact->Activate();
}

bool NPCStateHold::IsOver() const {
  switch (holdType) {
    case HoldState::Exact:
    case HoldState::InRange:
      return timePassed >= duration;
    // Entered in frame 100, he is first judged in frame 102. A normalizedTime above 1 means that
    // the animation has played through once.
    case HoldState::AnimationBased:
      // Until its next turn, the animator still shows what he did before.
      return Time::FrameCount() > enteredFrame + 1 && npc->IsAnimated() &&
             npc->m_animator->GetState().normalizedTime > 1 && !npc->m_animator->IsInTransition();
    case HoldState::Conditioned:
      return completed.AllDone();
    case HoldState::Infinite:
      break;
  }
  return false;
}

Ref<NPCStateBase> NPCStateHold::ChooseExitState() const {
  if (exitStateOptions == ExitStateOptions::Previous) return previousState;
  if (exitStates.empty()) return nullptr;
  if (exitStateOptions == ExitStateOptions::Probability) return NPCProbabilityState::Draw(exitStates);
  const bool isRandom = exitStateOptions == ExitStateOptions::Random;
  return exitStates[isRandom ? Random::Range(0, int(exitStates.size())) : 0].state;
}

void NPCStateHold::HoldTimePassed() {
  const Ref<NPCStateBase> next = ChooseExitState();
  // A draw that lands on this state is no error when there are others to draw. ChangeState then
  // only runs OnExit, so onEndUbereact is activated, and as long as the hold is still over the
  // next update draws again.
  const bool drawsAgain = exitStateOptions != ExitStateOptions::Specific && exitStates.size() > 1;
  if (next && (next != this || drawsAgain)) return ChangeState(next);
  hasNoExit = true;
  Log::Error("The hold is over and has no state to change to (exitStateOptions, exitStates); he stays", this);
}

void NPCStateWaitPlatform::OnEnter() {
  // Listening starts before the check below, because that check may change state at once. The
  // other way round, he would go on listening after OnExit had removed him.
  for (const Ref<GridObject>& platform : grabbablePlatforms) {
    if (platform) platform->GridObjectReachedPoint.Add(this, &NPCStateWaitPlatform::Platform_ReachedPoint);
  }
  // One may wait for him already.
  const auto isThere = [&](const Ref<GridObject>& platform) {
    return platform && pickupPoint && platform->ReachedTarget(pickupPoint->Position());
  };
  const auto waiting = std::ranges::find_if(grabbablePlatforms, isThere);
  if (waiting != grabbablePlatforms.end()) Platform_ReachedPoint(*pickupPoint, **waiting);
}

void NPCStateWaitPlatform::OnExit() {
  for (const Ref<GridObject>& platform : grabbablePlatforms) {
    if (platform) platform->GridObjectReachedPoint.RemoveAll(this);
  }
}

void NPCStateWaitPlatform::Platform_ReachedPoint(GridPoint& point, GridObject& platform) {
  // Platforms report the other points on their way too.
  if (pickupPoint != &point) return;
  Log::Info("NPC is jumping to platform: " + platform.object->name, this);
  // He boards first, so that the next state is entered with him already on the platform.
  npc->Board(platform);
  npc->ChangeState(nextState, false);
}

}  // namespace VesperinYsra
