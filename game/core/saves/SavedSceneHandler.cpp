#include "game/core/saves/SavedSceneHandler.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "game/core/saves/SerializableBehaviour.h"

namespace VesperinYsra {

RECORD(SavedSceneHandler::SavedObjectData) {
  FIELD(guid);
  FIELD(content);
}

RECORD(SavedSceneHandler) { LISTED(objectDataList, objectDataDictionary); }

void SavedSceneHandler::ParseScene(Scene& scene) {
  Ref<SerializableBehaviour> lastWithoutGuid;
  for (SceneObject* root : scene.Roots()) {
    for (const Ref<SerializableBehaviour>& saveable :
         root->GetComponentsInChildren<SerializableBehaviour>(true)) {
      if (!saveable->ShouldSerializeData()) continue;
      saveable->RegisterToSaveManager(*this);
      if (saveable->guid.empty()) lastWithoutGuid = saveable;
    }
  }
  // Older saves hold one record for all components without a guid, written by the last of them.
  SavedObjectData* shared = objectDataDictionary.Find("");
  if (!shared || !lastWithoutGuid) return;
  SavedObjectData* own = objectDataDictionary.Find(lastWithoutGuid->EffectiveGuid());
  if (own->content.empty()) own->content = std::exchange(shared->content, {});
}

void SavedSceneHandler::AddSavedObject(SerializableBehaviour& serializable, const std::string& guid) {
  Ref<SerializableBehaviour>& savedObject = objectDataDictionary.GetOrAdd(guid).savedObject;
  if (savedObject && savedObject.Get() != &serializable) {
    Log::Error("The guid \"" + guid + "\" is also that of " + savedObject->object->Path() +
                   ", whose state is not saved",
               &serializable);
  }
  savedObject = serializable;
}

void SavedSceneHandler::ClearObjectReferences() {
  for (SavedObjectData& data : objectDataDictionary) data.savedObject = nullptr;
}

void SavedSceneHandler::Save() {
  for (SavedObjectData& data : objectDataDictionary) {
    if (!data.savedObject) continue;
    SerializedDataContainer container;
    container.WriteMode();
    try {
      data.savedObject->Serialize(container);
      if (!container.IsEmpty()) data.content = container.ReadDataStream();
    } catch (const std::exception& error) {
      // One broken object keeps its old state; the others are saved.
      Log::Error(std::string("Error saving scene objects! ") + error.what(), data.savedObject.Get());
    }
  }
}

void SavedSceneHandler::Load(RestoreStage stage) {
  // What an object does when it is restored can add records, which moves this list.
  const std::vector<SavedObjectData> saved = objectDataDictionary.list;
  for (const SavedObjectData& data : saved) {
    if (data.content.empty() || !data.savedObject || data.savedObject->RestoredIn() != stage) continue;
    try {
      SerializedDataContainer container;
      container.WriteDataStream(data.content);
      container.ReadMode();
      data.savedObject->Serialize(container);
    } catch (const std::exception& error) {
      Log::Error(std::string("Error loading scene objects! ") + error.what(), data.savedObject.Get());
    }
  }
}

}  // namespace VesperinYsra
