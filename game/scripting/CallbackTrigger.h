#pragma once

#include <string>
#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {

/// Tells others who walks into a place, stands in it and leaves it.
class CallbackTrigger : public Component {
 public:
  using TriggerEvent = Event<Collider2D&>;
  using TriggerEventExpanded = Event<Collider2D&, CallbackTrigger&>;

  std::string activationTargetTag = "Player";  ///< others do not count
  TriggerEvent TriggerEnter, TriggerStay, TriggerExit;
  TriggerEventExpanded TriggerEnterExpanded, TriggerStayExpanded, TriggerExitExpanded;  ///< after those
  std::vector<Ref<Collider2D>> collidersInside;

  bool HasThePlayerInRange() const;

  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerStay(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;
};

}  // namespace VesperinYsra
