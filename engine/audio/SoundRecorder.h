#pragma once

#include <string>
#include <vector>

namespace engine {

/// What was heard, for tests and for people who want to hear a play.
struct SoundRecording {
  static constexpr int rate = 48000;
  std::vector<float> left, right;

  /// The mean loudness between two times in seconds.
  float Left(double from, double to) const;
  float Right(double from, double to) const;
  float Loudness(double from, double to) const;
  void Save(const std::string& wavFile) const;
};

struct SoundRecorder {
  /// From here on nothing reaches the sound card:
  /// what each frame plays is kept, as far as the game's clock goes.
  static void Start();
  static const SoundRecording& Heard();
};

}  // namespace engine
