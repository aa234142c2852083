#pragma once

#include <string>

#include "engine/object/TypeTable.h"
#include "game/npc/grid/HoldConditions.h"
#include "game/npc/states/NPCStateBase.h"

namespace VesperinYsra {

class Ubereact;

/// What happens at a checkpoint of a patrol, in this order.
struct OnReachCheckpointEventData {
  bool triggerUbereact = false;
  Ref<Ubereact> ubereact;
  bool triggerActionOnEnter = false;
  Ref<EventAction> actionsOnEnter;

  bool hold = false;
  float holdTime = 0;                       ///< seconds; 0: until his state is changed
  AnimatorParameterName holdAnimationHash;  ///< a trigger
  ForceLookDirection forceLookDirection = ForceLookDirection::None;
  Ref<Transform> lookTarget;

  bool changeState = false;
  Ref<NPCStateBase> newState;
  int newStateChance = 100;  ///< percent

  bool triggerActionOnExit = false;
  Ref<EventAction> actionsOnExit;
  /// He leaves when each has completed, now or at an earlier visit.
  std::vector<Ref<EventAction>> conditions;
  bool continueOnComplete = false;  ///< not read

  HoldConditions conditionsTracker;

  bool infHold() const { return Near(holdTime, 0); }
  bool hasEventActionConditions() const { return !conditions.empty(); }
};

namespace NPC {
/// A stop of a patrol. The CheckPoint of saved games is another thing.
struct Checkpoint {
  std::string name = "unnamed";
  Ref<GridPoint> point;
  bool trigger = false;  ///< its eventData counts
  OnReachCheckpointEventData eventData;
};
}  // namespace NPC

/// Walks from checkpoint to checkpoint by the shortest routes, round and round or back and forth, and crosses
/// each connection as the movetable says. Each time it is entered it begins with its first checkpoint.
class NPCStatePatrol : public NPCStateBase {
 public:
  std::vector<NPC::Checkpoint> checkpoints;  ///< reversed at each end, when he goes back and forth
  bool loop = true;
  bool useDefaultModuleOnEnter = true;
  Ref<NPCStateBase> sawPlayer, lostPlayer;  ///< not read

  int checkPointsTargetIdx = 0;
  GridPath path;  ///< to that checkpoint
  int targetIdxGP = 0;
  Ref<GridPoint> targetGP;

  bool NoPath() const { return path.empty(); }
  bool PingPong() const { return !loop; }

  void OnEnter() override;
  void UpdateState() override;
  void OnExit() override;
  /// A change to itself starts it anew.
  void ChangeState(Ref<NPCStateBase> newState) override;

  void OnDeactivated() override;

 private:
  Routine BehaviourUpdate();
  Routine FindRoute(Ref<GridPoint> from);
  void JoinGrid();
  void SkipPointBehind();
  void ApplyDefaultModule();
  void BlendDepthReverb();
  NPC::Checkpoint& PassCheckpoint();
  bool HasNowhereToGo() const;
  Routine RunEvent(OnReachCheckpointEventData* event);
  void BeginHold(const OnReachCheckpointEventData& event);
  /// Ends the routine when an action that it started has changed his state.
  void ThrowIfLeft(int entry) const;
  Routine CrossNextConnection();
  Routine Jump();
  Routine PlayJumpPhase(AnimatorName trigger, bool hasFixedTime, float fixedTime);
  Routine Teleport();

  RoutineHandle activeBehaviourUpdate;
  RouteFinder routes;
  Vector3 moveDirection;
  Ref<Transform> lookObject;  ///< faced during a hold
  int entries = 0;            ///< counts up each time it is entered or left
  bool hasEndedLap = false;
  bool isUnderWay = false;  ///< the routine has not come to its own end
  bool wasCutOff = false;   ///< the object was switched off meanwhile, or was so from the start
};

}  // namespace VesperinYsra
