#pragma once

#include "engine/object/TypeTable.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// Not built yet.
class AchievementAsset : public Asset {
 public:
  std::vector<std::string> interactableHollowkins;  ///< speakers
};

/// Counts what earns achievements.
class AchievementManager : public Component {
 public:
  static inline Ref<AchievementManager> Instance;
  Ref<AchievementAsset> achievementAsset;
  void RegisterDistilledHollowkin() {}
  void RegisterInstilledHollowkin(const std::string& /*name*/) {}
  void RegisterContactWithLostPieces() {}
  void InterruptReflectionsTimer() {}
  void RegisterWingJump() {}
  void RegisterStairStep() {}
};

}  // namespace VesperinYsra
