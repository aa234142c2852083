#pragma once

#include "engine/render/Material.h"

namespace engine {

/// Image effect: what is bright shines over its edges.
class Bloom : public Component {
 public:
  float threshold = 0.7f;  ///< brightness from which on it shines
  float intensity = 0.6f;
  float radius = 0.03f;  ///< as a part of the picture's height

  void OnPicture(RenderTexture& from, RenderTexture& to) override;

 private:
  Material material{"Bloom"};
};

}  // namespace engine
