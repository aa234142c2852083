/*
 * Gives a character his senses, his animator and the entry point for changes of state. Before the
 * first frame ChangeState merely picks the starting state; afterwards it hands the change to the
 * state that is current, or enters the new one itself if there is none. The movement tests compare
 * his position with a target and note a success in OnGrid, which they never clear.
 */
#include "game/npc/characters/BaseNPC.h"

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/physics/Collider2D.h"
#include "game/npc/states/NPCStateBase.h"
#include "game/services/sound/AudioProperties.h"

namespace VesperinYsra {

RECORD(Sensory) { FIELD(enabled); }

RECORD(Vision, Sensory) {
  FIELD(eyesPosition);
  FIELD(sightDistance);
  FIELD(sightUpperLim);
  FIELD(sightLowerLim);
}

RECORD(Awareness, Sensory) {
  FIELD(player);
  FIELD(col);
}

COMPONENT(BaseNPC, StaticNPC) {
  FIELD(gridPointTresshold);
  FIELD(vision);
  FIELD(awareness);
  FIELD(m_animator);
  FIELD(activeState);
  STATE(OnGrid);
}

void BaseNPC::OnFirstFrame() {
  StaticNPC::OnFirstFrame();
  OnGrid = false;
  // From here on ChangeState really enters states.
  hasStarted = true;
}

void BaseNPC::ChangeState(Ref<NPCStateBase> newState, bool allowSameStateChange) {
  if (StaysAsHeIs()) return;
  // What a state starts while it is entered may change the state again; then it is that one which is left.
  const Ref<NPCStateBase> current = enteringState ? enteringState : activeState;
  if (newState == current && !allowSameStateChange) return;
  if (hasStarted && current) return current->ChangeState(newState);
  if (!newState || newState == current) return;
  // Reached before the first frame, or later if he has no state yet; only in the second case is
  // the state entered at once.
  newState->previousState = current;
  activeState = newState;
  if (hasStarted) newState->OnEnter();
}

AudioProperties* BaseNPC::GetAudioProperties() {
  if (audioProperties) return audioProperties.Get();
  if (!m_animator) {
    Log::Error("Could not find AudioProperties component because no animator has been assigned to this NPC!",
               object);
    return nullptr;
  }
  // Kept after the first search, so later calls return the same component.
  audioProperties = m_animator->GetComponent<AudioProperties>();
  if (!audioProperties) audioProperties = m_animator->object->AddComponent<AudioProperties>();
  return audioProperties.Get();
}

bool BaseNPC::IsAnimated() const { return m_animator && m_animator->object->IsActiveInHierarchy(); }

void BaseNPC::SetAnimatorTrigger(AnimatorName trigger) {
  if (IsAnimated()) m_animator->SetTrigger(trigger);
}

/// Half turns leave rounding errors, which would turn him round on a way straight up or into the picture.
Vector3 BaseNPC::FacingAxis() const {
  const Vector3 right = transform->Right();
  // If right is (-1, 0, 0.0000001), a way along (0, 0, -1) would give a tiny negative product and
  // count as behind him. With z set to 0 the product is 0, which counts as faced.
  return {right.x, Near(right.y, 0) ? 0 : right.y, Near(right.z, 0) ? 0 : right.z};
}

bool BaseNPC::ReachedTarget(Vector3 targetPos) {
  const bool reached = Distance(transform->Position(), targetPos) < gridPointTresshold;
  OnGrid |= reached;
  return reached;
}

bool BaseNPC::BypassedTarget(Vector3 targetPos, Vector3 moveDir) {
  // Catches a step that jumped over the target: at x 5.2, moving right towards 5, the product is
  // -0.2.
  const bool passed = Dot(moveDir, targetPos - transform->Position()) < 0;
  OnGrid |= passed;
  return passed;
}

Vector3 BaseNPC::GetDiskPoint(Vector3 center, float radius, float angle) {
  // Degrees, from the x axis towards y: radius 2 at 90 gives about (0, 2) from the centre.
  const float radians = angle * degreesToRadians;
  return center + Vector3(std::cos(radians), std::sin(radians)) * radius;
}

Vector3 BaseNPC::SightDirection(float angle) const {
  return transform->DirectionToWorld(GetDiskPoint({}, vision.sightDistance, angle));
}

}  // namespace VesperinYsra
