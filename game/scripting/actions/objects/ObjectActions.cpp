#include "game/scripting/actions/objects/ObjectActions.h"

#include "engine/base/Log.h"
#include "engine/object/Layers.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Physics2D.h"
#include "engine/render/SpriteRenderer.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/scripted/InteractionCamera.h"
#include "game/core/levels/LevelArea.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/MoveAction.h"

namespace VesperinYsra {

COMPONENT(EventAction_ChangeLayer, EventAction) {
  FIELD(layerName);
  FIELD(targetObjects);
}
COMPONENT(EventAction_DisableEnableColliderCollision, EventAction) {
  FIELD(colliders1IsPlayer);
  FIELD(colliders1);
  FIELD(colliders2);
  FIELD(activate);
}
COMPONENT(EventAction_EnableDisableCollision, EventAction) {
  FIELD(usePlayer);
  FIELD(targetObject);
  FIELD(parent);
  FIELD(worldCollider);
  FIELD(activate);
}
COMPONENT(EventAction_EnableDisableComponent, EventAction) {
  FIELD(component);
  FIELD(useCamera);
  FIELD(componentOnCameraName);
  FIELD(activate);
  FIELD(sendMessageJSDisableComponent);
}
COMPONENT(EventAction_EnableDisableObject, EventAction) {
  FIELD(obj);
  FIELD(useTag);
  FIELD(tagName);
  FIELD(activate);
}
COMPONENT(EventAction_EnableDisableObjects, EventAction) {
  FIELD(activationAction);
  FIELD(objects);
}
COMPONENT(EventAction_EnableDisableSpriteRenderers, EventAction) {
  FIELD(action);
  FIELD(spriteRenderers);
}
COMPONENT(EventAction_InstantiateObject, EventAction) {
  FIELD(obj);
  FIELD(spawnPosition);
  FIELD(useDestroy);
  FIELD(destroyAfter);
}

namespace {

Ref<SceneObject> Player() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  return player ? Ref<SceneObject>(player->object) : nullptr;
}

using Colliders = std::vector<Ref<Collider2D>>;

void LetTouch(const Colliders& some, const Colliders& others, bool touch) {
  for (const Ref<Collider2D>& one : some) {
    for (const Ref<Collider2D>& other : others) Physics2D::IgnoreCollision(one, other, !touch);
  }
}

/// What wakes up in another area than the player's does not touch her.
void Switch(SceneObject& object, bool on) {
  if (!on) MoveAction::PutInPlaceBelow(object);
  object.SetActive(on);
  if (on) LevelArea::RecoverCollisionStateForObject(object);
}

}  // namespace

void EventAction_ChangeLayer::ActivationTime() {
  const int layer = Layers::Number(layerName);
  if (layer < 0) return EndUnfinished();
  for (const Ref<SceneObject>& target : targetObjects) target->SetLayer(layer);
  ActionCompleted();
}

// --- What touches what

void EventAction_DisableEnableColliderCollision::ActivationTime() {
  if (colliders1IsPlayer) colliders1 = Player();
  LetTouch(colliders1->GetComponentsInChildren<Collider2D>(),
           colliders2->GetComponentsInChildren<Collider2D>(), activate);
  LetTouch(colliders1->GetComponents<Collider2D>(), colliders2->GetComponents<Collider2D>(), activate);
}

void EventAction_EnableDisableCollision::ActivationTime() {
  if (usePlayer) targetObject = Player();
  if (EndsWithout(targetObject)) return;
  if (!targetObject) return EndUnfinished();
  const Colliders own = targetObject->GetComponents<Collider2D>();
  if (parent) LetTouch(own, parent->GetComponentsInChildren<Collider2D>(), activate);
  if (worldCollider) LetTouch(own, {worldCollider}, activate);
  ActionCompleted();
}

// --- On and off

void EventAction_EnableDisableComponent::ActivationTime() {
  if (!useCamera) {
    component->SetEnabled(activate);
  } else if (const CameraInGame* camera = CameraInGame::Instance.Get()) {
    for (const auto& beside : camera->object->Components()) {
      if (beside->type->name == componentOnCameraName) beside->SetEnabled(activate);
    }
    if (sendMessageJSDisableComponent) camera->object->Call("EnableComponent", Value(activate));
  }
  ActionCompleted();
}

void EventAction_EnableDisableObject::OnFirstFrame() { FindTagged(); }

void EventAction_EnableDisableObject::FindTagged() {
  if (!useTag || (isTagged && obj)) return;
  obj = SceneObject::FindByTag(tagName);
  isTagged = true;
}

void EventAction_EnableDisableObject::ActivationTime() {
  FindTagged();  // it may be switched on and started in one call
  if (EndsWithout(obj)) return;
  if (!obj) {
    Log::Error("Obj is null in " + object->name, this);
    return EndUnfinished();
  }
  Switch(*obj, activate);
  ActionCompleted();
}

GameFlow::GameActions EventAction_EnableDisableObject::AlsoStarts() const {
  GameFlow::GameActions next;
  if (!activate || !obj) return next;
  for (const Ref<InteractionCamera>& view : obj->GetComponentsInChildren<InteractionCamera>(true))
    next.push_back(view->exitActions);
  return next;
}

void EventAction_EnableDisableObjects::ActivationTime() {
  for (const Ref<SceneObject>& target : objects) {
    if (!target) continue;
    if (activationAction == ObjectActivation::Invert) {
      target->SetActive(!target->IsActiveInHierarchy());
    } else {
      Switch(*target, activationAction == ObjectActivation::Enable);
    }
  }
  ActionCompleted();
}

void EventAction_EnableDisableSpriteRenderers::ActivationTime() {
  for (const Ref<SpriteRenderer>& renderer : spriteRenderers) {
    renderer->SetEnabled(action == EnumUtil::EnableDisableAction::Enable);
  }
  ActionCompleted();
}

void EventAction_InstantiateObject::ActivationTime() {
  SceneObject& copy = Copy(*obj, (spawnPosition ? *spawnPosition : *transform).Position());
  if (useDestroy) Destroy(Ref<SceneObject>(copy), destroyAfter);
  ActionCompleted();
}

}  // namespace VesperinYsra
