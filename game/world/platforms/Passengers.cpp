#include "game/world/platforms/Passengers.h"

#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

void Passengers::Attach(Component& carrier, Transform& seat, Transform& passenger) {
  if (carrier.IsDestroyed() || !carrier.IsActiveAndEnabled()) return;
  if (!std::exchange(watchesCarrier, true)) carrier.BecameDisabled.Add(&carrier, [this] { DetachAll(); });
  currentSeat = &seat;
  if (std::ranges::find(passengers, Ref<Transform>(&passenger)) == passengers.end()) {
    passengers.push_back(&passenger);
  }
  passenger.SetParent(&seat);
}

void Passengers::Detach(Transform& passenger) {
  std::erase(passengers, Ref<Transform>(&passenger));
  if (!currentSeat || passenger.Parent() != currentSeat.Get()) return;
  if (const Ref<PlayerBehaviour> player = passenger.object->GetComponent<PlayerBehaviour>()) {
    player->UnParent();
  } else {
    passenger.SetParent(nullptr);
  }
}

void Passengers::DetachAll() {
  for (const Ref<Transform>& passenger : std::exchange(passengers, {})) {
    if (passenger) Detach(*passenger);
  }
}

}  // namespace VesperinYsra
