#pragma once

#include "engine/physics/Physics2D.h"
#include "game/world/platforms/Passengers.h"

namespace VesperinYsra {

/// What every carrier by contact does with the contacts that it receives.
class ContactPassengers : public Passengers {
 public:
  /// Whether it is the player.
  bool ContactBegan(Component& carrier, const Collision2D& collision);
  /// Takes her back from a carrier that she only touched in passing.
  void ContactLasts(Component& carrier, const Collision2D& collision);
  /// Whether she got off. On a ledge she stays.
  bool ContactEnded(const Collision2D& collision);

 private:
  int contacts = 0;  ///< her legs and her body touch separately
};

/// Gives a component the player as a child for as long as she touches it.
template <class Base>
class CarriesByContact : public Base {
 public:
  bool playerIsAttached = false;

  void OnCollisionEnter(const Collision2D& collision) override {
    if (passengers.ContactBegan(*this, collision)) playerIsAttached = true;
  }
  void OnCollisionStay(const Collision2D& collision) override {
    if (playerIsAttached) passengers.ContactLasts(*this, collision);
  }
  void OnCollisionExit(const Collision2D& collision) override {
    if (passengers.ContactEnded(collision)) playerIsAttached = false;
  }

 protected:
  ContactPassengers passengers;
};

}  // namespace VesperinYsra
