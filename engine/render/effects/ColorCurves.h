#pragma once

#include "engine/math/Curve.h"
#include "engine/render/Material.h"
#include "engine/render/effects/ImageEffect.h"

namespace engine {

/// Image effect: bends each colour of a camera's picture along a curve. 0 leaves gamma, contrast and
/// brightness alone.
class ColorCurves : public ImageEffect {
 public:
  Curve red = Curve::Linear(0, 0, 1, 1), green = red, blue = red;
  float saturation = 1;
  float gamma = 0;  ///< below 0 lightens the dark parts, above 0 darkens them
  float contrast = 0, brightness = 0;

  bool IsIdle() const override;
  void OnPicture(RenderTexture& from, RenderTexture& to) override;

 private:
  Material material{"ColorCurves"};
  Texture table{256, 1};
  Curve inTable[3];
};

}  // namespace engine
