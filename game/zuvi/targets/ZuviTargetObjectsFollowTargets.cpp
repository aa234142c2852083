/*
 * Once a frame, after the ordinary frame step, looks for the first active transform in a list and
 * brings the collider, the outline and the insight marker to it. With no active body nothing is
 * touched, so they stay where they were last put.
 */
#include "game/zuvi/targets/ZuviTargetObjectsFollowTargets.h"

#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider2D.h"
#include "game/npc/characters/StaticNPC.h"

namespace VesperinYsra {

COMPONENT(ZuviTargetObjectsFollowTargets, Component) {
  FIELD(targets);
  FIELD(zuviRings);
  FIELD(empatheticInsight);
}

void ZuviTargetObjectsFollowTargets::OnLateFrame() {
  const auto body = std::ranges::find_if(
      targets, [](const Ref<Transform>& each) { return each && each->object->IsActiveInHierarchy(); });
  if (body == targets.end()) return;
  const Vector3 place = (*body)->Position();

  if (const Ref<BoxCollider2D> box = GetComponent<BoxCollider2D>()) box->offset = transform->ToLocal(place);
  // The place in targets picks the ring. If zuviRings is shorter or has a gap there, the person
  // keeps the outline set earlier.
  const size_t index = size_t(body - targets.begin());
  const Ref<StaticNPC> person = GetComponent<StaticNPC>();
  if (person && index < zuviRings.size() && zuviRings[index]) person->outlineParticles = zuviRings[index];
  if (empatheticInsight) empatheticInsight->GetTransform().SetPosition(place);
}

}  // namespace VesperinYsra
