/*
 * Paints the rectangles, sprites and textures of the user interface through a Painter, and reports
 * graphics that lack a place. Image::Paint settles area and uv first, then hands them to
 * PaintFilled, to PaintSliced or on as a plain rectangle. Sliced images become up to nine pieces;
 * filled ones become one or two polygons, cut off by lines. MaterialValue stands apart from this:
 * it writes a number into the material of the graphic beside it.
 */
#include "engine/ui/Graphic.h"

#include "engine/scene/ContentCheck.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/internal/Painter.h"

namespace engine {

COMPONENT(Graphic, Component) {
  FIELD(color);
  FIELD(material);
  FIELD(catchesTouches);
}
COMPONENT(Image, Graphic) {
  FIELD(sprite);
  FIELD(kind);
  FIELD(fill);
  FIELD(fillAmount);
  FIELD(keepsShape);
}
COMPONENT(RawImage, Graphic) {
  FIELD(texture);
  FIELD(part);
}
COMPONENT(MaterialValue, Component) {
  FIELD(property);
  FIELD(value);
}

static const ContentRule<Graphic> hasPlace([](const Graphic& self, ContentReport& report) {
  // Goes up as far as the nearest canvas, whose object needs a RectTransform too, as that is asked
  // first.
  for (const Transform* at = self.transform; at; at = at->Parent()) {
    if (!at->object->GetComponent<RectTransform>()) {
      return report.Add("it is not shown: " + at->object->name + " has no RectTransform");
    }
    if (at->object->GetComponent<Canvas>()) return;
  }
});

namespace {

/// In drawings as in canvases, 100 units are one of the world.
constexpr float unitsPerWorldUnit = 100;

/// The largest rectangle of this shape in the middle of an area.
Rect Fitted(const Rect& area, Vector2 shape) {
  // A shape without size would divide by zero. Otherwise the smaller factor counts: 50 by 50 in
  // 200 by 100 grows by 2 to 100 by 100.
  if (shape.x <= 0 || shape.y <= 0) return area;
  return Rect::Around(area.Center(), shape * std::min(area.Width() / shape.x, area.Height() / shape.y));
}

/// Corners keep their size, edges stretch along one direction, the middle along both.
void PaintSliced(Painter& painter, const Rect& area, const Sprite& sprite, Color color) {
  const Rect uv = sprite.UvRect();
  const Vector4 border = sprite.border;
  const float borders[2][2]{{border.x, border.z}, {border.y, border.w}};
  float places[2][4], uvs[2][4];
  for (int axis = 0; axis < 2; ++axis) {
    const auto of = [axis](Vector2 v) { return axis == 0 ? v.x : v.y; };
    const float from = of(area.min), to = of(area.max), drawn = of(sprite.size);
    // Borders of 0.2 are 20 units each; in a width of 30 the scale is 30 / 40, which leaves 15 for
    // each and none for the middle.
    const float low = borders[axis][0] * unitsPerWorldUnit, high = borders[axis][1] * unitsPerWorldUnit;
    // In a rectangle that is smaller than both borders they share it.
    const float scale = low + high > to - from ? std::max(0.0f, to - from) / (low + high) : 1;
    // Uv for one unit of the sprite's size. The uv of borders leaves scale out, so that squeezed
    // ones still show their whole picture.
    const float uvSize = drawn > 0 ? (of(uv.max) - of(uv.min)) / drawn : 0;
    const float at[]{from, from + low * scale, to - high * scale, to};
    const float uvAt[]{of(uv.min), of(uv.min) + borders[axis][0] * uvSize,
                       of(uv.max) - borders[axis][1] * uvSize, of(uv.max)};
    std::copy_n(at, 4, places[axis]);
    std::copy_n(uvAt, 4, uvs[axis]);
  }
  for (int y = 0; y < 3; ++y) {
    for (int x = 0; x < 3; ++x) {
      const Rect part{{places[0][x], places[1][y]}, {places[0][x + 1], places[1][y + 1]}};
      if (part.Width() <= 0 || part.Height() <= 0) continue;
      painter.AddRect(part, {{uvs[0][x], uvs[1][y]}, {uvs[0][x + 1], uvs[1][y + 1]}}, sprite.texture.Get(),
                      color);
    }
  }
}

void PaintFilled(Painter& painter, const Rect& area, const Rect& uv, const Texture* texture, Color color,
                 Image::Fill fill, float amount) {
  using Fill = Image::Fill;
  using Corner = Painter::Corner;
  amount = Clamp01(amount);
  if (amount <= 0) return;
  std::vector<Corner> shape{{area.min, uv.min},
                            {{area.min.x, area.max.y}, {uv.min.x, uv.max.y}},
                            {area.max, uv.max},
                            {{area.max.x, area.min.y}, {uv.max.x, uv.min.y}}};
  const float width = area.Width() * amount, height = area.Height() * amount;
  switch (fill) {
    case Fill::FromLeft:
      // Cut keeps the side where the first two numbers times x and y, plus the third, are
      // positive: from 0 to 200 with amount 0.25, -x + 50 keeps x up to 50.
      Painter::Cut(shape, {-1, 0, area.min.x + width});
      break;
    case Fill::FromRight:
      Painter::Cut(shape, {1, 0, width - area.max.x});
      break;
    case Fill::FromBottom:
      Painter::Cut(shape, {0, -1, area.min.y + height});
      break;
    case Fill::FromTop:
      Painter::Cut(shape, {0, 1, height - area.max.y});
      break;
    case Fill::Clockwise:
    case Fill::CounterClockwise: {
      // Half a turn at most is a shape without dents, so that there are two.
      const Vector2 center = area.Center();
      const float mirror = fill == Fill::Clockwise ? 1 : -1;
      // A line through the center, at a turn counted from the top; side says which half stays.
      // Clockwise, turn 0 with side 1 keeps the right half, and turn 0.25 with side -1 the upper
      // one, which together leave the upper right quarter.
      const auto edgeAt = [&](float turn, float side) {
        const float angle = turn * 2 * pi;
        const Vector2 normal{side * mirror * std::cos(angle), -side * std::sin(angle)};
        return Painter::Edge{normal.x, normal.y, -Dot(normal, center)};
      };
      std::vector<Corner> second = shape;
      Painter::Cut(shape, edgeAt(0, 1));
      if (amount < 0.5f) Painter::Cut(shape, edgeAt(amount, -1));
      painter.Add(shape, texture, color);
      if (amount <= 0.5f) return;
      // Past half a turn the first piece is painted whole, and this one takes the rest: for 0.75
      // clockwise, the lower left quarter.
      Painter::Cut(second, edgeAt(0, -1));
      if (amount < 1) Painter::Cut(second, edgeAt(amount, -1));
      shape = second;
    }
  }
  painter.Add(shape, texture, color);
}

}  // namespace

void Image::Paint(Painter& painter) {
  Rect area = GetRect()->Area();
  const Texture* texture = sprite ? sprite->texture.Get() : nullptr;
  if (sprite && !texture) return;  // its file is missing
  // No sprite at all gives a rectangle in plain color, which can be filled but not sliced.
  const Rect uv = texture ? sprite->UvRect() : Rect{{0, 0}, {1, 1}};
  if (texture && keepsShape) area = Fitted(area, sprite->size);
  if (kind == Kind::Filled) {
    PaintFilled(painter, area, uv, texture, color, fill, fillAmount);
  } else if (kind == Kind::Sliced && texture) {
    PaintSliced(painter, area, *sprite, color);
  } else {
    painter.AddRect(area, uv, texture, color);
  }
}

void RawImage::Paint(Painter& painter) { painter.AddRect(GetRect()->Area(), part, texture.Get(), color); }

void MaterialValue::OnLateFrame() {
  const Ref<Graphic> graphic = GetComponent<Graphic>();
  // Written in each frame, so that a changed value needs no further call.
  if (graphic && graphic->material) graphic->material->SetFloat(property, value);
}

}  // namespace engine
