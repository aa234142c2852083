#include "game/core/GameobjectExtension.h"

#include "engine/platform/Log.h"
#include "game/scripting/GameAction.h"
#include "game/services/AudioProperties.h"

namespace VesperinYsra {

void GameobjectExtension::ActivateAllGameActions(const Ref<SceneObject>& object) {
  if (!object) return;
  if (const Ref<GameAction> action = object->GetComponent<GameAction>())
    GameAction::ActivateAllGameActions(action);
}

void GameobjectExtension::PlayAudioEvent(SceneObject& object, const std::string& eventName) {
  if (const Ref<AudioProperties> emitter = object.GetComponent<AudioProperties>()) {
    emitter->SendEvent(eventName);
    return;
  }
  Log::Error("AUDIO: Trying to call event " + eventName +
                 " on a gameobject, but the AudioProperties component is missing!This event will be ignored!",
             &object);
}

}  // namespace VesperinYsra
