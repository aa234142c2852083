#pragma once

#include <memory>
#include <vector>

#include "engine/object/TypeTable.h"

namespace engine {

struct AtStage;
struct SoundData;
class Voice;

/// A sound file below content/, for an AudioSource.
class AudioClip : public Asset {
 public:
  float Length() const;                            ///< seconds; 0 for a missing file
  const std::shared_ptr<SoundData>& Data() const;  ///< read in the background from the first call on

 private:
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

  void Play();                                                 ///< from the beginning
  void PlayOnce(Ref<AudioClip> other, float otherVolume = 1);  ///< beside what plays already
  void Stop();
  void Pause();
  void Resume();
  bool IsPlaying() const;
  float PlayedSeconds() const;

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  /// Waits for its file, then plays.
  struct Playing {
    std::shared_ptr<SoundData> data;
    std::unique_ptr<Voice> voice;
    float volume = 1;
  };
  static void UpdateAll();
  static AtStage update;
  bool Update(Playing& playing, bool loops);  ///< false when it has ended

  std::unique_ptr<Playing> main;
  std::vector<Playing> once;
  bool isPaused = false;
};

}  // namespace engine
