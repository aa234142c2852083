#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// Counts what earns achievements.
class AchievementManager : public Component {
 public:
  static inline Ref<AchievementManager> Instance;
  void RegisterDistilledHollowkin() {}
  void RegisterInstilledHollowkin(const std::string& /*name*/) {}
  void RegisterContactWithLostPieces() {}
  void InterruptReflectionsTimer() {}
  void RegisterWingJump() {}
  void RegisterStairStep() {}
};

}  // namespace VesperinYsra
