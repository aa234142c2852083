#pragma once

#include <limits>

#include "engine/animation/AnimatorName.h"
#include "game/common/InputNames.h"
#include "game/player/Character.h"
#include "game/player/states/JumpType.h"

namespace VesperinYsra {

class AnimationGraph;
class AudioProperties;
class Interactable;
class IPlayerState;
class LevelArea;
class Platform_Moving;
class Platform_PressurePlate;
class PlayerHold;
class PlayerStateAttachedToDez;
class PlayerStateClimbing;
class PlayerStateClimbingStairs;
class PlayerStateCrawling;
class PlayerStateFalling;
class PlayerStateGrounded;
class PlayerStateJumping;
class PlayerStateLedging;
class PlayerStateModifier_DressUpBehaviour;
class PlayerStateModifier_ExplorativeBehaviour;
class PlayerStateModifier_LostPiecesBehaviour;
class PlayerStateModifier_TramBehaviour;
class PlayerStateModifier_WeakBehaviour;
class PlayerStateOnBridge;
class PlayerStateOnFence;
class PlayerStateOnRail;
class PlayerStateOnSideStairs;
class PlayerStateZuvi;
class RenderBase;
class Wings;
class Zuvi;

/// How she walks when she walks by herself.
struct WalkManner {
  bool useInput = false;  ///< the stick makes her run, and keeps her going after the arrival
  bool canRun = true;
  float walkThreshold = 1;  ///< so near to the target she walks
  bool targetIsEdge = false;
};

/// How near a walk has come to its end. One for each walk that a script starts.
class WalkProgress {
 public:
  /// In each physics step that she walks: true once she has come no nearer for some seconds.
  bool IsBlocked(float distance);

 private:
  float nearest = std::numeric_limits<float>::infinity();
  float blockedFor = 0;  ///< seconds
};

/// Ysra. She feels the ground, walls and usable things around her in each physics step, reads the player's
/// input, and lets the current movement state act. Others lock her, send her to a place and play animations
/// on her.
class PlayerBehaviour : public Character {
 public:
  enum class FootSplashState { Light, Medium, Heavy };
  /// What follows an automatic walk: true when she arrived, false when the walk was stopped or replaced.
  using AfterWalk = std::function<void(bool arrived)>;

  static constexpr const char* playerTag = "Player";
  static constexpr const char* playerSoundColliderTag = "PlayerSoundCollider";
  static constexpr const char* defaultIdleAnimationState = "Ysra_idle_alert";
  static constexpr float groundCheckRayLength = 4;

  /// The main one, which outlives scene loads; none before the first level.
  static inline Ref<PlayerBehaviour> Instance;

  // --- Movement state (PlayerBehaviour.cpp)
  void SetMovementState(CharacterMovementState newState) override;
  /// Whether the current state may act in this step.
  bool StateUpdateAllowed() const;
  /// In this frame; or just before, while nothing could act because she began to stand, walk or run.
  bool HasPressed(std::string_view action) const;
  bool PlayerLocked() const { return PlayerMovementLocked() || AutoMovement(); }
  /// In the physics step before.
  bool WasGrounded() const { return previousGrounded; }
  bool PlayerMovementLocked() const { return movementLocked || playingEventMovementLocked; }
  bool InLateUpdate() const { return inLateUpdate; }
  AudioProperties* GetAudioProperties();

  // --- Ground (PlayerGround.cpp)
  void CheckForGround(bool filterOutCollision, bool forceCheck);
  void CheckForGroundOnAwake();
  Ref<Collider2D> CheckForCollidedGround(std::vector<Ref<Collider2D>>& candidates) const;
  void CheckForPlatform();
  Ref<Collider2D> CurrentGround() const { return currentGround; }
  void SetCurrentGround(Ref<Collider2D> ground);
  /// A direction turned along the slope, by no more than a limit in degrees.
  static Vector2 GetDirectionVector(Vector2 normal, Vector2 targetDirection, float maxAngle);
  /// Negative infinity where there is none.
  float GetPlayerDistanceToGround();
  Vector2 GetPlayerDirection() const;
  void SnapPlayerToGround(bool snapZ, bool filterOutIgnoredCollision);
  Vector3 SnapPointToPlayerHeight(Vector3 point) const;
  void ResetTopPosition();
  void AssignTopPosition();
  bool IsTopPositionValid() const { return topPositionAssigned; }

