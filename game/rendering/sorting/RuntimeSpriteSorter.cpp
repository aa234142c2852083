/*
 * Turns depth into draw order: a z position selects a sorting layer from the depth ranges, and its
 * distance to the range's max gives the order inside that layer. The sorter gathers the renderers
 * below it at the first need, sorts them on its first frame, and does so again when its own z
 * changes. A single renderer can be sorted at a given depth through the same Sort. depthSettings
 * must be set, since sorting reads it directly.
 */
#include "game/rendering/sorting/RuntimeSpriteSorter.h"

#include <algorithm>
#include <cmath>

#include "engine/object/TypeTable.h"
#include "engine/render/Renderer.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/Scene.h"
#include "game/rendering/shading/ShadeTypes.h"

namespace VesperinYsra {

RECORD(SpriteDepthSettings::DepthRange) {
  FIELD(sortingLayerName);
  FIELD(min);
  FIELD(max);
  FIELD(OrderInLayerPerZDepthUnit);
}

RECORD(SpriteDepthSettings, Asset) {
  FIELD(ignoredScenes);
  FIELD(ranges);
}

COMPONENT(SortingOffset, Component) { FIELD(zOffset); }

COMPONENT(IgnoreAutomaticSorting, Component) {}

COMPONENT(RuntimeSpriteSorter, Component) {
  FIELD(depthSettings);
  FIELD(isEnabled);
}

COMPONENT(AnimatableZOffsetGroup, Component) {
  FIELD(groupName);
  FIELD(renderers);
  FIELD(zOffset);
}

static const ContentRule<RuntimeSpriteSorter> knowsTheDepths([](const RuntimeSpriteSorter& self,
                                                                ContentReport& report) {
  if (!self.depthSettings) report.Add("it needs depthSettings");
});

static const ContentRule<SpriteDepthSettings::DepthRange> namesALayer(
    [](const SpriteDepthSettings::DepthRange& range, ContentReport& report) {
      if (!std::ranges::count(SortingLayers::Names(), range.sortingLayerName)) {
        report.Add("there is no sorting layer named \"" + range.sortingLayerName + "\"", "sortingLayerName");
      }
    });

const std::vector<Ref<Renderer>>& RuntimeSpriteSorter::Renderers() {
  if (!renderers.empty()) return renderers;
  for (const Ref<Renderer>& renderer : object->GetComponentsInChildren<Renderer>(true)) {
    if (renderer->GetComponent<IgnoreAutomaticSorting>()) continue;
    // Both lists grow side by side, so that an index means the same renderer in each; a missing
    // offset still takes its place.
    renderers.push_back(renderer);
    sortingOffsets.push_back(renderer->GetComponent<SortingOffset>());
  }
  return renderers;
}

void RuntimeSpriteSorter::OnFirstFrame() {
  previousZPosition = transform->Position().z;
  if (isEnabled) AdjustSorting();
}

void RuntimeSpriteSorter::OnFrame() {
  if (!isEnabled) return;
  const float z = transform->Position().z;
  // previousZPosition stays while the difference counts as rounding, so a slow drift adds up until
  // it is noticed.
  if (IsApproximately(z, previousZPosition)) return;
  previousZPosition = z;
  AdjustSorting();
}

void RuntimeSpriteSorter::AdjustSorting() {
  if (IsSceneIgnored()) return;
  Renderers();
  for (size_t i = 0; i < renderers.size(); ++i) {
    if (Renderer* renderer = renderers[i].Get()) {
      Sort(*renderer, renderer->transform->Position().z, sortingOffsets[i].Get());
    }
  }
}

void RuntimeSpriteSorter::SetSortingLayerBasedOnDepth(Renderer& renderer, float zDepth) const {
  // Renderers() leaves ignored ones out when it gathers, but this renderer may come from anywhere,
  // so it is checked here.
  if (renderer.GetComponent<IgnoreAutomaticSorting>() || IsSceneIgnored()) return;
  Sort(renderer, zDepth, renderer.GetComponent<SortingOffset>().Get());
}

bool RuntimeSpriteSorter::IsSceneIgnored() const {
  return !depthSettings->ignoredScenes.empty() &&
         std::ranges::count(depthSettings->ignoredScenes, Scenes::Active().name) > 0;
}

// With max 10 and 100 per unit, z 2.5 gives order 750, and an offset of -0.5 raises it to 800. A
// depth outside the ranges leaves the renderer as it was.
void RuntimeSpriteSorter::Sort(Renderer& renderer, float zDepth, const SortingOffset* offset) const {
  const float z = offset ? zDepth + offset->zOffset : zDepth;
  for (const SpriteDepthSettings::DepthRange& range : depthSettings->ranges) {
    if (z < range.min || z >= range.max) continue;
    renderer.sortingLayer = range.sortingLayerName;
    renderer.sortingOrder = int(std::floor((range.max - z) * range.OrderInLayerPerZDepthUnit));
  }
}

}  // namespace VesperinYsra
