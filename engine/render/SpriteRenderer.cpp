/*
 * Draws one sprite, either as a whole quad or as the pieces that an occlusion grid left of it.
 * Where CanBeCut agrees, Cut may run before Draw: it describes the sprite to the grid as a sheet
 * and remembers which corners came back. Draw uses that result once and forgets it, so without a
 * new Cut the next drawing is whole again. Both take the sheet from SheetOf, so the pieces fit the
 * picture they were cut from.
 */
#include "engine/render/SpriteRenderer.h"

#include <cmath>

#include "engine/render/internal/OcclusionGrid.h"
#include "engine/render/internal/Shader.h"

namespace engine {

COMPONENT(SpriteRenderer, Renderer) {
  FIELD(sprite);
  FIELD(color);
  FIELD(flipX);
  FIELD(flipY);
}

// Mirrors about the pivot, which is the zero of the area, and not about the middle: a span from -1
// to 3 becomes -3 to 1. Smallest and largest change places, so the rectangle stays in order.
static Rect AreaOf(const Sprite& sprite, bool flipX, bool flipY) {
  Rect area = sprite.Area();
  if (flipX) area = {{-area.max.x, area.min.y}, {-area.min.x, area.max.y}};
  if (flipY) area = {{area.min.x, -area.max.y}, {area.max.x, -area.min.y}};
  return area;
}

Bounds SpriteRenderer::GetBounds() const {
  const Matrix& world = transform->World();
  const Sprite* shown = sprite.Get();
  if (!shown) return {world.Position(), world.Position()};
  Rect area = AreaOf(*shown, flipX, flipY);
  Vector2 center = area.Center(), half = area.Size() * 0.5f;
  Vector3 middle = world.Point(center);
  const float* m = world.m;
  // The box round a turned rectangle, without moving all four corners: each axis of the world adds
  // up how far half the width and half the height reach along it. The absolute values make this
  // hold for mirrored and turned objects too.
  Vector3 reach{std::abs(m[0]) * half.x + std::abs(m[4]) * half.y,
                std::abs(m[1]) * half.x + std::abs(m[5]) * half.y,
                std::abs(m[2]) * half.x + std::abs(m[6]) * half.y};
  return {middle - reach, middle + reach};
}

/// Where a renderer's picture lies in the world, with its shadow.
static OcclusionGrid::Sheet SheetOf(const SpriteRenderer& renderer, const Sprite& sprite) {
  const Matrix& world = renderer.transform->World();
  // A flip turns the axis round and leaves the texels as they are. The corner then lies on the
  // mirrored side, and the texture runs backwards from there.
  const Vector3 right = Vector3{world.m[0], world.m[1], world.m[2]} * (renderer.flipX ? -1.0f : 1.0f);
  const Vector3 up = Vector3{world.m[4], world.m[5], world.m[6]} * (renderer.flipY ? -1.0f : 1.0f);
  // Without bleed both areas are equal, and the plain one needs no division by the size of
  // textureRect.
  const Rect area = sprite.bleed == Vector4{} ? sprite.Area() : sprite.DrawnArea();
  return {world.Position() + right * area.min.x + up * area.min.y, right * area.Width(), up * area.Height(),
          sprite.DrawnTexels()};
}

// Cut relies on this: it uses the sprite, its texture and the coverage without asking again.
bool SpriteRenderer::CanBeCut() const {
  const Sprite* shown = sprite.Get();
  return shown && shown->isPacked && shown->texture && shown->texture->GetCoverage();
}

bool SpriteRenderer::Cut(OcclusionGrid& grid, bool secondVariant) {
  const Paint paint = OwnPaint();
  const Material& used = paint.material ? *paint.material : Material::Default();
  const Shader& shader = used.GetShader();
  // Comes before IsSolid, which judges by the values packed into this cache.
  shader.Pack(*paint.cache, block.IsEmpty() ? nullptr : &block, used.Values(), secondVariant);
  OcclusionGrid::Sheet sheet = SheetOf(*this, *sprite);
  sheet.coverage = sprite->texture->GetCoverage();
  sheet.skipsClear = shader.passes[0].isTight;
  // Only a fully opaque tint together with a solid material may hide what lies behind; anything
  // else would leave holes where it shines through.
  sheet.hides = color.a >= 1 && shader.IsSolid(*paint.cache);
  const std::optional<OcclusionGrid::Pieces> pieces = grid.Cut(sheet);
  if (!pieces) return false;
  // Only the range of the corners is kept, not the corners, so the grid must live and keep them
  // until Draw.
  cutBy = &grid;
  firstCorner = uint32_t(pieces->first), cornerCount = uint32_t(pieces->count);
  return true;
}

void SpriteRenderer::Draw(DrawList& list, const Camera&) {
  // Taken and cleared before the checks below, so that an early return leaves no pointer to an old
  // grid behind.
  const OcclusionGrid* grid = std::exchange(cutBy, nullptr);
  const Sprite* shown = sprite.Get();
  const Texture* texture = shown ? shown->texture.Get() : nullptr;
  // A cut with no corners means that nothing of the sprite is seen, which is not the same as no
  // cut, where it is drawn whole.
  if (!texture || (grid && cornerCount == 0)) return;
  const OcclusionGrid::Sheet sheet = SheetOf(*this, *shown);
  const Vector2 size = texture->Size();
  const Rect uv{{sheet.texels.min.x / size.x, sheet.texels.min.y / size.y},
                {sheet.texels.max.x / size.x, sheet.texels.max.y / size.y}};
  const Color32 tint = color;
  if (!grid) {
    DrawList::Run run = list.AddQuads(OwnPaint(texture), 1);
    run.vertices[0] = {sheet.corner, uv.min, tint, run.values};
    run.vertices[1] = {sheet.corner + sheet.up, {uv.min.x, uv.max.y}, tint, run.values};
    run.vertices[2] = {sheet.corner + sheet.right + sheet.up, uv.max, tint, run.values};
    run.vertices[3] = {sheet.corner + sheet.right, {uv.max.x, uv.min.y}, tint, run.values};
    return;
  }
  // Corners are shares of the sheet: (0.5, 0) is the middle of its lower edge, both in the world
  // and in the texture. No corner is shared between triangles, so there are as many indices as
  // vertices, simply counted up.
  const std::span<const Vector2> corners = grid->Corners({firstCorner, cornerCount});
  DrawList::Run run = list.Add(OwnPaint(texture), cornerCount, cornerCount);
  for (uint32_t i = 0; i < cornerCount; ++i) {
    const Vector2 at = corners[i];
    run.vertices[i] = {sheet.corner + sheet.right * at.x + sheet.up * at.y,
                       uv.min + Vector2{uv.Width() * at.x, uv.Height() * at.y}, tint, run.values};
    run.indices[i] = run.first + i;
  }
}

}  // namespace engine
