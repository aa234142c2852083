#pragma once

#include <vector>

#include "engine/object/Transform.h"

namespace VesperinYsra {

enum class TransformType { Point = 0, Direction = 1, Vector = 2 };

struct TransformExtensions {
  /// A point minds position, turn and scale; a direction only the turn; a vector turn and scale.
  static engine::Vector3 WorldToLocal(const engine::Transform& transform, engine::Vector3 vector,
                                      TransformType type);
  static engine::Vector3 LocalToWorld(const engine::Transform& transform, engine::Vector3 vector,
                                      TransformType type);
  static std::vector<engine::Transform*> GetChildren(const engine::Transform& transform);
  /// Appends every descendant that has no children.
  static void GetLeafsRecursively(const engine::Transform& transform, std::vector<engine::Transform*>& list);
};

}  // namespace VesperinYsra
