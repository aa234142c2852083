#pragma once

#include "game/common/Engine.h"

namespace engine {
class CanvasGroup;
}

namespace VesperinYsra {

/// Fades a group from the opacity that it has to another. Of no group it does nothing.
Routine FadeGroup(Ref<CanvasGroup> group, float target, float seconds, const Clock* clock);

}  // namespace VesperinYsra
