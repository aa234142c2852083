/*
 * Animates the opening and closing of anima vision from one progress value, which moves towards 1
 * while Zuvi is in anima vision and towards 0 otherwise. OnFrame turns it into the dissolve
 * amount, the rectangle's size and the bulge. The size is scaled from the one kept in OnCreated,
 * so the factors do not pile up.
 */
#include "game/rendering/vision/AnimaVisionOpening.h"

#include "engine/object/TypeTable.h"
#include "game/core/GameManager.h"
#include "game/rendering/vision/AnimaVisionEffects.h"
#include "game/rendering/vision/AnimaVisionScreenDissolve.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(AnimaVisionOpening, Component) {
  FIELD(dissolveAmount);
  FIELD(fisheye);
  FIELD(bulge);
  FIELD(steeringScale);
  FIELD(wideningTime);
}

void AnimaVisionOpening::OnCreated() {
  dissolve = GetComponent<AnimaVisionScreenDissolve>();
  usualSize = dissolve->animaRectSize;
}

void AnimaVisionOpening::OnFrame() {
  const Zuvi* zuvi = Zuvi::Instance.Get();
  if (zuvi && dissolve->renderAnimaVision) {
    const float step =
        Progress(GameManager::FrozenUnscaledDeltaTime(), zuvi->animaVistionTimeScaleTransitionTime);
    progress = MoveTowards(progress, zuvi->InAnimaVision ? 1 : 0, step);
    Widen(*zuvi);
  } else {
    progress = widening = 0;
    hasSteered = false;
  }
  // With a steeringScale of 2, half widened and fully open, the factor is 1.5. Multiplying by
  // progress brings the size back as the vision closes.
  dissolve->animaRectSize = usualSize * Lerp(1.0f, steeringScale, widening * progress);
  dissolve->dissolveParams.x = dissolveAmount.At(progress);
  if (!fisheye) return;
  fisheye->barrelValues.x = bulge.At(progress);
  fisheye->SetEnabled(fisheye->barrelValues.x != 0);
}

void AnimaVisionOpening::Widen(const Zuvi& zuvi) {
  // Once set, this lasts until anima vision is no longer rendered, so the widening runs on after
  // the steering ends.
  hasSteered |= zuvi.state == Zuvi::ZuviState::Controlling;
  if (hasSteered)
    widening = MoveTowards(widening, 1, Progress(GameManager::FrozenUnscaledDeltaTime(), wideningTime));
}

}  // namespace VesperinYsra
