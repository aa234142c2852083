#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// The time of the world while anima vision slows everything else.
class ZuviTimeManager {
 public:
  float realWorldTime = 0;
};

}  // namespace VesperinYsra
