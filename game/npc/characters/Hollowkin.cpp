/*
 * Keeps the sprites of a rig in order along z. When the rig turns half a turn about y, its local z
 * points the other way in the world, so the flip negates the depths. The same sign goes into the
 * depths stored on the first frame and into those written later, which keeps both in step.
 */
#include "game/npc/characters/Hollowkin.h"

#include <algorithm>

#include "engine/base/Strings.h"
#include "engine/render/Renderer.h"
#include "game/common/VectorExtensions.h"
#include "game/rendering/sorting/RuntimeSpriteSorter.h"

namespace VesperinYsra {

COMPONENT(Hollowkin, Component) {
  FIELD(spriteSortingOrderIsFlipped);
  FIELD(applyZOffsets);
  FIELD(globalZOffset);
}

namespace {
void SetLocalDepth(Transform& transform, float z) {
  transform.SetLocalPosition(Vector3Extensions::SetZ(transform.LocalPosition(), z));
}
}  // namespace

void Hollowkin::OnCreated() {
  spriteSorter = GetComponent<RuntimeSpriteSorter>();
  localZOffsets = GetComponentsInChildren<AnimatableZOffsetGroup>();
}

void Hollowkin::OnFirstFrame() {
  if (!spriteSorter) return;
  for (const Ref<RuntimeSpriteSorter>& sorter : GetComponentsInChildren<RuntimeSpriteSorter>(true)) {
    // The sign turns the depth back to its unflipped value if he is already flipped by now: a z of
    // -0.3 is stored as 0.3 and written back as -0.3.
    initialZDepths.emplace_back(sorter, sorter->transform->LocalPosition().z * DepthSign());
  }
}

void Hollowkin::OnFrame() {
  if (applyZOffsets) UpdateAnimatableZDepth();
}

std::vector<Ref<Renderer>> Hollowkin::GetRenderers() {
  return spriteSorter ? spriteSorter->Renderers() : GetComponentsInChildren<Renderer>(true);
}

void Hollowkin::UpdateAnimatableZDepth() {
  for (const auto& [sorter, initialDepth] : initialZDepths) {
    if (!sorter) continue;
    // Starts from the stored depth and not from the present one, or the offsets would add up from
    // frame to frame. With 0.2 stored, 0.1 global and a group at 0.05 it comes to 0.35, or -0.35
    // when flipped.
    float depth = initialDepth + globalZOffset;
    for (const Ref<AnimatableZOffsetGroup>& group : localZOffsets) {
      if (group && std::ranges::count(group->renderers, sorter)) depth += group->zOffset;
    }
    SetLocalDepth(*sorter->transform, depth * DepthSign());
  }
}

void Hollowkin::FlipSpriteSortingOrder() {
  spriteSortingOrderIsFlipped = !spriteSortingOrderIsFlipped;
  for (const Ref<Renderer>& renderer : GetRenderers()) {
    if (!renderer) continue;
    const std::string name = ToLower(renderer->object->name);
    if (name.find("bone") != name.npos || name.find("ik") != name.npos) continue;
    SetLocalDepth(*renderer->transform, -renderer->transform->LocalPosition().z);
  }
}

}  // namespace VesperinYsra
