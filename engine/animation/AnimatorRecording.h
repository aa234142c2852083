#pragma once

#include <deque>
#include <vector>

#include "engine/animation/Animator.h"

namespace engine {

/// Remembers what an animator showed in its last frames, and shows any of them again. For developers' tools.
class AnimatorRecording {
 public:
  /// Forgets what was recorded and lets the animator run.
  void StartRecording(Animator& recorded, size_t frameCount);
  /// Once in each frame, after the animators.
  void Record();
  /// Halts the animator on the last recorded frame.
  void StartPlayback();

  // Seconds since the recording began.
  float StartTime() const { return frames.empty() ? 0 : frames.front().time; }
  float StopTime() const { return frames.empty() ? 0 : frames.back().time; }
  float PlaybackTime() const { return playbackTime; }
  void SetPlaybackTime(float time);  ///< kept between the other two

 private:
  struct Frame {
    float time;
    std::vector<AnimatorState> layers;
  };

  Ref<Animator> animator;
  std::deque<Frame> frames;
  size_t mostFrames = 0;
  bool isPlayingBack = false;
  float playbackTime = 0;
  float runningSpeed = 1;  ///< of the animator, while it is halted
};

}  // namespace engine
