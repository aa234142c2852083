/*
 * Connects the gesture events of the player's dress-up behaviour to game actions while she is at
 * this place. Activation subscribes three handlers to the costume; leaving, being disabled or
 * stepping out of the remembered box removes them. The costume reference doubles as the listening
 * flag: null means that nothing is subscribed.
 */
#include "game/world/areas/Interactable_DressUpGestureAction.h"

#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"

namespace VesperinYsra {

COMPONENT(Interactable_DressUpGestureAction, Interactable) {
  FIELD(yesAction);
  FIELD(noAction);
  FIELD(waveAction);
}

void Interactable_DressUpGestureAction::StartActivation(Ref<PlayerBehaviour> caller) {
  // Taken before the base call, after which a place for one use may have no collider;
  // OnPhysicsStep needs the box later.
  if (boxCollider) area = boxCollider->Bounds();
  Interactable::StartActivation(caller);
  // Clears the subscriptions of an earlier visit, so that one gesture does not start its action
  // twice.
  StopListening();
  costume = PlayerBehaviour::Instance->dressUpBehaviour;
  if (!costume) return;
  costume->YesAction.Add(this, &Interactable_DressUpGestureAction::YesAction);
  costume->NoAction.Add(this, &Interactable_DressUpGestureAction::NoAction);
  costume->WaveAction.Add(this, &Interactable_DressUpGestureAction::WaveAction);
}

// A place for one use has lost its collider, and is not told when she leaves.
void Interactable_DressUpGestureAction::OnPhysicsStep() {
  if (!costume || !used) return;
  const Rect legs = costume->player->legsCollider->Bounds();
  const bool isInside = legs.max.x >= area.min.x && legs.min.x <= area.max.x && legs.max.y >= area.min.y &&
                        legs.min.y <= area.max.y;
  if (!isInside) StopListening();
}

void Interactable_DressUpGestureAction::StopListening() {
  if (!costume) return;
  costume->YesAction.RemoveAll(this);
  costume->NoAction.RemoveAll(this);
  costume->WaveAction.RemoveAll(this);
  costume = nullptr;
}

}  // namespace VesperinYsra
