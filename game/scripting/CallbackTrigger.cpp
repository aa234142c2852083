#include "game/scripting/CallbackTrigger.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"

namespace VesperinYsra {

COMPONENT(CallbackTrigger, Component) {
  FIELD(activationTargetTag);
  STATE(HasThePlayerInRange);
}

bool CallbackTrigger::HasThePlayerInRange() const {
  return std::any_of(collidersInside.begin(), collidersInside.end(), [](const Ref<Collider2D>& inside) {
    return inside && inside->object->HasTag("Player");
  });
}

void CallbackTrigger::OnTriggerEnter(Collider2D&, Collider2D& other) {
  if (!other.object->HasTag(activationTargetTag)) return;
  collidersInside.push_back(other);
  TriggerEnter(other);
  TriggerEnterExpanded(other, *this);
}

void CallbackTrigger::OnTriggerStay(Collider2D&, Collider2D& other) {
  if (!other.object->HasTag(activationTargetTag)) return;
  TriggerStay(other);
  TriggerStayExpanded(other, *this);
}

void CallbackTrigger::OnTriggerExit(Collider2D&, Collider2D& other) {
  if (!other.object->HasTag(activationTargetTag)) return;
  const auto inside = std::find(collidersInside.begin(), collidersInside.end(), Ref<Collider2D>(other));
  if (inside != collidersInside.end()) collidersInside.erase(inside);
  TriggerExit(other);
  TriggerExitExpanded(other, *this);
}

}  // namespace VesperinYsra
