/*
 * Hides two rings at first and lets the events of the Zuvi instance drive them: anima vision shows
 * and hides them, and going beyond the range starts a glow. The frame step only moves and turns
 * them.
 */
#include "game/zuvi/view/ZuviRangeHit.h"

#include "engine/object/TypeTable.h"
#include "engine/render/SpriteRenderer.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(ZuviRangeHit, Component) {
  FIELD(defaultRing);
  FIELD(highlightRing);
  FIELD(highlightRingSprite);
  FIELD(defaultRingRotation);
  FIELD(highlightRingRotation);
  FIELD(highlightRingPulseTime);
  FIELD(highlightRingMinAlpha);
  FIELD(highlightRingMaxAlpha);
}

void ZuviRangeHit::OnFirstFrame() {
  ShowRings(false);
  Zuvi* zuvi = Zuvi::Instance.Get();
  const Ref<Zuvi> own = GetComponentInParent<Zuvi>();
  // Returning before the subscriptions is what keeps the rings hidden, as no event reaches them.
  if (!zuvi || (own && own != zuvi)) return;  // a clone shows no range

  // The rings have a radius of 1, so the range itself is the scale.
  const Vector3 scale = Vector3(1, 1, 1) * zuvi->zuviRange;
  defaultRing->SetLocalScale(scale);
  highlightRing->SetLocalScale(scale);
  zuvi->AnimaVisionStarted.Add(this, &ZuviRangeHit::AnimaVisionStarted);
  zuvi->AnimaVisionStopped.Add(this, &ZuviRangeHit::AnimaVisionStopped);
  zuvi->WentBeyondZuviRange.Add(this, &ZuviRangeHit::ZuviInstance_WentBeyondZuviRange);
}

void ZuviRangeHit::OnFrame() {
  if (!Zuvi::Instance || Zuvi::Instance->state == Zuvi::ZuviState::Default) return;
  transform->SetPosition(Zuvi::Instance->RangeMiddle());
  const auto turn = [](Transform& ring, float speed) {
    ring.SetLocalAngles({0, 0, ring.LocalAngles().z + speed * Time::UnscaledDelta()});
  };
  turn(*defaultRing, defaultRingRotation);
  turn(*highlightRing, highlightRingRotation);
}

void ZuviRangeHit::ShowRings(bool shown) {
  defaultRing->object->SetActive(shown);
  highlightRing->object->SetActive(shown);
}

void ZuviRangeHit::ZuviInstance_WentBeyondZuviRange(Zuvi&) {
  // The event may come again while a glow runs. It is ignored then, so the pulse is not thrown
  // back to its start.
  if (!currentHightlightRingGlow.IsRunning())
    currentHightlightRingGlow = StartRoutine(HighlightRingGlowOutsideBorder());
}

Routine ZuviRangeHit::HighlightRingGlowOutsideBorder() {
  // Two pulses, each up and down: with a pulse time of 1 the glow takes 4 seconds and ends at the
  // lowest alpha.
  const float alphas[] = {highlightRingMaxAlpha, highlightRingMinAlpha, highlightRingMaxAlpha,
                          highlightRingMinAlpha};
  for (const float target : alphas) {
    // Read anew for each step, so the first one sets out from whatever alpha the sprite has.
    const float start = highlightRingSprite->color.a;
    co_await Tween(highlightRingPulseTime, Time::UnscaledClock(),
                   [&](float progress) { highlightRingSprite->color.a = Lerp(start, target, progress); });
  }
}

}  // namespace VesperinYsra
