#pragma once

#include "engine/render/Material.h"
#include "engine/render/effects/ImageEffect.h"

namespace engine {

/// Image effect: what is bright shines over its edges.
class Bloom : public ImageEffect {
 public:
  float threshold = 0.7f;  ///< brightness from which on it shines
  float intensity = 0.6f;
  float radius = 0.03f;  ///< as a part of the picture's height

  bool IsIdle() const override { return intensity <= 0; }
  bool WorksInPlace() const override { return true; }
  void OnPicture(RenderTexture& from, RenderTexture& to) override;

 private:
  Material material{"Bloom"};
};

}  // namespace engine
