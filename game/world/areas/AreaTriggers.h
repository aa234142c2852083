#pragma once

#include "game/rendering/shading/ShadeTypes.h"
#include "game/scripting/Interactable.h"

// Boxes in a level that lead from one of its areas into another.

namespace VesperinYsra {

class CameraZone;
class EventAction_MaterialVfx;
class EventAction_TriggerAreaTransition;

/// Whoever leaves this box to one side finds herself in another one, after a moment of black.
class AreaTeleport_Trigger : public Component {
 public:
  enum class ExitDirection { Left, Right };

  Ref<AreaTeleport_Trigger> oppositeTrigger;
  ExitDirection exitDirection = ExitDirection::Left;
  float fadeOutTime = 1, fadeInTime = 1;  ///< seconds
  Ref<EventAction_TriggerAreaTransition> areaTransition;
  Ref<EventAction> activateActionsAfterTeleport;
  Ref<CameraZone> targetCameraZone;

  void OnTriggerExit(Collider2D& own, Collider2D& other) override;

 private:
  Routine TeleportPlayer();
};

/// Takes one of two ways, depending on the side to which the player leaves.
class AreaTransitionTrigger : public Interactable {
 public:
  enum class Orientation { Horizontal, Vertical };

  AreaTransitionTrigger() { isTrigger = true; }
  Orientation orientation = Orientation::Horizontal;
  Ref<EventAction_TriggerAreaTransition> positiveAxisTransition;  ///< right or up
  Ref<EventAction_TriggerAreaTransition> negativeAxisTransition;

  void StartActivationOnExit(Ref<PlayerBehaviour> caller) override;
};

/// Lets the planes of a level change their look when the player leaves to one side, and back on the other.
class PlaneShiftTransition : public Interactable {
 public:
  enum class RelativeDirection { Left, Right, Above, Below };

  PlaneShiftTransition() { isTrigger = true; }
  RelativeDirection playForwardAnimWhenHeading = RelativeDirection::Above;
  Ref<EventAction_MaterialVfx> materialVfxEvent;

  void StartActivationOnExit(Ref<PlayerBehaviour> caller) override;
  static RelativeDirection GetOppositeDirection(RelativeDirection direction);

 private:
  bool PlayerIsInDirection(RelativeDirection direction, Vector2 player) const;
};

/// Lets the planes of a level look different while the player is inside.
class PlaneShiftTriggerArea : public Interactable {
 public:
  PlaneShiftTriggerArea() { isTrigger = true; }
  Ref<EventAction_MaterialVfx> materialVfxEvent;
  AnimationDirection animationDirectionInTrigger = AnimationDirection::Forward;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void StartActivationOnExit(Ref<PlayerBehaviour> caller) override;

 private:
  void Play(AnimationDirection direction);
};

/// Switches a collider off while anything of the layer "Default" is near.
class EnvironmentLayerEnabler : public Component {
 public:
  float radius = 0;
  Ref<SceneObject> target;

  void OnPhysicsStep() override;
};

/// Where a trigger and a player meet, for triggers that ask on which side of them she is.
Vector2 TriggerPoint(const Interactable& trigger);
Vector2 PlayerPoint(const PlayerBehaviour& player);

}  // namespace VesperinYsra