  // --- Input axes (PlayerAxes.cpp)
  void AssignAxisInput();
  /// Up or down wins over a direction that is still held. A thumb that drags her along only drifts.
  static bool IsUpOrDown(Vector2 stick);
  bool CanMoveInCurrentDirection() const;
  bool HorizontalAxisIsFree() const;
  void BlockHorizontalAxis();
  void BlockHorizontalAxisPositive() { axisXModifierPositive = 0; }
  void BlockHorizontalAxisNegative() { axisXModifierNegative = 0; }
  void BlockVerticalAxis();
  void BlockVerticalAxisPositive() { axisYModifierPositive = 0; }
  void BlockVerticalAxisNegative() { axisYModifierNegative = 0; }
  void ReverseHorizontalAxisPositive() { axisXModifierPositive = -1; }
  void ReverseHorizontalAxisNegative() { axisXModifierNegative = -1; }
  void ReverseVerticalAxisPositive() { axisYModifierPositive = -1; }
  void ReverseVerticalAxisNegative() { axisYModifierNegative = -1; }
  void ResetHorizontalAxis();
  void ResetHorizontalAxisPositive() { axisXModifierPositive = 1; }
  void ResetHorizontalAxisNegative() { axisXModifierNegative = 1; }
  void ResetVerticalAxis();
  void ResetVerticalAxisPositive() { axisYModifierPositive = 1; }
  void ResetVerticalAxisNegative() { axisYModifierNegative = 1; }

  // --- Walking by herself (PlayerAutoMovement.cpp)
  void MoveToTarget(Vector3 target, bool targetIsEdge);
  void MoveToTarget(Vector3 target, bool useInput, bool canRun, bool targetIsEdge);
  void MoveToTarget(Vector3 target, bool useInput, bool canRun, float walkThreshold, bool targetIsEdge);
  /// Await it: true in the physics step of her arrival, before she is set idle; false, a frame later, when
  /// this walk was stopped or replaced. It never answers to another walk.
  RoutineHandle WalkTo(Vector3 target, const WalkManner& manner);
  RoutineHandle WalkTo(Vector3 target) { return WalkTo(target, DefaultWalkManner()); }
  WalkManner DefaultWalkManner() const;
  /// Walk there, then do this. The follow-up belongs to this walk alone: it hears when the walk is stopped or
  /// replaced, and never answers to another arrival. Without an owner any more, it is dropped.
  void WalkThere(Component& owner, Vector3 target, const WalkManner& manner, AfterWalk then);
  void WalkThere(Component& owner, Vector3 target, AfterWalk then);
  virtual void StopAutomovement();
  void PauseAutoMovement();
  void ResumeAutomovement() { autoMovementPaused = false; }
  bool AutoMovingFromStairs() const { return AutoMovement() && autoMovingFromStairs; }
  bool AutoMovementOnPlatform() const { return AutoMovement() && !useNormalAutoMove; }
  void AutoMovementToTargetOnPlatform(Vector3 platformOffset);
  void MoveByOffset(Vector2 offset);
  void MoveByOffsetFrameDelay(Vector2 offset);
  void MoveByOffsetTimeDelay(Vector2 offset, float waitTime);
  void CancelMoveByOffset() { movementByOffset.Stop(); }

  // --- Locks, body, parents, visibility (PlayerLocks.cpp)
  void LockMovement(bool showVignette, Ref<Component> holder = nullptr);
  void UnlockMovement(bool hideVignette = true);
  /// Talks, thoughts and films hold her each for itself: she is free when the last one lets go.
  void LockPlayingEventMovement(Component& holder, bool isDialog);
  void UnlockPlayingEventMovement(const Component& holder);
  bool IsHeldBy(const Component& holder) const;
  /// The paths of all that lock her, whatever it is: "Court/Hearing/Films, Street/Lift".
  std::string HolderPaths() const;
  void HidePlayer(Ref<Component> holder = nullptr);
  void ShowPlayer();
  void SetShadowValues(float alpha, float duration);
  void StopSetShadowValues() { currentSetShadow.Stop(); }
  void DisablePhysics();
  void EnablePhysics() { rigidBody2D->bodyType = BodyType::Dynamic; }
  void ResetGravity() { rigidBody2D->gravityScale = groundGravityScale; }
  void ResetVelocity() { rigidBody2D->velocity = {}; }
  void FreezeXPosition() { rigidBody2D->freeze = xAndRotation; }
  void SetParent(Transform* parent) { transform->SetParent(parent); }
  void UnParent();
  void ResetMovementToDefault();
  static constexpr Freeze rotationOnly{false, false, true};
  static constexpr Freeze xAndRotation{true, false, true};

  // --- What surrounds her (PlayerProbes.cpp)
  void CheckForObstacleHits();
  bool TouchingObstacle() const;
  bool TouchingHittableObstacle() const;
  Ref<Collider2D> CheckIfUnderGrabable();
  void CheckForInAirObstacleHit();
  void FindInteractionPoints();
  bool InInteractableState() const;
  bool CheckForPlayerInteraction();
  bool TouchingInteractable() const { return bool(currentInteractableHit); }

