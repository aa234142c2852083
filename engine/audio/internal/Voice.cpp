#include "engine/audio/internal/Voice.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/efx.h>

#include <algorithm>
#include <cmath>

#include "engine/audio/internal/SoundData.h"
#include "engine/audio/internal/SoundDevice.h"

namespace engine {

Voice::Voice(std::shared_ptr<SoundData> data, bool loop) : data(std::move(data)) {
  SoundDevice::Open();
  alGetError();
  alGenSources(1, &source);
  if (alGetError() != AL_NO_ERROR) {
    source = 0;
    return;
  }
  alSourcei(source, AL_BUFFER, ALint(this->data->buffer));
  alSourcei(source, AL_LOOPING, loop);
  alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
  alSourcef(source, AL_ROLLOFF_FACTOR, 0);
  constexpr float mostGain = 4;
  alSourcef(source, AL_MAX_GAIN, mostGain);
  alSource3f(source, AL_POSITION, 0, 0, -1);
}

Voice::~Voice() {
  if (!source || !SoundDevice::IsOpen()) return;
  alSourceStop(source);
  alDeleteSources(1, &source);
  if (filter) alDeleteFilters(1, &filter);
}

void Voice::Start(std::span<Voice* const> voices) {
  std::vector<unsigned> sources;
  for (const Voice* voice : voices) {
    if (voice->source) sources.push_back(voice->source);
  }
  alSourcePlayv(ALsizei(sources.size()), sources.data());
}

void Voice::Pause() {
  if (source && !isPaused) alSourcePause(source);
  isPaused = true;
}

void Voice::Resume() {
  if (source && isPaused) alSourcePlay(source);
  isPaused = false;
}

bool Voice::HasEnded() const {
  if (!source) return true;
  ALint state = 0;
  alGetSourcei(source, AL_SOURCE_STATE, &state);
  return state == AL_STOPPED;
}

void Voice::SetLoop(bool on) {
  if (source) alSourcei(source, AL_LOOPING, on);
}

float Voice::PlayedSeconds() const {
  float seconds = 0;
  if (source) alGetSourcef(source, AL_SEC_OFFSET, &seconds);
  return seconds;
}

void Voice::Set(const Tone& wanted) {
  if (!source || wanted == tone) return;
  alSourcef(source, AL_GAIN, std::max(0.0f, wanted.gain));
  alSourcef(source, AL_PITCH, std::clamp(wanted.pitch, 0.05f, 8.0f));
  float pan = std::clamp(wanted.pan, -1.0f, 1.0f);
  alSource3f(source, AL_POSITION, pan, 0, -std::sqrt(1 - pan * pan));
  if (wanted.lowCut != tone.lowCut || wanted.highCut != tone.highCut) {
    if (!filter) {
      alGenFilters(1, &filter);
      alFilteri(filter, AL_FILTER_TYPE, AL_FILTER_BANDPASS);
    }
    // Squared, so that half the way sounds like half.
    float low = 1 - std::clamp(wanted.lowCut, 0.0f, 1.0f), high = 1 - std::clamp(wanted.highCut, 0.0f, 1.0f);
    alFilterf(filter, AL_BANDPASS_GAINLF, low * low);
    alFilterf(filter, AL_BANDPASS_GAINHF, high * high);
    alSourcei(source, AL_DIRECT_FILTER, ALint(filter));
  }
  tone = wanted;
}

void Voice::SetSend(int place, unsigned reverb, float level) {
  Send& send = sends[place];
  if (!source || (send.reverb == reverb && send.level == level)) return;
  send = {reverb, level};
  // The source takes the filter's values over in this call, so all sends share one.
  alSource3i(source, AL_AUXILIARY_SEND_FILTER, ALint(reverb), place,
             reverb ? ALint(SoundDevice::SendFilter(level)) : AL_FILTER_NULL);
}

}  // namespace engine
