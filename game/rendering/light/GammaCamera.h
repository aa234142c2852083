#pragma once

#include "game/common/Engine.h"

namespace engine {
class Bloom;
class ColorCurves;
}  // namespace engine

namespace VesperinYsra {

/// Corrects the brightness of the finished picture,
/// and holds the camera of the view in which the player sets it.
class GammaCamera : public Component {
 public:
  static inline Ref<GammaCamera> Instance;

  /// Its first child holds "Gamma_slider" and "Back - button (Gamma)".
  Ref<SceneObject> gammaAdjustmentCamera;
  Ref<ColorCurves> curves;  ///< beside it

  float neutralGamma = 0.2f;  ///< leaves the picture as it was drawn

  void SetGamma(float gamma);  ///< more is brighter
  void ShowAdjustmentCamera();
  void HideAdjustmentCamera();
  /// Of the adjustment camera, or none.
  Ref<Bloom> BloomComponent() const;

  void OnCreated() override;
};

}  // namespace VesperinYsra
