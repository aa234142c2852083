#include "game/world/platforms/Platform_PressurePlate.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/circuits/movers/ConnectedObject.h"
#include "game/npc/grid/GridObject.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/edges/EdgeArea.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/scripting/actions/motion/EventAction_MoveObjectToPosition.h"

namespace VesperinYsra {

COMPONENT(Platform_Moving, Platform_PressurePlate) {
  FIELD(applyEdgeFallCheck);
  FIELD(platformCollision);
  FIELD(collisionOnPoints);
  FIELD(collisionOffPoints);
  OPERATION(SetActive);
  STATE(IsActive);
  STATE(IsMoving);
  STATE(IsMovingPhysics);
}

namespace {

const ContentRule<Platform_Moving> hasBody([](const Platform_Moving& self, ContentReport& report) {
  if (!self.GetComponent<Rigidbody2D>()) report.Add("a Platform_Moving needs a Rigidbody2D beside it");
});

bool Lists(const std::vector<Ref<GridPoint>>& points, const GridPoint& point) {
  return std::ranges::any_of(points, [&](const Ref<GridPoint>& each) { return each.Get() == &point; });
}

}  // namespace

// A script may begin to move it before its first frame.
void Platform_Moving::OnCreated() { ownRigidBody2D = GetComponent<Rigidbody2D>(); }

void Platform_Moving::OnFirstFrame() {
  Platform_PressurePlate::OnFirstFrame();
  ownRigidBody2D->bodyType = BodyType::Kinematic;
  ownRigidBody2D->interpolate = true;
  ResetOffsets();
  gridObject = GetComponent<GridObject>();
  if (gridObject) {
    gridObject->usePhysics = true;
    gridObject->OnMoved.Add(this, &Platform_Moving::BodyWasSent);
    gridObject->ReachedPoint.Add(this, &Platform_Moving::GridPointReached);
    if (platformCollision) gridObject->ExitPoint.Add(this, &Platform_Moving::GridPointLeft);
  }
  connectedObject = GetComponentInParent<Circuit::ConnectedObject>();
  if (connectedObject) {
    connectedObject->connectedRigidbody2D = ownRigidBody2D;
    connectedObject->OnMoved.Add(this, &Platform_Moving::UpdateOffset);
    connectedObject->OnReachedTranslationTarget.Add(this, &Platform_Moving::TranslationTargetReached);
    connectedObject->usePhysics = true;
  }
  connectedEdgeAreas = GetComponentsInChildren<EdgeArea>();
}

void Platform_Moving::SetActive(bool state) {
  if (OwnCollider2D) OwnCollider2D->SetEnabled(state);
  for (const Ref<EdgeArea>& area : connectedEdgeAreas) {
    if (!area) continue;
    area->CancelTempDisableArea();
    area->boxCollider->SetEnabled(state);
  }
  IsActive = state;
}

// --- Stepping on and off

void Platform_Moving::OnPlatformEnter(Ref<PlayerBehaviour> player) {
  if (rider) return;
  Platform_PressurePlate::OnPlatformEnter(player);
  previousPhysicsPosition = ownRigidBody2D->Position();
  previousPosition = transform->Position();
  PlatformEnter(*this);
}

void Platform_Moving::OnPlatformExit(Ref<PlayerBehaviour> player) {
  const bool wasRider = rider == player;
  Platform_PressurePlate::OnPlatformExit(player);
  if (!wasRider) return;
  ResetOffsets();
  PlatformExit(*this);
}

// --- What moves it

void Platform_Moving::AttachEA_MoveObject(Ref<EventAction_MoveObjectToPosition> action) {
  DettachEA_MoveObject();
  eventActionMoveObject = action;
  action->OnMoved.Add(this, &Platform_Moving::BodyWasSent);
}

void Platform_Moving::DettachEA_MoveObject() {
  if (const auto action = std::exchange(eventActionMoveObject, nullptr)) {
    action->OnMoved.Remove(this, &Platform_Moving::BodyWasSent);
    BodyWasSent();
  }
  ResetOffsets();
}

void Platform_Moving::BodyWasSent() { UpdateOffset(ownRigidBody2D->Destination()); }

// The move onto the point is reported after this, and carries her.
void Platform_Moving::GridPointReached(GridPoint& point) {
  if (Lists(collisionOnPoints, point)) SetActive(true);
}

void Platform_Moving::GridPointLeft(GridPoint& point) {
  if (Lists(collisionOffPoints, point)) SetActive(false);
}

void Platform_Moving::TranslationTargetReached() {
  BodyWasSent();
  ResetOffsets();
}

// A mover that stops on its way says nothing, but the rider's steps wait for a report.
void Platform_Moving::OnPhysicsStep() {
  if (!moveWasReported) BodyWasSent();
  moveWasReported = false;
}

// It takes the steps of an automatic walk on it, so that would never end without it.
void Platform_Moving::OnDisabled() {
  if (rider && !rider->IsDestroyed() && rider->AutoMovementOnPlatform()) rider->StopAutomovement();
}

// --- Carrying

void Platform_Moving::ResetOffsets() {
  platformPhysicsOffset = {};
  platformOffset = {};
  if (ownRigidBody2D) previousPhysicsPosition = ownRigidBody2D->Destination();
  previousPosition = transform->Position();
}

void Platform_Moving::UpdateOffset(Vector2 platformPosition) {
  moveWasReported = true;
  if (!rider) return;
  const Vector3 position = transform->Position();
  platformPhysicsOffset = platformPosition - std::exchange(previousPhysicsPosition, platformPosition);
  platformOffset = position - std::exchange(previousPosition, position);
  if (IsMovingPhysics() && !rider->transform->Parent()) {
    CarryRider();
  } else if (IsMovingPhysics() && rider->currentState == rider->groundState) {
    rider->groundState->GroundMovement();  // her parent carries her, and her own step is left to this
  }
  if (rider->AutoMovement()) rider->AutoMovementToTargetOnPlatform(platformPhysicsOffset);
}

void Platform_Moving::CarryRider() {
  const Vector3 place = rider->transform->Position();
  const float depth = transform->Position().z;
  if (place.z != depth) rider->transform->SetPosition({place.x, place.y, depth});
  rider->rigidBody2D->MoveAlong(platformPhysicsOffset);
  if (rider->currentState != rider->groundState) return;
  if (rider->PlayerMovementLocked()) rider->ResetVelocity();
  rider->groundState->GroundMovement();
}

}  // namespace VesperinYsra
