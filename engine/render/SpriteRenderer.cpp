#include "engine/render/SpriteRenderer.h"

#include <cmath>

namespace engine {

COMPONENT(SpriteRenderer, Renderer) {
  FIELD(sprite);
  FIELD(color);
  FIELD(flipX);
  FIELD(flipY);
}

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
  Vector3 reach{std::abs(m[0]) * half.x + std::abs(m[4]) * half.y,
                std::abs(m[1]) * half.x + std::abs(m[5]) * half.y,
                std::abs(m[2]) * half.x + std::abs(m[6]) * half.y};
  return {middle - reach, middle + reach};
}

void SpriteRenderer::Draw(DrawList& list, const Camera&) {
  const Sprite* shown = sprite.Get();
  const Texture* texture = shown ? shown->texture.Get() : nullptr;
  if (!texture) return;
  DrawList::Run run = list.AddQuads(OwnPaint(texture), 1);
  const Matrix& world = transform->World();
  Rect area = shown->Area();
  Vector2 size = texture->Size();
  Rect uv{{shown->textureRect.min.x / size.x, shown->textureRect.min.y / size.y},
          {shown->textureRect.max.x / size.x, shown->textureRect.max.y / size.y}};
  float mirrorX = flipX ? -1 : 1, mirrorY = flipY ? -1 : 1;
  Vector3 right{world.m[0] * mirrorX, world.m[1] * mirrorX, world.m[2] * mirrorX};
  Vector3 up{world.m[4] * mirrorY, world.m[5] * mirrorY, world.m[6] * mirrorY};
  Vector3 left = world.Position() + right * area.min.x, across = right * area.Width();
  Vector3 low = up * area.min.y, high = up * area.max.y;
  Color32 tint = color;
  run.vertices[0] = {left + low, uv.min, tint, run.values};
  run.vertices[1] = {left + high, {uv.min.x, uv.max.y}, tint, run.values};
  run.vertices[2] = {left + across + high, uv.max, tint, run.values};
  run.vertices[3] = {left + across + low, {uv.max.x, uv.min.y}, tint, run.values};
}

}  // namespace engine
