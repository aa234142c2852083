#include "game/services/sound/Physics2DListener.h"

#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"

namespace VesperinYsra {

COMPONENT(Physics2DListener, Component) {}

void Physics2DListener::OnCreated() { attachedCollider = GetComponent<Collider2D>(); }

void Physics2DListener::ToggleCollider(bool on) { attachedCollider->SetEnabled(on); }

void Physics2DListener::UpdateColliderOffset(Vector3 offset) { attachedCollider->offset = Vector2(offset); }

void Physics2DListener::OnTriggerEnter(Collider2D&, Collider2D& other) { OnTriggerEntered(other); }

void Physics2DListener::OnTriggerExit(Collider2D&, Collider2D& other) { OnTriggerExited(other); }

}  // namespace VesperinYsra
