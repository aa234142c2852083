#pragma once

#include <string>

#include "engine/object/TypeTable.h"
#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// Stores the saved objects of one or two loaded scenes when it is used, but not again for a while.
class Interactable_SaveSceneObjects : public Interactable {
 public:
  SceneName sceneName1, sceneName2;
  float cooldownTime = 5;  ///< seconds
  bool canSave = true;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  static void SaveSceneData(const std::string& sceneName);

 private:
  void AllowSaving() { canSave = true; }
};

}  // namespace VesperinYsra
