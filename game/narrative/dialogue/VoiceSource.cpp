/*
 * Gives a speaker's voice a place: it registers with the DialogManager when enabled and sends
 * sound events through the AudioProperties of its object. The last event sent is kept, and
 * IsSpeaking asks whether it still sounds there.
 */
#include "game/narrative/dialogue/VoiceSource.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/services/sound/AudioProperties.h"

namespace VesperinYsra {

COMPONENT(VoiceSource, Component) {
  FIELD(character);
  OPERATION(Activate);
  STATE(IsSpeaking);
}

void VoiceSource::OnCreated() {
  audioProperties = GetComponent<AudioProperties>();
  if (audioProperties) return;
  audioProperties = object->AddComponent<AudioProperties>();
  Log::Error(
      "An AudioProperties component is missing on this VoiceSource. One has automatically been added for "
      "now.",
      object);
}

void VoiceSource::Activate(bool overrideSpeaker) {
  DialogManager* manager = DialogManager::Instance.Get();
  if (character == k_ysraName || !manager) return;
  // OnEnabled passes false; only a caller that passes true asks to replace a speaker.
  overrideSpeaker ? manager->AddOrReplaceSpeaker(this) : manager->AddSpeaker(this);
}

void VoiceSource::PlaySoundEvent(const std::string& eventName) {
  if (!audioProperties) return;
  lastEvent = eventName;
  audioProperties->SendEvent(eventName);
}

// Before the first event lastEvent is empty and the answer is false.
bool VoiceSource::IsSpeaking() const { return !lastEvent.empty() && Sound::IsPlaying(lastEvent, object); }

}  // namespace VesperinYsra
