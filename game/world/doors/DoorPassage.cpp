/*
 * Holds the steps that doors share around a passage: fading the screen, matching clips after a
 * teleport, correcting level area and camera, and choosing the trigger on the player's side.
 * ScreenCover pairs a fade to black with a later fade in, through its flag and destructor.
 * DoorSamePositionHelper uses the side helpers in each frame to swap two overlapping triggers.
 */
#include "game/world/doors/DoorPassage.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/zones/CameraZone.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/world/doors/CallbackTriggerInteractable.h"

namespace VesperinYsra {

COMPONENT(DoorSamePositionHelper, Component) {
  FIELD(outsideTrigger);
  FIELD(insideTrigger);
  FIELD(ysraIsInFront);
}

namespace {

Routine FadeInAfter(float delay, float fadeTime) {
  if (delay > 0) co_await Seconds(delay);
  co_await GraphicsManager::Instance->FadeIn(fadeTime);
}

}  // namespace

// Both fades run on the overlay: they outlive the door.
RoutineHandle ScreenCover::Lower(float fadeOutTime, float fadeInTime, Ref<EventAction> actionsOnFadedOut) {
  GraphicsManager& overlay = *GraphicsManager::Instance;
  // Set before the fade starts, so a cover destroyed halfway through it still lifts the screen.
  isLowered = true;
  liftTime = fadeInTime;
  return overlay.StartRoutine(overlay.FadeOut(fadeOutTime, Color::Black(), actionsOnFadedOut));
}

void ScreenCover::Lift(float delay) {
  const Ref<GraphicsManager> overlay = GraphicsManager::Instance;
  // The flag is cleared first, so the destructor does nothing after an explicit Lift.
  if (!std::exchange(isLowered, false) || !overlay || !overlay->IsActiveAndEnabled()) return;
  overlay->StartRoutine(FadeInAfter(delay, liftTime));
}

Routine ResumeAtOtherDoor(Ref<PlayerBehaviour> player, Ref<Animator> otherDoor, int doorStateHash,
                          std::optional<float> normalizedTime) {
  // Read before her clip is restarted, as it gives the clip, its length and the default time for
  // both.
  const AnimatorState state = player->characterAnimator->GetState();
  // A clip that has ended during a long fade is not played again.
  const float time = normalizedTime.value_or(Clamp01(state.normalizedTime));
  otherDoor->Play(doorStateHash, time);
  player->characterAnimator->Play(state.pathHash, time);
  co_await EndOfFrame();
  // Waits for what is left of her clip: with a length of 2 seconds and a time of 0.3, that is 1.4
  // seconds.
  co_await Seconds(state.length * (1 - time));
}

void ReturnToLevelArea(const Ref<LevelArea>& area) {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  const Ref<LevelArea> current = player ? player->ActiveLevelArea : nullptr;
  if (!area || !current || current == area || !area->IsActiveAndEnabled()) return;
  // A transition that leads back is preferred; without one, the level's area manager is
  // initialised with that area directly.
  const auto back = std::ranges::find(current->transitions, area, &LevelAreaTransition::destinationArea);
  if (back != current->transitions.end()) {
    current->TriggerTransition(back->name, true);
  } else if (const Ref<LevelAreaManager> areas = LevelAreaManager::Find(area->object->GetScene()->name)) {
    areas->Initialize(area);
  }
}

void LeaveStaticZone(const Ref<CameraZone>& next) {
  const Ref<CameraInGame> camera = CameraInGame::Instance;
  // The camera is released only when a bounds zone comes next, a static one is current and no
  // camera action is running.
  if (!camera || camera->InAction() || !next.As<CameraZone_Bounds>()) return;
  if (camera->currentCameraZone.As<CameraZone_Static>()) camera->ActionDone();
}

Ref<PlayerBehaviour> SettledPlayer() {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  return player && player->touchedGroundAfterAwake ? player : nullptr;
}

void ShowTriggerOfSide(bool inFront, Ref<SceneObject> front, Ref<SceneObject> back) {
  if (front) front->SetActive(inFront);
  if (back) back->SetActive(!inFront);
}

Ref<SceneObject> ObjectOf(const Ref<CallbackTriggerInteractable>& trigger) {
  return trigger ? trigger->object : nullptr;
}

void DoorSamePositionHelper::OnFrame() {
  const Ref<PlayerBehaviour> player = SettledPlayer();
  if (!player || player->rigidBody2D->IsKinematic()) return;
  // The smaller z is in front, and equal depth counts as front. The triggers are touched only when
  // the side changes.
  const bool inFront = player->transform->Position().z <= transform->Position().z;
  if (std::exchange(ysraIsInFront, inFront) != inFront)
    ShowTriggerOfSide(inFront, outsideTrigger, insideTrigger);
}

}  // namespace VesperinYsra
