/*
 * Tells whether a sprite's colour settings all equal the defaults. The two getters pass the
 * question on to SpritePropDefaultValues, so the defaults are kept in one place and the comparison
 * reads them through these getters.
 */
#include "game/rendering/light/ColorCorrectionHelper.h"

#include "game/rendering/shading/SpritePropDefaultValues.h"
#include "game/rendering/sprites/SpriteBase.h"

namespace VesperinYsra {

float ColorCorrectionHelper::GetDefaultFloatValue(SpriteProps property) {
  return SpritePropDefaultValues::GetFloatValue(property);
}

Color ColorCorrectionHelper::GetDefaultColorValue(SpriteProps property) {
  return SpritePropDefaultValues::GetColorValue(property);
}

bool ColorCorrectionHelper::SpriteHasDefaultColorCorrection(const SpriteColorCorrected& sprite) {
  const auto isDefault = [](SpriteProps key, const RenderBase::SpriteFloatProperty& property) {
    // The floats are compared exactly, without a tolerance: a setting that an animation leaves at
    // 0.999 does not count as a default of 1. Nothing but the value of the property takes part.
    return property.value == GetDefaultFloatValue(key);
  };
  return isDefault(SpriteProps::Opacity, sprite.opacity) && isDefault(SpriteProps::Hue, sprite.hue) &&
         isDefault(SpriteProps::Saturation, sprite.saturation) &&
         isDefault(SpriteProps::Brightness, sprite.brightness) &&
         isDefault(SpriteProps::Contrast, sprite.contrast) &&
         isDefault(SpriteProps::OverlayOpacity, sprite.overlayOpacity) &&
         sprite.colorTint.value == GetDefaultColorValue(SpriteProps::ColorTint) &&
         sprite.overlayColor.value == GetDefaultColorValue(SpriteProps::OverlayColor);
}

}  // namespace VesperinYsra
