#pragma once

#include <map>
#include <string>

#include "game/common/Engine.h"

namespace VesperinYsra {

class ProgressionEvent;

/// The parent of a scene's story steps, and the keeper of its local key values.
class ProgressionEventManager : public Component {
 public:
  /// Of all loaded scenes, by scene name.
  static Global<std::map<std::string, Ref<ProgressionEventManager>>> Instances;
  static Ref<ProgressionEventManager> Of(const std::string& sceneName);

  std::vector<Ref<ProgressionEvent>> optionalProgressionTracks;  ///< roots beside the main line
  std::vector<Ref<ProgressionEvent>> progressionEvents;          ///< the first one starts the main line
  std::string sceneName;
  Ref<ProgressionEvent> lastProgressionEvent;  ///< of the main line
  std::map<std::string, int> localVariableValues;

  void OnCreated() override;
  void OnDestroyed() override;

  /// Restores the scene's progress, or begins it where the story has come this far.
  void LoadProgression();
  void SetupInitialState();

  void SetLocalVariable(const std::string& variableName, int value);
  void IncrementLocalVariable(const std::string& variableName);
  int GetLocalVariable(const std::string& variableName) const;
};

}  // namespace VesperinYsra
