#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"

namespace engine {

/// A sprite on a grid that bones bend: cloth, hair, soft creatures.
///
/// When it is created it remembers how the bones lie, and binds each point of the grid to the nearest of them;
/// from then on the picture follows as they move. A bone reaches from its transform to its first child, or is
/// a point without one.
class SkinnedSprite : public Renderer {
 public:
  Ref<Sprite> sprite;
  Color color;
  std::vector<Ref<Transform>> bones;
  int columns = 4, rows = 4;  ///< cells of the grid

  /// Of the sprite, from 0 to 1: what the grid covers. Less than all for a sheet of frames.
  Rect part{{0, 0}, {1, 1}};
  Vector2 partOffset;  ///< shows what lies this far from `part` instead, in the same place

  void OnCreated() override;
  Bounds GetBounds() const override;
  void Draw(DrawList& list, const Camera& camera) override;

 private:
  struct Point {
    Vector3 inBone[2];  ///< seen from its two nearest bones
    int bone[2];
    float weight;  ///< of the first
    Vector2 inSprite;
  };
  void Bind();
  void Bend() const;

  std::vector<Point> points;
  mutable std::vector<Vector3> bent;
};

}  // namespace engine
