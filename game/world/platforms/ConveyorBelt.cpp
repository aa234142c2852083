#include "game/world/platforms/ConveyorBelt.h"

#include "engine/base/Log.h"
#include "engine/math/Random.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Material.h"
#include "engine/scene/ContentCheck.h"
#include "game/player/PlayerBehaviour.h"
#include "game/world/props/ObjectSpawner.h"

namespace VesperinYsra {

COMPONENT(ConveyorBelt, Component) {
  FIELD(distancePerSecond);
  FIELD(speed);
  FIELD(beltGraphicsSpeed);
  FIELD(beltMaterial);
  STATE(playerBody);
}
COMPONENT(ConveyorBeltObject, Component) {
  FIELD(conveyorBelt);
  STATE(onObject);
}
COMPONENT(ConveyorBeltObjectSpawner, Component) {
  FIELD(conveyorBelt);
  FIELD(objectsToSpawn);
  FIELD(spawnInterval);
  FIELD(spawnPosition);
}
COMPONENT(ConveyorBeltPart, Component) {
  FIELD(speed);
  STATE(playerIsAttached);
}

namespace {

const ContentRule<ConveyorBeltObjectSpawner> dropsOntoABelt([](const ConveyorBeltObjectSpawner&,
                                                               ContentReport& report) {
  report.Need("conveyorBelt");
});

bool IsPlayer(const Collision2D& collision) {
  return collision.OtherObject().HasTag(PlayerBehaviour::playerTag);
}

/// Contacts do not tell: where she was put on the ground, she stands just above it.
Ref<Collider2D> GroundOfPlayer() {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  const Ref<Collider2D> ground = player && player->grounded ? player->CurrentGround() : nullptr;
  return ground && !Physics2D::IsCollisionIgnored(player->legsCollider, ground) ? ground : nullptr;
}

}  // namespace

// --- The belt

void ConveyorBelt::OnCollisionEnter(const Collision2D& collision) {
  if (!IsPlayer(collision)) objectsOnBelt.push_back(&collision.OtherObject().GetTransform());
}

void ConveyorBelt::OnCollisionExit(const Collision2D& collision) {
  const auto found =
      std::ranges::find(objectsOnBelt, Ref<Transform>(&collision.OtherObject().GetTransform()));
  if (found != objectsOnBelt.end()) objectsOnBelt.erase(found);
}

// Standing or walking, she is carried in physics steps: placing her would take back her own step.
void ConveyorBelt::OnPhysicsStep() {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  const Ref<Collider2D> ground = GroundOfPlayer();
  const Ref<ConveyorBeltObject> load = ground ? ground->GetComponent<ConveyorBeltObject>() : nullptr;
  if ((ground && ground->transform == transform) || (load && load->conveyorBelt == this)) {
    playerBody = player->rigidBody2D;
  } else if (!player || player->movementState != Character::CharacterMovementState::OnLedge) {
    playerBody = nullptr;
  }
  if (playerBody) playerBody->MoveAlong({distancePerSecond * speed * Time::PhysicsStep(), 0});
}

void ConveyorBelt::OnFrame() {
  if (beltMaterial) {
    const Vector4 scaleAndOffset = beltMaterial->GetVector("_MainTex_ST");
    const float offset =
        scaleAndOffset.z - distancePerSecond * Clamp01(speed * Time::Delta() * beltGraphicsSpeed);
    beltMaterial->SetTextureOffset("_MainTex", {offset - std::floor(offset), scaleAndOffset.w});
  }
  std::erase_if(objectsOnBelt, [](const Ref<Transform>& load) { return !load; });
  const Vector3 step{distancePerSecond * speed * Time::Delta(), 0, 0};
  for (const Ref<Transform>& load : objectsOnBelt) load->SetPosition(load->Position() + step);
}

// --- What rides on it

void ConveyorBeltObject::OnPhysicsStep() {
  const Ref<Collider2D> ground = GroundOfPlayer();
  const bool wasOnObject = std::exchange(onObject, ground && ground->transform == transform);
  if (wasOnObject || !onObject) return;
  Log::Info("in", this);
  PlayerBehaviour::Instance->ResetVelocity();
}

void ConveyorBeltObjectSpawner::Spawn() {
  if (objectsToSpawn.empty()) return;
  const Ref<ConveyorBeltObject> chosen = objectsToSpawn[size_t(Random::Range(0, int(objectsToSpawn.size())))];
  SceneObject& copy = SpawnCopy(*chosen->object, spawnPosition->Position(), *this);
  copy.GetComponent<ConveyorBeltObject>()->conveyorBelt = conveyorBelt;
  CallLater(spawnInterval, &ConveyorBeltObjectSpawner::Spawn);
}

}  // namespace VesperinYsra
