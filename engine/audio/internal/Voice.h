#pragma once

#include <memory>
#include <span>
#include <string>

namespace engine {

struct SoundData;

/// One sound that plays. Where the card has no room for it, it has ended at once.
class Voice {
 public:
  Voice(std::shared_ptr<SoundData> data, bool loop);
  ~Voice();
  Voice(const Voice&) = delete;
  Voice& operator=(const Voice&) = delete;

  /// All in the same moment, so that their beats stay together.
  static void Start(std::span<Voice* const> voices);
  void Pause();
  void Resume();
  bool HasEnded() const;
  void SetLoop(bool on);
  float PlayedSeconds() const;

  struct Tone {
    float gain = 1, pitch = 1;
    float pan = 0;                  ///< -1 is left, 1 is right; only for sounds with one channel
    float lowCut = 0, highCut = 0;  ///< how much of the deep and of the high is taken away, 0 to 1
    bool operator==(const Tone&) const = default;
  };
  void Set(const Tone& tone);

  static constexpr int mostSends = 4;
  void SetSend(int place, unsigned reverb, float level);  ///< reverb 0 takes it away

 private:
  std::shared_ptr<SoundData> data;
  unsigned source = 0;
  unsigned filter = 0;
  Tone tone;
  struct Send {
    unsigned reverb = 0;
    float level = 0;
  } sends[mostSends];
  bool isPaused = false;
};

}  // namespace engine
