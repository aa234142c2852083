#include "engine/audio/SoundHandler.h"

#include "engine/audio/Sound.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"

namespace engine {

COMPONENT(SoundHandler, Component) {
  FIELD(bank);
  FIELD(stateGroup);
  FIELD(state);
  FIELD(switchGroup);
  FIELD(switchValue);
  FIELD(event);
}

static ContentRule<SoundHandler> eventIsKnown(+[](const SoundHandler& self, ContentReport& report) {
  if (!self.event.empty() && !Sound::Knows(self.event)) report.Add("there is no such sound event", "event");
});

void SoundHandler::Handle(Ref<SceneObject> target) {
  if (!bank.empty()) Sound::LoadBank(bank);
  if (!stateGroup.empty()) Sound::SetState(stateGroup, state);
  if (!switchGroup.empty()) Sound::SetSwitch(switchGroup, switchValue, target);
  if (!event.empty()) Sound::Post(event, target);
}

}  // namespace engine
