#pragma once

#include "engine/object/Layers.h"
#include "game/player/Character.h"
#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

class EdgeArea;
class GameAction;

/// Standing, walking, running and sprinting. The stick only chooses among them: the animation that follows
/// says how fast she goes. From here she comes to everything else: edges, ladders, fences, stairs, jumps.
class PlayerStateGrounded : public IPlayerState {
 public:
  enum class lookDirection { Up, Down, Straight };

  bool canRun = true;
  bool canSprint = true;
  float moveTransitionMaxVelocityX = 3;
  float runEdgeFallVelocityX = 1;  ///< when she leaves the ground without a jump
  float runThreshold = 0.8f;       ///< of the stick; the keyboard pushes it all the way
  float walkThreshold = 0.2f;
  float sprintCooldownTime = 3;
  Ref<Transform> sprintTurnAreaUpper, sprintTurnAreaLower;  ///< free, or she cannot turn out of a sprint
  Ref<GameAction> triggerOnRunStep, triggerOnSprintStart, triggerOnSprintStop;
  float lookAroundThreshold = 0.8f;
  std::vector<AnimatorStateName> allowedLookAroundStates;
  bool useMainControlsForLookAround = false;
  int frameSkipCount = 10;     ///< physics steps that a run lasts after the stick went back a little …
  int frameSkipIdleCount = 4;  ///< … or all the way
  float runThresholdMobile = 0.3f;
  float walkThreholdMobile = 0.1f;
  float sprintThresholdMobile = 0.9f;

  bool playedUniqueIdleAnimation = false;  ///< the one that fits how she came here
  bool mobileWalkEnabled = false;          ///< the button that walks on is held
  bool lookAnimationEnabled = true;
  lookDirection currentLookDirection = lookDirection::Straight;
  bool runningInAir = false;  ///< over the end of the ground, and can still jump

  void SetCanRun(bool on);
  bool OnEdge() const { return onEdge; }
  void LeftEdge();
  /// She has come exactly where she shall be: stopping takes no further step.
  void StayInPlace();
  void StartSprintCooldown();
  void EnableSprint() { sprintCooldown = false; }
  void CheckForGroundRestrictions();
  void GroundMovement();
  /// Puts her where a jump over this edge begins.
  void CheckForPerfectJump();
  /// Takes her onto the stairs that she stands before, if there are any.
  bool CheckForStairs();

  // Called by animation clips, through the player.
  void CutTurning();
  void TriggerActionsOnRunStep();
  void TriggerActionsOnSprintStart();

  void StartState() override;
  void FixedUpdateState() override;
  void UpdateState() override;
  void LateUpdateState() override;
  void ResetState() override;
  void UpdateWalkButton();  ///< in each frame, whatever her state is
  bool ShowsInteraction() const override { return true; }
  bool AllowsInteraction() const override { return true; }

  void OnFirstFrame() override;

 private:
  // Moving (PlayerStateGrounded.cpp)
  void RequestTurn();
  float MoveSpeed();
  bool CanMobileWalk();
  void CalculateMovementState(float currentMoveSpeed);
  bool SprintInput(float currentMoveSpeed) const;
  Vector2 Sink() const;
  void TriggerActionsOnSprintStop();
  bool CheckForJump();
  void LookAround();
  void PlayLookAnimation();
  Routine FlipAtEndOfFrame();

  // Edges, and what begins here (PlayerGroundEdges.cpp)
  void CheckForEdgeBehaviour(bool ignoreWings);
  Ref<Collider2D> CheckForEdgeCollider();
  Routine PlayEdgeStop(Ref<EdgeArea> area);
  void EdgeSlip(Ref<EdgeArea> area);
  Routine SlippingOfEdge(Ref<EdgeArea> area);
  void JumpOffEdge();
  void OpenJumpWindow(float duration);
  void CloseJumpWindow();
  void CancelRunningInAir();
  bool FallOverEdge();
  bool CheckForSmallClimb();
  bool CheckForPullDown();
  bool CheckForFenceClimb();

  float currentWalkThreshold = 0, currentRunThreshold = 0;  ///< of the device in use
  bool sprintCooldown = false;
  bool staysInPlace = false;
  Ref<Collider2D> sprintTurnHit;
  bool lookAroundInputReset = false;  ///< the stick must come back before it counts
  bool calculateMovementDelay = false;
  int frameDelayCounter = 0, frameDelayIdleCounter = 0;

  Ref<EdgeArea> edgeArea;  ///< under her feet
  bool onEdge = false;     ///< balances on it
  bool inEdgeTransition = false;
  RoutineHandle edgeStopMovement;
};

}  // namespace VesperinYsra
