#pragma once

#include "game/scripting/EventAction.h"

namespace engine {
class AudioClip;
class AudioSource;
}  // namespace engine

// Actions on single sources of sound. Without their source they do nothing. Times are seconds of the game.

namespace VesperinYsra {

class VoiceSource;

/// Completes when the clip has played, or after playTime. An endless loop never does.
class EventAction_PlaySourceSound : public EventAction {
 public:
  Ref<AudioClip> clip;
  Ref<AudioSource> source;
  bool loop = false;
  bool stopAfterTime = false;
  float playTime = 10;

  bool EverCompletes() const override { return stopAfterTime || !loop; }

 private:
  void ActivationTime() override;
  Routine StopSound(float after);

  RoutineHandle stopping;
};

/// A newer one of these on the same source takes over. Never done.
class EventAction_FadeAudioSource : public EventAction {
 public:
  Ref<AudioSource> audio;
  float targetVolume = 0;  ///< 0 to 1
  float fadeTime = 1;

  bool EverCompletes() const override { return false; }

 private:
  void ActivationTime() override;
  Routine FadeSound();
};

class EventAction_StopSourceSound : public EventAction {
 public:
  Ref<AudioSource> source;
  float delay = 0;

 private:
  void ActivationTime() override;
  Routine StopWithDelay(float after);
};

/// From now on, the lines of its character come from this voice.
class EventAction_ActivateVoiceSource : public EventAction {
 public:
  Ref<VoiceSource> voiceSource;

 private:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
