/*
 * Changes particle systems and the effects of the player's steps. The two colour actions override
 * Activate and either set the value at once or start a blend, registered per target so that a
 * newer change replaces the older. The remaining actions work in ActivationTime and complete
 * immediately.
 */
#include "game/scripting/actions/effects/ParticleActions.h"

#include "engine/particles/ParticleSystem.h"
#include "game/player/PlayerBehaviour.h"
#include "game/rendering/vision/AnimaVisionParticles.h"

namespace VesperinYsra {

COMPONENT(EventAction_ParticleColorOverLifetime, EventAction) {
  FIELD(particleSystem);
  FIELD(gradient);
  FIELD(changeAnimaColor);
  FIELD(instant);
  FIELD(interpolationTime);
}

COMPONENT(EventAction_ParticleMain, EventAction) {
  FIELD(particleSystem);
  FIELD(startColor);
  FIELD(useUnscaledDeltaTime);
}

COMPONENT(EventAction_ParticleController, EventAction) {
  FIELD(ps);
  FIELD(particlesSystems);
  FIELD(action);
  FIELD(emitCount);
}

COMPONENT(EventAction_ActivateDeactivateGroundParticles, EventAction) {
  FIELD(groundParticles);
  FIELD(activate);
}

COMPONENT(EventAction_ActiveDeactiveFootSplash, EventAction) {
  FIELD(action);
  FIELD(splashYOffset);
}

// --- Colours

/// The last change of each gradient, whoever started it.
static Global<RoutinePerTarget> gradientChanges;

void EventAction_ParticleColorOverLifetime::Activate(Ref<PlayerBehaviour> caller) {
  const ActivationLink link(*this);
  if (!link.mayStart || EndsWithout(particleSystem)) return;
  EventAction::Activate(caller);
  if (instant) {
    // A blend still running would overwrite the new gradient at its next step, so it is stopped
    // first.
    gradientChanges.Stop(GradientOwner());
    ChangedGradient() = gradient;
    ActionCompleted();
  } else if (object->IsActiveInHierarchy()) {
    gradientChanges.Restart(*this, GradientOwner(), InterpolateGradient());
  }
}

// With changeAnimaColor set, an AnimaVisionParticles must be beside the particle system, as the
// result is dereferenced unchecked.
const Component& EventAction_ParticleColorOverLifetime::GradientOwner() const {
  if (changeAnimaColor) return *particleSystem->GetComponent<AnimaVisionParticles>();
  return *particleSystem;
}

Gradient& EventAction_ParticleColorOverLifetime::ChangedGradient() const {
  return changeAnimaColor ? particleSystem->GetComponent<AnimaVisionParticles>()->animaColorOverLifetime
                          : particleSystem->colorOverLifetime.gradient;
}

Routine EventAction_ParticleColorOverLifetime::InterpolateGradient() {
  // A copy, because the blend overwrites the gradient in place; each step must start from the
  // original keys and not from the previous result.
  const Gradient start = ChangedGradient();
  // Keys are blended in pairs by index, which needs equal numbers on both sides.
  if (start.colors.size() != gradient.colors.size() || start.alphas.size() != gradient.alphas.size()) {
    ChangedGradient() = gradient;
    co_return;
  }
  Gradient blend = start;
  co_await Tween(interpolationTime, Time::UnscaledClock(), [&](float progress) {
    // The system may be destroyed while the blend runs.
    if (!particleSystem) return;
    for (size_t i = 0; i < blend.colors.size(); ++i) {
      const Gradient::ColorKey &from = start.colors[i], &to = gradient.colors[i];
      // Positions move along with colours: a key going from 0.2 to 0.6 is at 0.4 when progress is
      // 0.5.
      blend.colors[i] = {Lerp(from.time, to.time, progress), Lerp(from.color, to.color, progress)};
    }
    for (size_t i = 0; i < blend.alphas.size(); ++i) {
      const Gradient::AlphaKey &from = start.alphas[i], &to = gradient.alphas[i];
      blend.alphas[i] = {Lerp(from.time, to.time, progress), Lerp(from.alpha, to.alpha, progress)};
    }
    ChangedGradient() = blend;
  });
}

void EventAction_ParticleMain::Activate(Ref<PlayerBehaviour> caller) {
  const ActivationLink link(*this);
  if (!link.mayStart || EndsWithout(particleSystem)) return;
  EventAction::Activate(caller);
  // With the property disabled, the activation changes no colour and doesn't complete the action.
  if (!startColor.enabled) return;
  if (startColor.instant) {
    // Stops an older blend, whichever action started it, before it can write over this colour.
    runningActions.Stop(*particleSystem);
    particleSystem->main.startColor = startColor.target;
    ActionCompleted();
  } else if (object->IsActiveInHierarchy()) {
    runningActions.Restart(*this, *particleSystem, InterpolateColor(startColor));
  }
}

// The property is taken by value, so the coroutine keeps its own copy and later edits of
// startColor don't alter a running blend. The starting colour is likewise read once.
Routine EventAction_ParticleMain::InterpolateColor(ParticleColorProperty property) {
  const Color start = particleSystem->main.startColor;
  const Clock& clock = useUnscaledDeltaTime ? Time::UnscaledClock() : Time::ScaledClock();
  co_await Tween(property.lerpTime, clock, [&](float progress) {
    if (particleSystem) particleSystem->main.startColor = property.GetInterpolatedValue(start, progress);
  });
}

// --- Playing

void EventAction_ParticleController::ActivationTime() {
  // The single system and the list are both served, and empty entries are skipped. A system named
  // in both is handled twice: with Emit and an emitCount of 10 it gets two calls of 10.
  if (ps) ApplyTo(*ps);
  for (const Ref<ParticleSystem>& system : particlesSystems) {
    if (system) ApplyTo(*system);
  }
  ActionCompleted();
}

// Play, Stop and Pause first look at IsPlaying, so a system that already plays isn't started
// again. The other actions apply whatever the state.
void EventAction_ParticleController::ApplyTo(ParticleSystem& system) const {
  switch (action) {
    case ParticleActionType::Play:
      if (!system.IsPlaying()) system.Play();
      break;
    case ParticleActionType::Stop:
      if (system.IsPlaying()) system.Stop();
      break;
    case ParticleActionType::Pause:
      if (system.IsPlaying()) system.Pause();
      break;
    case ParticleActionType::Emit:
      system.Emit(emitCount);
      break;
    case ParticleActionType::Clear:
      system.Clear();
      break;
    case ParticleActionType::EnableEmission:
    case ParticleActionType::DisableEmission:
      system.emission.enabled = action == ParticleActionType::EnableEmission;
      break;
  }
}

// --- At her feet

void EventAction_ActivateDeactivateGroundParticles::ActivationTime() {
  if (groundParticles == GroundParticles::Sand) PlayerBehaviour::Instance->showSandParticles = activate;
  ActionCompleted();
}

void EventAction_ActiveDeactiveFootSplash::ActivationTime() {
  PlayerBehaviour& player = *PlayerBehaviour::Instance;
  player.showSplash = action == EnumUtil::ActivateDeactivateAction::Activate;
  if (player.showSplash) {
    // The water's surface is the parent of the splash light. Only its local height changes: (2, 0,
    // 5) with an offset of 0.3 becomes (2, 0.3, 5). Deactivating leaves the height as it was.
    Transform& surface = *player.splashPositionLight->Parent();
    const Vector3 place = surface.LocalPosition();
    surface.SetLocalPosition({place.x, splashYOffset, place.z});
  }
  ActionCompleted();
}

}  // namespace VesperinYsra
