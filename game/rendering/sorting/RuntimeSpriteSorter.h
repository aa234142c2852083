#pragma once

#include <string>
#include <vector>

#include "engine/object/TypeTable.h"
#include "game/common/Engine.h"

namespace engine {
class Renderer;
}

namespace VesperinYsra {

/// Which sorting layer lies at which depth. Where ranges overlap, the last one counts.
class SpriteDepthSettings : public Asset {
 public:
  struct DepthRange {
    std::string sortingLayerName;
    float min = 0, max = 0;  ///< min belongs to it, max does not
    float OrderInLayerPerZDepthUnit = 0;
  };

  std::vector<SceneName> ignoredScenes;  ///< while one of these is the active scene, nothing is sorted
  std::vector<DepthRange> ranges;
};

/// Moves a renderer within the order, as if it stood nearer or farther.
class SortingOffset : public Component {
 public:
  float zOffset = 0;
};

/// The renderer beside it keeps the order that it was given.
class IgnoreAutomaticSorting : public Component {};

/// Draws all that lies below it in the order of its depth, and sorts anew when its own depth changes.
class RuntimeSpriteSorter : public Component {
 public:
  Ref<SpriteDepthSettings> depthSettings;
  bool isEnabled = true;

  /// Collected once; those that come later are not sorted.
  const std::vector<Ref<Renderer>>& Renderers();
  void AdjustSorting();
  /// Sorts any renderer as if it stood at a depth.
  void SetSortingLayerBasedOnDepth(Renderer& renderer, float zDepth) const;

  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  bool IsSceneIgnored() const;
  void Sort(Renderer& renderer, float zDepth, const SortingOffset* offset) const;

  float previousZPosition = 0;
  std::vector<Ref<Renderer>> renderers;
  std::vector<Ref<SortingOffset>> sortingOffsets;  ///< of each; may be none
};

/// Sorters whose depth an animation moves together.
class AnimatableZOffsetGroup : public Component {
 public:
  std::string groupName;
  std::vector<Ref<RuntimeSpriteSorter>> renderers;
  float zOffset = 0;
};

}  // namespace VesperinYsra
