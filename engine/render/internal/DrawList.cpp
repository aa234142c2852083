/*
 * Turns painted triangles into few OpenGL calls. Add packs the paint's values, picks its textures
 * and appends vertices and indices either to the last batch or to a new one; earlier batches are
 * out of reach, which keeps the order from back to front. Draw then uploads everything at once,
 * issues a call for each batch and leaves the list empty for the next use. The memory behind a
 * list is borrowed from a shared pool and goes back to it in the destructor.
 */
#include "engine/render/internal/DrawList.h"

#include <bit>
#include <cstdlib>
#include <cstring>

#include "engine/render/DrawCost.h"
#include "engine/render/Light.h"
#include "engine/render/Material.h"
#include "engine/render/internal/ConvexPolygon.h"
#include "engine/render/internal/GraphicsDevice.h"
#include "engine/render/internal/Shader.h"
#include "engine/render/internal/VisibleLights.h"
#include "engine/time/FrameLoop.h"

namespace engine {
namespace {

int calls = 0;

/// Choosing among several textures is paid for in each pixel. That is cheaper than a call only for small pictures.
bool CanShareCall(const Texture& texture) {
  constexpr int mostTexels = 128 * 128;
  return texture.Width() * texture.Height() <= mostTexels;
}

/// Gives a program those of a view's lights that a mask names; the rest of its slots stay dark.
void SetLights(const Shader::Program& program, const VisibleLights* lights, uint32_t mask) {
  constexpr int slots = VisibleLights::mostOnSurface;
  Vector4 places[slots] = {}, colors[slots] = {}, rooms[slots] = {};
  int count = 0;
  // Each round clears the lowest set bit, so the binary mask 1010 puts lights 1 and 3 into slots 0
  // and 1. Without lights the count stays 0.
  for (; lights && mask; mask &= mask - 1, ++count) {
    const int i = std::countr_zero(mask);
    places[count] = lights->places[i], colors[count] = lights->colors[i], rooms[count] = lights->rooms[i];
  }
  gpu::SetVectors(program.lights, places, slots);
  gpu::SetVectors(program.lightColors, colors, slots);
  gpu::SetVectors(program.lightRooms, rooms, slots);
  gpu::SetInt(program.lightCount, count);
}

/// Grows like a vector, without writing what will be written anyway.
template <class T>
struct Stream {
  T* data = nullptr;
  size_t size = 0, capacity = 0;

  ~Stream() { std::free(data); }
  // Returns room for count more items, not yet written. The pointer holds only until the next Add,
  // because realloc may move the block; it copies bytes, so T has to be plain data.
  T* Add(size_t count) {
    if (size + count > capacity) {
      capacity = std::max(size + count, capacity * 2 + 1024);
      data = static_cast<T*>(std::realloc(static_cast<void*>(data), capacity * sizeof(T)));
      if (!data) throw std::bad_alloc();
    }
    size += count;
    return data + size - count;
  }
};

}  // namespace

struct DrawList::Batch {
  const Shader* shader;
  uint64_t keywords;
  bool isClipped;
  Rect clip;
  size_t firstIndex, indexCount;
  uint32_t lights = 0;
  // Set once a large run is in the batch: later runs may then bring no further lights.
  bool hasOwnLights = false;
  int mainCount = 0;
  const Texture* mains[gpu::mainTextures];
  const Texture* others[gpu::mostOtherTextures] = {};
};

struct DrawList::Storage {
  // Cameras draw inside one another's callbacks, so that several lists can be in use; their memory is kept.
  static std::vector<std::unique_ptr<Storage>>& Free() {
    static std::vector<std::unique_ptr<Storage>> free;
    return free;
  }

  Stream<Vertex> vertices;
  Stream<uint32_t> indices;
  Stream<Vector4> values;
  std::vector<Batch> batches;
  // What the last paint without values of its own was packed into; neighbours share it.
  const Material* lastMaterial = nullptr;
  uint32_t lastValues = 0;
  PackedValues scratch;

