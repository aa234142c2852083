#pragma once

#include "game/scripting/GameAction.h"

namespace VesperinYsra {

/// A scripted action.
class EventAction : public GameAction {};

}  // namespace VesperinYsra
