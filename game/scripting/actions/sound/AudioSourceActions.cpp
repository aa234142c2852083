#include "game/scripting/actions/sound/AudioSourceActions.h"

#include "engine/audio/AudioSource.h"
#include "game/narrative/dialogue/VoiceSource.h"

namespace VesperinYsra {

COMPONENT(EventAction_PlaySourceSound, EventAction) {
  FIELD(clip);
  FIELD(source);
  FIELD(loop);
  FIELD(stopAfterTime);
  FIELD(playTime);
}

COMPONENT(EventAction_FadeAudioSource, EventAction) {
  FIELD(audio);
  FIELD(targetVolume);
  FIELD(fadeTime);
}

COMPONENT(EventAction_StopSourceSound, EventAction) {
  FIELD(source);
  FIELD(delay);
}

COMPONENT(EventAction_ActivateVoiceSource, EventAction) { FIELD(voiceSource); }

void EventAction_PlaySourceSound::ActivationTime() {
  if (EndsWithout(source)) return;
  if (!source || !clip) return EndUnfinished();
  source->loop = loop;
  source->clip = clip;
  source->Play();
  if (EverCompletes()) Restart(stopping, StopSound(stopAfterTime ? playTime : clip->Length()));
}

Routine EventAction_PlaySourceSound::StopSound(float after) {
  co_await Seconds(after);
  if (source && source->IsPlaying()) source->Stop();
  ActionCompleted();
}

/// The last fade of each source, whoever started it.
static Global<RoutinePerTarget> fades;

void EventAction_FadeAudioSource::ActivationTime() {
  if (audio) fades.Restart(*this, *audio, FadeSound());
}

Routine EventAction_FadeAudioSource::FadeSound() {
  const float start = audio->volume;
  co_await Tween(fadeTime, [&](float progress) {
    if (audio) audio->volume = Lerp(start, targetVolume, progress);
  });
}

void EventAction_StopSourceSound::ActivationTime() {
  if (EndsWithout(source)) return;
  if (!source) return EndUnfinished();
  StartRoutine(StopWithDelay(delay));
}

Routine EventAction_StopSourceSound::StopWithDelay(float after) {
  co_await Seconds(after);
  if (source) source->Stop();
  ActionCompleted();
}

void EventAction_ActivateVoiceSource::ActivationTime() {
  if (EndsWithout(voiceSource)) return;
  if (!voiceSource) return EndUnfinished();
  voiceSource->Activate(true);
  ActionCompleted();
}

}  // namespace VesperinYsra
