#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/audio/Sound.h"
#include "engine/base/Reply.h"
#include "game/common/Engine.h"

// Records with which designers make sounds from anywhere: a field of a component holds one, and the component
// runs it. Events, parameters and the rest are named as in content/sound/sounds.

namespace VesperinYsra {

/// Whom an action reaches: the object that runs it, the player,
/// the one for sounds without a place, or others.
enum class SoundGameObjectType { This = 0, Player = 1, Global = 2, Custom = 3, CustomList = 4 };
enum class SoundScope { Local = 0, Global = 1 };

class SoundAction {
 public:
  virtual ~SoundAction() = default;
  virtual void ExecuteAction(SceneObject& caller) = 0;
};

/// An action on objects.
class SoundObjectAction : public SoundAction {
 public:
  SoundGameObjectType targetObjectType = SoundGameObjectType::This;
  Ref<SceneObject> targetObject;  ///< for Custom; while it is empty, the first caller takes the place
  std::vector<Ref<SceneObject>> targetObjects;  ///< for CustomList

 protected:
  /// Those that are there.
  void ForEachTarget(SceneObject& caller, const std::function<void(SceneObject&)>& act);
};

/// Posts an event, or stops, pauses, resumes what it began.
class SoundEvent : public SoundObjectAction {
 public:
  SoundEventName eventID;
  bool enableActionOnEvent = false;
  Sound::Action actionOnEventType = Sound::Action::Stop;
  SoundCurve curveInterpolation = SoundCurve::Linear;
  float transitionDuration = 0;  ///< seconds that stopping, pausing and resuming take

  /// Called when all has ended that the event began.
  Reply<> EndOfEventCallback;
  uint32_t playingId = 0;

  void ExecuteAction(SceneObject& caller) override;
  void PauseEvent() { Act(Sound::Action::Pause); }
  void ResumeEvent() { Act(Sound::Action::Resume); }

 private:
  void Act(Sound::Action action);

  Ref<SceneObject> m_cachedTargetObject;  ///< where it was posted last
};

/// Sets a parameter. Those of the mixer are scaled by the user's volumes.
class SoundRtpc : public SoundObjectAction {
 public:
  SoundName rtpcID;
  float rtpcValue = 0;
  bool changeOverTime = false;
  float valueChangeDuration = 0;  ///< seconds
  SoundCurve curveInterpolation = SoundCurve::Linear;
  bool bypassInternalInterpolation = false;  ///< at once, where the parameter itself would glide
  SoundScope scope = SoundScope::Local;

  void ExecuteAction(SceneObject& caller) override;
};

class SoundSwitch : public SoundObjectAction {
 public:
  SoundName groupID, valueID;

  void ExecuteAction(SceneObject& caller) override;
};

/// Sets a state, which holds for the whole game.
class SoundState : public SoundAction {
 public:
  SoundName groupID, valueID;

  void ExecuteAction(SceneObject& caller) override;
};

class SoundTrigger : public SoundObjectAction {
 public:
  SoundEventName triggerID;

  void ExecuteAction(SceneObject& caller) override;
};

/// Holds the sounds of a bank ready, or lets them go.
class SoundBank : public SoundAction {
 public:
  enum class BankAction { Load = 0, Unload = 1 };

  BankAction bankAction = BankAction::Load;
  SoundBankName bankName;
  /// Without effect: banks always load in the background, and are decoded as they are needed.
  bool loadAsynchronous = false, decodeBank = false, saveDecodedBank = false;

  void ExecuteAction(SceneObject& caller) override;
  void LoadBank();
  void UnloadBank();
  void UnloadOwnBank();  ///< only what this record loaded itself

 private:
  int loads = 0;
};

/// Several of them under one number.
class SoundBehaviour {
 public:
  int id = 0;
  std::string tag;  ///< for people
  std::vector<SoundState> states;
  std::vector<SoundSwitch> switches;
  std::vector<SoundEvent> events;
  std::vector<SoundRtpc> rtpcs;

  void Execute(SceneObject& caller);
};

}  // namespace VesperinYsra
