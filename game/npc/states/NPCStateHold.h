#pragma once

#include "engine/object/TypeTable.h"
#include "game/npc/grid/HoldConditions.h"
#include "game/npc/states/NPCStateBase.h"

namespace VesperinYsra {

class GridObject;
class Ubereact;

enum class ExitStateOptions { Previous = 0, Specific = 1, Random = 2, Probability = 3 };

/// He stands, until a time, his animation or some actions are over.
class NPCStateHold : public NPCStateBase {
 public:
  ForceLookDirection lookDirection = ForceLookDirection::None;
  Ref<Transform> lookObject;
  HoldState holdType = HoldState::Infinite;
  bool useUnscaledTime = false;
  float holdTime = 2, holdMax = 10;  ///< seconds; InRange draws between the two
  AnimatorParameterName animationTriggerHash;
  Ref<Ubereact> onStartUbereact, onEndUbereact;
  ExitStateOptions exitStateOptions = ExitStateOptions::Previous;
  std::vector<NPCProbabilityState> exitStates;  ///< Specific takes the first
  std::vector<Ref<EventAction>> conditions;
  Ref<NPCStateBase> sawPlayer, lostPlayer;  ///< not read

  float timePassed = 0;

  void HoldTimePassed();

  void OnEnter() override;
  void UpdateState() override;
  void OnExit() override;

 private:
  bool IsOver() const;
  Ref<NPCStateBase> ChooseExitState() const;

  HoldConditions completed;
  float duration = 0;  ///< of this hold
  uint64_t enteredFrame = 0;
  bool hasNoExit = false;
};

/// He waits until one of some platforms comes to a point, and then rides on it.
class NPCStateWaitPlatform : public NPCStateBase {
 public:
  Ref<NPCStateBase> nextState;
  Ref<GridPoint> pickupPoint;
  std::vector<Ref<GridObject>> grabbablePlatforms;

  void OnEnter() override;
  void UpdateState() override {}
  void OnExit() override;

 private:
  void Platform_ReachedPoint(GridPoint& point, GridObject& platform);
};

}  // namespace VesperinYsra
