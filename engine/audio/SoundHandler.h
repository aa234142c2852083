#pragma once

#include "engine/audio/SoundId.h"
#include "engine/object/Component.h"

namespace engine {

/// Does on an object whatever is named here: loads a bank, sets a state or switch, posts an event.
class SoundHandler : public Component {
 public:
  std::string bank;
  std::string stateGroup, state;
  std::string switchGroup, switchValue;
  std::string event;

  void Handle(Ref<SceneObject> target);
};

}  // namespace engine
