#pragma once

#include "engine/object/Component.h"
#include "engine/object/Event.h"

/// The game uses the engine's names directly.
namespace VesperinYsra {
using namespace engine;
}
