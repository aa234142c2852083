/*
 * Runs the particles on real time and pauses them by hand when they should rest. Slow motion
 * cannot reach them that way, but neither can a frozen clock, so OnLateFrame checks for the freeze
 * itself.
 */
#include "game/rendering/effects/UpdateParticlesUnscaledTime.h"

#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/ContentCheck.h"
#include "game/core/GameManager.h"

namespace VesperinYsra {

COMPONENT(UpdateParticlesUnscaledTime, Component) {}

static const ContentRule<UpdateParticlesUnscaledTime> standsBesideParticles(
    [](const UpdateParticlesUnscaledTime& self, ContentReport& report) {
      if (!self.GetComponent<ParticleSystem>()) report.Add("it needs a ParticleSystem beside it");
    });

void UpdateParticlesUnscaledTime::OnCreated() {
  m_System = GetComponent<ParticleSystem>();
  m_System->main.useUnscaledTime = true;
}

void UpdateParticlesUnscaledTime::OnLateFrame() {
  const bool mustPause = GameManager::IsTimeFrozen() || !m_System->IsVisible();
  if (mustPause && m_System->IsPlaying()) {
    m_System->Pause(false);
    // The number identifies this pause. If another has been made since, LastPause differs and the
    // branch below leaves the system paused.
    ownPause = m_System->LastPause();
  } else if (!mustPause && m_System->IsPaused() && m_System->LastPause() == ownPause) {
    m_System->Play(false);
  }
}

}  // namespace VesperinYsra
