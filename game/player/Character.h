#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/object/Layers.h"
#include "engine/physics/Physics2D.h"
#include "engine/physics/Rigidbody2D.h"
#include "game/common/Engine.h"

namespace engine {
class Animator;
class SpriteRenderer;
}  // namespace engine

namespace VesperinYsra {

class CharacterSoundManager;

/// A body that walks: its colliders and probe points, its animation, and what it tells others.
class Character : public Component {
 public:
  /// The numbers are what the animator gets as "MovementState".
  enum class CharacterMovementState {
    Idle = 0,
    Running = 2,
    Crawling = 3,
    Jumping = 6,
    Falling = 9,
    Climbing = 10,
    OnLedge = 11,
    ZuviDefault = 12,
    Sprinting = 16,
    MovementTransition = 17,
    Walking = 18,
    SoftFall = 19,
    ClimbingStairs = 20,
    Hanging = 21,
    OnFence = 22,
    OnBridge = 23,
    OnSideStairs = 24,
    ZuviDistilling = 27,
    ZuviInstilling = 28,
    ZuviControlling = 29,
    AttachedToDez = 30,
    Unknown = 31,
  };
  using CharacterEvent = Event<Character&>;
  using Tags = std::vector<std::string>;
  using LayerNames = std::vector<std::string>;

  bool showGizmos = false;
  bool isClone = false;            ///< an extra body of the player, never the main one
  CharacterEvent ArrivedAtTarget;  ///< an automatic walk ended there
  CharacterEvent Flipped;          ///< turned around
  CharacterEvent AnimationFinished;
  CharacterEvent MovementLocked;
  CharacterEvent MovementUnLocked;
  CharacterEvent MovementStateChanged;
  CharacterMovementState movementState = CharacterMovementState::Idle;
  CharacterMovementState previousMovementState = CharacterMovementState::Idle;

  Ref<CharacterSoundManager> soundManager;
  Ref<BoxCollider2D> bodyCollider;
  Ref<CircleCollider2D> legsCollider;  ///< probes see only what this one touches
  Ref<BoxCollider2D> defaultBodycollider;
  float characterHeight = 0;
  float characterGroundOffset = 0;  ///< from the lowest point of the legs to the pivot
  float autoMoveWalkThreshold = 1;  ///< so near to the target an automatic move walks
  float automovementFallThreshold = 0.5f;
  float groundGravityScale = 1;
  bool inheritPosition = false;
  bool facingRight = true;
  bool grounded = false;
  bool doingAction = false;

  Ref<Transform> groundCheck, groundCheckGrounded, groundCheckInAir;
  float groundCheckRadius = 0.2f;
  LayerMask groundLayers;
  Ref<Transform> grabCheck;
  float grabRadius = 0.1f;
  Ref<Transform> obstacleCheckUpperTop, obstacleCheckUpperBottom;
  Ref<Transform> obstacleCheckLowerTop, obstacleCheckLowerBottom;
  LayerMask obstacleLayers;
  Ref<Transform> underEdgeCheckUpper, underEdgeCheckLower;

  Ref<SpriteRenderer> spriteRenderer;
  Ref<Animator> characterAnimator;
  bool autoMovement = false;
  bool autoMovementPaused = false;
  Ref<Rigidbody2D> rigidBody2D;

  bool AutoMovement() const { return autoMovement || autoMovementPaused; }
  void SetAutoMovement(bool on);

  void OnCreated() override;
  virtual void SetMovementState(CharacterMovementState /*newState*/) {}
  virtual void FlipCharacter() {}
  virtual void CharacterArrivedAtTargetEvent() { ArrivedAtTarget(*this); }
  void FlippedEvent() { Flipped(*this); }
  void AnimationFinishedEvent() { AnimationFinished(*this); }
  void MovementLockedEvent() { MovementLocked(*this); }
  void MovementUnlockedEvent() { MovementUnLocked(*this); }
  void MovementStateChangedEvent() { MovementStateChanged(*this); }

  // Called by animation clips.
  void SetMovementStateAni(int state);
  void SetMovementStateDebug(CharacterMovementState state);
  void AnimationDone() { AnimationFinishedEvent(); }
  void StopVibration();

  static LayerMask CreateLayerMask(const LayerNames& names);
  /// The first collider in an area or circle that carries one of the tags and touches this character.
  Ref<Collider2D> CheckForEnvironmentLayer(Vector2 upper, Vector2 lower, const Tags& tags);
  Ref<Collider2D> CheckForEnvironmentLayer(Vector2 upper, Vector2 lower, const Tags& tags,
                                           const LayerNames& layers);
  Ref<Collider2D> CheckForEnvironmentLayer(Vector2 position, float radius, const Tags& tags);
  Ref<Collider2D> CheckForEnvironmentLayer(Vector2 position, float radius, const Tags& tags,
                                           const LayerNames& layers);
  const std::vector<Ref<Collider2D>>& CheckForEnvironmentLayers(Vector2 upper, Vector2 lower,
                                                                const Tags& tags, const LayerNames& layers);

 protected:
  LayerNames environmentLayers{"EnvironmentLayer"};
  std::array<Ref<Collider2D>, 50> layerHits;
  std::vector<Ref<Collider2D>> foundLayers;

 private:
  const std::vector<Ref<Collider2D>>& Matches(int found, const Tags& tags);
};

}  // namespace VesperinYsra
