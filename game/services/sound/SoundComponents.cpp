#include "game/services/sound/SoundComponents.h"

#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/sound/AudioProperties.h"
#include "game/services/sound/SoundManager.h"

namespace VesperinYsra {

RECORD(SoundObjectAction) {
  FIELD(targetObjectType);
  FIELD(targetObject);
  FIELD(targetObjects);
}
RECORD(SoundEvent, SoundObjectAction) {
  FIELD(eventID);
  FIELD(enableActionOnEvent);
  FIELD(actionOnEventType);
  FIELD(curveInterpolation);
  FIELD(transitionDuration);
}
RECORD(SoundRtpc, SoundObjectAction) {
  FIELD(rtpcID);
  FIELD(rtpcValue);
  FIELD(changeOverTime);
  FIELD(valueChangeDuration);
  FIELD(curveInterpolation);
  FIELD(bypassInternalInterpolation);
  FIELD(scope);
}
RECORD(SoundSwitch, SoundObjectAction) {
  FIELD(groupID);
  FIELD(valueID);
}
RECORD(SoundState) {
  FIELD(groupID);
  FIELD(valueID);
}
RECORD(SoundTrigger, SoundObjectAction) { FIELD(triggerID); }
RECORD(SoundBank) {
  FIELD(bankAction);
  FIELD(bankName);
  FIELD(loadAsynchronous);
  FIELD(decodeBank);
  FIELD(saveDecodedBank);
}
RECORD(SoundBehaviour) {
  FIELD(id);
  FIELD(tag);
  FIELD(states);
  FIELD(switches);
  FIELD(events);
  FIELD(rtpcs);
}

void SoundObjectAction::ForEachTarget(SceneObject& caller, const std::function<void(SceneObject&)>& act) {
  if (targetObjectType == SoundGameObjectType::CustomList) {
    for (const Ref<SceneObject>& target : targetObjects) {
      if (target) act(*target);
    }
    return;
  }
  if (targetObjectType == SoundGameObjectType::Player) {
    targetObject = PlayerBehaviour::Instance ? PlayerBehaviour::Instance->object : nullptr;
  } else if (targetObjectType == SoundGameObjectType::Global) {
    targetObject = SoundManager::Instance ? SoundManager::Instance->object : nullptr;
  } else if (targetObjectType == SoundGameObjectType::This || !targetObject) {
    targetObject = caller;
  }
  if (targetObject) act(*targetObject);
}

void SoundEvent::ExecuteAction(SceneObject& caller) {
  ForEachTarget(caller, [this](SceneObject& target) {
    m_cachedTargetObject = target;
    Ref<AudioProperties> emitter = target.GetComponent<AudioProperties>();
    if (!emitter) emitter = target.AddComponent<AudioProperties>();
    if (emitter->updateMode == AudioProperties::PositioningUpdateMode::BeforePostingAction)
      emitter->SendProperties();
    if (enableActionOnEvent) {
      Act(actionOnEventType);
    } else {
      playingId = Sound::Post(eventID, target, EndOfEventCallback);
    }
  });
}

void SoundEvent::Act(Sound::Action action) {
  if (!m_cachedTargetObject) return;
  Sound::Act(action, eventID, m_cachedTargetObject, transitionDuration, curveInterpolation);
}

void SoundRtpc::ExecuteAction(SceneObject& caller) {
  const float value = SoundManager::Instance
                          ? SoundManager::Instance->MixRTPCValueWithSettings(rtpcID, rtpcValue)
                          : rtpcValue;
  const float seconds = changeOverTime ? valueChangeDuration : 0;
  if (scope == SoundScope::Global) {
    Sound::SetParameter(rtpcID, value, nullptr, seconds, curveInterpolation, changeOverTime);
    return;
  }
  ForEachTarget(caller, [&](SceneObject& target) {
    Sound::SetParameter(rtpcID, value, target, seconds, curveInterpolation, bypassInternalInterpolation);
  });
}

void SoundSwitch::ExecuteAction(SceneObject& caller) {
  ForEachTarget(caller, [this](SceneObject& target) { Sound::SetSwitch(groupID, valueID, target); });
}

void SoundState::ExecuteAction(SceneObject&) { Sound::SetState(groupID, valueID); }

void SoundTrigger::ExecuteAction(SceneObject& caller) {
  ForEachTarget(caller, [this](SceneObject& target) { Sound::PostTrigger(triggerID, target); });
}

void SoundBank::ExecuteAction(SceneObject&) { bankAction == BankAction::Load ? LoadBank() : UnloadBank(); }

void SoundBank::LoadBank() {
  Sound::LoadBank(bankName);
  ++loads;
}

void SoundBank::UnloadBank() {
  Sound::UnloadBank(bankName);
  if (loads > 0) --loads;
}

void SoundBank::UnloadOwnBank() {
  while (loads > 0) UnloadBank();
}

void SoundBehaviour::Execute(SceneObject& caller) {
  for (SoundState& state : states) state.ExecuteAction(caller);
  for (SoundSwitch& change : switches) change.ExecuteAction(caller);
  for (SoundEvent& event : events) event.ExecuteAction(caller);
  for (SoundRtpc& parameter : rtpcs) parameter.ExecuteAction(caller);
}

}  // namespace VesperinYsra
