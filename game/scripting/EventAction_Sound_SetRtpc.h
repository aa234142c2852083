#pragma once

#include "game/scripting/EventAction.h"

namespace VesperinYsra {

/// A parameter of the sound, and the value that it is set to.
struct SoundRtpc {
  float rtpcValue = 0;
};

/// Sets a parameter of the sound.
class EventAction_Sound_SetRtpc : public EventAction {
 public:
  SoundRtpc w_rtpc;
};

}  // namespace VesperinYsra