  // --- Animation and turning (PlayerAnimation.cpp). Await the playing: false when another took its place.
  Routine PlayAnimation(AnimatorName trigger, bool resetTrigger);
  Routine PlayAnimation(AnimatorName state, float normalizedTime);
  void StopWaitForAnimation() { currentWaitForAnimation.Stop(); }
  bool Flip() const { return flip; }
  void SetFlip(bool turn);        ///< asks the animation to turn her
  void FlipCharacter() override;  ///< turns her at once

  // Called by animation clips.
  void FlipFromAnimation(bool forceFlip);
  void TriggerJump(JumpType jumpType);
  void TriggerWingsJump(JumpType jumpType);
  void TriggerActionsFromWingsJump(JumpType jumpType);
  void CheckForPerfectJump();
  void CutTurning();
  void TriggerActionsOnRunStep();
  void TriggerActionsOnSprintStart();
  void StartSprintCooldown();
  void CutLedgeClimbMovement();
  void CutLedgePullUpMovement();
  void CutSoftFallMovement();
  void StartJumpOff();
  void JustLandedOnGround();
  void TriggerAnimaVision();
  void TriggerInteract();
  void InterruptReflectionsTimer();
  void MoveWingsToFront();
  void MoveWingsToBack();
  void SpawnDust();
  void SpawnSand();
  void SpawnSplash(FootSplashState footSplashState);
  void StopCurrentStateCoroutines();
  void MoveByOffsetFromAnimation(const std::string& offset);
  void TrackPlayer();

  // --- Set by the scene
  Ref<AnimationGraph> animationGraph;
  Ref<SceneObject> mouthObject;
  Ref<SpriteRenderer> mouthRenderer;
  Ref<Zuvi> zuvi;
  Ref<Transform> dustPosition;
  Ref<SceneObject> dustParticles;
  float dustParticlesLifetime = 3;
  Ref<Transform> sandPosition;
  Ref<SceneObject> sandParticles;
  float sandPartcilesLifeTime = 3;
  Ref<Transform> splashPositionLight, splashPositionMedium, splashPositionHeavy;
  Ref<Animator> splashGraphics;
  Ref<SpriteRenderer> shadow;
  float wallHitMinGroundDistance = 3;
  float groundPredictionAngle = 25;  ///< how far the slope ray leans forward while she rises
  float groundEdgeDetectMulti = 0.7f;
  LayerMask interactionLayers;
  Ref<Transform> lowerInteractionPoint, upperInteractionPoint;
  float interactableInputThresholdMobile = 0.2f;
  float mobileXThresholdForY = 0.6f;  ///< beyond this the stick points sideways, unless it IsUpOrDown
  Ref<Wings> wings;
  Ref<PlayerStateClimbing> climbingState;
  Ref<PlayerStateGrounded> groundState;
  Ref<PlayerStateCrawling> crawlingState;
  Ref<PlayerStateLedging> ledgingState;
  Ref<PlayerStateOnRail> onRailState;
  Ref<PlayerStateClimbingStairs> climbingStairsState;
  Ref<PlayerStateZuvi> zuviState;
  Ref<PlayerStateJumping> jumpingState;
  Ref<PlayerStateFalling> fallingState;
  Ref<PlayerStateOnFence> onFenceState;
  Ref<PlayerStateOnBridge> onBridgeState;
  Ref<PlayerStateOnSideStairs> onSideStairsState;
  Ref<PlayerStateAttachedToDez> attachedToDezState;
  Ref<PlayerStateModifier_LostPiecesBehaviour> lostPiecesBehaviour;
  Ref<PlayerStateModifier_WeakBehaviour> weakBehaviour;
  Ref<PlayerStateModifier_ExplorativeBehaviour> explorativeBehaviour;
  Ref<PlayerStateModifier_TramBehaviour> tramBehaviour;
  Ref<PlayerStateModifier_DressUpBehaviour> dressUpBehaviour;
  Ref<Collider2D> soundCollisionListener;

