#include "game/rendering/vision/AnimaVisionOpening.h"

#include "engine/object/TypeTable.h"
#include "game/rendering/vision/AnimaVisionEffects.h"
#include "game/rendering/vision/AnimaVisionScreenDissolve.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(AnimaVisionOpening, Component) {
  FIELD(dissolveAmount);
  FIELD(fisheye);
  FIELD(bulge);
}

void AnimaVisionOpening::OnCreated() { dissolve = GetComponent<AnimaVisionScreenDissolve>(); }

void AnimaVisionOpening::OnFrame() {
  const Zuvi* zuvi = Zuvi::Instance.Get();
  if (zuvi && dissolve->renderAnimaVision) {
    const float step = Progress(Time::UnscaledDelta(), zuvi->animaVistionTimeScaleTransitionTime);
    progress = MoveTowards(progress, zuvi->InAnimaVision ? 1 : 0, step);
  } else {
    progress = 0;
  }
  dissolve->dissolveParams.x = dissolveAmount.At(progress);
  if (!fisheye) return;
  fisheye->barrelValues.x = bulge.At(progress);
  fisheye->SetEnabled(fisheye->barrelValues.x != 0);
}

}  // namespace VesperinYsra
