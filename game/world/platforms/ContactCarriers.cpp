#include "game/world/platforms/ContactCarriers.h"

#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

namespace {

bool IsPlayer(const Collision2D& collision) {
  return collision.OtherObject().HasTag(PlayerBehaviour::playerTag);
}

}  // namespace

bool ContactPassengers::ContactBegan(Component& carrier, const Collision2D& collision) {
  if (!IsPlayer(collision)) return false;
  ++contacts;
  Attach(carrier, *carrier.transform, collision.OtherObject().GetTransform());
  return true;
}

void ContactPassengers::ContactLasts(Component& carrier, const Collision2D& collision) {
  Transform& other = collision.OtherObject().GetTransform();
  if (IsPlayer(collision) && !other.Parent()) Attach(carrier, *carrier.transform, other);
}

bool ContactPassengers::ContactEnded(const Collision2D& collision) {
  if (!IsPlayer(collision)) return false;
  contacts = std::max(contacts - 1, 0);
  if (contacts > 0) return false;
  const Ref<PlayerBehaviour> player = collision.OtherObject().GetComponent<PlayerBehaviour>();
  if (player && player->movementState == Character::CharacterMovementState::OnLedge) return false;
  Detach(collision.OtherObject().GetTransform());
  return true;
}

}  // namespace VesperinYsra
