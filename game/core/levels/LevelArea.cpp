/*
 * Decides which parts of a level the player can touch, by switching physics collisions between her
 * colliders and those of an area. OnCreated collects an area's colliders in three lists,
 * IgnoreCollision applies one setting to all of them, and TriggerTransition uses it to open the
 * destination and close the area she leaves. The isIgnored flag remembers the setting, so
 * RecoverCollisionStateForObject can apply it to objects that are switched on later.
 */
#include "game/core/levels/LevelArea.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/physics/Physics2D.h"
#include "engine/scene/Scene.h"
#include "game/core/levels/LevelAnchors.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/core/levels/LevelAreaSubscription.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/actions/effects/EventAction_MaterialVfx.h"

namespace VesperinYsra {

RECORD(LevelAreaTransition) {
  FIELD(name);
  FIELD(destinationArea);
  FIELD(keepCollisionEnabled);
  FIELD(vfxEvents);
}

COMPONENT(LevelArea, Component) {
  FIELD(transitions);
  FIELD(isHiddenInHieararchy);
  FIELD(isEditingColliders);
  STATE(IsIgnored);
}

RECORD(LevelAreaSubscription) { FIELD(levelAreas); }

RECORD(LevelAnchorConnections::SceneAnchorData) {
  FIELD(currentScene);
  FIELD(nextScene);
  FIELD(previousScene);
  FIELD(scenePath);
  FIELD(entranceAnchorPoint);
  FIELD(exitAnchorPoint);
  FIELD(isConnectedToNextLevel);
}

RECORD(LevelAnchorConnections, Asset) { FIELD(sceneAnchorData); }

COMPONENT(LevelAnchorPoint, Component) {
  FIELD(anchorType);
  FIELD(isDirty);
  FIELD(cachedPosition);
}

/// Lets the player touch colliders, or pass through them.
static void IgnorePlayer(const std::vector<Ref<Collider2D>>& colliders, bool ignore) {
  // The setting belongs to a pair of colliders, so three in the area and two on the player take
  // six calls. Without a player nothing happens.
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player) return;
  for (const Ref<Collider2D>& collider : colliders) {
    if (!collider) continue;
    for (const Ref<Collider2D>& own : player->colliders) {
      if (own) Physics2D::IgnoreCollision(collider, own, ignore);
    }
  }
}

// Looks at direct children only and takes the first with that name; null if there is none.
Ref<SceneObject> LevelArea::GetChildRef(const char* name) const {
  for (Transform* child : transform->Children()) {
    if (child->object->name == name) return child->object;
  }
  return nullptr;
}

void LevelArea::OnCreated() {
  const auto collect = [](const Ref<SceneObject>& parent) {
    return parent ? parent->GetComponentsInChildren<Collider2D>(true) : std::vector<Ref<Collider2D>>();
  };
  physicalColliders = collect(collidersParent());
  interactableColliders = collect(interactablesParent());
  cameraZoneColliders = collect(cameraZoneManagerParent());
}

bool LevelArea::HasCollider(const Ref<Collider2D>& collider) const {
  return std::ranges::count(physicalColliders, collider) ||
         std::ranges::count(interactableColliders, collider) ||
         std::ranges::count(cameraZoneColliders, collider);
}

void LevelArea::IgnoreCollision(bool ignore) {
  // The flag is stored even when the area is inactive and the pairs are left alone, because
  // RecoverCollisionStateForObject reads it later.
  isIgnored = ignore;
  if (!object->IsActiveInHierarchy()) return;
  IgnorePlayer(physicalColliders, ignore);
  IgnorePlayer(interactableColliders, ignore);
  IgnorePlayer(cameraZoneColliders, ignore);
}

Ref<LevelArea> LevelArea::TriggerTransition(const std::string& transitionName, bool triggerVfx) {
  // If two transitions share a name, the first one counts.
  const auto transition = std::ranges::find(transitions, transitionName, &LevelAreaTransition::name);
  if (transition == transitions.end()) return nullptr;
  const Ref<LevelArea> destination = transition->destinationArea;
  // The destination turns solid before the old area is let go, so there is no moment in which the
  // player touches neither.
  destination->IgnoreCollision(false);
  if (const Ref<LevelAreaManager> manager = LevelAreaManager::Find(object->GetScene()->name)) {
    manager->SetPlayerActiveArea(destination);
  }
  // With keepCollisionEnabled both areas stay solid for her after the transition.
  if (!transition->keepCollisionEnabled) IgnoreCollision(true);
  if (triggerVfx) {
    for (const Ref<EventAction_MaterialVfx>& effect : transition->vfxEvents) {
      GameAction::ActivateAllGameActions(effect);
    }
  }
  return destination;
}

void LevelArea::RecoverCollisionStateForObject(SceneObject& object) {
  const Ref<LevelArea> area = object.GetComponentInParent<LevelArea>();
  // Only an ignored area needs work here; otherwise the pairs are left as they are.
  if (!area || !area->isIgnored) return;
  const std::vector<Ref<Collider2D>> colliders = object.GetComponentsInChildren<Collider2D>(true);
  IgnorePlayer(colliders, true);
  // She touches them when she comes, also those outside the area's three children.
  for (const Ref<Collider2D>& collider : colliders) {
    // Joining the list lets a later IgnoreCollision(false) reach these colliders too. The check
    // keeps an object that is switched on repeatedly from being added twice.
    if (!area->HasCollider(collider)) area->physicalColliders.push_back(collider);
  }
}

void LevelArea::EnsureZeroZDepth(Transform& parent) {
  for (Transform* child : parent.Children()) {
    const Vector3 place = child->LocalPosition();
    // Only direct children move, and only if they are off the plane: (3, 2, 5) becomes (3, 2, 0).
    if (place.z != 0) child->SetLocalPosition({place.x, place.y, 0});
  }
}

}  // namespace VesperinYsra
