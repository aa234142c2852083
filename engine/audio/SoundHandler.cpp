/*
 * Carries out the sound requests named in a component's fields and skips those whose name is
 * empty; the event comes last, when bank, state and switch have been dealt with.
 */
#include "engine/audio/SoundHandler.h"

#include "engine/audio/Sound.h"
#include "engine/object/TypeTable.h"

namespace engine {

COMPONENT(SoundHandler, Component) {
  FIELD(bank);
  FIELD(stateGroup);
  FIELD(state);
  FIELD(switchGroup);
  FIELD(switchValue);
  FIELD(event);
}

void SoundHandler::Handle(Ref<SceneObject> target) {
  if (!bank.empty()) Sound::LoadBank(bank);
  if (!stateGroup.empty()) Sound::SetState(stateGroup, state);
  if (!switchGroup.empty()) Sound::SetSwitch(switchGroup, switchValue, target);
  if (!event.empty()) Sound::Post(event, target);
}

}  // namespace engine
