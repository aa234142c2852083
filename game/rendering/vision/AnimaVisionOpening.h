#pragma once

#include "engine/math/Curve.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

class AnimaVisionFisheye;
class AnimaVisionScreenDissolve;

/// Opens and closes the dissolve beside it while time changes its speed. It turns round in mid-way without a
/// jump, however quickly anima vision is entered and left.
class AnimaVisionOpening : public Component {
 public:
  Curve dissolveAmount = Curve::EaseInOut(0, 0, 1, 0.8f);  ///< from closed at 0 to open at 1
  Ref<AnimaVisionFisheye> fisheye;                         ///< optional
  Curve bulge;  ///< its strength on the same way; it is switched off where that is 0

  void OnCreated() override;
  void OnFrame() override;

 private:
  Ref<AnimaVisionScreenDissolve> dissolve;
  float progress = 0;
};

}  // namespace VesperinYsra
