#pragma once

#include <cstdint>
#include <span>

namespace engine {

/// Sound that is made while it plays, as a film's. It may be filled from any one thread.
class SoundStream {
 public:
  SoundStream(int rate, int channels);
  ~SoundStream();
  SoundStream(const SoundStream&) = delete;
  SoundStream& operator=(const SoundStream&) = delete;

  void Queue(std::span<const int16_t> samples);
  double QueuedSeconds() const;  ///< not heard yet
  double PlayedSeconds() const;  ///< heard since the beginning, or since Clear
  void Clear();

  void Play();
  void Pause();
  void SetVolume(float volume);

 private:
  struct Source;
  Source* source;
};

}  // namespace engine
