#include "game/traversal/rails/InteractableLedgeAreaTrigger.h"

#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/traversal/rails/PlayerStateOnRail.h"

namespace VesperinYsra {

COMPONENT(InteractableLedgeAreaTrigger, Interactable) {
  FIELD(canPullUp);
  FIELD(canPullDown);
  FIELD(edgeOffsetX);
  FIELD(edgeLeft);
  FIELD(edgeRight);
}

void InteractableLedgeAreaTrigger::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  if (caller->movementState == Character::CharacterMovementState::OnLedge) {
    if (canPullUp) caller->onRailState->StartPullingUpFromLedge(boxCollider);
  } else if (canPullDown) {
    caller->onRailState->StartPullingDownToLedge(boxCollider);
  }
}

bool InteractableLedgeAreaTrigger::PointsSideways(const PlayerBehaviour& player, Vector2 push) const {
  const bool runsOn = player.movementState != Character::CharacterMovementState::Idle;
  return Interactable::PointsSideways(player, push) && (runsOn || !PlayerBehaviour::IsUpOrDown(push));
}

void InteractableLedgeAreaTrigger::EnableDisableEdges(bool enable) {
  for (const Ref<Transform>& edge : {edgeLeft, edgeRight}) {
    if (edge) edge->object->SetActive(enable);
  }
}

}  // namespace VesperinYsra
