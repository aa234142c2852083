/*
 * Each clock is a static object built at its first use, so the returned reference stays valid, and
 * the delta is worked out anew at every call.
 */
#include "game/core/Clocks.h"

#include "game/core/GameManager.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

const Clock& WorldClock() {
  static const struct : Clock {
    float Delta() const override {
      const Zuvi* zuvi = Zuvi::Instance.Get();
      // Without Zuvi the world simply follows game time.
      return zuvi && (zuvi->InAnimaVision || zuvi->IsTransitioning) ? 0 : Time::Delta();
    }
  } clock;
  return clock;
}

const Clock& FrozenUnscaledClock() {
  static const struct : Clock {
    float Delta() const override { return GameManager::FrozenUnscaledDeltaTime(); }
  } clock;
  return clock;
}

}  // namespace VesperinYsra
