/*
 * Moves the point from which fogs measure their distances. It jumps to the player at creation and
 * then follows its target each frame while `autofollow` is on. A move to another target switches
 * that off and keeps the newcomer in `nextTarget` until the move ends or the object is
 * deactivated; then following resumes with it.
 */
#include "game/rendering/shading/GlobalShadeTracker.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/rendering/shading/GlobalFog.h"
#include "game/rendering/shading/GlobalShadeManager.h"

namespace VesperinYsra {

RECORD(GlobalShadeTracker::AnimateTracker) {
  FIELD(newTarget);
  FIELD(instant);
  FIELD(moveToPlayer);
  FIELD(time);
}

COMPONENT(GlobalShadeTracker, Component) {
  FIELD(trackOption);
  FIELD(yOffset);
  FIELD(xOffset);
  FIELD(autofollow);
  FIELD(damping);
  FIELD(maxSpeed);
  FIELD(unscaledTime);
}

/// Also one that stands below the tracker in a level that just begins.
static Ref<Transform> FindPlayer() {
  Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  if (!player) player = SceneObject::FindFirst<PlayerBehaviour>();
  return player ? player->transform : nullptr;
}

Ref<Transform> GlobalShadeTracker::AnimateTracker::Target() const {
  return moveToPlayer ? FindPlayer() : newTarget;
}

void GlobalShadeTracker::OnCreated() {
  target = FindPlayer();
  if (target) {
    transform->SetPosition(target->Position());
  } else {
    Log::Info("DOF Tracker can't find player in this scene!", object);
    // Without a player there is nothing to follow, so the whole object is switched off.
    object->SetActive(false);
  }
}

void GlobalShadeTracker::OnFrame() {
  if (!target || !autofollow) return;
  const Vector3 goal = target->Position();
  float z = transform->Position().z;
  // Only Smooth changes the depth; otherwise z keeps its value. In both cases x and y follow at
  // once, with their offsets.
  if (trackOption == TrackOptions::Smooth) {
    const float step = unscaledTime ? Time::UnscaledDelta() : Time::Delta();
    z = SmoothDamp(z, goal.z, velocities.z, damping, step, maxSpeed);
  }
  transform->SetPosition({goal.x + xOffset, goal.y + yOffset, z});
}

void GlobalShadeTracker::ChangeTarget(const AnimateTracker& animation) {
  if (animation.instant) {
    transform->SetPosition(animation.Target()->Position());
    return;
  }
  Restart(transformAnimation, MoveToTarget(animation));
}

// Takes the animation by value, because a reference from the caller could be gone before the
// routine ends.
Routine GlobalShadeTracker::MoveToTarget(AnimateTracker animation) {
  nextTarget = animation.Target();
  // The goal is read once, so a target that moves meanwhile is not chased. From z 0 to 10,
  // progress 0.25 gives 2.5.
  const Vector3 from = transform->Position(), to = nextTarget->Position();
  // Otherwise OnFrame would pull the tracker back to the old target during the move.
  autofollow = false;
  co_await Tween(animation.time, [&](float progress) { transform->SetPosition(Lerp(from, to, progress)); });
  FollowNextTarget();
}

void GlobalShadeTracker::FollowNextTarget() {
  autofollow = true;
  // An empty `nextTarget` means that no move is pending, which OnDeactivated relies on.
  target = std::exchange(nextTarget, nullptr);
}

// Leaves the tracker where the move had brought it. With `nextTarget` cleared, a later
// deactivation hands over no target.
void GlobalShadeTracker::StopTransformAnimation() {
  transformAnimation.Stop();
  nextTarget = nullptr;
}

// The move would not go on afterwards.
void GlobalShadeTracker::OnDeactivated() {
  if (nextTarget) FollowNextTarget();
}

void GlobalShadeTracker::SnapToPosition(Vector3 position) {
  // Uses the same x and y offsets as OnFrame and leaves the depth as given.
  transform->SetPosition(position + Vector3(xOffset, yOffset));
}

void GlobalShadeTracker::SnapNormalWorldTo(Vector3 position) {
  const GlobalShadeManager* manager = GlobalShadeManager::Instance.Get();
  if (manager && manager->normalWorld && manager->normalWorld->tracker) {
    manager->normalWorld->tracker->SnapToPosition(position);
  }
}

}  // namespace VesperinYsra
