#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// Game time without the time spent in anima vision. Waits count in the same steps, with WorldClock().
class ZuviTimeManager : public Component {
 public:
  float realWorldTime = 0;  ///< seconds

  void OnFrame() override;
};

}  // namespace VesperinYsra
