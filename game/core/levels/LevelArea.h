#pragma once

#include <string>
#include <vector>

#include "game/common/Engine.h"

namespace engine {
class Collider2D;
}

namespace VesperinYsra {

class EventAction_MaterialVfx;
class LevelArea;

/// A named way from one area into another.
struct LevelAreaTransition {
  std::string name;
  Ref<LevelArea> destinationArea;
  bool keepCollisionEnabled = false;  ///< the area that is left stays solid for the player
  std::vector<Ref<EventAction_MaterialVfx>> vfxEvents;
};

/// A section of a level: a room behind a room, a floor above a floor. The player belongs to one area at a
/// time and touches only its colliders, which lie below its children "Colliders",
/// "InteractionPoints" and "CameraZoneManager".
class LevelArea : public Component {
 public:
  std::vector<LevelAreaTransition> transitions;
  bool isHiddenInHieararchy = false;  ///< for the level editor
  bool isEditingColliders = false;    ///< for the level editor

  /// Switches the area off (true) or on (false) for the player. What is inactive follows when it is switched on.
  void IgnoreCollision(bool ignore);
  bool IsIgnored() const { return isIgnored; }
  /// Answers the area that it leads to, or none when there is no such transition.
  Ref<LevelArea> TriggerTransition(const std::string& transitionName, bool triggerVfx);
  /// For what was just switched on: the player touches it unless its area is switched off for her.
  static void RecoverCollisionStateForObject(SceneObject& object);
  /// For tools: puts all children of an object at its own depth.
  static void EnsureZeroZDepth(Transform& parent);

  Ref<SceneObject> collidersParent() const { return GetChildRef("Colliders"); }
  Ref<SceneObject> interactablesParent() const { return GetChildRef("InteractionPoints"); }
  Ref<SceneObject> environmentParent() const { return GetChildRef("Environment"); }
  Ref<SceneObject> cameraZoneManagerParent() const { return GetChildRef("CameraZoneManager"); }

  std::vector<Ref<LevelArea>> incomingAreas;  ///< those with a way into this one
  std::vector<Ref<Collider2D>> physicalColliders;
  std::vector<Ref<Collider2D>> interactableColliders;
  std::vector<Ref<Collider2D>> cameraZoneColliders;

  void OnCreated() override;

 private:
  Ref<SceneObject> GetChildRef(const char* name) const;
  bool HasCollider(const Ref<Collider2D>& collider) const;

  bool isIgnored = false;
};

}  // namespace VesperinYsra
