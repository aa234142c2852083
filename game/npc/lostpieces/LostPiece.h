#pragma once

#include "engine/physics/Physics2D.h"
#include "game/npc/lostpieces/LostPieceStates.h"
#include "game/npc/lostpieces/LostPieceTarget.h"

namespace engine {
class Animator;
class SpriteRenderer;
}  // namespace engine

namespace VesperinYsra {

class AudioProperties;
class PlayerStateModifier_LostPiecesBehaviour;

enum class LostPieceStateType { Idle = 0, Chase = 1, Attack = 2, Leech = 3, ExitLight = 4 };
/// The loop that a piece plays for its whole swarm.
enum class AudioSwarmBehaviour { None = 0, Intro = 1, Generic = 2, Cage = 3 };

namespace LostPieceSounds {
inline constexpr const char *hitGround = "lp_hit_ground", *hitLight = "lp_hit_light",
                            *hitCage = "lp_hit_cage";
inline constexpr const char *attackJump = "lp_attack_jump", *scared = "lp_scared";
inline constexpr const char *swarmIntro = "lp_swarm_intro", *swarmGeneric = "lp_swarm_generic";
inline constexpr const char *swarmCage = "lp_swarm_cage", *swarmAttack = "lp_swarm_attack";
inline constexpr const char* swarmCrawl = "lp_swarm_crawl_ysra";
}  // namespace LostPieceSounds

struct LostPieceAnimaSense {
  Ref<LostPieceTarget> Target;           ///< that is hunted
  Ref<CircleCollider2D> circleCollider;  ///< only its radius counts

  float radius() const { return circleCollider ? circleCollider->radius : 0; }
};

/// A small creature that rolls along the ground, hunts what carries anima, clings to the player and flees light.
class LostPiece : public Component {
 public:
  static constexpr const char* wallTag = "Wall";

  LostPieceAnimaSense animaSense;
  Ref<SpriteRenderer> spriteRenderer;
  float pointReachTreshold = 0.05f;
  LayerMask environmentLayers;
  std::vector<Ref<LostPieceTarget>> targets;                  ///< besides the player
  LostPieceStateType ActiveState = LostPieceStateType::Idle;  ///< changed by SetActiveState
  LostPieceIdle idleState;
  LostPieceChase chaseState;
  LostPieceAttack attackState;
  LostPieceLeechPlayer leechPlayerState;
  LostPieceExitLight exitLightState;
  AudioSwarmBehaviour audioSwarmBehaviour = AudioSwarmBehaviour::None;
  bool isInCage = false;  ///< it is heard at the bars, not when it lands
  bool printDebugMessages = false;

  void SetActiveState(LostPieceStateType newState);
  /// Within its sense and with anima: the player, else the nearest; or none.
  Ref<LostPieceTarget> FindClosestTarget() const;
  /// None without a player.
  static Ref<PlayerStateModifier_LostPiecesBehaviour> PlayerModifier();

  // --- For its states
  Ref<Rigidbody2D> body;
  Ref<CapsuleCollider2D> capsule;
  Ref<Animator> animator;
  Vector2 MoveDirection;  ///< along the ground
  float moveSign = 1;
  bool WasPreviouslyGrounded = false, IsGrounded = false, TouchingGround = false;

  void SetMoveSign(float targetX) { moveSign = Sign(targetX - transform->Position().x); }
  bool ReachedTarget(float targetX) const {
    return std::abs(targetX - transform->Position().x) <= pointReachTreshold;
  }
  bool BypassedTarget(float targetX) const {
    return MoveDirection.x * (targetX - transform->Position().x) < 0;
  }
  Vector2 WayTo(const LostPieceTarget& target) const {
    return target.transform->Position() - transform->Position();
  }
  void RollToward(float targetX, float speed);
  /// Has the same effect in slow motion.
  void Push(Vector2 direction, float force, ForceMode mode);
  /// The way that it rolls, unless told otherwise.
  void Spin(float degreesPerSecond);
  void Spin(float degreesPerSecond, RotationDirection direction);
  /// A ray against solid ground and walls, from so far to the right of its middle.
  RaycastHit2D Probe(float offsetX, Vector2 direction, float length) const;
  bool HitsWallInAir(const Collision2D& collision) const;
  void PlaySound(const char* event);
  void SetSoundState(float value);

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnPhysicsStep() override;
  void OnFrame() override { Current().OnFrame(); }
  void OnCollisionEnter(const Collision2D& collision) override { Current().OnCollisionEnter(collision); }
  void OnCollisionStay(const Collision2D& collision) override;
  void OnCollisionExit(const Collision2D& collision) override;
  void OnDisabled() override;
  void OnDestroyed() override;

 private:
  LostPieceBaseState& Current() { return StateOf(ActiveState); }
  LostPieceBaseState& StateOf(LostPieceStateType state);
  void EnterCurrent();
  void SenseGround();
  bool IsEnvironment(const Collider2D& collider) const;

  Ref<AudioProperties> audioProperties;
};

}  // namespace VesperinYsra
