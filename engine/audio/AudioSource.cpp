/*
 * Keeps enabled sources in one list and moves their sounds on at the end of the frame, from a file
 * being read to a running voice to removal. Play and PlayOnce only store the data; Update makes
 * the voice once reading is over. Disabling a source takes it off the list and drops its sounds,
 * so UpdateAll never meets a source that was disabled.
 */
#include "engine/audio/AudioSource.h"

#include <algorithm>

#include "engine/audio/internal/SoundData.h"
#include "engine/audio/internal/SoundDevice.h"
#include "engine/audio/internal/Voice.h"
#include "engine/base/Background.h"
#include "engine/scene/Assets.h"
#include "engine/time/FrameLoop.h"

namespace engine {

RECORD(AudioClip, Asset) {}
static AssetFiles<AudioClip> clips("sound/", {".ogg"});

COMPONENT(AudioSource, Component) {
  FIELD(clip);
  FIELD(volume);
  FIELD(pitch);
  FIELD(loop);
  FIELD(playWhenCreated);
  OPERATION(Play);
  OPERATION(Stop);
  STATE(IsPlaying);
}

static std::vector<AudioSource*> sources;

float AudioClip::Length() const { return SoundFiles::Length(path); }

const std::shared_ptr<SoundData>& AudioClip::Data() const {
  if (!data) data = SoundFiles::Load(path);
  return data;
}

AudioSource::AudioSource() = default;
AudioSource::~AudioSource() = default;

// What played before ends even when the new sound can't begin, for want of a clip or because the
// source is disabled.
void AudioSource::Play() {
  main.reset();
  isPaused = false;
  if (clip && IsActiveAndEnabled()) main = std::make_unique<Playing>(Playing{clip->Data(), nullptr, 1});
}

void AudioSource::PlayOnce(Ref<AudioClip> other, float otherVolume) {
  if (other && IsActiveAndEnabled()) once.push_back({other->Data(), nullptr, otherVolume});
}

void AudioSource::Stop() {
  main.reset();
  once.clear();
}

void AudioSource::Pause() { isPaused = true; }
void AudioSource::Resume() { isPaused = false; }
bool AudioSource::IsPlaying() const { return main && !isPaused; }
float AudioSource::PlayedSeconds() const { return main && main->voice ? main->voice->PlayedSeconds() : 0; }

void AudioSource::OnEnabled() {
  sources.push_back(this);
  if (playWhenCreated) Play();
}

void AudioSource::OnDisabled() {
  std::erase(sources, this);
  Stop();
}

bool AudioSource::Update(Playing& playing, bool loops) {
  if (playing.data->state == SoundData::State::Missing) return false;
  // True keeps the entry in place, so that the sound begins once its file is there.
  if (playing.data->state == SoundData::State::Reading) return true;
  if (!playing.voice) {
    // Without a voice yet, a paused sound simply waits and later begins from its start.
    if (isPaused) return true;
    playing.voice = std::make_unique<Voice>(playing.data, loops);
    playing.voice->Set({.gain = volume * playing.volume, .pitch = pitch});
    Voice* voice = playing.voice.get();
    Voice::Start({&voice, 1});
    return true;
  }
  playing.voice->SetLoop(loops);
  playing.voice->Set({.gain = volume * playing.volume, .pitch = pitch});
  if (isPaused) {
    playing.voice->Pause();
  } else {
    playing.voice->Resume();
  }
  return !playing.voice->HasEnded();
}

void AudioSource::UpdateAll() {
  // Waiting for the files here keeps the start of a sound independent of how fast they are read.
  if (SoundDevice::IsExact() && !sources.empty()) Background::WaitForAll();
  for (AudioSource* source : sources) {
    // The loop flag is passed again in this call, so changing it also reaches a voice that already
    // runs.
    if (source->main && !source->Update(*source->main, source->loop)) source->main.reset();
    std::erase_if(source->once, [&](Playing& playing) { return !source->Update(playing, false); });
  }
}

// Before the frame's sound is played.
AtStage AudioSource::update(Stage::EndOfFrame, UpdateAll, -1);

}  // namespace engine
