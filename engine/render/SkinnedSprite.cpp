/*
 * Bends a sprite's grid with its bones. Bind lays the grid over the sprite and notes each point as
 * seen from its two nearest bones; Bend turns these notes into places in the world for the bones
 * as they lie now. GetBounds and Draw both bend anew, since the bones may have moved in between.
 * Draw then makes two triangles of each cell.
 */
#include "engine/render/SkinnedSprite.h"

#include <algorithm>

namespace engine {

COMPONENT(SkinnedSprite, Renderer) {
  FIELD(sprite);
  FIELD(color);
  FIELD(bones);
  FIELD(columns);
  FIELD(rows);
  FIELD(part);
  STATE(partOffset);
}

/// The point of a rectangle at a share of its width and height.
static Vector2 Within(const Rect& rect, Vector2 share) {
  return rect.min + Vector2(share.x * rect.Width(), share.y * rect.Height());
}

// Before any animator has moved the bones.
void SkinnedSprite::OnCreated() {
  if (sprite) Bind();
}

/// From a bone's transform to its first child.
static float DistanceToBone(const Transform& bone, Vector2 point) {
  Vector2 from = bone.Position(), way;
  if (bone.ChildCount() > 0) way = Vector2(bone.Child(0).Position()) - from;
  // The share is clamped so that points beyond an end measure to that end. For a bone from (0, 0)
  // to (4, 0) and the point (5, 3) it is 20 / 16, clamped to 1, and the distance is that to (4,
  // 0), about 3.16. A bone without length skips the division and counts as a point.
  float along = way.LengthSquared() > 0 ? Clamp01(Dot(point - from, way) / way.LengthSquared()) : 0;
  return Distance(from + way * along, point);
}

// Needs a sprite, and takes the bones' present pose as the one in which the picture is unbent.
// Binding again while they are moved makes that pose the new rest.
void SkinnedSprite::Bind() {
  columns = std::max(1, columns), rows = std::max(1, rows);
  points.clear();
  Rect area = sprite->Area();
  const Matrix& world = transform->World();
  for (int row = 0; row <= rows; ++row)
    for (int column = 0; column <= columns; ++column) {
      const Vector2 inSprite = Within(part, {float(column) / float(columns), float(row) / float(rows)});
      Vector3 at = world.Point(Within(area, inSprite));
      // Both places start as the world position and are replaced below by local ones; -1 stands
      // for no bone.
      Point point{{at, at}, {-1, -1}, 1, inSprite};
      float nearest[2] = {1e9f, 1e9f};
      for (int bone = 0; bone < int(bones.size()); ++bone) {
        if (!bones[size_t(bone)]) continue;
        float distance = DistanceToBone(*bones[size_t(bone)], at);
        // A new nearest bone pushes the former one to second place. With equal distances the one
        // earlier in the list keeps its rank, as only a smaller distance displaces it.
        if (distance < nearest[0]) {
          nearest[1] = nearest[0], point.bone[1] = point.bone[0];
          nearest[0] = distance, point.bone[0] = bone;
        } else if (distance < nearest[1]) {
          nearest[1] = distance, point.bone[1] = bone;
        }
      }
      if (point.bone[1] >= 0) {
        // Near its bone a point follows that alone; half way to the next it follows both.
        float sum = nearest[0] + nearest[1];
        // Lies between 0 and a half, since the first distance is never the larger: distances 1 and
        // 3 give 0.25. Where both are zero the point stays with the first bone.
        float share = sum > 0 ? nearest[0] / sum : 0;
        point.weight = 1 - SmoothStep(0, 0.5f, share * 2);
      }
      // A side without a bone is kept relative to the sprite's own transform, so a grid without
      // bones moves with its object.
      for (int i = 0; i < 2; ++i) {
        if (point.bone[i] >= 0)
          point.inBone[i] = bones[size_t(point.bone[i])]->ToLocal(at);
        else
          point.inBone[i] = transform->ToLocal(at);
      }
      points.push_back(point);
    }
}

void SkinnedSprite::Bend() const {
  bent.resize(points.size());
  for (size_t i = 0; i < points.size(); ++i) {
    const Point& point = points[i];
    Vector3 places[2];
    for (int side = 0; side < 2; ++side) {
      int bone = point.bone[side];
      // The list of bones is public and may have become shorter than it was when Bind stored its
      // indices.
      const Transform* holder =
          bone >= 0 && size_t(bone) < bones.size() ? bones[size_t(bone)].Get() : nullptr;
      places[side] = (holder ? *holder : *transform).World().Point(point.inBone[side]);
    }
    // At weight 0.75 the point lies a quarter of the way from the first bone's place to the
    // second's. With just one bone the weight is not used.
    bent[i] = point.bone[1] >= 0 ? places[1] + (places[0] - places[1]) * point.weight : places[0];
  }
}

Bounds SkinnedSprite::GetBounds() const {
  if (!sprite) return {transform->Position(), transform->Position()};
  if (points.empty()) const_cast<SkinnedSprite*>(this)->Bind();
  Bend();
  return Around(bent);
}

void SkinnedSprite::Draw(DrawList& list, const Camera&) {
  if (!sprite || !sprite->texture) return;
  // Also binds a sprite that was only given after OnCreated, when there are no points yet.
  if (points.size() != size_t(columns + 1) * size_t(rows + 1)) Bind();
  Bend();
  static const PropertyName mainName("_MainTex");
  // A texture in the property block goes before the sprite's, but is read with the sprite's own UV
  // rectangle.
  const Texture* texture = block.GetTexture(mainName).Get();
  if (!texture) texture = sprite->texture.Get();
  DrawList::Run run = list.Add(OwnPaint(texture), points.size(), size_t(columns) * size_t(rows) * 6);
  Color32 tint = color;
  const Rect uv = sprite->UvRect();
  for (size_t i = 0; i < points.size(); ++i)
    run.vertices[i] = {bent[i], Within(uv, points[i].inSprite + partOffset), tint, run.values};
  uint32_t* index = run.indices.data();
  uint32_t width = uint32_t(columns) + 1;
  for (uint32_t row = 0; row < uint32_t(rows); ++row)
    for (uint32_t column = 0; column < uint32_t(columns); ++column) {
      // Points lie row by row, columns + 1 in each. With 4 columns, row 1 and column 2 begin at 7,
      // and the cell becomes the triangles 7, 12, 13 and 7, 13, 8.
      uint32_t corner = run.first + row * width + column;
      for (uint32_t next :
           {corner, corner + width, corner + width + 1, corner, corner + width + 1, corner + 1})
        *index++ = next;
    }
}

}  // namespace engine
