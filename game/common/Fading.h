#pragma once

#include <vector>

#include "game/common/Engine.h"

namespace engine {
class CanvasGroup;
class Image;
}  // namespace engine

namespace VesperinYsra {

/// Fades a group from the opacity that it has to another. Of no group it does nothing.
Routine FadeGroup(Ref<CanvasGroup> group, float target, float seconds, const Clock* clock);
/// Shows how a time passes, in game time. It ends a frame after that time.
Routine FadeInOneByOne(std::vector<Ref<Image>> images, float seconds);

}  // namespace VesperinYsra
