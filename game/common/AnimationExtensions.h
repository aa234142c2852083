/*
 * Declares two routines that take a player, a clip name, an optional callback and a start time
 * that is 0 by default. The default onComplete is an empty function, which throws when called, so
 * it has to be tested first.
 */
#pragma once

#include <functional>
#include <string>

#include "game/common/Engine.h"

namespace engine {
class ClipPlayer;
}

namespace VesperinYsra {

/// Clips that go on while the game stands still.
struct AnimationExtensions {
  static Routine PlayUnscaledTime(Ref<ClipPlayer> animation, std::string clipName,
                                  std::function<void(const std::string&)> onComplete = {},
                                  float startTime = 0);
  static Routine PlayReverseUnscaledTime(Ref<ClipPlayer> animation, std::string clipName,
                                         std::function<void(const std::string&)> onComplete = {},
                                         float startTime = 0);
};

}  // namespace VesperinYsra
