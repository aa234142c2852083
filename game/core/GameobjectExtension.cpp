/*
 * Starts the actions or sends the sound events of a scene object, so that callers need not look up
 * its component. An object without a GameAction is passed over silently, while a missing
 * AudioProperties is logged as an error and the event is dropped.
 */
#include "game/core/GameobjectExtension.h"

#include "engine/base/Log.h"
#include "game/scripting/GameAction.h"
#include "game/services/sound/AudioProperties.h"

namespace VesperinYsra {

void GameobjectExtension::ActivateAllGameActions(const Ref<SceneObject>& object) {
  // An empty reference is allowed here; the audio functions take a plain reference and need an
  // existing object.
  if (!object) return;
  if (const Ref<GameAction> action = object->GetComponent<GameAction>())
    GameAction::ActivateAllGameActions(action);
}

static Ref<AudioProperties> EmitterOf(SceneObject& object, const std::string& eventName) {
  const Ref<AudioProperties> emitter = object.GetComponent<AudioProperties>();
  if (!emitter) {
    Log::Error(
        "AUDIO: Trying to call event " + eventName +
            " on a gameobject, but the AudioProperties component is missing!This event will be ignored!",
        &object);
  }
  // Empty after the error, so each caller tests it before sending.
  return emitter;
}

void GameobjectExtension::PlayAudioEvent(SceneObject& object, const std::string& eventName) {
  if (const Ref<AudioProperties> emitter = EmitterOf(object, eventName)) emitter->SendEvent(eventName);
}

void GameobjectExtension::ExecuteActionOnAudioEvent(SceneObject& object, const std::string& eventName,
                                                    Sound::Action action) {
  if (const Ref<AudioProperties> emitter = EmitterOf(object, eventName))
    emitter->SendActionEvent(eventName, action);
}

}  // namespace VesperinYsra
