/*
 * Turns posted events into playing voices, as the script in sound/sounds describes them. Post runs
 * the steps of an event, which add parts, act on parts that exist, or set parameters, switches and
 * states. At the end of the frame Update moves emitters, buses and fades on, starts the voices
 * whose file and delay allow it, and removes parts that are over. One player object holds the
 * state for all of this; Post starts it on first use and Reset replaces it. The reply of a post
 * goes out once its count of parts is back at zero.
 */
#include "engine/audio/Sound.h"

#include <algorithm>
#include <cmath>
#include <list>
#include <random>
#include <set>
#include <unordered_map>

#include "engine/audio/SoundListener.h"
#include "engine/audio/internal/SoundData.h"
#include "engine/audio/internal/SoundDevice.h"
#include "engine/audio/internal/SoundScript.h"
#include "engine/audio/internal/Voice.h"
#include "engine/base/Background.h"
#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/object/ContentName.h"
#include "engine/scene/ContentNames.h"
#include "engine/time/FrameLoop.h"
#include "engine/time/Time.h"

namespace engine {

namespace {

// Nothing stops or begins at once: the edge would click.
constexpr float shortestFade = 0.01f;
// What plays in a loop on an object that goes away.
constexpr float orphanFade = 0.3f;

// Maps progress from 0 to 1 onto 0 to 1, so that Glide can stretch the result over its span. S at
// 0.25 gives 0.0625 * 2.5, about 0.16; Constant stays at 0 and jumps at the end.
float Shape(SoundCurve curve, float t) {
  switch (curve) {
    case SoundCurve::Log3:
      return 1 - std::pow(1 - t, 3.0f);
    case SoundCurve::Log1:
      return 1 - std::pow(1 - t, 1.41f);
    case SoundCurve::Sine:
      return std::sin(t * pi / 2);
    case SoundCurve::SineReciprocal:
      return 1 - std::cos(t * pi / 2);
    case SoundCurve::InverseS:
      return t < 0.5f ? std::sqrt(t / 2) : 1 - std::sqrt((1 - t) / 2);
    case SoundCurve::S:
      return t * t * (3 - 2 * t);
    case SoundCurve::Exp1:
      return std::pow(t, 1.41f);
    case SoundCurve::Exp3:
      return t * t * t;
    case SoundCurve::Constant:
      return t < 1 ? 0.0f : 1.0f;
    case SoundCurve::Linear:
      break;
  }
  return t;
}

// A value on its way to another. Made from a plain number it lasts zero seconds, so it is done
// from the start and stands at that number.
struct Glide {
  float from = 1, to = 1, seconds = 0, elapsed = 0;
  SoundCurve curve = SoundCurve::Linear;

  Glide(float value = 1) : from(value), to(value) {}
  float Value() const {
    return IsDone() ? to : from + (to - from) * Shape(curve, Progress(elapsed, seconds));
  }
  bool IsDone() const { return elapsed >= seconds; }
  void Advance(float step) { elapsed += step; }
  void GoTo(float target, float duration, SoundCurve shape = SoundCurve::Linear) {
    // Must come before the other fields change, because Value reads them. A linear glide from 0 to
    // 1 that is sent back to 0 halfway goes on from 0.5 without a jump.
    from = Value();
    to = target;
    seconds = duration;
    elapsed = 0;
    curve = shape;
  }
};

// What was set for one object. The entry with key 0 serves sounds posted without an object.
struct Emitter {
  Ref<SceneObject> object;
  Vector3 offset, position;
  std::unordered_map<SoundId, Glide> parameters;
  std::unordered_map<SoundId, SoundId> switches;
  std::vector<Sound::ReverbSend> sends;
  bool isForgotten = false;
};

// One sound of a posted event.
struct Part {
  // Key into player.posted, whose count must go down when this part is removed.
  uint32_t posted;
  SoundId event;
  uint64_t emitter;
  // Points into player.script.sounds, so that list must not change while parts exist.
  const SoundInfo* sound;
  std::shared_ptr<SoundData> data;
  std::unique_ptr<Voice> voice;  // none until its file is there and its delay is over

