#pragma once

#include <string>

#include "engine/object/Ref.h"
#include "game/core/saves/KeyedList.h"

namespace engine {
class Scene;
}

namespace VesperinYsra {

class SerializableBehaviour;
enum class RestoreStage;

/// The saved objects of one scene, by their guids.
/// What an object wrote stays, also while its scene is not loaded.
class SavedSceneHandler {
 public:
  struct SavedObjectData {
    std::string guid;
    std::string content;                             ///< what the object wrote, in Base64
    engine::Ref<SerializableBehaviour> savedObject;  ///< while its scene is loaded
  };

  /// Lets every saveable component of a scene register itself, active or not.
  void ParseScene(engine::Scene& scene);
  /// A second component with the same guid takes the place of the first, with an error.
  void AddSavedObject(SerializableBehaviour& serializable, const std::string& guid);
  void ClearObjectReferences();
  void Save();
  void Load(RestoreStage stage);

  KeyedList<SavedObjectData, &SavedObjectData::guid> objectDataDictionary;

  void AfterRead() { objectDataDictionary.Index(); }
};

}  // namespace VesperinYsra
