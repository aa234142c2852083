#include "game/rendering/vision/AnimaVisionParticles.h"

#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(AnimaVisionParticles, UpdateParticlesUnscaledTime) { FIELD(animaColorOverLifetime); }

void AnimaVisionParticles::OnFirstFrame() { m_System->useCustom = true; }

void AnimaVisionParticles::OnEnabled() {
  if (m_System->main.playOnAwake) return m_System->Emit(1);
  Zuvi* zuvi = Zuvi::Instance.Get();
  if (!zuvi) return;
  zuvi->AnimaVisionStarted.Add(this, &AnimaVisionParticles::AnimaVisionStarted);
  zuvi->AnimaVisionStopped.Add(this, &AnimaVisionParticles::AnimaVisionStopped);
}

void AnimaVisionParticles::OnDisabled() {
  Zuvi* zuvi = Zuvi::Instance.Get();
  if (!zuvi) return;
  zuvi->AnimaVisionStarted.RemoveAll(this);
  zuvi->AnimaVisionStopped.RemoveAll(this);
}

void AnimaVisionParticles::AnimaVisionStarted(Zuvi&) { m_System->Play(); }
void AnimaVisionParticles::AnimaVisionStopped(Zuvi&) { m_System->Pause(); }

void AnimaVisionParticles::OnLateFrame() {
  UpdateParticlesUnscaledTime::OnLateFrame();
  if (!m_System->IsPlaying()) return;
  const float longestLife = m_System->main.startLifetime.to;
  for (Particle& particle : m_System->Particles()) {
    const Color color = animaColorOverLifetime.At(1 - Progress(particle.remaining, longestLife));
    particle.custom = {color.r, color.g, color.b, color.a};
  }
}

}  // namespace VesperinYsra
