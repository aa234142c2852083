#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// A dialogue, thought or film that is told.
class PlayingEvent : public Interactable {};

}  // namespace VesperinYsra
