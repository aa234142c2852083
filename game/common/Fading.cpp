#include "game/common/Fading.h"

#include "engine/ui/Canvas.h"

namespace VesperinYsra {

Routine FadeGroup(Ref<CanvasGroup> group, float target, float seconds, const Clock* clock) {
  if (!group) co_return;
  const float start = group->alpha;
  for (float elapsed = 0, progress = 0; progress < 1; co_await NextFrame()) {
    elapsed += clock->Delta();
    progress = Progress(elapsed, seconds);
    group->alpha = Lerp(start, target, progress);
  }
}

}  // namespace VesperinYsra
