/*
 * Sets the Zuvi to the gate's own amount when used and shows the flow as a series of single
 * particles. StartActivation changes the device and starts the shooter; each shot then reports
 * back through OnParticleShot, which schedules the scripted actions.
 */
#include "game/zuvi/targets/ZuviGate.h"

#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(ZuviGate, Interactable) {
  FIELD(animaAmount);
  FIELD(time);
  FIELD(depleterPosition);
  FIELD(animaGradualParticle);
  FIELD(gradualParticleFlyTime);
  FIELD(gradualShootInterval);
  FIELD(particleEmitDuration);
  FIELD(particleSystems);
  FIELD(actionsOnParticlesHitTarget);
  OPERATION(StartAnimaParticleShooter);
  OPERATION(StopAnimaParticleShooter);
}

void ZuviGate::OnFirstFrame() {
  Interactable::OnFirstFrame();
  FindDepleterPosition(*transform);
}

void ZuviGate::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  for (const Ref<ParticleSystem>& system : particleSystems) system->Play();
  Zuvi& zuvi = *Zuvi::Instance;
  // Both the present amount and the one to be saved must match before the change is skipped; the
  // particle systems have played by then.
  if (zuvi.animaAmount == animaAmount && zuvi.AmountToSave() == animaAmount) return;
  // A script that uses the gate names no caller.
  (caller ? *caller->zuvi : zuvi).SetAnimaAmount(animaAmount, time);
  StartAnimaParticleShooter();
}

void ZuviGate::StartAnimaParticleShooter() {
  const Ref<Transform> device = Zuvi::Instance->zuviPosition;
  // A filling gate shoots toward the device, a draining one away from it.
  Restart(currentAnimaParticleShooter, animaAmount == Zuvi::AnimaAmount::Full
                                           ? Shoot(depleterPosition, device)
                                           : Shoot(device, depleterPosition));
}

// Each shot schedules its own call, so stopping the shooter does not take back actions for
// particles already in flight.
void ZuviGate::OnParticleShot() { CallLater(gradualParticleFlyTime, &ZuviGate::TriggerActions); }

void ZuviGate::TriggerActions() { ActivateAllGameActions(actionsOnParticlesHitTarget); }

}  // namespace VesperinYsra
