#pragma once

#include <vector>

#include "game/common/Flags.h"
#include "game/npc/states/NPCStateBase.h"
#include "game/scripting/EventAction.h"

// Actions that steer people and grid objects, and the view into the other world.

namespace VesperinYsra {

class GridObject;
class GridObjectBaseState;

enum class NPCStateChangeType {
  Specific = 0,           ///< to the first entry
  SingleProbability = 1,  ///< to the first entry; its probability is the percentage in which nothing happens
  MultiProbability = 2,   ///< to an entry drawn by weight
};

class EventAction_NPCStateChange : public EventAction {
 public:
  using NPCProbabilityState = VesperinYsra::NPCProbabilityState;

  Ref<GridNPC> npc;
  NPCStateChangeType changeType = NPCStateChangeType::Specific;
  std::vector<NPCProbabilityState> probabilityStates;
  bool allowSameStateChange = false;     ///< only for Specific
  bool resetDefaultModuleUsage = false;  ///< his next patrol begins as if he were off the grid

  static Ref<NPCStateBase> GetRandomProbabilityState(const std::vector<NPCProbabilityState>& entries) {
    return NPCProbabilityState::Draw(entries);
  }
  static bool IsWithin(int value, int minimum, int maximum) { return value >= minimum && value <= maximum; }

 protected:
  void ActivationTime() override;
};

class EventAction_NPCBehaviourController : public EventAction {
 public:
  enum class Action { None = 0, Targetable = 1, ChangeTransferTime = 2 };

  Ref<StaticNPC> npc;
  Action actions = Action::None;
  bool targetableState = false;
  float transferTime = 1;  ///< seconds

  bool HasAction(Action flags) const;

 protected:
  void ActivationTime() override;
};
FLAGS(EventAction_NPCBehaviourController::Action);

class EventAction_GridObjectController : public EventAction {
 public:
  Ref<GridObject> gridObject;
  Ref<GridObjectBaseState> newState;

 protected:
  void ActivationTime() override;
};

/// Starts or stops the ZoradWorld of its own scene. Never done.
class EventAction_ToggleZoradWorld : public EventAction {
 public:
  bool state = false;
  Ref<SceneObject> targetEnvironemnt;

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
