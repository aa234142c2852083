/*
 * Keeps the latest states of an animator's layers in a queue and shows them again by seeking.
 * Record adds frames until StartPlayback sets the animator's speed to 0, after which
 * SetPlaybackTime can seek; StartRecording gives the speed back.
 */
#include "engine/animation/AnimatorRecording.h"

#include <algorithm>

namespace engine {

void AnimatorRecording::StartRecording(Animator& recorded, size_t frameCount) {
  if (isPlayingBack && animator) animator->speed = runningSpeed;
  isPlayingBack = false;
  animator = recorded;
  mostFrames = frameCount;
  frames.clear();
}

void AnimatorRecording::Record() {
  if (isPlayingBack || !animator) return;
  Frame frame{frames.empty() ? 0 : StopTime() + Time::UnscaledDelta()};
  // During a transition the state being entered is kept, so playback shows no blend.
  for (int layer = 0; layer < animator->LayerCount(); ++layer) {
    frame.layers.push_back(animator->IsInTransition(layer) ? animator->GetNextState(layer)
                                                           : animator->GetState(layer));
  }
  frames.push_back(std::move(frame));
  if (frames.size() > mostFrames) frames.pop_front();
}

void AnimatorRecording::StartPlayback() {
  if (isPlayingBack || !animator) return;
  isPlayingBack = true;
  runningSpeed = std::exchange(animator->speed, 0.0f);
  playbackTime = StopTime();
}

void AnimatorRecording::SetPlaybackTime(float time) {
  time = Clamp(time, StartTime(), StopTime());
  if (!isPlayingBack || frames.empty() || time == playbackTime) return;
  playbackTime = time;
  // The first frame not before `time`: of 0, 0.1 and 0.2, 0.15 picks 0.2. The clamp above makes
  // sure there is one.
  const Frame& frame = *std::ranges::lower_bound(frames, time, {}, &Frame::time);
  for (size_t layer = 0; layer < frame.layers.size(); ++layer) {
    animator->Play(frame.layers[layer].nameHash, int(layer), frame.layers[layer].normalizedTime);
  }
}

}  // namespace engine
