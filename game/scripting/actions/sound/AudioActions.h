#pragma once

#include "game/scripting/EventAction.h"
#include "game/services/sound/SoundComponents.h"

namespace engine {
class SoundHandler;
}

// Scripts that make sound. Each runs one record of SoundComponents.h.

namespace VesperinYsra {

class Zuvi;

/// Plays an event, and is done when it has ended.
/// While its scene sets itself up, it is silent and never done.
class EventAction_Sound_CallEvent : public EventAction {
 public:
  bool ignoreSoundSuppresion = false;
  bool pauseInAnimaVision = false;
  SoundEvent w_event;

  bool IsSuppresed = false;  ///< the last time
  bool IsPlaying = false;

  void OnEventCompleted();
  void OnAnimaVisionStarted(Zuvi&);
  void OnAnimaVisionStopped(Zuvi&);

  void OnFirstFrame() override;
  bool EverCompletes() const override { return !w_event.enableActionOnEvent; }

 protected:
  void ActivationTime() override;

 private:
  bool MustBeSilent() const;
};

class EventAction_Sound_SetRtpc : public EventAction {
 public:
  SoundRtpc w_rtpc;  ///< others write its value and then start this action

 protected:
  void ActivationTime() override;
};

class EventAction_Sound_SetState : public EventAction {
 public:
  SoundState w_state;

 protected:
  void ActivationTime() override;
};

class EventAction_Sound_SetSwitch : public EventAction {
 public:
  SoundSwitch w_switch;

 protected:
  void ActivationTime() override;
};

class EventAction_Sound_MusicTrigger : public EventAction {
 public:
  SoundTrigger w_trigger;

 protected:
  void ActivationTime() override;
};

/// Never done. When it goes, its bank goes.
class EventAction_Sound_Bank : public EventAction {
 public:
  SoundBank w_bank;

  void OnDestroyed() override;
  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

/// Hands an object to a SoundHandler. Never done.
class EventAction_Sound_Generic : public EventAction {
 public:
  Ref<SoundHandler> soundComponent;
  bool targetYsra = false;
  Ref<SceneObject> targetObject;  ///< else that of the handler

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
