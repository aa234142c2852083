#pragma once

#include "engine/render/Renderer.h"

namespace engine {

/// Triangles with one or more surfaces, built by code or read from an .obj file whose path the asset has.
class Mesh : public Asset {
 public:
  std::vector<Vector3> points;
  std::vector<Vector2> uvs;                     ///< one each, or none
  std::vector<Color32> colors;                  ///< one each, or none
  std::vector<std::vector<uint32_t>> surfaces;  ///< three indices a triangle

  /// From the file, on first use.
  const Mesh& Loaded() const;
  void ReadAhead() override { Loaded(); }

 private:
  mutable bool isRead = false;
};

/// Shows a mesh, with a material for each of its surfaces.
class MeshRenderer : public Renderer {
 public:
  Ref<Mesh> mesh;
  std::vector<Ref<Material>> materials;  ///< surfaces beyond these take `material`
  Color color;

  Bounds GetBounds() const override;
  void Draw(DrawList& list, const Camera& camera) override;
};

}  // namespace engine
