#pragma once

#include "engine/math/Curve.h"
#include "game/rendering/effects/UpdateParticlesUnscaledTime.h"

namespace VesperinYsra {

class Zuvi;

/// Particles that play only in anima vision, unless they play by themselves. Their colour reaches the shader
/// as its own stream: use the material `materials/anima-particle`.
class AnimaVisionParticles : public UpdateParticlesUnscaledTime {
 public:
  Gradient animaColorOverLifetime;

  void OnFirstFrame() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnLateFrame() override;

 private:
  void AnimaVisionStarted(Zuvi&);
  void AnimaVisionStopped(Zuvi&);
};

}  // namespace VesperinYsra
