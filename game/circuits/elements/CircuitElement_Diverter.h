#pragma once

#include "game/circuits/elements/AnimaCircuitElement.h"

namespace VesperinYsra {

/// Sends power one of several ways. Not built yet.
class CircuitElement_Diverter : public AnimaCircuitElement {
 public:
  enum class DiverterRotation { Left, Top, Right, Down };

  void RotateDiverter(DiverterRotation /*rotation*/, bool /*forceUpdate*/) {}
};

}  // namespace VesperinYsra
