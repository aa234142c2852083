#pragma once

#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {

/// Those who ride on a carrier as its children. They get off before the carrier is switched off or destroyed,
/// and one who has changed to another carrier meanwhile stays there.
class Passengers {
 public:
  void Attach(Component& carrier, Transform& seat, Transform& passenger);
  void Detach(Transform& passenger);
  void DetachAll();

 private:
  Ref<Transform> currentSeat;
  std::vector<Ref<Transform>> passengers;
  bool watchesCarrier = false;
};

}  // namespace VesperinYsra
