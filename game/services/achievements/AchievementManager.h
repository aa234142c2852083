#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// Counts what earns achievements.
class AchievementManager : public Component {
 public:
  static inline Ref<AchievementManager> Instance;
  void RegisterDistilledHollowkin() {}
  void InterruptReflectionsTimer() {}
  void RegisterWingJump() {}
  void RegisterStairStep() {}
};

}  // namespace VesperinYsra
