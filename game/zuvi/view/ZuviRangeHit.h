#pragma once

#include "game/common/Engine.h"

namespace engine {
class SpriteRenderer;
}

namespace VesperinYsra {

class Zuvi;

/// Shows the Zuvi's range in anima vision as two turning rings. One glows when the player pushes beyond it.
class ZuviRangeHit : public Component {
 public:
  Ref<Transform> defaultRing, highlightRing;  ///< drawn with a radius of 1
  Ref<SpriteRenderer> highlightRingSprite;
  float defaultRingRotation = 1, highlightRingRotation = 1;  ///< degrees an unscaled second
  float highlightRingPulseTime = 1;                          ///< seconds of half a pulse
  float highlightRingMinAlpha = 0.5f, highlightRingMaxAlpha = 1;

  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  void AnimaVisionStarted(Zuvi&) { ShowRings(true); }
  void AnimaVisionStopped(Zuvi&) { ShowRings(false); }
  void ZuviInstance_WentBeyondZuviRange(Zuvi&);
  void ShowRings(bool shown);
  Routine HighlightRingGlowOutsideBorder();

  RoutineHandle currentHightlightRingGlow;
};

}  // namespace VesperinYsra