  // --- Running values
  Ref<RenderBase> renderBase;
  bool showSandParticles = false;
  bool showSplash = false;
  float animatedSpeed = 1;     ///< units a second on the ground; the animation clips write it
  Vector2 directionVector;     ///< of movement along the ground
  Vector3 topPosition;         ///< where the current fall began
  Ref<Collider2D> LastGround;  ///< what she stood on last
  Ref<Platform_PressurePlate> CurrentGroundPlatform;
  RaycastHit2D groundNormalCheckHit;
  bool canInteract = true;
  float moveValueX = 0, moveValueY = 0;  ///< what the player's input asks for, -1 to 1
  float currentInteractableInputThreshold = 0;
  bool playingEventMovementLocked = false;
  bool playingDialogEventMovementLocked = false;  ///< by a talk, perhaps among others
  bool movementLocked = false;
  Ref<Component> lockedBy;  ///< the latest that locked her, unless that is a PlayerHold
  Ref<IPlayerState> currentState, previousState;
  Ref<Platform_PressurePlate> currentPlatform;
  Ref<Collider2D> currentlyGrabbedCollider;
  bool IgnoreStateAssignment = false;  ///< changes of the movement state leave the components alone
  std::vector<Ref<Collider2D>> colliders;
  Ref<Collider2D> obstacleHitUpper, obstacleHitLower;
  std::vector<Ref<Interactable>> interactableHits;  ///< in reach, one for each button
  Ref<Interactable> currentInteractableHit, previousInteractableHit;
  Ref<LevelArea> ActiveLevelArea;
  Event<Ref<LevelArea>> ActiveAreaChanged;
  bool touchedGroundAfterAwake = false;
  bool autoMovingFromStairs = false;  ///< the running walk leaves side stairs
  bool DelayFrame = false;            ///< the state changed in this frame; it acts from the next one
  float axisXModifierPositive = 1, axisXModifierNegative = 1;
  float axisYModifierPositive = 1, axisYModifierNegative = 1;

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnPhysicsStep() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnQuit() override;
  void OnCollisionStay(const Collision2D& collision) override;

 private:
  friend class PlayerHold;

  /// What was pressed while only a change of her movement state kept it from acting.
  struct DelayedPress {
    std::string_view action;
    uint64_t lastFrame = 0;  ///< in which it still counts
  };
  struct PlayingEventHold {
    Ref<Component> holder;
    bool isDialog = false;
  };

  Ref<IPlayerState> StateOf(CharacterMovementState state) const;
  /// Whether nothing but DelayFrame keeps the current state from acting.
  bool IsFreeToAct() const;
  void KeepDelayedPresses(bool isUsed);
  /// True while free flight takes the whole frame.
  bool DebugKeys();

  void ReportFallOutOfLevel();
  int CastOnGround(Vector2 origin, Vector2 direction, float length);
  void FirstGround(const Collider2D& ground);
  void TakeDepthOf(const Collider2D& ground);

  void LeaveCurrentState();
  void TakeUpState(bool wasWalking);
  Routine AutoMovementToTarget(Vector3 target, WalkManner manner);
  bool HasLandedToWalk();
  Routine WalkOnFeetTo(float targetX, WalkManner manner);
  void StartAutoMovementToTargetOnPlatform(Vector3 target, float walkThreshold);
  /// One physics step of an automatic walk; answers where she will be.
  Vector2 AutoStep();
  void ShowAutoStep(bool runs);
  void Arrive();
  void EndWalk(bool arrived);
  bool IsObstacleOnTheWay(Vector2 offset);
  Routine DelayedMoveByOffset(Vector2 offset, float waitTime);

  void Lock(bool showVignette);
  void Unlock(bool hideVignette);
  void ReleaseFromPlayingEvents();
  Routine FadeShadow(float alpha, float duration);

  Routine TriggerAndWait(int hash, std::string name, bool resetTrigger);
  Routine PlayAndWait(int hash, std::string name, float normalizedTime);
  Routine WaitForAnimation(float normalizedTime);
  Routine WaitForTriggeredAnimation(int triggerHash, bool resetTrigger);
  bool MayJumpFromAnimation() const;

  Ref<AudioProperties> audioProperties;
  Ref<Collider2D> currentGround;
  bool previousGrounded = false;
  Vector2 previousPosition;
  bool flip = false;
  bool assignedStateAfterAwake = false;
  std::array<RaycastHit2D, 50> raycastHits;
  std::array<Ref<Collider2D>, 50> foundGroundColliders;
  std::vector<Ref<Collider2D>> foundGrounds;
  std::array<Ref<Collider2D>, 100> tempObstacleHits;
  std::array<Ref<Collider2D>, 10> tempInteractableObjectHits;
  bool freeMovementDebugMode = false;
  bool inLateUpdate = false;
  /// Until the next frame, while DelayFrame holds back a state that was there before.
  bool pressesWait = false;
  std::array<DelayedPress, 2> delayedPresses{{{InputNames::interact}, {InputNames::zuvi}}};
  std::vector<PlayingEventHold> playingEventHolds;
  bool topPositionAssigned = false;
  bool fellOutOfLevel = false;  ///< in this fall

  bool useNormalAutoMove = true;  ///< off: a moving platform carries the walk on, step by step
  RoutineHandle currentAutoMovement;
  Vector3 platformStartDirectionVector, platformTargetPosition;
  float autoMovePlatformWalkThreshold = 0;
  WalkProgress platformWalk;
  Ref<Component> afterWalkOwner;
  AfterWalk afterWalk;
  RoutineHandle awaitedWalk;
  std::vector<PlayerHold*> holds;  ///< each takes itself out when it ends
  RoutineHandle movementByOffset, currentWaitForAnimation, currentSetShadow;
};

}  // namespace VesperinYsra
