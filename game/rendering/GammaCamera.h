#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra {

/// Corrects the brightness of the finished picture.
class GammaCamera : public Component {
 public:
  static inline Ref<GammaCamera> Instance;
  void SetGamma(float) {}
  void EnableBloom() {}
};

}  // namespace VesperinYsra