  float delay = 0;
  int startGroup = 0;           // parts of the same group start together; 0: alone
  SoundId switchGroup, choice;  // heard only while the switch has this value
  float changeSeconds = 0;
  Glide heard;

  float volume = 1, pitch = 1;
  // Used for fading in, pausing and stopping, while heard belongs to the switch alone; their
  // product lets both run at once.
  Glide fade;
  bool loops = false;
  bool isPaused = false;  // by an action on its event
  // Kept apart from isPaused, so that resuming everything leaves a sound paused that was paused by
  // its own event.
  bool isPausedWithAll = false;
  bool isStopping = false;

  bool Runs() const { return !isPaused && !isPausedWithAll; }
};

// Lives from Post until EndParts finds no parts left, then its reply is delivered.
struct Posted {
  Reply<> ended;
  int parts = 0;
};

struct Bus {
  Glide byState;
  float gain = 1;
};

struct Player {
  SoundScript script;
  bool isRead = false, isStarted = false;
  double time = 0;

  std::unordered_map<uint64_t, Emitter> emitters;
  // A list, because AddPart hands out pointers that must outlast adding further parts and erasing
  // others.
  std::list<Part> parts;
  std::unordered_map<uint32_t, Posted> posted;
  uint32_t lastPosted = 0;
  std::unordered_map<SoundId, int> timesPosted;
  int lastStartGroup = 0;

  std::unordered_map<SoundId, Glide> parameters;
  std::unordered_map<SoundId, SoundId> states;
  std::vector<Bus> buses;

  std::map<std::string, int> bankCounts;
  std::map<std::string, std::vector<std::shared_ptr<SoundData>>> bankSounds;

