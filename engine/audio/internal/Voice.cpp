#include "engine/audio/internal/Voice.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include <algorithm>
#include <cmath>
#include <fstream>

#include "engine/audio/SoundRecorder.h"
#include "engine/audio/internal/SoundData.h"
#include "engine/base/Background.h"
#include "engine/base/Log.h"
#include "engine/time/FrameLoop.h"
#include "engine/time/Time.h"

namespace engine {

static ALCdevice* device;
static ALCcontext* context;
static bool isSilent;  // nothing plays unless PlayFrame asks for it
static bool isRecording;
static double owedFrames;  // of sound that the clock went on but that were not played yet
static SoundRecording recording;
static unsigned sendFilter;

namespace {

struct ReverbSlot {
  unsigned slot = 0, effect = 0;
  SoundDevice::Reverb reverb;
  double silentFrom = -1;  ///< by the real clock
};
/// The room that she leaves and the one that she enters.
constexpr int reverbsAtStart = 2;
std::vector<ReverbSlot> reverbs;

void Apply(const ReverbSlot& to) {
  const SoundDevice::Reverb& reverb = to.reverb;
  alEffectf(to.effect, AL_REVERB_DECAY_TIME, std::clamp(reverb.decaySeconds, 0.1f, 20.0f));
  alEffectf(to.effect, AL_REVERB_DECAY_HFRATIO, std::clamp(1.1f - reverb.damping, 0.1f, 2.0f));
  alEffectf(to.effect, AL_REVERB_GAIN, std::clamp(reverb.volume, 0.0f, 1.0f));
  alEffectf(to.effect, AL_REVERB_LATE_REVERB_DELAY, std::clamp(reverb.delaySeconds, 0.0f, 0.1f));
  alAuxiliaryEffectSloti(to.slot, AL_EFFECTSLOT_EFFECT, ALint(to.effect));
}

ReverbSlot MakeReverbSlot() {
  ReverbSlot made;
  alGenEffects(1, &made.effect);
  alEffecti(made.effect, AL_EFFECT_TYPE, AL_EFFECT_REVERB);
  alGenAuxiliaryEffectSlots(1, &made.slot);
  Apply(made);
  return made;
}

}  // namespace

void SoundDevice::Open() {
  if (device) return;
  if (!IsExact()) device = alcOpenDevice(nullptr);
  isSilent = !device;
  if (isSilent) {
    if (!IsExact()) Log::Info("There is no sound card: the game is silent");
    device = alcLoopbackOpenDeviceSOFT(nullptr);
  }
  std::vector<ALCint> wishes = {ALC_MAX_AUXILIARY_SENDS, Voice::mostSends};
  if (isSilent) {
    wishes.insert(wishes.end(), {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT,
                                 ALC_FLOAT_SOFT, ALC_FREQUENCY, SoundRecording::rate});
  }
  wishes.push_back(0);
  context = alcCreateContext(device, wishes.data());
  alcMakeContextCurrent(context);
  alGenFilters(1, &sendFilter);
  alFilteri(sendFilter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
  for (int i = 0; i < reverbsAtStart; ++i) reverbs.push_back(MakeReverbSlot());
}

bool SoundDevice::IsOpen() { return device; }
bool SoundDevice::IsExact() { return isRecording || Background::IsExact(); }

// The silent card plays as much as the frame took.
static void PlayFrame() {
  if (!device || !isSilent) return;
  owedFrames += double(Time::RealClock().Delta()) * SoundRecording::rate;
  constexpr int mostAtOnce = 1024;
  float samples[mostAtOnce * 2];
  while (owedFrames >= 1) {
    int count = int(std::min<double>(owedFrames, mostAtOnce));
    alcRenderSamplesSOFT(device, samples, count);
    owedFrames -= count;
    if (!isRecording) continue;
    for (int i = 0; i < count; ++i) {
      recording.left.push_back(samples[2 * i]);
      recording.right.push_back(samples[2 * i + 1]);
    }
  }
}

static void Close() {
  if (!device) return;
  Background::WaitForAll();  // a film closes its sound there
  for (const ReverbSlot& reverb : reverbs) {
    alDeleteAuxiliaryEffectSlots(1, &reverb.slot);
    alDeleteEffects(1, &reverb.effect);
  }
  alDeleteFilters(1, &sendFilter);
  reverbs.clear();
  alcMakeContextCurrent(nullptr);
  alcDestroyContext(context);
  alcCloseDevice(device);
  device = nullptr;
  context = nullptr;
  isRecording = false;
  recording = {};
  owedFrames = 0;
}

// After everything that starts, ends or holds a sound.
static AtStage playFrame(Stage::EndOfFrame, PlayFrame, 10);
static AtStage close(Stage::Reset, Close, 10);

unsigned SoundDevice::UseReverb(const Reverb& reverb) {
  Open();
  const double now = Time::RealNow();
  auto slot = std::ranges::find(reverbs, reverb, &ReverbSlot::reverb);
  if (slot == reverbs.end()) {
    slot = std::ranges::min_element(reverbs, {}, &ReverbSlot::silentFrom);
    if (slot->silentFrom >= now) slot = reverbs.insert(reverbs.end(), MakeReverbSlot());
    slot->reverb = reverb;
    Apply(*slot);
  }
  slot->silentFrom = now + reverb.delaySeconds + reverb.decaySeconds;
  return slot->slot;
}

// --- voices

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
  alFilterf(sendFilter, AL_LOWPASS_GAIN, std::clamp(level, 0.0f, 1.0f));
  alSource3i(source, AL_AUXILIARY_SEND_FILTER, ALint(reverb), place,
             reverb ? ALint(sendFilter) : AL_FILTER_NULL);
}

// --- recordings

static float MeanLoudness(const std::vector<float>& samples, double from, double to) {
  size_t first = std::min(samples.size(), size_t(std::max(0.0, from) * SoundRecording::rate));
  size_t last = std::min(samples.size(), size_t(std::max(0.0, to) * SoundRecording::rate));
  double sum = 0;
  for (size_t i = first; i < last; ++i) sum += double(samples[i]) * samples[i];
  return last > first ? float(std::sqrt(sum / double(last - first))) : 0;
}

float SoundRecording::Left(double from, double to) const { return MeanLoudness(left, from, to); }
float SoundRecording::Right(double from, double to) const { return MeanLoudness(right, from, to); }
float SoundRecording::Loudness(double from, double to) const {
  return std::hypot(Left(from, to), Right(from, to));
}

void SoundRecording::Save(const std::string& wavFile) const {
  std::ofstream file(wavFile, std::ios::binary);
  auto put = [&](uint32_t value, int bytes) { file.write(reinterpret_cast<const char*>(&value), bytes); };
  constexpr int bytesAFrame = 4;
  uint32_t size = uint32_t(left.size()) * bytesAFrame;
  file << "RIFF";
  put(36 + size, 4);
  file << "WAVEfmt ";
  put(16, 4), put(1, 2), put(2, 2), put(rate, 4), put(rate * bytesAFrame, 4), put(bytesAFrame, 2), put(16, 2);
  file << "data";
  put(size, 4);
  for (size_t i = 0; i < left.size(); ++i) {
    for (float sample : {left[i], right[i]})
      put(uint32_t(int32_t(std::clamp(sample, -1.0f, 1.0f) * 32767)), 2);
  }
}

void SoundRecorder::Start() {
  if (SoundDevice::IsOpen() && !isSilent) {
    Log::Error("A sound recorder starts before the first sound, or it hears nothing");
    return;
  }
  isRecording = true;
  recording = {};
  SoundDevice::Open();
}

const SoundRecording& SoundRecorder::Heard() { return recording; }

}  // namespace engine
