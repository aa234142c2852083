#pragma once

#include <vector>

#include "game/scripting/Interactable.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/effects/DepleterParticles.h"

namespace VesperinYsra {

/// A station that sets the Zuvi to its own amount: a tap that fills it, or a drain that empties it.
class ZuviGate : public Interactable, public GradualShot {
 public:
  Zuvi::AnimaAmount animaAmount = Zuvi::AnimaAmount::Empty;
  float time = 1;                                    ///< seconds in which the Zuvi changes
  std::vector<Ref<ParticleSystem>> particleSystems;  ///< played at every use
  Ref<EventAction> actionsOnParticlesHitTarget;      ///< one fly time after each particle was shot

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void StartAnimaParticleShooter();
  void StopAnimaParticleShooter() { currentAnimaParticleShooter.Stop(); }
  void TriggerActions();

  void OnFirstFrame() override;

 private:
  void OnParticleShot() override;
};

}  // namespace VesperinYsra
