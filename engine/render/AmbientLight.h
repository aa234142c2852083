#pragma once

#include "engine/math/Curve.h"
#include "engine/render/Texture.h"

namespace engine {

/// The light and the fog of a scene while this is switched on.
class AmbientLight : public Component {
 public:
  Color ambient;  ///< what falls on everything without a lamp; white shows pictures as they are drawn
  /// Colours from near to far. Their opacity says how much of what lies there they cover.
  Gradient fog;
  float fogStart = 0, fogEnd = 100;  ///< depths in the world, where the gradient begins and ends

  /// What all but its own objects look like in the second variant; the opacity says how much.
  Color secondTint{0.5f, 0.75f, 1, 0.85f};

  void OnEnabled() override;
  void OnDisabled() override;
  void OnLateFrame() override;

 private:
  Texture gradient{256, 1}, secondGradient{256, 1};
  Gradient drawn;
  Color drawnTint;
};

}  // namespace engine
