#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// A direction that stays pushed counts again after a while, and then in even steps. In real time.
class KeyRepeat {
 public:
  /// Seconds from a push to its first repetition: an unhurried press is over by then.
  static constexpr float firstDelay = 0.45f;

  /// In each frame, before anything else: what is pushed now.
  void Follow(Vector2 pushed) {
    if (pushed == direction && Time::FrameCount() <= followedInFrame + 1) {
      followedInFrame = Time::FrameCount();
      return;
    }
    followedInFrame = Time::FrameCount();
    direction = pushed;
    isRepeating = false;
    waitsUntil = std::min(waitsUntil, newPushFrom);
  }
  /// It counted: the next one counts after the interval, in seconds.
  void Count(float interval) {
    const double now = Time::RealNow();
    newPushFrom = now + double(interval);
    const bool isFirst = direction != Vector2() && !isRepeating;
    waitsUntil = now + double(isFirst ? std::max(interval, firstDelay) : interval);
    isRepeating = true;
  }
  bool IsWaiting() const { return Time::RealNow() < waitsUntil; }

 private:
  Vector2 direction;
  uint64_t followedInFrame = 0;
  bool isRepeating = false;
  double newPushFrom = 0, waitsUntil = 0;
};

}  // namespace VesperinYsra
