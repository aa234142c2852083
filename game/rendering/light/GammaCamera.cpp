/*
 * Passes the player's gamma on to the colour curves and shows or hides the adjustment camera. The
 * component created last is the one that Instance refers to.
 */
#include "game/rendering/light/GammaCamera.h"

#include "engine/object/TypeTable.h"
#include "engine/render/effects/Bloom.h"
#include "engine/render/effects/ColorCurves.h"

namespace VesperinYsra {

COMPONENT(GammaCamera, Component) {
  FIELD(gammaAdjustmentCamera);
  FIELD(neutralGamma);
}

void GammaCamera::OnCreated() {
  Instance = this;
  curves = GetComponent<ColorCurves>();
}

void GammaCamera::SetGamma(float gamma) {
  // The setting counts against the curves' value: with a neutral 0.2, a setting of 0.2 gives 0 and
  // 0.5 gives -0.3.
  if (curves) curves->gamma = neutralGamma - gamma;
}

void GammaCamera::ShowAdjustmentCamera() { gammaAdjustmentCamera->SetActive(true); }
void GammaCamera::HideAdjustmentCamera() { gammaAdjustmentCamera->SetActive(false); }

Ref<Bloom> GammaCamera::BloomComponent() const {
  return gammaAdjustmentCamera ? gammaAdjustmentCamera->GetComponent<Bloom>() : nullptr;
}

}  // namespace VesperinYsra
