#include "engine/audio/internal/SoundDevice.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>
#include <SDL2/SDL.h>

#include <algorithm>
#include <array>
#include <memory>
#include <vector>

#include "engine/audio/SoundRecorder.h"
#include "engine/audio/internal/SoundData.h"
#include "engine/audio/internal/Voice.h"
#include "engine/base/Background.h"
#include "engine/base/Log.h"
#include "engine/time/FrameLoop.h"
#include "engine/time/Time.h"

namespace engine {

namespace {

/// It never plays by itself: whoever needs sound asks it for some. So it outlives every sound card.
ALCdevice* mixer;
ALCcontext* context;
constexpr int channels = 2, bytesAFrame = channels * int(sizeof(float));
/// The lowest of the mixer: without a listener, all that matters is how far each sound has come.
constexpr int unheardRate = 8000;
int mixRate;  ///< samples a second

bool isRecording;
SoundRecording recording;
double owedFrames;  ///< by how much the clock is ahead of the mix

struct ReverbSlot {
  unsigned slot = 0, effect = 0;
  SoundDevice::Reverb reverb;
  double silentFrom = -1;  ///< by the real clock
};
/// The room that she leaves and the one that she enters.
constexpr int reverbsAtStart = 2;
std::vector<ReverbSlot> reverbs;
unsigned sendFilter;

// --- the sound card

SDL_AudioDeviceID card;  ///< 0 for none
/// After the card is gone, for another one.
struct Search {
  std::shared_ptr<BackgroundTask> task;
  SDL_AudioDeviceID found = 0;
  double next = 0, pause = 2;  ///< by the real clock, in seconds; each pause is longer than the one before
};
constexpr double longestPause = 60;
std::shared_ptr<Search> search;
double pauseAfterCard;  ///< until the next search, if the card breaks before it has lasted for a while
double cardLastsFrom;   ///< by the real clock

void FillCard(void*, Uint8* samples, int bytes) { alcRenderSamplesSOFT(mixer, samples, bytes / bytesAFrame); }

/// Silent until it is told to play.
SDL_AudioDeviceID OpenCard() {
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return 0;
  SDL_AudioSpec wanted{};
  wanted.freq = SoundRecording::rate;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = channels;
  wanted.samples = 1024;
  wanted.callback = FillCard;
  const SDL_AudioDeviceID opened = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
  if (!opened) SDL_QuitSubSystem(SDL_INIT_AUDIO);
  return opened;
}

void CloseCard() {
  if (!card) return;
  SDL_CloseAudioDevice(card);
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
  card = 0;
}

void StartCard(SDL_AudioDeviceID opened) {
  card = opened;
  if (card) SDL_PauseAudioDevice(card, 0);
}

/// A card can go at any time: a headset is unplugged, a sound server ends.
void KeepCard() {
  if (card && SDL_GetAudioDeviceStatus(card) == SDL_AUDIO_STOPPED) {
    Log::Warning("The sound card is gone: the game goes on silently until there is one");
    CloseCard();
    search = std::make_shared<Search>();
    if (Time::RealNow() < cardLastsFrom) {
      search->next = Time::RealNow() + pauseAfterCard;
      search->pause = std::min(pauseAfterCard * 2, longestPause);
    }
  }
  if (!search) return;
  if (search->task) {
    if (!search->task->IsDone()) return;
    search->task.reset();
    if (search->found) {
      StartCard(search->found);
      pauseAfterCard = search->pause;
      cardLastsFrom = Time::RealNow() + longestPause;
      search.reset();
    }
  } else if (Time::RealNow() >= search->next) {
    search->next = Time::RealNow() + search->pause;
    search->pause = std::min(search->pause * 2, longestPause);
    search->task = Background::Run([now = search] {
      now->found = OpenCard();
      SDL_TLSCleanup();  // what SDL keeps for this thread, which is not its own
    });
  }
}

}  // namespace

// --- reverbs

static void Apply(const ReverbSlot& to) {
  const SoundDevice::Reverb& reverb = to.reverb;
  alEffectf(to.effect, AL_REVERB_DECAY_TIME, std::clamp(reverb.decaySeconds, 0.1f, 20.0f));
  alEffectf(to.effect, AL_REVERB_DECAY_HFRATIO, std::clamp(1.1f - reverb.damping, 0.1f, 2.0f));
  alEffectf(to.effect, AL_REVERB_GAIN, std::clamp(reverb.volume, 0.0f, 1.0f));
  alEffectf(to.effect, AL_REVERB_LATE_REVERB_DELAY, std::clamp(reverb.delaySeconds, 0.0f, 0.1f));
  alAuxiliaryEffectSloti(to.slot, AL_EFFECTSLOT_EFFECT, ALint(to.effect));
}

static ReverbSlot MakeReverbSlot() {
  ReverbSlot made;
  alGenEffects(1, &made.effect);
  alEffecti(made.effect, AL_EFFECT_TYPE, AL_EFFECT_REVERB);
  alGenAuxiliaryEffectSlots(1, &made.slot);
  Apply(made);
  return made;
}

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

unsigned SoundDevice::SendFilter(float level) {
  alFilterf(sendFilter, AL_LOWPASS_GAIN, std::clamp(level, 0.0f, 1.0f));
  return sendFilter;
}

// --- the mixer

static std::array<ALCint, 9> MixerSettings() {
  return {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT,  ALC_FORMAT_TYPE_SOFT,
          ALC_FLOAT_SOFT,           ALC_FREQUENCY,    mixRate,
          ALC_MAX_AUXILIARY_SENDS,  Voice::mostSends, 0};
}

void SoundDevice::Open() {
  if (mixer) return;
  const SDL_AudioDeviceID opened = IsExact() ? 0 : OpenCard();
  mixRate = isRecording || opened ? SoundRecording::rate : unheardRate;
  mixer = alcLoopbackOpenDeviceSOFT(nullptr);
  context = alcCreateContext(mixer, MixerSettings().data());
  alcMakeContextCurrent(context);
  alGenFilters(1, &sendFilter);
  alFilteri(sendFilter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
  for (int i = 0; i < reverbsAtStart; ++i) reverbs.push_back(MakeReverbSlot());
  if (IsExact()) return;
  StartCard(opened);
  if (!card) Log::Info("There is no sound card: the game is silent");
}

bool SoundDevice::IsOpen() { return mixer; }
bool SoundDevice::IsExact() { return isRecording || Background::IsExact(); }
bool SoundDevice::IsHeard() { return isRecording || card || search; }

/// Without a card, the mix goes as far as the frame took.
static void PlayFrame() {
  if (!mixer) return;
  KeepCard();
  if (card) return;
  owedFrames += double(Time::RealClock().Delta()) * mixRate;
  constexpr int mostAtOnce = 1024;
  /// While a reverb changes, the mixer crashes over short mixes that are no multiple of this.
  constexpr int group = 4;
  float samples[mostAtOnce * channels];
  while (owedFrames >= group) {
    const int count = int(std::min<double>(owedFrames, mostAtOnce)) / group * group;
    alcRenderSamplesSOFT(mixer, samples, count);
    owedFrames -= count;
    if (!isRecording) continue;
    for (int i = 0; i < count; ++i) {
      recording.left.push_back(samples[2 * i]);
      recording.right.push_back(samples[2 * i + 1]);
    }
  }
}

static void Close() {
  if (!mixer) return;
  Background::WaitForAll();  // a film closes its sound there
  if (search) card = search->found;
  search.reset();
  CloseCard();
  for (const ReverbSlot& reverb : reverbs) {
    alDeleteAuxiliaryEffectSlots(1, &reverb.slot);
    alDeleteEffects(1, &reverb.effect);
  }
  alDeleteFilters(1, &sendFilter);
  reverbs.clear();
  alcMakeContextCurrent(nullptr);
  alcDestroyContext(context);
  alcCloseDevice(mixer);
  mixer = nullptr;
  context = nullptr;
  isRecording = false;
  recording = {};
  owedFrames = 0;
}

// After everything that starts, ends or holds a sound.
static AtStage playFrame(Stage::EndOfFrame, PlayFrame, 10);
static AtStage close(Stage::Reset, Close, 10);

void SoundRecorder::Start() {
  if (card || SoundFiles::AnyIsUnheard()) {
    Log::Error("A sound recorder starts before the first sound, or it hears nothing");
    return;
  }
  isRecording = true;
  recording = {};
  SoundDevice::Open();
  if (mixRate == SoundRecording::rate) return;
  mixRate = SoundRecording::rate;
  alcResetDeviceSOFT(mixer, MixerSettings().data());
}

const SoundRecording& SoundRecorder::Heard() { return recording; }

}  // namespace engine
