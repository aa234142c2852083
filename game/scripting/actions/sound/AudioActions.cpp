#include "game/scripting/actions/sound/AudioActions.h"

#include "engine/audio/SoundHandler.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/sound/SoundManager.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(EventAction_Sound_CallEvent, EventAction) {
  FIELD(ignoreSoundSuppresion);
  FIELD(pauseInAnimaVision);
  FIELD(w_event);
  STATE(IsPlaying);
  STATE(IsSuppresed);
}
COMPONENT(EventAction_Sound_SetRtpc, EventAction) { FIELD(w_rtpc); }
COMPONENT(EventAction_Sound_SetState, EventAction) { FIELD(w_state); }
COMPONENT(EventAction_Sound_SetSwitch, EventAction) { FIELD(w_switch); }
COMPONENT(EventAction_Sound_MusicTrigger, EventAction) { FIELD(w_trigger); }
COMPONENT(EventAction_Sound_Bank, EventAction) { FIELD(w_bank); }
COMPONENT(EventAction_Sound_Generic, EventAction) {
  FIELD(soundComponent);
  FIELD(targetYsra);
  FIELD(targetObject);
}

// --- An event

void EventAction_Sound_CallEvent::OnFirstFrame() {
  Zuvi* zuvi = Zuvi::Instance.Get();
  if (!pauseInAnimaVision || !zuvi) return;
  zuvi->AnimaVisionStarted.Add(this, &EventAction_Sound_CallEvent::OnAnimaVisionStarted);
  zuvi->AnimaVisionStopped.Add(this, &EventAction_Sound_CallEvent::OnAnimaVisionStopped);
}

bool EventAction_Sound_CallEvent::MustBeSilent() const {
  if (ignoreSoundSuppresion || !SoundManager::Instance) return false;
  const auto& scenes = SoundManager::Instance->soundSuppression.SuppressedScenes;
  return scenes.contains(object->GetScene()->name) ||
         (!scenes.empty() && GetComponentInParent<PlayerBehaviour>());
}

void EventAction_Sound_CallEvent::ActivationTime() {
  IsSuppresed = MustBeSilent();
  if (IsSuppresed) return EndUnfinished();
  IsPlaying = true;
  w_event.EndOfEventCallback = {this, &EventAction_Sound_CallEvent::OnEventCompleted};
  w_event.ExecuteAction(*object);
}

void EventAction_Sound_CallEvent::OnEventCompleted() {
  if (!IsPlaying) return;  // started again meanwhile: the first end counts
  IsPlaying = false;
  ActionCompleted();
}

void EventAction_Sound_CallEvent::OnAnimaVisionStarted(Zuvi&) {
  if (IsPlaying) w_event.PauseEvent();
}

void EventAction_Sound_CallEvent::OnAnimaVisionStopped(Zuvi&) {
  if (IsPlaying) w_event.ResumeEvent();
}

// --- The rest

void EventAction_Sound_SetRtpc::ActivationTime() {
  w_rtpc.ExecuteAction(*object);
  ActionCompleted();
}

void EventAction_Sound_SetState::ActivationTime() {
  w_state.ExecuteAction(*object);
  ActionCompleted();
}

void EventAction_Sound_SetSwitch::ActivationTime() {
  w_switch.ExecuteAction(*object);
  ActionCompleted();
}

void EventAction_Sound_MusicTrigger::ActivationTime() {
  w_trigger.ExecuteAction(*object);
  ActionCompleted();
}

void EventAction_Sound_Bank::ActivationTime() { w_bank.ExecuteAction(*object); }
void EventAction_Sound_Bank::OnDestroyed() { w_bank.UnloadOwnBank(); }

void EventAction_Sound_Generic::ActivationTime() {
  if (!soundComponent) return;
  if (targetYsra) {
    if (!PlayerBehaviour::Instance) return;
    targetObject = PlayerBehaviour::Instance->object;
  }
  soundComponent->Handle(targetObject ? targetObject : Ref<SceneObject>(soundComponent->object));
}

}  // namespace VesperinYsra
