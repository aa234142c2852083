/*
 * Lets an NPC hang from a moving grid object and catch the player with his hand. OnEnter picks the
 * grab point that matches the grid point he reached last, opens the hand and listens to his parent
 * object. From then on the hand's trigger starts the carrying, UpdateState rules out a pull that
 * comes too late, and ReachedDropdownPoint lets go of the platform. The carried player answers
 * through OnPullUp or OnDropDown, which play an animation and then change his state.
 */
#include "game/npc/states/NPCStateHangingGrab.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "game/npc/grid/GridObject.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateAttachedToDez.h"
#include "game/scripting/EventAction.h"
#include "game/services/sound/Physics2DListener.h"
#include "game/world/props/Ubereact.h"

namespace VesperinYsra {

RECORD(NPCStateHangingGrab::GrabCheckpoint, NPC::Checkpoint) {
  FIELD(canPullPlayer);
  FIELD(canDropPlayer);
  FIELD(resetDefaultModuleUsage);
  FIELD(allowSameStateChange);
  FIELD(releasePoints);
  FIELD(detachedState);
  FIELD(preventPullUpDistanceThreshold);
}

RECORD(NPCStateHangingGrab::Reaction) {
  FIELD(chanceToHappen);
  FIELD(ubereact);
}

RECORD(NPCStateHangingGrab::ProbabilityTrigger) {
  FIELD(triggerTime);
  FIELD(reactions);
}

COMPONENT(NPCStateHangingGrab, NPCStateBase) {
  FIELD(reactions);
  FIELD(grabPoints);
  FIELD(onHandGrabEventAction);
  FIELD(handTriggerListener);
  FIELD(onAcceptHelpState);
  FIELD(onAcceptHelpUbereact);
  FIELD(throwVelocity);
  FIELD(onDeclineHelpState);
  FIELD(onDeclineHelpUbereact);
  FIELD(hangAnimationTrigger);
  FIELD(grabAnimationTrigger);
  FIELD(pullUpAnimationTrigger);
  FIELD(dropDownAnimationTrigger);
}

void NPCStateHangingGrab::OnFirstFrame() {
  if (!handTriggerListener) return;
  handTriggerListener->OnTriggerEntered.Add(this, &NPCStateHangingGrab::OnHandTriggerEnter);
  SetHandOpen(isHandOpen);  // he may start in this state
}

void NPCStateHangingGrab::SetHandOpen(bool open) {
  isHandOpen = open;
  if (handTriggerListener) handTriggerListener->ToggleCollider(open);
}

void NPCStateHangingGrab::OnEnter() {
  // ActiveGrabPoint points into the vector, so grabPoints must not grow or shrink while he hangs.
  // With no match he stays in this state without opening his hand or listening to the platform.
  const auto here = std::ranges::find(grabPoints, npc->lastReachedGP, &GrabCheckpoint::point);
  ActiveGrabPoint = here == grabPoints.end() ? nullptr : &*here;
  if (!ActiveGrabPoint) {
    return Log::Error("Could not find a maching Grab Point based on the last Grid Point reached by this NPC",
                      this);
  }
  ActiveGrabPoint->preventPullPlayer = false;
  wasSwitchedOff = false;
  if (!handTriggerListener) Log::Error("Hand Trigger Listener is null in " + npc->object->name, this);
  SetHandOpen(true);
  npc->SetAnimatorTrigger(hangAnimationTrigger);
  const Transform* parent = npc->transform->Parent();
  ActiveGridObject = parent ? parent->object->GetComponent<GridObject>() : nullptr;
  if (ActiveGridObject) ActiveGridObject->ReachedPoint.Add(this, &NPCStateHangingGrab::ReachedDropdownPoint);
}

void NPCStateHangingGrab::UpdateState() {
  // The hanging animation is asked for again after he was switched off, as OnEnter does not run a
  // second time.
  if (std::exchange(wasSwitchedOff, false)) npc->SetAnimatorTrigger(hangAnimationTrigger);
  if (!ActiveGrabPoint || !ActiveGridObject || !ActiveGridObject->CurrentConnection) return;
  const Ref<GridPoint> end = ActiveGridObject->CurrentConnection->end.point;
  if (!IsReleasePoint(end)) return;
  const float distance = Distance(Vector2(ActiveGridObject->transform->Position()), Vector2(end->Position()));
  // Measured without depth. With a threshold of 0.5, a platform 0.4 short of the release point
  // rules the pull out, and one 0.6 away still allows it.
  ActiveGrabPoint->preventPullPlayer = distance < ActiveGrabPoint->preventPullUpDistanceThreshold;
}

void NPCStateHangingGrab::OnExit() {
  SetHandOpen(false);
  if (ActiveGridObject) ActiveGridObject->ReachedPoint.RemoveAll(this);
  // A script that gives him something else to do must not leave her hanging.
  if (caught) caught->FallFrom(*this);
}

void NPCStateHangingGrab::OnHandTriggerEnter(Collider2D& other) {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  // The hand reacts to the body collider alone; the player's other colliders pass through without
  // effect.
  if (!isHandOpen || !player || player->bodyCollider.Get() != &other) return;
  // She may be carried already, and a second touch must not attach her again.
  if (player->attachedToDezState->IsCarried()) return;
  if (npc->IsAnimated()) npc->m_animator->Play(grabAnimationTrigger);
  caught = player->attachedToDezState;
  caught->AttachToDez(this);
  if (onHandGrabEventAction) onHandGrabEventAction->Activate();
}

bool NPCStateHangingGrab::IsReleasePoint(const Ref<GridPoint>& point) const {
  return std::ranges::count(ActiveGrabPoint->releasePoints, point) > 0;
}

void NPCStateHangingGrab::ReachedDropdownPoint(GridPoint& point) {
  if (!IsReleasePoint(point)) return;
  // Kept as a reference, because detachedState may be this same state, whose OnEnter chooses
  // ActiveGrabPoint anew. The last line still means the point he let go from.
  GrabCheckpoint& grabPoint = *ActiveGrabPoint;
  npc->transform->SetParent(nullptr);
  // Listeners hear of the release before the change, while this state has not yet run its OnExit.
  grabPoint.DetachedFromPlatformEvent();
  if (grabPoint.resetDefaultModuleUsage) npc->OnGrid = false;
  npc->ChangeState(grabPoint.detachedState, grabPoint.allowSameStateChange);
  grabPoint.preventPullPlayer = false;
}

void NPCStateHangingGrab::StartReaction(AnimatorName animation, Ref<NPCStateBase> nextState,
                                        Ref<Ubereact> ubereact) {
  // What follows is kept in members and not in the routine, so that OnFrame can still carry it out
  // when the routine was stopped halfway.
  isReacting = true;
  stateAfterReaction = nextState;
  ubereactAfterReaction = ubereact;
  Restart(reaction, React(animation));
}

// He was switched off meanwhile.
void NPCStateHangingGrab::OnFrame() {
  if (isReacting && !reaction.IsRunning()) EndReaction();
}

Routine NPCStateHangingGrab::React(AnimatorName animation) {
  // Without an animator or an animation name this does not wait, and the reaction ends at once.
  co_await PlayAnimation(animation);
  EndReaction();
}

void NPCStateHangingGrab::EndReaction() {
  // Cleared first, so that OnFrame does not end the same reaction twice.
  isReacting = false;
  if (stateAfterReaction) npc->ChangeState(stateAfterReaction, false);
  if (ubereactAfterReaction) ubereactAfterReaction->Activate();
}

}  // namespace VesperinYsra
