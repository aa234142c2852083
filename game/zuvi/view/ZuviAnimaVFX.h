#pragma once

#include "game/common/Engine.h"

namespace engine {
class ParticleSystem;
class RectTransform;
}  // namespace engine

namespace VesperinYsra {

/// Beside an image: cycles the three colour weights of its material ("_ChannelFactor"), and swings a trail
/// around it while a clip changes the material's "_Angle".
class ZuviAnimaVFX : public Component {
 public:
  float loopduration = 1;  ///< seconds of a cycle
  Ref<ParticleSystem> PS_trail;
  Ref<RectTransform> particleSpace;  ///< a sibling of the image that carries the trail
  float centerOffset = 10;           ///< the radius of its orbit, in canvas units

  void OnFrame() override;

 private:
  void FollowAngle(float newAngle);

  float angle = 0;  ///< degrees, clockwise from the top
};

}  // namespace VesperinYsra
