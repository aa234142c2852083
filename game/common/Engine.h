#pragma once

#include "engine/base/Global.h"
#include "engine/object/Component.h"
#include "engine/object/ContentName.h"
#include "engine/object/Event.h"
#include "engine/object/RoutinePerTarget.h"
#include "engine/object/Tween.h"

/// The game uses the engine's names directly.
namespace VesperinYsra {
using namespace engine;
}
