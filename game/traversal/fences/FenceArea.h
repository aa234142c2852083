#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// A fence that she can climb onto, or hang from.
class FenceArea : public Component {
 public:
  bool hanging = false;
};

}  // namespace VesperinYsra
