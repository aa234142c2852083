#include "game/world/lifts/EasedMove.h"

namespace VesperinYsra {

Routine EasedMove::Run(Ref<Transform> moved, float speed, const bool* paused) {
  const float duration = from == to ? 0 : Distance(from, to) / speed;
  for (progress = 0; progress < 1 || *paused; co_await NextFrame()) {
    if (*paused) continue;
    progress += Progress(Time::Delta(), duration);
    moved->SetPosition(Lerp(from, to, SmoothStep(0, 1, progress)));
  }
  moved->SetPosition(to);
}

}  // namespace VesperinYsra
