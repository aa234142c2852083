#pragma once

#include <string>

#include "game/core/Engine.h"

namespace VesperinYsra {

/// Makes an object sound.
class AudioProperties : public Component {
 public:
  void SendEvent(const std::string&) {}
};

}  // namespace VesperinYsra
