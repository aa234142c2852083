#pragma once

#include <string>

#include "engine/audio/Sound.h"
#include "game/core/Engine.h"

namespace VesperinYsra {

/// Makes an object sound.
class AudioProperties : public Component {
 public:
  void SendEvent(const std::string&) {}
  void SendActionEvent(const std::string&, Sound::Action) {}
};

}  // namespace VesperinYsra
