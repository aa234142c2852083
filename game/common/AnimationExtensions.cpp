/*
 * Plays a clip by unscaled time, so it goes on while the game's time is slowed or stopped. Both
 * public methods share one routine, which sets the clip's time by hand each frame.
 */
#include "game/common/AnimationExtensions.h"

#include "engine/animation/ClipPlayer.h"

namespace VesperinYsra {

// Takes its strings and callback by value, since the routine outlives the call. A missing clip
// ends it without onComplete.
static Routine Play(Ref<ClipPlayer> animation, std::string clipName,
                    std::function<void(const std::string&)> onComplete, float progress, bool backwards) {
  for (bool isPlaying = true; isPlaying;) {
    ClipPlayer::Motion* motion = animation->Find(clipName);
    if (!motion) co_return;
    const float length = motion->Length();
    progress += Time::UnscaledDelta();
    motion->speed = backwards ? -1 : 1;
    // With a length of 2 and a progress of 0.6, it shows 0.6 forwards and 1.4 backwards.
    motion->time = backwards ? std::max(length - progress, 0.0f) : std::min(progress, length);
    motion->enabled = true;
    animation->Sample();
    motion->enabled = false;  // so that scaled time does not move it, too
    if (progress >= length) {
      // A looping clip starts over and does not reach onComplete; backwards it plays once.
      isPlaying = !backwards && motion->Loops();
      progress = 0;
    }
    co_await EndOfFrame();
  }
  co_await NextFrame();
  if (onComplete) onComplete(clipName);
}

Routine AnimationExtensions::PlayUnscaledTime(Ref<ClipPlayer> animation, std::string clipName,
                                              std::function<void(const std::string&)> onComplete,
                                              float startTime) {
  return Play(animation, std::move(clipName), std::move(onComplete), startTime, false);
}

Routine AnimationExtensions::PlayReverseUnscaledTime(Ref<ClipPlayer> animation, std::string clipName,
                                                     std::function<void(const std::string&)> onComplete,
                                                     float startTime) {
  return Play(animation, std::move(clipName), std::move(onComplete), startTime, true);
}

}  // namespace VesperinYsra
