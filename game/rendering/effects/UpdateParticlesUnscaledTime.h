#pragma once

#include "game/common/Engine.h"

namespace engine {
class ParticleSystem;
}

namespace VesperinYsra {

/// Lets the particles beside it keep their speed in slow motion. They pause while the game is frozen or nobody
/// sees them.
class UpdateParticlesUnscaledTime : public Component {
 public:
  void OnCreated() override;
  void OnLateFrame() override;

 protected:
  Ref<ParticleSystem> m_System;  ///< it is its own renderer

 private:
  int ownPause = -1;  ///< its number; a pause that somebody else asked for is not ended here
};

}  // namespace VesperinYsra