  // Sets the sizes to zero but keeps the memory. The last material must be forgotten as well,
  // since the position of its values refers to what is now empty.
  void Empty() {
    vertices.size = indices.size = values.size = 0;
    batches.clear();
    lastMaterial = nullptr;
  }
};

DrawList::DrawList(bool secondVariant) : secondVariant(secondVariant) {
  auto& free = Storage::Free();
  if (free.empty()) {
    storage = std::make_unique<Storage>();
  } else {
    storage = std::move(free.back());
    free.pop_back();
  }
}

DrawList::~DrawList() {
  storage->Empty();
  Storage::Free().push_back(std::move(storage));
}

// The spans in the result point into the streams, so they must be filled before anything else is
// added to this list.
DrawList::Run DrawList::Add(const Paint& paint, size_t vertexCount, size_t indexCount) {
  Storage& all = *storage;
  const Material& material = paint.material ? *paint.material : Material::Default();
  const Shader& shader = material.GetShader();
  const PropertyBlock* block = paint.block && !paint.block->IsEmpty() ? paint.block : nullptr;
  uint64_t keywords = shader.keywords & (material.KeywordBits() | Shader::GlobalKeywords());

  uint32_t values;
  if (!block && all.lastMaterial == &material) {
    values = all.lastValues;
  } else {
    PackedValues& packed = paint.cache ? *paint.cache : all.scratch;
    shader.Pack(packed, block, material.Values(), secondVariant);
    values = uint32_t(all.values.size);
    std::memcpy(static_cast<void*>(all.values.Add(packed.values.size())), packed.values.data(),
                packed.values.size() * sizeof(Vector4));
    // Values mixed with a block belong to that paint alone, so the next one must not find them
    // under the material.
    all.lastMaterial = block ? nullptr : &material;
    all.lastValues = values;
  }

  const Texture* main = paint.texture;
  static const PropertyName mainName("_MainTex");
  if (!main) main = shader.FindTexture(mainName, block, material.Values()).Get();
  if (!main) main = &Shader::White();
  const Texture* others[gpu::mostOtherTextures] = {};
  for (size_t i = 0; i < shader.textures.size() && i < gpu::mostOtherTextures; ++i) {
    const Shader::OtherTexture& other = shader.textures[i];
    // Left null here and looked up when drawing, so a global texture does not keep two paints from
    // sharing a batch.
    if (other.isGlobal) continue;
    others[i] = shader.FindTexture(secondVariant ? other.second : other.name, block, material.Values()).Get();
    if (!others[i]) others[i] = &other.otherwise();
  }

  // Joins the last batch where nothing but place, colour, values and picture differs.
  int slot = -1;
  if (!all.batches.empty()) {
    Batch& last = all.batches.back();
    const uint32_t bothLights = last.lights | lights;
    // A batch is lit by the union of its runs' lights, but a large run accepts none it did not ask
    // for: with a large 0011 in the batch, a small 0001 may join and 0100 may not. Small runs with
    // 0001 and 0100 share 0101 if a surface can take that many.
    const bool lightsFit =
        (!last.hasOwnLights || bothLights == last.lights) && (!needsOwnLights || bothLights == lights) &&
        (bothLights == last.lights || std::popcount(bothLights) <= VisibleLights::mostOnSurface);
    if (lightsFit && last.shader == &shader && last.keywords == keywords &&
        last.isClipped == (paint.clip != nullptr) && (!paint.clip || last.clip == *paint.clip) &&
        (shader.textures.empty() || std::memcmp(last.others, others, sizeof others) == 0)) {
      for (int i = last.mainCount; i-- > 0 && slot < 0;)
        if (last.mains[i] == main) slot = i;
      // A picture new to the batch needs a free slot, a first pass marked as batched, and small
      // textures on both sides. Testing the batch's first picture is enough, since a large one can
      // only enter as the first.
      if (slot < 0 && last.mainCount < (shader.passes[0].isBatched ? gpu::mainTextures : 1) &&
          CanShareCall(*main) && CanShareCall(*last.mains[0])) {
        slot = last.mainCount++;
        last.mains[slot] = main;
      }
    }
  }
  if (slot < 0) {
    Batch& batch = all.batches.emplace_back();
    batch.shader = &shader;
    batch.keywords = keywords;
    batch.isClipped = paint.clip != nullptr;
    if (paint.clip) batch.clip = *paint.clip;
    batch.firstIndex = all.indices.size;
    batch.indexCount = 0;
    batch.mainCount = 1;
    batch.mains[0] = main;
    std::memcpy(batch.others, others, sizeof others);
    slot = 0;
  }
  Batch& batch = all.batches.back();
  batch.indexCount += indexCount;
  batch.lights |= lights;
  batch.hasOwnLights |= needsOwnLights;
  Run run;
  run.first = uint32_t(all.vertices.size);
  run.vertices = {all.vertices.Add(vertexCount), vertexCount};
  run.indices = {all.indices.Add(indexCount), indexCount};
  // Three things in one number: bits 0 to 23 hold where the values start, the next three the
  // picture's slot, and bit 27 is set if the texture is not premultiplied. Values at 5, slot 2 and
  // such a texture give 0x0A000005. A start of 2 to the power of 24 or more would spill into the
  // slot.
  run.values = values | uint32_t(slot) << 24 | (main->isPremultiplied ? 0 : 8u << 24);
  return run;
}

void DrawList::Add(const Paint& paint, std::span<const Vertex> vertices, std::span<const uint16_t> indices) {
  Run run = Add(paint, vertices.size(), indices.size());
  for (size_t i = 0; i < vertices.size(); ++i) {
    run.vertices[i] = vertices[i];
    run.vertices[i].values = run.values;
  }
  for (size_t i = 0; i < indices.size(); ++i) run.indices[i] = run.first + indices[i];
}

DrawList::Run DrawList::AddQuads(const Paint& paint, size_t count) {
  Run run = Add(paint, count * 4, count * 6);
  uint32_t* index = run.indices.data();
  // For a run that starts at vertex 8 the first quad gives 8, 9, 10 and 8, 10, 11: two triangles
  // that share the diagonal from lower left to upper right.
  for (uint32_t corner = run.first, end = run.first + uint32_t(count) * 4; corner < end;
       corner += 4, index += 6) {
    index[0] = corner, index[1] = corner + 1, index[2] = corner + 2;
    index[3] = corner, index[4] = corner + 2, index[5] = corner + 3;
  }
  return run;
}

void DrawList::Draw(const View& view, RenderTexture& target, const Rect& area, int pass) {
  Storage& all = *storage;
  // The list is emptied even when nothing can be drawn, or its triangles would turn up in the next
  // picture.
  if (!gpu::Context() || gpu::SkipDrawing::IsOn() || all.batches.empty()) return all.Empty();
  // Textures are uploaded first: that may use the places of others.
  for (const Batch& batch : all.batches) {
    for (int i = 0; i < batch.mainCount; ++i) batch.mains[i]->OnCard();
    for (const Texture* other : batch.others)
      if (other) other->OnCard();
    for (const Shader::OtherTexture& other : batch.shader->textures)
      if (other.isGlobal)
        if (Ref<Texture> texture =
                GlobalShading::Values().GetTexture(secondVariant ? other.second : other.name))
          texture->OnCard();
  }
  gpu::FillStream(all.vertices.data, all.vertices.size * sizeof(Vertex), all.indices.data,
                  all.indices.size * sizeof(uint32_t));
  int rows = int((all.values.size + gpu::valuesPerRow - 1) / gpu::valuesPerRow);
  // Pads the last row, because the upload reads whole rows. If a row held 4 values, 5 of them
  // would make 2 rows and need 3 more; no vertex refers to the padding.
  all.values.Add(size_t(rows) * gpu::valuesPerRow - all.values.size);
  gpu::FillValues(all.values.data, rows);

  const Color ambient = view.lights ? Light::Ambient() : Color::White();
  const Shader::Program* used = nullptr;
  for (const Batch& batch : all.batches) {
    const Shader& shader = *batch.shader;
    // A shader with fewer passes than asked for is drawn with its last one.
    const size_t ownPass = std::min(size_t(pass), shader.passes.size() - 1);
    const Shader::Pass& how = shader.passes[ownPass];
    if (how.depth) target.NeedDepthBuffer();
    const Shader::Program& program =
        shader.GetProgram(ownPass, shader.VariantFor(ownPass, batch.mainCount, std::popcount(batch.lights)));
    // What is the same for the whole view is set only when the program changes, since OpenGL keeps
    // uniforms with their program. The target is put to use at the first batch, after the uploads.
    if (used != &program) {
      if (!used) target.Use(area);
      used = &program;
      gpu::UseProgram(program.name);
      gpu::SetMatrix(program.view, view.projection);
      gpu::SetVector(program.eye, {view.eye.x, view.eye.y, view.eye.z, 1});
      gpu::SetVector(program.ambient, {ambient.r, ambient.g, ambient.b, 1});
      gpu::SetVector(program.focusPlane, view.focusPlane);
      gpu::SetVector(program.focusBlur, view.focusBlur);
      const PropertyBlock& global = GlobalShading::Values();
      for (size_t i = 0; i < shader.globals.size(); ++i) {
        PropertyName name = secondVariant ? shader.globals[i].second : shader.globals[i].name;
        if (shader.globals[i].kind == Shader::Kind::Matrix) {
          gpu::SetMatrix(program.globals[i], global.GetMatrix(name));
        } else {
          gpu::SetVector(program.globals[i], global.GetVector(name));
        }
      }
    }
    SetLights(program, view.lights, batch.lights);
    shader.UseKeywords(program, batch.keywords, secondVariant);
    if (program.texelSize >= 0) {
      Vector2 size = batch.mains[0]->Size();
      gpu::SetVector(program.texelSize, {1 / size.x, 1 / size.y, size.x, size.y});
    }
    for (int i = 0; i < batch.mainCount; ++i) gpu::UseTexture(i, batch.mains[i]->OnCard());
    for (size_t i = 0; i < shader.textures.size() && i < gpu::mostOtherTextures; ++i) {
      const Shader::OtherTexture& other = shader.textures[i];
      const Texture* texture = batch.others[i];
      if (other.isGlobal)
        texture = GlobalShading::Values().GetTexture(secondVariant ? other.second : other.name).Get();
      if (!texture) texture = &other.otherwise();
      gpu::UseTexture(gpu::firstOtherUnit + int(i), texture->OnCard());
    }
    gpu::UseBlend(how.blend, how.depth);
    if (batch.isClipped) {
      // The overlap of clip and area. Where they miss each other the maximum falls below the
      // minimum, which SetArea turns into a size of 0, so nothing is drawn.
      Rect clip{{std::max(batch.clip.min.x, area.min.x), std::max(batch.clip.min.y, area.min.y)},
                {std::min(batch.clip.max.x, area.max.x), std::min(batch.clip.max.y, area.max.y)}};
      gpu::UseClip(&clip);
    } else {
      gpu::UseClip(nullptr);
    }
    gpu::DrawTriangles(batch.firstIndex, batch.indexCount);
    ++calls;
    if (DrawCost::IsCounting()) CountPixels(batch, view, area);
  }
  all.Empty();
}

// Pixels covered by several triangles count several times, as each triangle is measured by itself.
void DrawList::CountPixels(const Batch& batch, const View& view, const Rect& area) const {
  for (size_t first = batch.firstIndex; first < batch.firstIndex + batch.indexCount; first += 3) {
    ConvexPolygon triangle;
    for (size_t i = first; i < first + 3; ++i) {
      // The projection expects directions from the eye, hence the subtraction. Its result runs
      // from -1 to 1 across the area: with a width of 800 and a center at 400, an x of 0.5 lands
      // on 600.
      const Vector3 at =
          view.projection.ProjectedPoint(storage->vertices.data[storage->indices.data[i]].place - view.eye);
      triangle.corners[triangle.count++] =
          area.Center() + Vector2{at.x * area.Width(), at.y * area.Height()} / 2;
    }
    triangle.ClipTo(area);
    if (batch.isClipped) triangle.ClipTo(batch.clip);
    DrawCost::AddPixels(triangle.Area());
  }
}

int DrawList::Calls() { return calls; }
void DrawList::ForgetCalls() { calls = 0; }

}  // namespace engine
