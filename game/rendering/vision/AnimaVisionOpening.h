#pragma once

#include "engine/math/Curve.h"
#include "engine/math/Rect.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

class AnimaVisionFisheye;
class AnimaVisionScreenDissolve;
class Zuvi;

/// Opens and closes the dissolve beside it while time changes its speed. It turns round in mid-way without a
/// jump, however quickly anima vision is entered and left.
///
/// Outside the opening the picture stands still. So once she steers a machine, the opening grows over the
/// whole picture until anima vision ends.
class AnimaVisionOpening : public Component {
 public:
  Curve dissolveAmount = Curve::EaseInOut(0, 0, 1, 0.8f);  ///< from closed at 0 to open at 1
  Ref<AnimaVisionFisheye> fisheye;                         ///< optional
  Curve bulge;              ///< its strength on the same way; it is switched off where that is 0
  float steeringScale = 6;  ///< of the opening around the player
  float wideningTime = 1.2f;

  void OnCreated() override;
  void OnFrame() override;

 private:
  void Widen(const Zuvi& zuvi);

  Ref<AnimaVisionScreenDissolve> dissolve;
  Vector2 usualSize;
  float progress = 0, widening = 0;
  bool hasSteered = false;
};

}  // namespace VesperinYsra
