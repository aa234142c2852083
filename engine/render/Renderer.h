#pragma once

#include "engine/math/Rect.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Material.h"
#include "engine/render/internal/DrawList.h"

namespace engine {

/// The layers in which a picture is put together, back to front, from content/sorting-layers.
struct SortingLayers {
  /// Their place, from 0. Unknown names are logged and lie where "Default" lies.
  static int Number(std::string_view name);
  static std::span<const std::string> Names();
  static void Define(std::vector<std::string> namesBackToFront);
};

/// Whatever a camera draws. Drawn in the order of sorting layer, order within the layer, depth (far ones
/// first), and place in the scene.
class Renderer : public Component {
 public:
  std::string sortingLayer = "Default";
  int sortingOrder = 0;
  Ref<Material> material;  ///< the plain one of its kind where there is none

  /// Some camera sees it. Decided before each frame's drawing, with OnBecameVisible and OnBecameInvisible.
  bool IsVisible() const { return isVisible; }
  /// What it covers in the world.
  virtual Bounds GetBounds() const = 0;

  void GetPropertyBlock(PropertyBlock& into) const { into = block; }
  void SetPropertyBlock(const PropertyBlock& changed) { block = changed; }
  PropertyBlock GetPropertyBlock() const { return block; }

  void OnEnabled() override;
  void OnDisabled() override;

  /// Whether a component beside it wants to know of each drawing (OnWillDraw).
  bool IsWatched();
  /// Whether it wants Cut to be called.
  virtual bool CanBeCut() const { return false; }
  /// Called front to back before they draw: finds the part of it that is seen. False when it stays whole.
  virtual bool Cut(class OcclusionGrid& /*grid*/, bool /*secondVariant*/) { return false; }
  /// Adds its triangles.
  virtual void Draw(DrawList& list, const class Camera& camera) = 0;

 protected:
  Renderer() = default;
  /// Of no points, an empty one at zero.
  static Bounds Around(std::span<const Vector3> points);
  /// The own material and values.
  Paint OwnPaint(const Texture* texture = nullptr);

  PropertyBlock block;

 private:
  friend struct AllRenderers;

  bool isVisible = false;
  bool isSeen = false;         ///< by a camera, since the last decision
  uint32_t seenInFrame = ~0u;  ///< a bit for each camera; one that came since the decision is drawn by all
  bool isWatched = false;
  uint64_t lastComponentKnown = 0;  ///< its number, when that was found out
  int layerNumber = -1;
  std::string layerOfNumber;
  PackedValues packed;
};

}  // namespace engine
