#pragma once

#include <vector>

#include "game/player/states/PlayerStateZuvi.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/InputManager.h"

namespace engine {
class BoxCollider2D;
}

namespace VesperinYsra {

/// Changes how the player moves: as an action, or, beside a trigger, while her legs are inside. Leaving such a
/// zone resets everything, also what others have set; only a tram zone leaves its own mode on.
class EventAction_ChangeMovementBehaviour : public EventAction {
 public:
  enum class MovementBehaviour {
    Default = 0,
    WindMovement = 1,
    LostPiecesMovement = 2,
    WeakMovement = 3,
    DressUpMovement = 4,
    CustomMovement = 5,
    ExplorativeMovement = 6,
    TramMovement = 7,
  };
  enum class BlockedMovement { Run = 0, Sprint = 1, Jump = 2 };
  /// Override resets everything first; Lock adds to what is in force, and Unlock takes from it.
  enum class MovementAssignBehaviour { Override = 0, Lock = 1, Unlock = 2 };

  MovementBehaviour movementBehaviour = MovementBehaviour::CustomMovement;
  bool firstTimeDressUp = false;    ///< its tip is still to be shown
  bool overrideZuviStatus = false;  ///< also on leaving
  PlayerStateZuvi::ZuviStatus zuviStatus = PlayerStateZuvi::ZuviStatus::Normal;
  bool useNonDefaultPlayer = false;
  Ref<PlayerBehaviour> targetPlayer;
  bool useTrigger = false;  ///< for the level editor, like the box
  Ref<BoxCollider2D> boxCollider;

  // --- CustomMovement. Positive is right, and up.
  MovementAssignBehaviour movementAssignBehaviour = MovementAssignBehaviour::Override;
  std::vector<BlockedMovement> blockedMovements;
  std::vector<InputManager::BlockedInput> blockedInput;
  bool ignoreHorizontalAxis = false, blockHorizontalAxis = false;
  bool blockHorizontalAxisPositive = false, reverseHorizontalAxisPositive = false;
  bool blockHorizontalAxisNegative = false, reverseHorizontalAxisNegative = false;
  bool ignoreVerticalAxis = false, blockVerticalAxis = false;
  bool blockVerticalAxisPositive = false, reverseVerticalAxisPositive = false;
  bool blockVerticalAxisNegative = false, reverseVerticalAxisNegative = false;

  void ActivateBehaviour(MovementBehaviour behaviour);
  void AssignTargetPlayer();

  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;

 protected:
  void ActivationTime() override;

 private:
  bool IsPlayersLegs(const Collider2D& collider);
  void ResetAllMovementBehaviours();
  void ActivateModifier(MovementBehaviour behaviour);
  void StartWind();
  void ApplyCustomMovement();
  void ApplyBlockedInput() const;
  /// To the factor by which one direction of the stick counts.
  void ApplyToDirection(float& factor, bool block, bool reverse) const;
};

}  // namespace VesperinYsra
