#include "game/world/lifts/Lift.h"

#include "engine/object/TypeTable.h"
#include "game/world/PlayerMoves.h"

namespace VesperinYsra {

COMPONENT(Lift, Component) {
  FIELD(speed);
  FIELD(currentPosition);
  FIELD(movementPaused);
  OPERATION(StartMovingLift);
  OPERATION(StopMovingLift);
  OPERATION(AttachPlayerToLift);
  OPERATION(DetachPlayerFromLift);
}

void Lift::StartMovingLift(Ref<Transform> targetPosition) {
  currentPosition = targetPosition;
  Restart(travel, MoveLift(targetPosition->Position()));
}

Routine Lift::MoveLift(Vector3 targetPosition) {
  const Vector3 start = transform->Position();
  move = {start, {targetPosition.x, targetPosition.y, start.z}};
  co_await move.Run(transform, speed, &movementPaused);
  LiftArrived(*this);
}

// It is never left on its way, and those who wait for it go on.
void Lift::OnDisabled() {
  if (!travel.IsRunning() || IsDestroyed()) return;
  travel.Stop();
  if (!hold.IsHeld()) LeavePlayerBehind(*transform);  // who is kept on it goes with it
  transform->SetPosition(move.to);
  LiftArrived(*this);
}

void Lift::StopMovingLift() {
  travel.Stop();
  if (const Ref<Rigidbody2D> body = GetComponent<Rigidbody2D>()) body->velocity = {};
}

void Lift::AttachPlayerToLift(Vector3 startPosition) {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  hold.Take(*this, player);
  player->transform->SetPosition(Vector2{player->transform->Position().x, startPosition.y});
  hold.SetParent(transform);
  player->ResetTopPosition();
  hold.Lock();
  hold.DisablePhysics();
}

}  // namespace VesperinYsra
