#pragma once

#include "engine/render/Texture.h"

namespace engine {

/// A drawn picture with its size in the world: one drawing below content/art, or a part of a texture.
class Sprite : public Asset {
 public:
  Ref<Texture> texture;
  Rect textureRect;  ///< its part of the texture, in texels from the lower left corner
  Vector2 size;      ///< in units of the world
  Vector2 pivot;     ///< the point that lies on the object's place, in units from the lower left corner
  Vector4 border;  ///< left, bottom, right, top: what keeps its size when an interface stretches it, in units
  /// Left, bottom, right, top: texels outside `textureRect` that hold its shadow. Only the world draws them.
  Vector4 bleed;
  bool isPacked = false;         ///< it lies in an atlas
  bool isTightlyPacked = false;  ///< its part of the atlas holds pieces of others; none of ours does

  /// The drawing with this path below content/art, without ending: "street/lamp". Null, with a line in the
  /// log, for one that does not exist.
  static Sprite* Named(std::string_view path);
  static bool Exists(std::string_view path);
  /// A part of a texture, or all of it. The pivot is given from 0 to 1.
  static std::unique_ptr<Sprite> Of(Texture& texture, float texelsPerUnit = 100, Vector2 pivot = {0.5f, 0.5f},
                                    Rect part = {});

  /// Relative to the pivot.
  Rect Area() const { return {-pivot, size - pivot}; }
  /// Both with the bleed.
  Rect DrawnTexels() const {
    return {textureRect.min - Vector2{bleed.x, bleed.y}, textureRect.max + Vector2{bleed.z, bleed.w}};
  }
  Rect DrawnArea() const {
    const Vector2 texel{size.x / textureRect.Width(), size.y / textureRect.Height()};
    return {-pivot - Vector2{bleed.x * texel.x, bleed.y * texel.y},
            size - pivot + Vector2{bleed.z * texel.x, bleed.w * texel.y}};
  }
  /// `textureRect`, from 0 to 1.
  Rect UvRect() const;
};

}  // namespace engine
