#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"

namespace engine {

/// A sprite on a grid that bones bend: cloth, hair, soft creatures.
///
/// The first drawing remembers how the bones lie and binds each point of the grid to the nearest of them;
/// from then on the picture follows as they move. A bone reaches from its transform to its first child, or is
/// a point without one.
class SkinnedSprite : public Renderer {
 public:
  Ref<Sprite> sprite;
  Color color;
  std::vector<Ref<Transform>> bones;
  int columns = 4, rows = 4;  ///< cells of the grid

  /// Where each point lies in the sprite's texture, row by row from the lower left. The own ones start as a
  /// copy of the sprite's and can be moved, to show another frame of a sheet.
  std::vector<Vector2> SpriteUvs() const;
  std::vector<Vector2> uvs;

  /// Forgets how the bones lay.
  void Rebind() { points.clear(); }

  Bounds GetBounds() const override;
  void Draw(DrawList& list, const Camera& camera) override;

 private:
  struct Point {
    Vector3 inBone[2];  ///< seen from its two nearest bones
    int bone[2];
    float weight;  ///< of the first
  };
  void Bind();
  void Bend() const;

  std::vector<Point> points;
  mutable std::vector<Vector3> bent;
};

}  // namespace engine
