/*
 * Takes sound events, switches and area changes into empty bodies, so callers run on without a
 * sound, and a loop over Colliders() makes no rounds.
 */
#pragma once

#include <string>

#include "engine/audio/Sound.h"
#include "game/core/Engine.h"

namespace VesperinYsra {

class LevelArea;

/// Makes an object sound.
class AudioProperties : public Component {
 public:
  void SendEvent(const std::string&) {}
  void SetSwitch(const std::string&, const std::string&) {}
  std::vector<Ref<Collider2D>> Colliders() const { return {}; }
  void ActiveLevelAreaChanged(Ref<LevelArea>) {}
  void SendActionEvent(const std::string&, Sound::Action) {}
};

}  // namespace VesperinYsra
