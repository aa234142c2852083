#pragma once

#include <optional>

#include "game/common/Engine.h"

namespace engine {
class Animator;
}

namespace VesperinYsra {

class CallbackTriggerInteractable;
class CameraZone;
class EventAction;
class LevelArea;
class PlayerBehaviour;

// What the kinds of doors share.

/// The black screen around a teleport. However the passage ends, the screen comes back.
class ScreenCover {
 public:
  ScreenCover() = default;
  ScreenCover(const ScreenCover&) = delete;
  ~ScreenCover() { Lift(0); }

  /// Await it to go on when the screen is black.
  RoutineHandle Lower(float fadeOutTime, float fadeInTime, Ref<EventAction> actionsOnFadedOut);
  /// After some seconds. Nothing happens unless it is lowered.
  void Lift(float delay);

 private:
  bool isLowered = false;
  float liftTime = 0;
};

/// After a teleport, she and the other door go on from the same part of their clips: from a given normalized
/// time, or from where she is. Await it for the end of her clip.
Routine ResumeAtOtherDoor(Ref<PlayerBehaviour> player, Ref<Animator> otherDoor, int doorStateHash,
                          std::optional<float> normalizedTime);

/// Before a door shows the next camera zone: a static one lets go of the camera, so that it follows her again. She
/// may leave without passing the edge of its trigger.
void LeaveStaticZone(const Ref<CameraZone>& next);

/// A passage takes her into the next level area before she is there. Interrupted on this side, she goes back into
/// the area that she came from, whose ground is below her.
void ReturnToLevelArea(const Ref<LevelArea>& area);

/// The player, once she has found her first ground and with it her depth; else none.
Ref<PlayerBehaviour> SettledPlayer();
/// Of two triggers at one place, switches on the one at her side of a door. Either may be none.
void ShowTriggerOfSide(bool inFront, Ref<SceneObject> front, Ref<SceneObject> back);
Ref<SceneObject> ObjectOf(const Ref<CallbackTriggerInteractable>& trigger);

/// Switches between two triggers at the same place, by the player's depth.
class DoorSamePositionHelper : public Component {
 public:
  Ref<SceneObject> outsideTrigger, insideTrigger;
  bool ysraIsInFront = true;

  void OnFrame() override;
};

}  // namespace VesperinYsra
