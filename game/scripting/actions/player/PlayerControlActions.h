#pragma once

#include <string>

#include "game/common/EnumUtil.h"
#include "game/scripting/EventAction.h"

// What the main player may do. Each of these completes at once, unless it says that it never does.
namespace VesperinYsra {

class IdleStateBehaviour;

/// Takes the control of Ysra or Dez from the player, or gives it back.
class EventAction_EnableDisableCharacterMovement : public EventAction {
 public:
  enum class Character { Ysra = 0, Dez = 1 };

  Character character = Character::Ysra;
  bool enableControl = false;
  bool faceSpecificDirection = false;  ///< when Ysra is locked
  bool faceRight = false;
  bool showVignette = true;

  bool FreesPlayer() const override { return enableControl && character == Character::Ysra; }
  bool FreesDez() const override { return enableControl && character == Character::Dez; }

 private:
  void ActivationTime() override;
  void SwitchYsra();
};

/// Hides and locks her, or shows and unlocks her.
class EventAction_EnableDisablePlayer : public EventAction {
 public:
  EnumUtil::EnableDisableAction playerEnableDisableAction = EnumUtil::EnableDisableAction::Disable;

  bool EverCompletes() const override { return false; }
  bool FreesPlayer() const override {
    return playerEnableDisableAction == EnumUtil::EnableDisableAction::Enable;
  }

 private:
  void ActivationTime() override;
};

class EventAction_EnableDisableSpecialMovement : public EventAction {
 public:
  enum class SpecialMovement {
    WindMovement = 0,  ///< she leans against the wind
    WalkMode = 1,      ///< enabled, she may run; disabled, she only walks
  };

  SpecialMovement movement = SpecialMovement::WindMovement;
  bool enableMovement = true;

 private:
  void ActivationTime() override;
};

/// Has no effect.
class EventAction_EnableDisableConstrainedMode : public EventAction {
 public:
  bool enableMode = true;

  bool EverCompletes() const override { return false; }
};

class EventAction_GiveTakeWings : public EventAction {
 public:
  enum class WingsPossessionState { Give = 0, Take = 1 };

  WingsPossessionState wingsPossessionState = WingsPossessionState::Give;

 private:
  void ActivationTime() override;
};

class EventAction_MakePlayerKinematic : public EventAction {
 public:
  bool isKinematic = false;

 private:
  void ActivationTime() override;
};

/// Takes her off a ladder, if she is on one.
class EventAction_StopPlayerState : public EventAction {
 public:
  enum class StopStateAction { StopClimbingAndFall = 0 };

  StopStateAction action = StopStateAction::StopClimbingAndFall;

  bool EverCompletes() const override { return false; }

 private:
  void ActivationTime() override;
};

/// Allows or forbids jumping or sprinting. She has no double jump.
class EventAction_ActivateDeactivatePlayerAction : public EventAction {
 public:
  enum class CharacterAction { Jump = 0, DoubleJump = 1, Sprint = 2 };

  CharacterAction action = CharacterAction::Jump;
  bool activate = false;

 private:
  void ActivationTime() override;
};

/// Starts one of two actions, and not the others on its object.
class EventAction_DressUpCheck : public EventAction {
 public:
  Ref<EventAction> isDisguisedEventAction, notDisguisedEventAction;

 private:
  void ActivationTime() override;
  GameFlow::GameActions AlsoStarts() const override {
    return {isDisguisedEventAction, notDisguisedEventAction};
  }
};

/// Chooses what she does while she waits. One without a name returns her to her first scheme
/// when its scene begins.
class EventAction_ChangeIdleWaitScheme : public EventAction {
 public:
  std::string idleWaitScheme;

  void OnFirstFrame() override;

 private:
  void ActivationTime() override;
  static Ref<IdleStateBehaviour> IdleBehaviour();
};

}  // namespace VesperinYsra
