#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "engine/audio/SoundId.h"
#include "engine/base/Reply.h"
#include "engine/object/SceneObject.h"

namespace engine {

/// How a value goes from one to another over time.
enum class SoundCurve { Log3, Sine, Log1, InverseS, Linear, S, Exp1, SineReciprocal, Exp3, Constant };

/// The running sound of the game. Code posts events by name on scene objects; content/sound/sounds says what
/// an event does, and how parameters, switches and states change what is heard. Without a sound card
/// everything runs the same, silently.
struct Sound {
  /// Does what the file says under this name and answers a number that is never reused. The reply always
  /// comes, in a later frame: when everything that the event started has ended,
  /// also when its sound is missing.
  static uint32_t Post(NamedSoundId event, Ref<SceneObject> emitter, Reply<> ended = {});

  /// On what an event started on this object; on every object if none is named. Stop and Release end it
  /// (Release in the sound's own time), Break lets a loop come to its end.
  enum class Action { Stop, Pause, Resume, Break, Release };
  static void Act(Action action, SoundId event, Ref<SceneObject> emitter, float fadeSeconds = 0,
                  SoundCurve curve = SoundCurve::Linear);
  static bool IsPlaying(SoundId event, Ref<SceneObject> emitter);
  static int TimesPosted(SoundId event);  ///< since the start, for plays and tests

  /// For one object, or for all that have no value of their own. Without a duration the parameter's own glide
  /// applies, unless `atOnce`.
  static void SetParameter(SoundId parameter, float value, Ref<SceneObject> emitter = nullptr,
                           float seconds = 0, SoundCurve curve = SoundCurve::Linear, bool atOnce = false);
  static float Parameter(SoundId parameter, Ref<SceneObject> emitter = nullptr);
  static void SetSwitch(SoundId group, SoundId value, Ref<SceneObject> emitter);
  static void SetState(SoundId group, SoundId value);
  static void PostTrigger(SoundId trigger, Ref<SceneObject> emitter);

  /// How much of an object's sound goes into reverbs, 0 to 1 each; at most four.
  struct ReverbSend {
    SoundId reverb;
    float level = 0;
  };
  static void SetReverbSends(Ref<SceneObject> emitter, std::span<const ReverbSend> sends);

  /// Forgets what was set for an object; its loops fade out, the rest plays to its end. The same happens when
  /// the object is destroyed.
  static void Forget(Ref<SceneObject> emitter);
  /// Sounds come from the object's place and this offset, in the object's own units.
  static void SetOffset(Ref<SceneObject> emitter, Vector3 offset);

  /// Banks hold sounds ready. They are counted: who loads one unloads it, and others keep theirs. A sound
  /// that no bank holds is read when it is first posted, and comes a little late.
  static void LoadBank(const std::string& name);
  static void UnloadBank(const std::string& name);
  static bool IsBankReady(const std::string& name);
  static const std::map<std::string, int>& LoadedBanks();  ///< with their counts

  static bool IsRunning();  ///< true also without a sound card
  /// The name behind a number, or the number as text for one that the file does not know.
  static std::string NameOf(SoundId id);
};

}  // namespace engine