  // Index of the file played last for each sound; the number of files stands for none yet.
  std::unordered_map<const SoundInfo*, size_t> lastFiles;
  std::set<SoundId> reported;
  std::minstd_rand random;
};

Player player;

std::vector<std::shared_ptr<SoundData>> LoadSoundsOf(const std::string& bank) {
  std::vector<std::shared_ptr<SoundData>> sounds;
  for (const SoundInfo& sound : player.script.sounds) {
    // Sounds marked this way are left out of the bank and are first loaded by AddPart.
    if (sound.bank != bank || sound.isReadWhenPlayed) continue;
    for (const std::string& file : sound.files) sounds.push_back(SoundFiles::Load("sound/" + file));
  }
  return sounds;
}

void EnsureRead() {
  if (player.isRead) return;
  // Set before reading, so that a broken script is reported once and not read again. The script
  // then stays empty and Post finds no events in it.
  player.isRead = true;
  try {
    player.script = SoundScript::Read("sound/sounds");
  } catch (const std::exception& error) {
    Log::Error(std::string("The game is silent. ") + error.what());
  }
}

void EnsureStarted() {
  if (player.isStarted) return;
  player.isStarted = true;
  // Otherwise the first Update would count its step from time 0 and could finish glides and delays
  // at once.
  player.time = Time::RealNow();
  EnsureRead();
  player.buses.resize(player.script.buses.size());
  SoundDevice::Open();
  // Ahead of their first use, so that none is heard late.
  if (SoundDevice::IsHeard()) player.bankSounds[""] = LoadSoundsOf("");
}

// An object that is gone gives 0 too, the key of sounds without an object. Callers for whom that
// matters ask IsGone first or compare Number.
uint64_t KeyOf(const Ref<SceneObject>& object) { return object ? object.Number() : 0; }

/// No emitter stands for all of them, one that is gone only for itself.
bool IsGone(const Ref<SceneObject>& emitter) { return !emitter && emitter.Number() != 0; }
bool IsFrom(const Ref<SceneObject>& emitter, const Part& part) {
  return emitter.Number() == 0 || part.emitter == emitter.Number();
}

// Finds or makes the entry. Using an object again after Forget also takes the mark back, if the
// entry has not been removed yet.
Emitter& EmitterOf(const Ref<SceneObject>& object) {
  Emitter& emitter = player.emitters[KeyOf(object)];
  emitter.object = object;
  emitter.isForgotten = false;
  return emitter;
}

// A value that was set wins over the one in the script; a parameter unknown to both is 0.
float GlobalValue(SoundId parameter) {
  auto set = player.parameters.find(parameter);
  if (set != player.parameters.end()) return set->second.Value();
  auto info = player.script.parameters.find(parameter);
  return info == player.script.parameters.end() ? 0 : info->second.value;
}

float ValueFor(SoundId parameter, const Emitter* emitter) {
  constexpr SoundId distance("distance"), side("side");
  // These two are measured between emitter and listener, so a value set under their names on an
  // object is not used. With the emitter at x 2 and the listener at x 5, side is -3.
  if (emitter && (parameter == distance || parameter == side)) {
    Ref<SoundListener> listener = SoundListener::Current();
    if (!listener || !emitter->object) return 0;
    Vector3 way = emitter->position - listener->transform->Position();
    return parameter == side ? way.x : Vector2(way).Length();
  }
  if (emitter) {
    auto own = emitter->parameters.find(parameter);
    if (own != emitter->parameters.end()) return own->second.Value();
  }
  return GlobalValue(parameter);
}

// The object's own switch comes first, then a state of that name, then the script's entry for the
// group. A step can therefore follow a state as well as a switch.
SoundId ChoiceOf(SoundId group, const Emitter* emitter) {
  if (emitter) {
    auto own = emitter->switches.find(group);
    if (own != emitter->switches.end()) return own->second;
  }
  auto state = player.states.find(group);
  if (state != player.states.end()) return state->second;
  auto first = player.script.switches.find(group);
  return first == player.script.switches.end() ? SoundId() : first->second;
}

const Emitter* FindEmitter(uint64_t key) {
  auto found = player.emitters.find(key);
  return found == player.emitters.end() ? nullptr : &found->second;
}

void ReportOnce(SoundId id, const std::string& message) {
  if (player.reported.insert(id).second) Log::Warning(message);
}

// A most of 0.1 gives a factor between 0.9 and 1.1; 0 leaves the value alone.
float Vary(float most) { return 1 + most * std::uniform_real_distribution<float>(-1, 1)(player.random); }

// Picks a file and adds a part without a voice; StartParts makes that later. Null means that the
// sound has no files and nothing was counted.
Part* AddPart(uint32_t posted, SoundId event, uint64_t emitter, const EventStep& step, int soundIndex) {
  const SoundInfo& sound = player.script.sounds[size_t(soundIndex)];
  if (sound.files.empty()) {
    ReportOnce(sound.name, "The sound \"" + sound.name + "\" has no file");
    return nullptr;
  }
  size_t& last = player.lastFiles.try_emplace(&sound, sound.files.size()).first->second;
  size_t file = 0;
  if (sound.files.size() > 1) {
    // Leaves out the file played last, so that none comes twice in a row. With three files and
    // last at 1, the draw is 0 or 1, and 1 moves up to 2. On the first play last is 3, so the draw
    // covers 0 to 2 and nothing moves.
    size_t others = sound.files.size() - (last < sound.files.size());
    file = std::uniform_int_distribution<size_t>(0, others - 1)(player.random);
    if (file >= last) ++file;
  }
  last = file;

  Part& part = player.parts.emplace_back();
  part.posted = posted;
  part.event = event;
  part.emitter = emitter;
  part.sound = &sound;
  part.data = SoundFiles::Load("sound/" + sound.files[file]);
  part.delay = step.delaySeconds;
  part.volume = Vary(sound.varyVolume);
  part.pitch = Vary(sound.varyPitch);
  part.loops = sound.loop;
  // For a step that follows its switch, the seconds are the length of the change between choices
  // instead, kept in changeSeconds.
  if (step.seconds > 0 && !step.follows) {
    part.fade = Glide(0);
    part.fade.GoTo(1, step.seconds);
  }
  // EndParts takes this back when the part is removed; the reply depends on the two matching.
  ++player.posted[posted].parts;
  return &part;
}

// A step that follows its switch starts a part for each choice that has a sound, with the ones not
// chosen at volume 0. They run along together, so a later switch only has to fade between them.
// Other steps start the chosen sound alone and keep it.
void Play(uint32_t posted, SoundId event, uint64_t emitter, const EventStep& step) {
  for (int sound : step.sounds) AddPart(posted, event, emitter, step, sound);
  SoundId chosen = ChoiceOf(step.switchGroup, FindEmitter(emitter));
  // A new number for this run of the step, so that its parts wait for one another and not for
  // those of another post.
  if (step.follows) ++player.lastStartGroup;
  for (const auto& [choice, sound] : step.choices) {
    if (sound < 0 || (!step.follows && choice != chosen)) continue;
    Part* part = AddPart(posted, event, emitter, step, sound);
    if (!part || !step.follows) continue;
    part->startGroup = player.lastStartGroup;
    part->switchGroup = step.switchGroup;
    part->choice = choice;
    part->changeSeconds = step.seconds;
    part->heard = Glide(choice == chosen ? 1.0f : 0.0f);
  }
}

void ActOn(Part& part, Sound::Action action, float seconds, SoundCurve curve, bool isAboutAll) {
  using Action = Sound::Action;
  bool ran = part.Runs();
  // Stored even for a part that is stopping, because EndParts drops such a part as soon as it no
  // longer runs.
  if (action == Action::Pause) (isAboutAll ? part.isPausedWithAll : part.isPaused) = true;
  if (action == Action::Resume) (isAboutAll ? part.isPausedWithAll : part.isPaused) = false;
  // A part on its way out keeps its fade; a Resume would otherwise bring it back.
  if (part.isStopping) return;
  if (action == Action::Break) {
    part.loops = false;
    if (part.voice) part.voice->SetLoop(false);
  } else if (action == Action::Stop || action == Action::Release) {
    part.isStopping = true;
    // Release takes its length from the sound and ignores the caller's seconds.
    float fade = action == Action::Release ? part.sound->releaseSeconds : seconds;
    part.fade.GoTo(0, std::max(fade, shortestFade), curve);
  } else if (ran != part.Runs()) {
    part.fade.GoTo(part.Runs() ? 1 : 0, std::max(seconds, shortestFade), curve);
  }
}

void SetParameterOf(std::unordered_map<SoundId, Glide>& values, SoundId parameter, float now, float value,
                    float seconds, SoundCurve curve, bool atOnce) {
  auto info = player.script.parameters.find(parameter);
  if (seconds <= 0 && !atOnce && info != player.script.parameters.end()) seconds = info->second.glideSeconds;
  // The current value counts only when none was set here before. An object's first own value thus
  // glides away from the global one it has followed so far.
  Glide& glide = values.try_emplace(parameter, now).first->second;
  glide.GoTo(value, seconds, curve);
}

void Do(uint32_t posted, SoundId event, const Ref<SceneObject>& emitter, const EventStep& step) {
  switch (step.kind) {
    case EventStep::Kind::Play:
      return Play(posted, event, KeyOf(emitter), step);
    case EventStep::Kind::Act:
      for (Part& part : player.parts) {
        // Spares what this same post has started, so an event can stop its earlier runs and play
        // anew whatever the order of its steps.
        if (part.posted == posted) continue;
        if (step.event && part.event != step.event) continue;
        if (!step.everywhere && part.emitter != KeyOf(emitter)) continue;
        bool isExcepted = false;
        // Walks from the sound's bus up through the buses it flows into, so excepting one bus also
        // spares the sounds on buses below it.
        for (int bus = part.sound->bus; bus >= 0; bus = player.script.buses[size_t(bus)].into) {
          isExcepted |= std::count(step.exceptBuses.begin(), step.exceptBuses.end(), bus) > 0;
        }
        if (!isExcepted)
          ActOn(part, Sound::Action(step.action), step.seconds, SoundCurve::Linear, !step.event);
      }
      return;
    case EventStep::Kind::SetParameter:
      return Sound::SetParameter(step.name, step.number, step.everywhere ? nullptr : emitter, step.seconds);
    case EventStep::Kind::SetSwitch:
      return Sound::SetSwitch(step.name, step.value, emitter);
    case EventStep::Kind::SetState:
      return Sound::SetState(step.name, step.value);
  }
}

// --- each frame

void UpdateEmitters(float step) {
  for (auto& [key, emitter] : player.emitters) {
    for (auto& [id, glide] : emitter.parameters) glide.Advance(step);
    if (emitter.object) {
      emitter.position = emitter.object->GetTransform().ToWorld(emitter.offset);
    } else if (key != 0) {
      emitter.isForgotten = true;
    }
  }
  // A forgotten emitter stays while a part still takes values from it. Its loops are faded out
  // here, as they would not end by themselves; other sounds play to their end.
  std::erase_if(player.emitters, [](const auto& entry) {
    if (!entry.second.isForgotten) return false;
    bool isHeard = false;
    for (Part& part : player.parts) {
      if (part.emitter != entry.first) continue;
      isHeard = true;
      if (part.loops && !part.isStopping)
        ActOn(part, Sound::Action::Stop, orphanFade, SoundCurve::Linear, false);
    }
    return !isHeard;
  });
}

// Works out the gain of each bus from its volume, states, curves and the bus it flows into. A bus
// at 0.5 inside one at 0.5 ends at 0.25. Curves see global values, since a bus belongs to no
// object.
void UpdateBuses(float step) {
  for (auto& [id, glide] : player.parameters) glide.Advance(step);
  for (size_t i = 0; i < player.buses.size(); ++i) {
    const BusInfo& info = player.script.buses[i];
    Bus& bus = player.buses[i];
    bus.byState.Advance(step);
    bus.gain = info.volume * bus.byState.Value();
    for (const ParameterCurve& curve : info.curves) bus.gain *= curve.At(GlobalValue(curve.parameter));
    // Uses this frame's gain only if the outer bus stands earlier in the list; a later one still
    // has last frame's.
    if (info.into >= 0) bus.gain *= player.buses[size_t(info.into)].gain;
  }
}

bool IsReadyToStart(const Part& part) {
  return part.data->state == SoundData::State::Ready && part.delay <= 0;
}

Voice::Tone ToneOf(const Part& part, const Emitter* emitter) {
  const SoundInfo& sound = *part.sound;
  float values[SoundInfo::TargetCount];
  for (int i = 0; i < SoundInfo::TargetCount; ++i) {
    values[i] = sound.values[i];
    for (const ParameterCurve& curve : sound.curves[i]) {
      float value = curve.At(ValueFor(curve.parameter, emitter));
      // Volume and pitch are multiplied by their curves, the other targets are added to. Volume
      // 0.8 with a curve at 0.5 gives 0.4, while pan 0.2 with 0.5 gives 0.7.
      bool isFactor = i == SoundInfo::Volume || i == SoundInfo::Pitch;
      values[i] = isFactor ? values[i] * value : values[i] + value;
    }
  }
  float gain = values[SoundInfo::Volume] * part.volume * part.fade.Value() * part.heard.Value();
  if (sound.bus >= 0) gain *= player.buses[size_t(sound.bus)].gain;
  return {gain, values[SoundInfo::Pitch] * part.pitch, values[SoundInfo::Pan], values[SoundInfo::LowCut],
          values[SoundInfo::HighCut]};
}

void SendToReverbs(Voice& voice, const Emitter* emitter) {
  const auto& reverbs = player.script.reverbs;
  // Goes through the unused places as well, so that a send which was taken away falls to 0 and
  // does not keep its old level.
  for (int place = 0; place < Voice::mostSends; ++place) {
    bool isUsed = emitter && size_t(place) < emitter->sends.size();
    auto reverb = isUsed ? reverbs.find(emitter->sends[size_t(place)].reverb) : reverbs.end();
    if (reverb == reverbs.end()) {
      voice.SetSend(place, 0, 0);
    } else {
      voice.SetSend(place, SoundDevice::UseReverb(reverb->second), emitter->sends[size_t(place)].level);
    }
  }
}

void StartParts(float step) {
  std::set<int> waitingGroups;
  for (Part& part : player.parts) {
    if (part.voice) continue;
    // The delay runs only while the part is not paused and its file is no longer being read. A
    // delay of 0.5 seconds whose file takes 0.2 ends after about 0.7.
    if (part.Runs() && part.data->state != SoundData::State::Reading) part.delay -= step;
    // One part that can't start holds back its group. A part with a missing file does so for this
    // frame only, as EndParts then removes it. Group 0 may land here too, but the check below
    // ignores it.
    if (!IsReadyToStart(part) || !part.Runs()) waitingGroups.insert(part.startGroup);
  }
  std::vector<Voice*> starting;
  for (Part& part : player.parts) {
    if (part.voice || !IsReadyToStart(part) || !part.Runs()) continue;
    if (part.startGroup != 0 && waitingGroups.contains(part.startGroup)) continue;
    part.voice = std::make_unique<Voice>(part.data, part.loops);
    starting.push_back(part.voice.get());
  }
  // Their tone is set before the first of them is heard.
  for (Part& part : player.parts) {
    if (!part.voice) continue;
    const Emitter* emitter = FindEmitter(part.emitter);
    part.voice->Set(ToneOf(part, emitter));
    SendToReverbs(*part.voice, emitter);
  }
  // Handing over the new voices in one call lets those of a group begin together.
  Voice::Start(starting);
}

void UpdateParts(float step) {
  for (Part& part : player.parts) {
    part.fade.Advance(step);
    part.heard.Advance(step);
    if (part.switchGroup) {
      float wanted = ChoiceOf(part.switchGroup, FindEmitter(part.emitter)) == part.choice ? 1 : 0;
      // Compares the target and not the current value; otherwise the change would begin anew in
      // each frame and take far longer.
      if (part.heard.to != wanted) part.heard.GoTo(wanted, std::max(part.changeSeconds, shortestFade));
    }
    // Resumes before the fade up has got anywhere, so that the fade is heard.
    if (part.voice && part.Runs()) part.voice->Resume();
    // Pauses only after the fade down is done, which avoids a hard edge.
    if (part.voice && !part.Runs() && part.fade.IsDone()) part.voice->Pause();
  }
}

// Removes parts whose file is missing, whose voice has ended, or that have finished stopping. A
// stopping part that has no voice or is paused goes at once, since there is nothing to fade.
void EndParts() {
  for (auto part = player.parts.begin(); part != player.parts.end();) {
    bool isOver = part->data->state == SoundData::State::Missing;
    isOver |= part->voice && part->voice->HasEnded();
    isOver |= part->isStopping && (part->fade.IsDone() || !part->voice || !part->Runs());
    if (isOver) --player.posted[part->posted].parts;
    part = isOver ? player.parts.erase(part) : std::next(part);
  }
  // A post that started nothing has a count of 0 and gets its reply here as well.
  std::erase_if(player.posted, [](const auto& entry) {
    if (entry.second.parts > 0) return false;
    DeliverLater(entry.second.ended);
    return true;
  });
}

void Update() {
  if (!player.isStarted) return;
  double now = Time::RealNow();
  float step = float(now - player.time);
  player.time = now;
  // A play sounds the same on every machine.
  if (SoundDevice::IsExact()) Background::WaitForAll();
  // The order matters: tones set in StartParts read the positions, bus gains and fades brought up
  // to date before it. EndParts comes last, after the remaining parts had their turn.
  UpdateEmitters(step);
  UpdateBuses(step);
  UpdateParts(step);
  StartParts(step);
  EndParts();
}

void Reset() {
  // Lets go of parts and banks before the sound files are closed. The started and read marks go
  // too, so the next use reads the script again.
  player = {};
  SoundFiles::Close();
}

AtStage update(Stage::EndOfFrame, Update);
AtStage reset(Stage::Reset, Reset);

}  // namespace

uint32_t Sound::Post(NamedSoundId event, Ref<SceneObject> emitter, Reply<> ended) {
  EnsureStarted();
  uint32_t id = ++player.lastPosted;
  // The entry must exist before the steps run, as AddPart counts into it. An unknown event leaves
  // it at 0 parts, so its reply still comes.
  player.posted[id].ended = std::move(ended);
  EmitterOf(emitter);
  auto found = player.script.events.find(event);
  if (found == player.script.events.end()) {
    ReportOnce(event, "There is no sound event " + (event.name.empty() ? NameOf(event) : Quote(event.name)) +
                          " in content/sound/sounds");
    return id;
  }
  ++player.timesPosted[event];
  for (const EventStep& step : found->second) Do(id, event, emitter, step);
  return id;
}

int Sound::TimesPosted(SoundId event) { return player.timesPosted[event]; }

void Sound::Act(Action action, SoundId event, Ref<SceneObject> emitter, float fadeSeconds, SoundCurve curve) {
  for (Part& part : player.parts) {
    if (part.event != event || !IsFrom(emitter, part)) continue;
    ActOn(part, action, fadeSeconds, curve, false);
  }
}

// Also true while a sound is loading, delayed or paused, and false from the moment it begins to
// fade out for good.
bool Sound::IsPlaying(SoundId event, Ref<SceneObject> emitter) {
  return std::any_of(player.parts.begin(), player.parts.end(), [&](const Part& part) {
    return part.event == event && IsFrom(emitter, part) && !part.isStopping;
  });
}

void Sound::SetParameter(SoundId parameter, float value, Ref<SceneObject> emitter, float seconds,
                         SoundCurve curve, bool atOnce) {
  EnsureStarted();
  // A destroyed object would otherwise pass for none, and its value would be set for everyone.
  if (IsGone(emitter)) return;
  if (emitter) {
    Emitter& own = EmitterOf(emitter);
    SetParameterOf(own.parameters, parameter, ValueFor(parameter, &own), value, seconds, curve, atOnce);
  } else {
    SetParameterOf(player.parameters, parameter, GlobalValue(parameter), value, seconds, curve, atOnce);
  }
}

float Sound::Parameter(SoundId parameter, Ref<SceneObject> emitter) {
  EnsureStarted();
  // An object that has no entry yet gets the global value, even for distance and side.
  return ValueFor(parameter, emitter ? FindEmitter(KeyOf(emitter)) : nullptr);
}

void Sound::SetSwitch(SoundId group, SoundId value, Ref<SceneObject> emitter) {
  EnsureStarted();
  if (!IsGone(emitter)) EmitterOf(emitter).switches[group] = value;
}

void Sound::SetState(SoundId group, SoundId value) {
  EnsureStarted();
  // Stored even if the script has no such state group, because ChoiceOf reads it for steps that
  // choose by this name.
  player.states[group] = value;
  auto info = player.script.states.find(group);
  if (info == player.script.states.end()) {
    return ReportOnce(group, "There is no sound state " + NameOf(group) + " in content/sound/sounds");
  }
  // Starts at 1 and multiplies over the groups: two states that each set a bus to 0.5 leave it at
  // 0.25.
  std::vector<float> volumes(player.buses.size(), 1);
  // Every state group has its say.
  for (const auto& [otherGroup, state] : player.states) {
    auto other = player.script.states.find(otherGroup);
    if (other == player.script.states.end()) continue;
    auto effects = other->second.busVolumes.find(state);
    if (effects == other->second.busVolumes.end()) continue;
    for (const auto& [bus, volume] : effects->second) volumes[size_t(bus)] *= volume;
  }
  for (size_t i = 0; i < volumes.size(); ++i) {
    // Buses whose target stays the same keep their running glide. The others change in the time of
    // the group being set.
    if (player.buses[i].byState.to != volumes[i])
      player.buses[i].byState.GoTo(volumes[i], info->second.seconds);
  }
}

void Sound::PostTrigger(SoundId trigger, Ref<SceneObject> emitter) { Post(trigger, emitter); }

void Sound::SetReverbSends(Ref<SceneObject> emitter, std::span<const ReverbSend> sends) {
  EnsureStarted();
  // Sends beyond the number of places a voice has are dropped.
  EmitterOf(emitter).sends.assign(sends.begin(),
                                  sends.begin() + std::min<ptrdiff_t>(Voice::mostSends, std::ssize(sends)));
  // An unknown reverb is reported but stays in the list; SendToReverbs gives its place a level of
  // 0.
  for (const ReverbSend& send : sends) {
    if (!player.script.reverbs.contains(send.reverb)) {
      ReportOnce(send.reverb, "There is no reverb " + NameOf(send.reverb) + " in content/sound/sounds");
    }
  }
}

void Sound::Forget(Ref<SceneObject> emitter) {
  auto found = player.emitters.find(KeyOf(emitter));
  // Only marks the entry; UpdateEmitters fades the loops and removes it. The check on emitter
  // protects the shared entry with key 0.
  if (emitter && found != player.emitters.end()) found->second.isForgotten = true;
}

void Sound::SetOffset(Ref<SceneObject> emitter, Vector3 offset) { EmitterOf(emitter).offset = offset; }

void Sound::LoadBank(const std::string& name) {
  EnsureStarted();
  // Only the first of several loads reads the files; later ones just raise the count.
  if (++player.bankCounts[name] > 1) return;
  std::vector<std::shared_ptr<SoundData>> sounds = LoadSoundsOf(name);
  if (sounds.empty()) ReportOnce(name, "No sound in content/sound/sounds is in the bank \"" + name + "\"");
  player.bankSounds[name] = std::move(sounds);
}

void Sound::UnloadBank(const std::string& name) {
  auto found = player.bankCounts.find(name);
  // Loaded twice and unloaded once, a bank keeps a count of 1 and its sounds. Unloading a name
  // that isn't loaded does nothing.
  if (found == player.bankCounts.end() || --found->second > 0) return;
  player.bankCounts.erase(found);
  // Parts still playing hold their own share of the data, so they go on.
  player.bankSounds.erase(name);
}

// Ready means that nothing is being read any more; a missing file counts as done. A bank that was
// not loaded is never ready.
bool Sound::IsBankReady(const std::string& name) {
  auto found = player.bankSounds.find(name);
  return found != player.bankSounds.end() &&
         std::none_of(found->second.begin(), found->second.end(),
                      [](const auto& sound) { return sound->state == SoundData::State::Reading; });
}

const std::map<std::string, int>& Sound::LoadedBanks() { return player.bankCounts; }

bool Sound::IsRunning() {
  EnsureStarted();
  return true;
}

static std::vector<std::string> NamesInScript(bool ofEvents) {
  // Reads the script without starting the player, so listing names does not open the sound device.
  EnsureRead();
  std::vector<std::string> names;
  for (const auto& [id, name] : player.script.names) {
    if (player.script.events.contains(id) == ofEvents) names.push_back(name);
  }
  return names;
}

static const ContentNames events(
    SoundEventName::kind, [](const Component*) { return NamesInScript(true); },
    ContentNames::Case::IsIgnored);
static const ContentNames otherNames(
    SoundName::kind, [](const Component*) { return NamesInScript(false); }, ContentNames::Case::IsIgnored);
static const ContentNames banks(SoundBankName::kind, [](const Component*) {
  EnsureRead();
  std::vector<std::string> names;
  // A bank's name comes up once for each of its sounds, so the list can hold repeats.
  for (const SoundInfo& sound : player.script.sounds) names.push_back(sound.bank);
  return names;
});

std::string Sound::NameOf(SoundId id) {
  auto found = player.script.names.find(id);
  return found == player.script.names.end() ? std::to_string(id.value) : "\"" + found->second + "\"";
}

}  // namespace engine
