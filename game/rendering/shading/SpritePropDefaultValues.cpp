/*
 * Gives each shade property its neutral value, numbers and colours apart, and answers a question
 * of the wrong kind with an error in the log and a fallback value.
 */
#include "game/rendering/shading/SpritePropDefaultValues.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"

namespace VesperinYsra {

static std::string NameOf(SpriteProps prop) { return ValueTypeOf<SpriteProps>().NameOf(int64_t(prop)); }

float SpritePropDefaultValues::GetFloatValue(SpriteProps prop) {
  switch (prop) {
    case SpriteProps::Opacity:
    case SpriteProps::MaskOpacity:
    case SpriteProps::Saturation:
    case SpriteProps::Brightness:
    case SpriteProps::Contrast:
      return 1;
    case SpriteProps::Hue:
    case SpriteProps::OverlayOpacity:
      return 0;
    // Colours, None and combined flags end here, so that 0 comes back along with the error.
    default:
      Log::Error("There is no default float value for sprite property: " + NameOf(prop));
      return 0;
  }
}

Color SpritePropDefaultValues::GetColorValue(SpriteProps prop) {
  if (!IsColor(prop)) Log::Error("There is no default Color value for sprite property: " + NameOf(prop));
  return Color::White();
}

}  // namespace VesperinYsra
