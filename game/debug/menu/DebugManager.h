#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// The menu of the makers.
class DebugManager : public Component {
 public:
  static inline Ref<DebugManager> Instance;
  static inline Global<bool> isActive;  ///< debug mode is on
  Ref<Component> mainList;              ///< its object is active while the menu shows
};

}  // namespace VesperinYsra
