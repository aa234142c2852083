#pragma once

#include <string>
#include <vector>

#include "engine/animation/StateBehaviour.h"
#include "game/player/Character.h"

namespace VesperinYsra {

class PlayerBehaviour;

/// On the player's idle state: what she does while she waits. A scheme lists her small habits; the first one
/// after a movement can tell of that movement.
class IdleStateBehaviour : public StateBehaviour {
 public:
  struct IdleAnimation {
    std::string stateName;
    float probability = 0.5f;
    float minTime = 5, maxTime = 5;  ///< seconds before it plays
  };
  struct IdleTriggerableAnimation {
    std::string stateName;
    float probability = 0.5f;
  };
  struct IdleWaitScheme {
    std::string schemeName;
    bool isDefault = false;
    std::vector<IdleAnimation> idleAnimations;
    std::vector<IdleTriggerableAnimation> triggerableAnimations;  ///< for "Interact" with nothing to use
  };
  struct IdleState {
    Character::CharacterMovementState previousMovementState = Character::CharacterMovementState::Idle;
    std::vector<IdleAnimation> idleAnimations;
  };

  float probabilityCheckTimer = 10;  ///< seconds until she thinks again when nothing came to her mind
  std::vector<IdleWaitScheme> idleWaitSchemes;
  std::vector<IdleState> idleStates;
  bool CanTriggerInteractionIdle = true;

  /// A name that no scheme has changes nothing.
  void ChangeCurrentIdleScheme(const std::string& name);
  void RemoveCurrentIdleScheme();
  std::string GetCurrentIdleSchemeName() const {
    return currentIdleScheme ? currentIdleScheme->schemeName : "";
  }

  void OnCreated() override;
  void OnStateEnter(const AnimatorState& state) override;
  void OnStateFrame(const AnimatorState& state) override;
  void OnStateExit(const AnimatorState&) override { CancelAll(); }

 private:
  bool MayIdle() const;
  void ActivateIdleState();
  void PlayFromScheme();
  bool QueueFrom(const std::vector<IdleAnimation>& animations);
  void TriggerInteractionIdle();
  void StartProbabilityCheck();
  void CancelAll();

  Ref<PlayerBehaviour> player;
  int idlePathHash = 0;
  const IdleWaitScheme* currentIdleScheme = nullptr;
  /// Either the wait for a chosen animation, or the wait for the next choice.
  RoutineHandle queuedAnimation, probabilityCheck;
  bool isQueued = false, isChecking = false;

  static Routine PlayLater(Ref<IdleStateBehaviour> self, std::string state, float delay);
  static Routine CheckLater(Ref<IdleStateBehaviour> self);
};

}  // namespace VesperinYsra
