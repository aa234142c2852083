#include <string>

#include "engine/object/TypeTable.h"
#include "game/rendering/shading/ShadeTypes.h"

// What designers keep to copy from while they make shade events. The running game reads neither.

namespace VesperinYsra {

/// A look with a name.
class ShadeSet : public Asset {
 public:
  std::string name;
  SpriteProps properties = SpriteProps::Opacity;  ///< which of the values belong to it
  float opacity = 0, maskOpacity = 1, overlayOpacity = 0;
  float hue = 0, saturation = 1, brightness = 1, contrast = 1;
  Color tint = Color::White(), overlay = Color::White();
};

RECORD(ShadeSet, Asset) {
  FIELD(name);
  FIELD(properties);
  FIELD(opacity);
  FIELD(maskOpacity);
  FIELD(overlayOpacity);
  FIELD(hue);
  FIELD(saturation);
  FIELD(brightness);
  FIELD(contrast);
  FIELD(tint);
  FIELD(overlay);
}

class SpriteShadeEventWrapper : public Asset {
 public:
  std::string wrapperName;
};

RECORD(SpriteShadeEventWrapper, Asset) { FIELD(wrapperName); }

}  // namespace VesperinYsra
