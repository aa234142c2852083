/*
 * Makes objects appear and disappear in a running scene: copies of a template on a timer, removal
 * inside a circle, and an object switched by a trigger. The spawner has no loop; while
 * spawnAutomatically is set, SpawnObject books its own next call.
 */
#include "game/world/props/ObjectSpawner.h"

#include "engine/object/TypeTable.h"
#include "game/world/PlayerLegs.h"

namespace VesperinYsra {

COMPONENT(ObjectSpawner, Component) {
  FIELD(objectToSpawn);
  FIELD(spawnAutomatically);
  FIELD(spawnInterval);
  FIELD(spawnOnStart);
  OPERATION(SpawnObject);
}
COMPONENT(ObjectSelfDestroy, Component) { FIELD(lifeTime); }
COMPONENT(ObjectDestroyer, Component) {
  FIELD(destroyableLayers);
  FIELD(destroyRadius);
}
COMPONENT(ObjectActivator, Component) {
  FIELD(objectToActivate);
  FIELD(activate);
  FIELD(reverseOnExit);
}

SceneObject& SpawnCopy(const SceneObject& original, Vector3 position, const Component& spawner) {
  SceneObject& copy = Copy(original, position);
  copy.MoveToScene(*spawner.object->GetScene());
  return copy;
}

void ObjectSpawner::OnFirstFrame() {
  if (!spawnAutomatically) return;
  // With an interval of 2 seconds the copies come at 0, 2 and 4, or without spawnOnStart at 2, 4
  // and 6.
  if (spawnOnStart) {
    SpawnObject();
  } else {
    CallLater(spawnInterval, &ObjectSpawner::SpawnObject);
  }
}

void ObjectSpawner::SpawnObject() {
  SpawnCopy(*objectToSpawn, transform->Position(), *this);
  // Clearing spawnAutomatically ends the chain only after the call already booked, which still
  // makes one copy.
  if (spawnAutomatically) CallLater(spawnInterval, &ObjectSpawner::SpawnObject);
}

void ObjectDestroyer::OnPhysicsStep() {
  // The circle is searched anew in each physics step, so an object that was inside from the start
  // goes as well.
  for (const Ref<Collider2D>& found :
       Physics2D::OverlapCircleAll(transform->Position(), destroyRadius, destroyableLayers)) {
    Destroy(found->object);
  }
}

void ObjectActivator::OnTriggerEnter(Collider2D&, Collider2D& other) {
  if (objectToActivate && IsPlayerLegs(other)) objectToActivate->SetActive(activate);
}

void ObjectActivator::OnTriggerExit(Collider2D&, Collider2D& other) {
  // Leaving sets the opposite of activate, not the state from before: with activate true, an
  // object that was already on is off afterwards.
  if (reverseOnExit && objectToActivate && IsPlayerLegs(other)) objectToActivate->SetActive(!activate);
}

}  // namespace VesperinYsra
