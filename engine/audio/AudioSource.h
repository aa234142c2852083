#pragma once

#include <memory>

#include "engine/object/TypeTable.h"

namespace engine {

struct SoundData;

/// A sound file below content/, for an AudioSource.
class AudioClip : public Asset {
 public:
  AudioClip();
  ~AudioClip() override;
  float Length() const;  ///< seconds; 0 for a missing file

 private:
  friend class AudioSource;
  mutable std::shared_ptr<SoundData> data;
};

/// Plays one file as it is, without events or mixing.
class AudioSource : public Component {
 public:
  Ref<AudioClip> clip;
  float volume = 1;  ///< 0 to 1
  float pitch = 1;
  bool loop = false;
  bool playWhenCreated = false;

  AudioSource();
  ~AudioSource() override;

  void Play();  ///< from the beginning
  void PlayOnce(Ref<AudioClip> other, float otherVolume = 1);  ///< beside what plays already
  void Stop();
  void Pause();
  void Resume();
  bool IsPlaying() const;
  float PlayedSeconds() const;

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend struct Mixer;
  uint32_t voice = 0;
};

}  // namespace engine
