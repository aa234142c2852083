/*
 * Coroutines that raise or lower opacity frame by frame: one blends a whole group through Tween on
 * the caller's clock, the other fills images in list order.
 */
#include "game/common/Fading.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

namespace VesperinYsra {

Routine FadeGroup(Ref<CanvasGroup> group, float target, float seconds, const Clock* clock) {
  if (!group) co_return;
  const float start = group->alpha;
  co_await Tween(seconds, *clock, [&](float progress) {
    // Tested again at each step, since the group may be gone once frames have passed.
    if (group) group->alpha = Lerp(start, target, progress);
  });
}

Routine FadeInOneByOne(std::vector<Ref<Image>> images, float seconds) {
  float progress = 0, part = 0;
  for (size_t index = 0; progress < 1; co_await NextFrame()) {
    progress += Progress(Time::Delta(), seconds);
    // With no image left the loop only lets the time run out. This also keeps an empty list from
    // the division by its size below.
    if (index >= images.size()) continue;
    part += Progress(Time::Delta(), seconds / float(images.size()));
    images[index]->color.a = Clamp01(part);
    if (part < 1) continue;
    part = 0;
    ++index;
  }
}

}  // namespace VesperinYsra
