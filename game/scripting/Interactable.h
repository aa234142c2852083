#pragma once

#include "engine/math/Color.h"
#include "game/scripting/GameAction.h"

namespace engine {
class BoxCollider2D;
}

namespace VesperinYsra {

class EventAction;

/// The base of everything that the player can use, by input in reach or by walking into it.
class Interactable : public GameAction {
 public:
  enum class InteractionType { Examine, Use, Talk, EnterExit, PushPull };
  enum class InteractionButton { Interact, VerticalUp, VerticalDown };
  using InteractableEvent = Event<Interactable&>;

  InteractableEvent InteractableTriggered;  ///< the last step of its use

  Color triggerColor{0, 1, 0, 1};  ///< of its box in the debug view
  bool isTrigger = false;          ///< used by walking into it, without a sign
  Ref<BoxCollider2D> boxCollider;
  bool useAnyPlayer = false;
  bool useNonDefaultPlayer = false;       ///< keeps the activatingPlayer of the scene data
  Ref<PlayerBehaviour> activatingPlayer;  ///< who may use it
  InteractionButton interactionButton = InteractionButton::Interact;
  bool showInteractionSign = true;
  bool overrideShowInteractionSignMobile = false;
  InteractionType interactionType = InteractionType::Examine;
  Vector3 indicatorOffset;
  std::string activationTarget = "Player";  ///< the tag of colliders that set off a trigger
  bool forceGroundForTrigger = false;       ///< waits until the player stands
  bool breakForceOnForceGround = false;     ///< and takes the speed meanwhile
  bool cancelForceGroundOnExit = false;
  bool setCompletedOnInteraction = false;
  bool oneShot = false;
  Ref<EventAction> triggerEventActionsWhenTriggered;
  bool indicating = false;
  bool used = false;
  bool objectIsActive = false;          ///< busy
  bool disableColliderOnActive = true;  ///< completion switches the collider on again
  RoutineHandle currentReturnPlayerToGround;

  void OnCreated() override;
  void Activate(Ref<PlayerBehaviour> caller = nullptr) override;
  /// The use itself. Subclasses extend it and call the base.
  virtual void StartActivation(Ref<PlayerBehaviour> caller);
  virtual void StartActivationOnExit(Ref<PlayerBehaviour> /*caller*/) {}
  /// Never to be used again.
  virtual void Deactivate();
  void ObjectIsActive(bool disableCollider);
  virtual void ObjectIsInactive(bool enableCollider);
  void ActionCompleted() override;
  bool EverCompletes() const override;
  bool IsUnderWay() const override { return objectIsActive && IsActiveAndEnabled(); }

  /// Shows and hides the sign over it.
  virtual void Indicate();
  virtual void StopIndication();
  bool CheckInputButtonDown() const;
  bool CheckInputButtonUp() const;

  void CancelForceGround();
  Routine ReturnPlayerToGround(Ref<PlayerBehaviour> currentActivatingPlayer);

  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;

  bool ShouldSerializeData() const override { return oneShot; }
  RestoreStage RestoredIn() const override { return RestoreStage::UsedUp; }
  void Serialize(SerializedDataContainer& container) override;

 protected:
  /// Then the stick does not use it. `push` is how far aside, and how far the way that uses it.
  virtual bool PointsSideways(const PlayerBehaviour& player, Vector2 push) const;
  /// The player who may use it; the main one where the scene data names none, found on first use.
  Ref<PlayerBehaviour> ActivatingPlayer();
  GameFlow::GameActions AlsoStarts() const override;
};

}  // namespace VesperinYsra
