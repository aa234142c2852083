#include "game/world/platforms/ConveyorBelt.h"

#include "engine/base/Log.h"
#include "engine/math/Random.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Material.h"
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

constexpr float topOfBox = 0.2f;  ///< feet so far below its upper edge still stand on it

/// None for anybody else.
Ref<PlayerBehaviour> PlayerOf(const Collision2D& collision) {
  return collision.OtherObject().GetComponent<PlayerBehaviour>();
}

}  // namespace

// --- The belt

void ConveyorBelt::OnCollisionEnter(const Collision2D& collision) {
  if (!PlayerOf(collision)) objectsOnBelt.push_back(&collision.OtherObject().GetTransform());
}

void ConveyorBelt::OnCollisionStay(const Collision2D& collision) {
  const Ref<PlayerBehaviour> player = PlayerOf(collision);
  if (player && !Physics2D::IsCollisionIgnored(&collision.other, &collision.own))
    playerBody = player->rigidBody2D;
}

void ConveyorBelt::OnCollisionExit(const Collision2D& collision) {
  if (PlayerOf(collision)) {
    playerBody = nullptr;
    return;
  }
  const auto found =
      std::ranges::find(objectsOnBelt, Ref<Transform>(&collision.OtherObject().GetTransform()));
  if (found != objectsOnBelt.end()) objectsOnBelt.erase(found);
}

// Standing or walking, she is carried in physics steps: placing her would take back her own step.
void ConveyorBelt::OnPhysicsStep() {
  const Ref<PlayerBehaviour> player = playerBody ? playerBody->GetComponent<PlayerBehaviour>() : nullptr;
  if (!player || (!player->grounded && player->movementState != Character::CharacterMovementState::OnLedge)) {
    playerBody = nullptr;
    return;
  }
  playerBody->MoveAlong({distancePerSecond * speed * Time::PhysicsStep(), 0});
}

void ConveyorBelt::OnFrame() {
  if (beltMaterial) {
    const float offset = beltMaterial->GetVector("_MainTex_ST").z -
                         distancePerSecond * Clamp01(speed * Time::Delta() * beltGraphicsSpeed);
    beltMaterial->SetTextureOffset("_MainTex", {offset - std::floor(offset), 0});
  }
  std::erase_if(objectsOnBelt, [](const Ref<Transform>& load) { return !load; });
  const Vector3 step{distancePerSecond * speed * Time::Delta(), 0, 0};
  for (const Ref<Transform>& load : objectsOnBelt) load->SetPosition(load->Position() + step);
}

// --- What rides on it

void ConveyorBeltObject::OnCollisionStay(const Collision2D& collision) {
  const Ref<PlayerBehaviour> player = PlayerOf(collision);
  if (!player || !conveyorBelt) return;
  if (!onObject) {
    if (player->legsCollider->Bounds().min.y < collision.own.Bounds().max.y - topOfBox) return;
    Log::Info("in", this);
    player->ResetVelocity();
    onObject = true;
  }
  conveyorBelt->playerBody = player->rigidBody2D;
}

void ConveyorBeltObject::OnCollisionExit(const Collision2D& collision) {
  if (!onObject || !PlayerOf(collision)) return;
  if (conveyorBelt) conveyorBelt->playerBody = nullptr;
  onObject = false;
}

void ConveyorBeltObjectSpawner::Spawn() {
  if (objectsToSpawn.empty()) return;
  const Ref<ConveyorBeltObject> chosen = objectsToSpawn[size_t(Random::Range(0, int(objectsToSpawn.size())))];
  SceneObject& copy = SpawnCopy(*chosen->object, spawnPosition->Position(), *this);
  copy.GetComponent<ConveyorBeltObject>()->conveyorBelt = conveyorBelt;
  CallLater(spawnInterval, &ConveyorBeltObjectSpawner::Spawn);
}

}  // namespace VesperinYsra
