#include "game/core/saves/SerializableBehaviour.h"

#include <random>

#include "engine/object/TypeTable.h"
#include "game/core/saves/SavedSceneHandler.h"

namespace VesperinYsra {

COMPONENT(GuidBehaviour, Component) { FIELD(guid); }
COMPONENT(SerializableBehaviour, GuidBehaviour) {}
COMPONENT(SaveObjectStates, SerializableBehaviour) {}
COMPONENT(GUIDInitializer, Component) {}

std::string GuidBehaviour::EffectiveGuid() const {
  if (!guid.empty()) return guid;
  int number = 1;
  for (const Ref<GuidBehaviour>& sibling : object->GetComponents<GuidBehaviour>()) {
    if (sibling.Get() == this) break;
    if (sibling->type == type) ++number;
  }
  return object->Path() + ":" + type->name + (number > 1 ? ":" + std::to_string(number) : "");
}

void GuidBehaviour::RegenerateGuid() {
  std::random_device chance;
  guid.clear();
  for (int digit = 0; digit < 32; ++digit) {
    if (digit == 8 || digit == 12 || digit == 16 || digit == 20) guid += '-';
    guid += "0123456789abcdef"[chance() % 16];
  }
}

void SerializableBehaviour::RegisterToSaveManager(SavedSceneHandler& sceneHandler) {
  sceneHandler.AddSavedObject(*this, EffectiveGuid());
}

}  // namespace VesperinYsra
