#pragma once

#include <string>

#include "game/common/Engine.h"
#include "game/core/saves/SerializedDataContainer.h"

namespace VesperinYsra {

class SavedSceneHandler;

/// Known in the save by a name that no other object of its scene has.
class GuidBehaviour : public Component {
 public:
  std::string guid;  ///< may stay empty

  /// The guid, or else the object's path and the component's class: "Attic/Lever:SavedObject_Lever". The
  /// second of its class on an object ends with ":2".
  std::string EffectiveGuid() const;
  /// A new random one, for tools.
  void RegenerateGuid();
};

class ISerializable {
 public:
  virtual ~ISerializable() = default;
  /// Writes the state into the container, or reads it back and applies it.
  virtual void Serialize(SerializedDataContainer& container) = 0;
};

/// When a saved state is read; see SceneRestore.
enum class RestoreStage {
  UsedUp,    ///< before the component's OnCreated
  Machines,  ///< after its first frame, and before the story
};

/// A component whose state survives a reload of its scene.
class SerializableBehaviour : public GuidBehaviour, public ISerializable {
 public:
  virtual bool ShouldSerializeData() const = 0;
  virtual RestoreStage RestoredIn() const { return RestoreStage::Machines; }
  void RegisterToSaveManager(SavedSceneHandler& sceneHandler);
};

/// Takes part in saving without a state of its own.
class SaveObjectStates : public SerializableBehaviour {
 public:
  void Serialize(SerializedDataContainer&) override {}
  bool ShouldSerializeData() const override { return true; }
};

/// Marks objects whose guids a tool keeps.
class GUIDInitializer : public Component {};

}  // namespace VesperinYsra
