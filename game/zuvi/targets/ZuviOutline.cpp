/*
 * Turns snapping events into outline changes and holds the particle settings that subclasses
 * animate. The defaults must be remembered first, as later scaling builds on them.
 */
#include "game/zuvi/targets/ZuviOutline.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/render/MeshRenderer.h"
#include "game/rendering/effects/UpdateParticlesUnscaledTime.h"

namespace VesperinYsra {

void ZuviOutline::RememberOutlineDefaults() {
  if (!outlineParticles) return;
  defaultScale = outlineParticles->shape.mesh->transform->LocalScale();
  defaultOutlineStartColor = outlineParticles->main.startColor;
}

void ZuviOutline::ClearOutline() {
  if (!outlineParticles) return;
  SetShapeScale(0);
  outlineParticles->Clear();
}

void ZuviOutline::OnZuviSnappingStart(IZuviTarget& snapTarget) {
  // Snapping to another target makes this one disperse, without sucking its particles in.
  if (snapTarget.InstanceID() != InstanceID()) return DisperseOutline(false);
  StartExpandingShape();
  FormOutline(false);
}

void ZuviOutline::OnZuviSnappingExit(IZuviTarget& snapTarget) {
  if (snapTarget.InstanceID() != InstanceID()) return;
  StartShrinkingShape();
  DisperseOutline(false);
}

// Scales from the remembered size, not the present one, so 0.5 applied twice is still half.
// Callers make sure that outlineParticles exists.
void ZuviOutline::SetShapeScale(float factor) {
  outlineParticles->shape.mesh->transform->SetLocalScale(defaultScale * factor);
}

void ZuviOutline::SetSwirling(bool on) {
  outlineParticles->noise.enabled = on;
  outlineParticles->velocityOverLifetime.enabled = on;
}

void ZuviOutline::PlayOutline() {
  outlineParticles->Play();
  if (const auto updater = outlineParticles->GetComponent<UpdateParticlesUnscaledTime>())
    updater->SetEnabled(true);
  SetSwirling(true);
}

}  // namespace VesperinYsra
