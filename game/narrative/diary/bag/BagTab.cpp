/*
 * Gives the bag's panels their fades and a paced stick, and defines a map panel and a plain note.
 * Fades run on the unscaled clock, so they go on while game time stands still. A steered panel
 * asks WantsStep, moves, then calls WaitBeforeNextStep; further steps are refused until the timer
 * runs out or the stick returns to the dead zone.
 */
#include "game/narrative/diary/bag/BagTab.h"

#include "engine/ui/Canvas.h"

namespace VesperinYsra {

COMPONENT(BagTab, Component) {
  FIELD(openCloseSpeed);
  FIELD(shadowColor);
  FIELD(tabOpen);
  FIELD(unviewedItems);
  OPERATION(Activate);
  OPERATION(Deactivate);
  OPERATION(TransitionOutSeparate);
  OPERATION(TransitionOutJoin);
  OPERATION(TransitionInSeparate);
  OPERATION(TransitonInJoin);
  OPERATION(DoneOpeningEvent);
  OPERATION(DoneClosingEvent);
}
COMPONENT(SteeredBagTab, BagTab) {
  FIELD(thresholdZone);
  STATE(activated);
}

void BagTab::FadeAlpha(Ref<Image> image, float targetAlpha, bool animate) {
  const Ref<CanvasGroup> group = image->GetComponent<CanvasGroup>();
  // The start is captured here, so a fade sets out from the present alpha: from 0.4 towards 1,
  // half the progress gives 0.7. Without animation the same function runs once with progress 1.
  const auto apply = [=, start = group->alpha](float progress) {
    group->alpha = Lerp(start, targetAlpha, progress);
  };
  if (!animate) return apply(1);
  StartRoutine(Tween(openCloseSpeed, Time::UnscaledClock(), apply));
}

void BagTab::ChangeColor(Ref<Image> image, Color targetColor, bool animate) {
  const auto apply = [=, start = image->color](float progress) {
    image->color = Lerp(start, targetColor, progress);
  };
  if (!animate) return apply(1);
  StartRoutine(Tween(openCloseSpeed, Time::UnscaledClock(), apply));
}

bool SteeredBagTab::WantsStep(Vector2 stick) {
  if (std::abs(stick.x) >= thresholdZone || std::abs(stick.y) >= thresholdZone) return activated && !wait;
  // A timer left running would cut the next wait short: after a step at 0 s, a release and a new
  // step at 0.1 s, it would end the second wait at 0.2 s instead of 0.3 s.
  CancelCalls(&SteeredBagTab::ResetWait);
  ResetWait();
  return false;
}

void SteeredBagTab::WaitBeforeNextStep() {
  constexpr float seconds = 0.2f;
  wait = true;
  CallLater(seconds, &SteeredBagTab::ResetWait);
}

/// A map that lights up when its tab is chosen.
class Map : public BagTab {
 public:
  Ref<Image> mapOpen, mapClosed;

  void OnFirstFrame() override { mapClosed->color = shadowColor; }
  void TransitionInSeparate(bool animate) override { ChangeColor(mapClosed, Color::Clear(), animate); }
  void TransitonInJoin(bool) override { mapOpen->color = Color::White(); }
  void TransitionOutSeparate(bool animate) override {
    // Keeps the shadow's red, green and blue, so the open map darkens while it fades out.
    ChangeColor(mapOpen, {shadowColor.r, shadowColor.g, shadowColor.b, 0}, animate);
  }
  void TransitionOutJoin(bool animate) override { ChangeColor(mapClosed, shadowColor, animate); }
};

COMPONENT(Map, BagTab) {
  FIELD(mapOpen);
  FIELD(mapClosed);
}

/// A note in the bag; only data.
class PostIt : public Component {
 public:
  bool isExpanded = false;
  Color color = Color32(92, 233, 40);
  std::string text;
};

COMPONENT(PostIt, Component) {
  FIELD(isExpanded);
  FIELD(color);
  FIELD(text);
}

}  // namespace VesperinYsra
