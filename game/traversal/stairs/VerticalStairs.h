#pragma once

#include <vector>

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

class Bridge;
class DepthReverb;
class EdgeSnapper;
class PlayerStateClimbingStairs;
class RuntimeSpriteSorter;
class VerticalStairs;

/// One end of stairs that lead into the picture. She walks to it for as long as its button is held.
class VerticalStairsTrigger : public Interactable {
 public:
  Ref<EventAction> activateWhenArrivedAtTarget;  ///< she begins to climb here
  Ref<EventAction> activateWhenReachedTop;       ///< of the upper end: she leaves the flight there
  Ref<EventAction> activateWhenReachedBottom;    ///< of the lower end
  bool upper = false;
  float climbTime = 3;  ///< kept with the level, not read
  Event<> OnStartedWalkingOnStairs;
  Ref<Bridge> connectedBridge;  ///< she goes on over it without a stop

  float zTarget = 0;  ///< the depth at the other end
  Ref<VerticalStairs> verticalStairsParent;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void OnFirstFrame() override;

 private:
  Routine WalkToStairs(Ref<PlayerBehaviour> player);
  Routine CheckForInterruptedInput(Ref<PlayerBehaviour> player, RoutineHandle walk);
  void ArrivedAtStairs(PlayerBehaviour& player);
};

/// Stairs that lead up into the picture. Their steps count from the top.
class VerticalStairs : public Component {
 public:
  bool climbOppositeSide = false;  ///< she faces the audience on the way up
  bool faceRightOnExit = true;     ///< unless she walks off sideways
  Ref<VerticalStairsTrigger> upperTrigger, lowerTrigger;
  Ref<EventAction> actionsOnGoingUp, actionsOnGoingDown;  ///< when her direction changes
  float stairEndWaitTime = 3;                             ///< seconds until she leaves an end by herself
  bool triggerActionsOnStep = true;
  int triggeringStepNumber = 0;
  Ref<EventAction> actionsOnStepUp, actionsOnStepDown;
  bool snapGround = true;   ///< kept with the level, not read
  bool snapSorting = true;  ///< she is sorted for the other end during the whole climb
  bool useZTarget = true;   ///< her depth follows the flight
  float upperZTarget = 0, lowerZTarget = 0;
  bool zTargetsFromTriggers = false;  ///< for templates, which do not know at which depth they will stand
  float cameraFollowSpeedX = 1, cameraFollowSpeedY = 1, cameraFollowSpeedZ = 1;
  Ref<DepthReverb> depthReverb;
  float depthReverbSmoothSpeed = 0.2f;  ///< the part of the way to her depth that it makes in 1/60 s
  Ref<EdgeSnapper> upperTriggerEdgeSnapper, lowerTriggerEdgeSnapper;  ///< for level tools

  std::vector<Vector3> stepPoints;  ///< for level tools
  Ref<PlayerBehaviour> activatingPlayer;
  bool triggeredActionsOnStepUp = false, triggeredActionsOnStepDown = false;

  // --- Called by the player's state
  void StartedClimbing(Ref<PlayerBehaviour> player);
  void SnapAtTop();
  void SnapAtBottom();
  void StopReverbInterpolation();
  void StopStairMovement();
  /// Each direction runs its actions once, until the other one has run. Not for clones.
  void TriggerActionsOnReachedStepUp(int currentStepIndex);
  void TriggerActionsOnReachedStepDown(int currentStepIndex);
  void ResetVariables() { triggeredActionsOnStepUp = triggeredActionsOnStepDown = false; }

  /// The top first; there are at least two.
  std::vector<Vector3> StepsFor(const PlayerStateClimbingStairs& state) const;
  /// Fills `stepPoints`, for the main player.
  void CalculateSteps();

  void OnFirstFrame() override;
  void OnDisabled() override { StopReverbInterpolation(); }

 private:
  void ClimbingStairsState_ChangedDirectionUp();
  void ClimbingStairsState_ChangedDirectionDown();
  void SnapAtEnd(float depth);
  Routine FollowWithReverb();

  Ref<RuntimeSpriteSorter> playerSpriteSorter;
  float depthReverbZValue = 0;
  RoutineHandle depthReverbRoutine;
};

}  // namespace VesperinYsra
