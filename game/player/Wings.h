#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// The pair of wings that she jumps with.
class Wings : public Component {
 public:
  bool hasWings = false;
  bool WingsEnabled = false;
  bool WingsActivated = false;  ///< jumps are theirs

  // Not built yet.
  void EnableWings() {}
  void DisableWings() {}
};

}  // namespace VesperinYsra
