#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/math/Matrix.h"
#include "engine/math/Rect.h"
#include "engine/render/Texture.h"

namespace engine {

class Material;
class PropertyBlock;
class Shader;
struct VisibleLights;

/// A corner of a triangle, in the world.
struct Vertex {
  Vector3 place;
  Vector2 uv;  ///< (0, 0) is the texture's lower left corner
  Color32 color;
  uint32_t values = 0;  ///< filled by the draw list
};

/// What triangles are painted with.
struct Paint {
  const Material* material = nullptr;    ///< the plain one of sprites without one
  const PropertyBlock* block = nullptr;  ///< values before the material's
  const Texture* texture = nullptr;      ///< _MainTex; without one, that of block and material, else white
  const Rect* clip = nullptr;            ///< nothing is drawn outside; in pixels from the lower left corner
  class PackedValues* cache = nullptr;   ///< keeps packed values from frame to frame; optional
};

/// How a picture is looked at.
struct View {
  Matrix projection;  ///< from directions seen from the eye to the picture
  Vector3 eye;
  Vector4 focusPlane;  ///< gives how far a place, seen from the eye, lies behind what is in focus
  /// Depth to either side that is sharp, softness gained by the unit beyond it, 1 to soften near things too,
  /// and the blur of the softest in pixels.
  Vector4 focusBlur;
  const VisibleLights* lights = nullptr;  ///< without them nothing is lit or darkened
};

/// Property values in the form in which the graphics card reads them, and what they were made from.
class PackedValues {
 public:
  std::vector<Vector4> values;
  const Shader* shader = nullptr;
  uint32_t block = 0, material = 0, global = 0;
  bool second = false;
};

/// Gathers triangles, back to front, and hands them to the graphics card in as few calls as their order
/// allows. What differs in nothing but place, colour, property values and small textures goes into one call.
class DrawList {
 public:
  explicit DrawList(bool secondVariant = false);
  ~DrawList();
  DrawList(const DrawList&) = delete;
  DrawList& operator=(const DrawList&) = delete;

  /// Space for a run of triangles, to be filled at once. Indices count from the run's first vertex.
  struct Run {
    std::span<Vertex> vertices;
    std::span<uint32_t> indices;
    uint32_t first;   ///< to add to each index
    uint32_t values;  ///< to write into each vertex
  };
  /// The lights of the view that reach what is added next. What is small may be drawn with more, to share a call.
  void UseLights(uint32_t mask, bool isLarge) { lights = mask, needsOwnLights = isLarge; }
  Run Add(const Paint& paint, size_t vertexCount, size_t indexCount);
  void Add(const Paint& paint, std::span<const Vertex> vertices, std::span<const uint16_t> indices);
  /// Four corners each: lower left, upper left, upper right, lower right.
  Run AddQuads(const Paint& paint, size_t count);

  /// Draws all into a texture's area, in pixels, through one pass of their materials, and empties the list.
  void Draw(const View& view, RenderTexture& target, const Rect& area, int pass = 0);

  /// Calls to the graphics card since the frame began.
  static int Calls();
  static void ForgetCalls();

 private:
  struct Batch;
  struct Storage;
  void CountPixels(const Batch& batch, const View& view, const Rect& area) const;

  std::unique_ptr<Storage> storage;
  bool secondVariant;
  uint32_t lights = 0;
  bool needsOwnLights = false;
};

}  // namespace engine
