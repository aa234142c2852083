#pragma once

#include <vector>

#include "engine/object/Ref.h"

namespace VesperinYsra {

class LevelArea;

/// The level areas that an object belongs to. An empty list means every area.
struct LevelAreaSubscription {
  std::vector<engine::Ref<LevelArea>> levelAreas;
};

/// Whatever belongs to some areas only.
class ISubscribeToLevelAreas {
 public:
  virtual ~ISubscribeToLevelAreas() = default;
  virtual const VesperinYsra::LevelAreaSubscription& LevelAreaSubscription() const = 0;
};

}  // namespace VesperinYsra
