#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/core/Engine.h"

namespace VesperinYsra {

class ProgressionEvent;

/// The story of one scene.
class ProgressionEventManager : public Component {
 public:
  /// By scene name.
  static inline std::map<std::string, Ref<ProgressionEventManager>> Instances;

  std::vector<Ref<ProgressionEvent>> optionalProgressionTracks;
  std::vector<Ref<ProgressionEvent>> progressionEvents;
  std::string sceneName;

  void LoadProgression() {}
};

}  // namespace VesperinYsra
