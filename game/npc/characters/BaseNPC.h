#pragma once

#include "engine/animation/AnimatorName.h"
#include "game/npc/characters/StaticNPC.h"

namespace engine {
class Animator;
class CircleCollider2D;
}  // namespace engine

namespace VesperinYsra {

class AudioProperties;
class NPCStateBase;

struct Sensory {
  bool enabled = true;
};

struct Vision : Sensory {
  Vector3 eyesPosition;  ///< in his own space
  float sightDistance = 1;
  float sightUpperLim = 60, sightLowerLim = -60;  ///< degrees
};

struct Awareness : Sensory {
  Ref<Transform> player;  ///< while she is inside his trigger
  Ref<CircleCollider2D> col;

  bool isAware() const { return bool(player); }
};

/// Somebody with senses, an animator and a state that drives him.
class BaseNPC : public StaticNPC {
 public:
  float gridPointTresshold = 0.01f;  ///< nearer than this is arrived
  Vision vision;
  Awareness awareness;
  Ref<Animator> m_animator;
  Ref<NPCStateBase> activeState;  ///< as set by the scene: the one that he starts in
  bool OnGrid = false;            ///< he has reached or passed a point

  /// Before his first frame, it only chooses the state that he starts in. Somebody grey keeps his.
  virtual void ChangeState(Ref<NPCStateBase> newState, bool allowSameStateChange);
  /// How many changes of state are under way, one inside the other.
  int TransitionDepth() const { return transitionDepth; }

  /// Beside his animator; added there if it is missing.
  AudioProperties* GetAudioProperties();
  bool IsAnimated() const;
  /// Without a name, or while he is not animated, it does nothing.
  void SetAnimatorTrigger(AnimatorName trigger);

  /// A direction at right angles to him counts as faced.
  bool IsFacing(Vector3 targetDirection) const { return Dot(targetDirection, FacingAxis()) >= 0; }
  // Both set OnGrid when they are true.
  bool ReachedTarget(Vector3 targetPos);
  bool BypassedTarget(Vector3 targetPos, Vector3 moveDir);

  static Vector3 GetDiskPoint(Vector3 center, float radius, float angle);
  Vector3 GetVisionUpperWorldDirection() const { return SightDirection(vision.sightUpperLim); }
  Vector3 GetVisionLowerWorldDirection() const { return SightDirection(vision.sightLowerLim); }
  float GetVisionAngle() const { return vision.sightUpperLim - vision.sightLowerLim; }

  void OnFirstFrame() override;

 private:
  friend class NPCStateBase;

  Vector3 FacingAxis() const;
  Vector3 SightDirection(float angle) const;

  Ref<AudioProperties> audioProperties;
  Ref<NPCStateBase> enteringState;  ///< while its OnEnter runs, and activeState is still the old one
  int transitionDepth = 0;
  bool hasStarted = false;
};

}  // namespace VesperinYsra
