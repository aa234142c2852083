#pragma once

#include <optional>

#include "engine/render/Material.h"
#include "engine/render/Sprite.h"
#include "engine/ui/RectTransform.h"

namespace engine {

class Painter;

/// What can be seen in the interface: an Image, a RawImage or a Text. One on an object.
class Graphic : public Component {
 public:
  Color color;
  Ref<Material> material;      ///< the plain one where there is none
  bool catchesTouches = true;  ///< also where it is transparent; otherwise they reach what lies behind

  Ref<RectTransform> GetRect() const { return GetComponent<RectTransform>(); }

  /// The room that its content needs, for layouts; none for what fits into any. The height follows from the
  /// width that it gets.
  virtual std::optional<float> NaturalWidth() { return {}; }
  virtual std::optional<float> NaturalHeight(float /*width*/) { return {}; }
  virtual void Paint(Painter& painter) = 0;

  Color tint;  ///< by the state of its button or slider; also of what lies below

 protected:
  Graphic() = default;
};

/// A drawn picture. Without one, a plain area of its colour.
class Image : public Graphic {
 public:
  enum class Kind : uint8_t {
    Simple,  ///< the whole picture fills the rectangle
    Sliced,  ///< the picture's borders keep their size, its middle grows
    Filled,  ///< only a part of it is there, `fillAmount` of 0 to 1
  };
  enum class Fill : uint8_t { FromLeft, FromRight, FromBottom, FromTop, Clockwise, CounterClockwise };

  Ref<Sprite> sprite;
  Kind kind = Kind::Simple;
  Fill fill = Fill::FromLeft;  ///< the turning ones begin at the top
  float fillAmount = 1;
  bool keepsShape = false;  ///< fits into the rectangle without being stretched

  void Paint(Painter& painter) override;
};

/// Any texture: a film, what a camera draws, a photograph.
class RawImage : public Graphic {
 public:
  Ref<Texture> texture;
  Rect part{{0, 0}, {1, 1}};  ///< of the texture; a mirrored one is drawn mirrored

  void Paint(Painter& painter) override;
};

/// Hands one value of the image's own material to clips: they animate `value`.
class MaterialValue : public Component {
 public:
  std::string property;  ///< "_Angle"
  float value = 0;

  void OnLateFrame() override;
};

}  // namespace engine
