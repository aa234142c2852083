#pragma once

#include <string>
#include <vector>

#include "engine/object/TypeTable.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

// Where levels meet, for tools that lay them side by side. The running game reads none of it.

class LevelAnchorConnections : public Asset {
 public:
  struct SceneAnchorData {
    std::string currentScene, nextScene, previousScene;
    std::string scenePath;
    Vector3 entranceAnchorPoint, exitAnchorPoint;
    bool isConnectedToNextLevel = true;
  };
  std::vector<SceneAnchorData> sceneAnchorData;
};

class LevelAnchorPoint : public Component {
 public:
  enum class AnchorType { Entrance = 0, Exit = 1 };
  AnchorType anchorType = AnchorType::Entrance;
  bool isDirty = false;
  Vector3 cachedPosition;
};

}  // namespace VesperinYsra
