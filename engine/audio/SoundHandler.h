#pragma once

#include "engine/audio/SoundId.h"
#include "engine/object/Component.h"
#include "engine/object/ContentName.h"

namespace engine {

/// Does on an object whatever is named here: loads a bank, sets a state or switch, posts an event.
class SoundHandler : public Component {
 public:
  SoundBankName bank;
  SoundName stateGroup, state;
  SoundName switchGroup, switchValue;
  SoundEventName event;

  void Handle(Ref<SceneObject> target);
};

}  // namespace engine
