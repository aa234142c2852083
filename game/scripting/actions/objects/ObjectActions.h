#pragma once

#include <string>
#include <vector>

#include "game/common/EnumUtil.h"
#include "game/scripting/EventAction.h"

namespace engine {
class Collider2D;
class SpriteRenderer;
}  // namespace engine

// Actions that switch objects and their parts on and off, decide what touches what, and bring new objects.

namespace VesperinYsra {

class EventAction_ChangeLayer : public EventAction {
 public:
  std::string layerName;
  std::vector<Ref<SceneObject>> targetObjects;

 protected:
  void ActivationTime() override;
};

/// Lets two things, with all that lies below them, pass through each other, or not any more. Never done.
class EventAction_DisableEnableColliderCollision : public EventAction {
 public:
  bool colliders1IsPlayer = false;
  Ref<SceneObject> colliders1, colliders2;
  bool activate = false;  ///< they touch

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

/// The same for one object's own colliders and a part of the world.
class EventAction_EnableDisableCollision : public EventAction {
 public:
  bool usePlayer = true;
  Ref<SceneObject> targetObject;
  Ref<SceneObject> parent;  ///< with all that lies below it
  Ref<Collider2D> worldCollider;
  bool activate = false;  ///< they touch

 protected:
  void ActivationTime() override;
};

class EventAction_EnableDisableComponent : public EventAction {
 public:
  Ref<Component> component;
  bool useCamera = false;  ///< the component of that name beside the camera of the game
  std::string componentOnCameraName;
  bool activate = false;
  /// Then also calls EnableComponent(activate) on the camera's object.
  bool sendMessageJSDisableComponent = false;

 protected:
  void ActivationTime() override;
};

class EventAction_EnableDisableObject : public EventAction {
 public:
  Ref<SceneObject> obj;
  bool useTag = false;  ///< instead: whoever carries it in the first frame, or else when this starts
  std::string tagName;
  bool activate = false;

  void OnFirstFrame() override;

 protected:
  void ActivationTime() override;
  /// What the player starts when she leaves a view that this opens.
  GameFlow::GameActions AlsoStarts() const override;

 private:
  void FindTagged();

  bool isTagged = false;  ///< obj is whoever carries the tag
};

class EventAction_EnableDisableObjects : public EventAction {
 public:
  enum class ObjectActivation { Enable = 0, Disable = 1, Invert = 2 };

  ObjectActivation activationAction = ObjectActivation::Disable;
  std::vector<Ref<SceneObject>> objects;

 protected:
  void ActivationTime() override;
};

class EventAction_EnableDisableSpriteRenderers : public EventAction {
 public:
  EnumUtil::EnableDisableAction action = EnumUtil::EnableDisableAction::Disable;
  std::vector<Ref<SpriteRenderer>> spriteRenderers;

 protected:
  void ActivationTime() override;
};

/// Brings a copy of an object into the scene.
class EventAction_InstantiateObject : public EventAction {
 public:
  Ref<SceneObject> obj;
  Ref<Transform> spawnPosition;  ///< none: here
  bool useDestroy = false;
  float destroyAfter = 1;  ///< seconds

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
