#pragma once

#include <vector>

#include "game/common/EnumUtil.h"
#include "game/rendering/effects/ParticleAnimationProperty.h"
#include "game/scripting/EventAction.h"

namespace engine {
class ParticleSystem;
}

// Actions on particles. The two that change colours work at every activation, whatever startAfter, oneShot and
// inUse say, and complete only when they are instant.

namespace VesperinYsra {

/// Changes the colours that particles go through. Gradients with other numbers of keys change at once. A newer one
/// of these on the same gradient takes over.
class EventAction_ParticleColorOverLifetime : public EventAction {
 public:
  Ref<ParticleSystem> particleSystem;
  Gradient gradient;
  bool changeAnimaColor = false;  ///< those of the AnimaVisionParticles beside it instead
  bool instant = false;
  float interpolationTime = 3;  ///< real seconds

  void Activate(Ref<PlayerBehaviour> caller = nullptr) override;
  bool EverCompletes() const override { return instant; }

 private:
  const Component& GradientOwner() const;
  Gradient& ChangedGradient() const;
  Routine InterpolateGradient();
};

/// Changes the colour that particles are born with. A newer one of these on the same system takes over.
class EventAction_ParticleMain : public EventAction {
 public:
  Ref<ParticleSystem> particleSystem;
  ParticleColorProperty startColor;
  bool useUnscaledDeltaTime = false;

  void Activate(Ref<PlayerBehaviour> caller = nullptr) override;
  bool EverCompletes() const override { return startColor.enabled && startColor.instant; }

 private:
  Routine InterpolateColor(ParticleColorProperty property);

  static inline Global<RoutinePerTarget> runningActions;
};

enum class ParticleActionType {
  Play = 0,
  Stop = 1,
  Pause = 2,
  Emit = 3,
  Clear = 4,
  EnableEmission = 5,
  DisableEmission = 6
};

class EventAction_ParticleController : public EventAction {
 public:
  Ref<ParticleSystem> ps;
  std::vector<Ref<ParticleSystem>> particlesSystems;  ///< more of them
  ParticleActionType action = ParticleActionType::Play;
  int emitCount = 10;

 private:
  void ActivationTime() override;
  void ApplyTo(ParticleSystem& system) const;
};

/// What the player's steps stir up.
class EventAction_ActivateDeactivateGroundParticles : public EventAction {
 public:
  enum class GroundParticles { Sand = 0 };

  GroundParticles groundParticles = GroundParticles::Sand;
  bool activate = true;

 private:
  void ActivationTime() override;
};

class EventAction_ActiveDeactiveFootSplash : public EventAction {
 public:
  EnumUtil::ActivateDeactivateAction action = EnumUtil::ActivateDeactivateAction::Activate;
  float splashYOffset = 0;  ///< of the water's surface, above her feet

 private:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
