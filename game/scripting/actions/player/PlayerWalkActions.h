#pragma once

#include "game/scripting/EventAction.h"

namespace VesperinYsra {

class BaseNPC;
class Character;

// Each of these completes when its own walk arrives, and never when that was stopped or replaced.

/// Walks the player to a point.
class EventAction_MoveCharacterToPosition : public EventAction {
 public:
  bool canRun = true;
  float minWalkDistanceToTarget = 1;  ///< so near to it she walks
  bool onStartTriggerIdle = false;    ///< ends whatever her animator plays
  bool lookLeft = false;              ///< when she is there
  bool showVignette = true;
  Vector3 localTargetPosition{2, 0, 0};

  Vector3 GetWorldTargetPosition() const { return transform->ToWorld(localTargetPosition); }
  void CancelEventAction() override;
  void OnDeactivated() override;

 private:
  void ActivationTime() override { Restart(walk, Walk()); }
  Routine Walk();
  void OnTargetReached(Character& character);
  void BreakOff();
  void HideVignette();

  RoutineHandle walk;
  bool isWalking = false;
};

/// Walks the player beside a person, and turns her to him.
class EventAction_MovePlayerToNPC : public EventAction {
 public:
  enum class Side { Left = 0, Right = 1 };

  Ref<BaseNPC> npc;
  Side side = Side::Left;

 private:
  void ActivationTime() override { Restart(walk, Walk()); }
  Routine Walk();
  void HandleArrivedAtTarget(Character& character);

  RoutineHandle walk;
};

}  // namespace VesperinYsra
