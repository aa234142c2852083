#pragma once

#include "engine/math/Color.h"
#include "game/rendering/shading/ShadeTypes.h"

namespace VesperinYsra {

/// The values that leave a picture as it was drawn.
struct SpritePropDefaultValues {
  static float GetFloatValue(SpriteProps prop);
  static Color GetColorValue(SpriteProps prop);
};

}  // namespace VesperinYsra
