#pragma once

#include "game/common/Engine.h"

namespace engine {
class CanvasGroup;
}

namespace VesperinYsra {

/// Shows where a thumb goes: one side of the screen pulsates.
class TutorialMobileOverlay : public Component {
 public:
  static inline Ref<TutorialMobileOverlay> Instance;

  Ref<CanvasGroup> root, leftArea, rightArea;
  float fadeAmount = 0.5f;  ///< the greatest alpha of an area
  float pulsateSpeed = 2;   ///< radians a second
  bool pulsate = false;

  // After a delay in seconds.
  void PulsateLeftArea(float delay) { Pulsate(leftArea, delay); }
  void PulsateRightArea(float delay) { Pulsate(rightArea, delay); }
  void HideOverlay();
  /// Hides it at once.
  void ResetOverlay();

  void OnCreated() override;

 private:
  void Pulsate(Ref<CanvasGroup> area, float delay);
  Routine FadeOverlay(float targetAlpha, float delay);
  Routine PulsateArea(Ref<CanvasGroup> area, float delay);

  RoutineHandle fadeRoutine;
};

}  // namespace VesperinYsra
