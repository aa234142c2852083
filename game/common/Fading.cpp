#include "game/common/Fading.h"

#include "engine/ui/Canvas.h"

namespace VesperinYsra {

Routine FadeGroup(Ref<CanvasGroup> group, float target, float seconds, const Clock* clock) {
  if (!group) co_return;
  const float start = group->alpha;
  co_await Tween(seconds, *clock, [&](float progress) { group->alpha = Lerp(start, target, progress); });
}

}  // namespace VesperinYsra
