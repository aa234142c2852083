#pragma once

#include "engine/math/Color.h"
#include "game/rendering/shading/ShadeTypes.h"

namespace VesperinYsra {

class SpriteColorCorrected;

/// Whether a sprite looks as it was drawn.
struct ColorCorrectionHelper {
  static float GetDefaultFloatValue(SpriteProps property);
  static Color GetDefaultColorValue(SpriteProps property);
  static bool SpriteHasDefaultColorCorrection(const SpriteColorCorrected& sprite);
};

}  // namespace VesperinYsra
