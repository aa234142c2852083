#include "engine/object/TypeTable.h"
#include "game/core/saves/SaveManager.h"
#include "game/narrative/dialogue/PlayingDialogEvent.h"

namespace VesperinYsra {

/// Starts a node as if the story had come there: with the key values that are preset for it.
class DialogueActivator : public Component {
 public:
  Ref<GameFlow::KeysAsset> keysAsset;
  Ref<PlayingDialogEvent> dialogEvent;
  std::string rootID;

  void Initialize() {
    if (keysAsset) WritePresets();
    if (!dialogEvent->object->IsActiveInHierarchy()) {
      dialogEvent->object->SetActive(true);
      dialogEvent->transform->SetParent(nullptr);
    }
    dialogEvent->StartActivation(nullptr);
  }

 private:
  void WritePresets() const {
    for (const GameFlow::DialogueKeyValues& presets : keysAsset->dialogueKeyValues) {
      if (presets.dialogueRootId != rootID) continue;
      for (const auto& [variable, value] : presets.values)
        SaveManager::Instance->SetKeyValue(variable->variableName, value, KeyValueData::KeyType::Provisional);
    }
  }
};

COMPONENT(DialogueActivator, Component) {
  FIELD(keysAsset);
  FIELD(dialogEvent);
  FIELD(rootID);
  OPERATION(Initialize);
}

}  // namespace VesperinYsra
