#pragma once

#include "engine/ui/Graphic.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// A panel of the bag, a simpler inventory beside the diary. No code opens it: a scene calls its operations.
class BagTab : public Component {
 public:
  using BagTabEvent = Event<BagTab&>;
  BagTabEvent DoneOpening, DoneClosing;

  float openCloseSpeed = 1;  ///< seconds of a fade
  Color shadowColor{0.5f, 0.5f, 0.5f, 1};
  bool tabOpen = false;
  bool unviewedItems = false;

  virtual void Activate() {}
  virtual void Deactivate() {}
  virtual void TransitionOutSeparate(bool /*animate*/) {}
  virtual void TransitionOutJoin(bool /*animate*/) {}
  virtual void TransitionInSeparate(bool /*animate*/) {}
  virtual void TransitonInJoin(bool /*animate*/) {}
  void DoneOpeningEvent() { DoneOpening(*this); }
  void DoneClosingEvent() { DoneClosing(*this); }

 protected:
  /// Of the image's canvas group.
  void FadeAlpha(Ref<Image> image, float targetAlpha, bool animate);
  void ChangeColor(Ref<Image> image, Color targetColor, bool animate);
};

/// A panel that is stepped through with the stick, with a short wait between steps while it is held.
class SteeredBagTab : public BagTab {
 public:
  float thresholdZone = 0.5f;  ///< the stick's dead zone
  bool activated = false;

  void ResetWait() { wait = false; }

 protected:
  /// Inside the dead zone the wait is over at once.
  bool WantsStep(Vector2 stick);
  void WaitBeforeNextStep();

 private:
  bool wait = false;
};

}  // namespace VesperinYsra
