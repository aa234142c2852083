#pragma once

#include "game/scripting/EventAction.h"
#include "game/zuvi/device/Zuvi.h"

// Scripts for anima in the world: its particles, its pipes, and the people who carry it.

namespace VesperinYsra {

class AnimaPipe;
class StaticNPC;

/// Sends a stream of particles from one object to another, and is done after its last interval.
class EventAction_ShootAnimaParticles : public EventAction {
 public:
  Ref<SceneObject> particleTemplate;  ///< with an AnimaParticle
  Ref<Transform> source, target;
  std::string sortingLayerName;  ///< Default where it is empty
  int sortingOrder = 0;          ///< the particles lie one above it
  float particleFlyTime = 1, particleShootInterval = 0.2f, particleShootDuration = 3;  ///< seconds

 protected:
  void ActivationTime() override { Restart(currentAnimaParticleShooter, ShootAnimaParticles()); }

 private:
  Routine ShootAnimaParticles();
  void ShootOneAnimaParticle();

  RoutineHandle currentAnimaParticleShooter;
};

/// Says what the Zuvi may do with a person next.
class EventAction_ChangeZuviTargetState : public EventAction {
 public:
  Ref<StaticNPC> npc;
  Zuvi::ZuviTargetState newState = Zuvi::ZuviTargetState::Distillable;

 protected:
  void ActivationTime() override;
};

class EventAction_PipeController : public EventAction {
 public:
  enum class PipeAction { Emptying = 0, Filling = 1, StopFlow = 2 };

  PipeAction pipeAction = PipeAction::Emptying;
  Ref<AnimaPipe> animaPipe;
  float flowSpeed = 1;

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
