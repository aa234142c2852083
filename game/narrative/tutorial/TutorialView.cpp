/*
 * Keeps one copy of a named tip template on screen and fades it through the canvas group. ShowTip
 * records the name, removes the old copy and fades in a new one; HideCurrentTip fades it out and
 * then destroys it. When the controller changes, the recorded name is looked up in the list for
 * the new one, so the same tip returns with other signs. A second component moves the content
 * below out of the way.
 */
#include "game/narrative/tutorial/TutorialView.h"

#include "engine/input/Controller.h"
#include "engine/ui/Canvas.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(TutorialView, Component) {
  FIELD(tutorialUIParent);
  FIELD(tipTransitionTime);
  FIELD(xboxOneTutorials);
  FIELD(ps4Tutorials);
  FIELD(mobileTutorials);
  STATE(currentTutorialName);
}

/// Moves what lies below its object further down the screen while a tip shows, so that neither covers the other.
class BelowTips : public Component {
 public:
  float highest = 0;  ///< where the first of them stands, measured from the upper edge

  void OnLateFrame() override {
    constexpr float spacing = 114;  // from the middle of a tip to that of what follows
    constexpr float speed = 600;    // units in a real second
    float wanted = 0;
    const GraphicsManager& overlay = *GraphicsManager::Instance;
    for (const Ref<TutorialView>& view : {overlay.tutorialView, overlay.contextTutorialView}) {
      // With a tip at -60 and highest at -100 this gives -60 - 114 + 100 = -74, which puts the
      // first item at -174, 114 below the tip. The smaller value wins, so the lower of two tips
      // decides, and 0 means nothing has to move.
      if (view && view->currentTutorialUI)
        wanted =
            std::min(wanted, view->GetComponent<RectTransform>()->anchoredPosition.y - spacing - highest);
    }
    float& place = GetComponent<RectTransform>()->anchoredPosition.y;
    place = MoveTowards(place, wanted, speed * Time::UnscaledDelta());
  }
};
COMPONENT(BelowTips, Component) { FIELD(highest); }

void TutorialView::OnCreated() {
  Instance = this;
  canvasGroup = GetComponent<CanvasGroup>();
  canvasGroup->alpha = 0;
}

void TutorialView::OnFirstFrame() {
  InputManager* input = InputManager::Instance.Get();
  // Without an input manager the view stays with the mobile list, its default.
  if (!input) return;
  tutorialObjects = &TemplatesFor(input->GetLastActiveController());
  input->ActiveControllerChanged.Add(this, &TutorialView::OnControllerChanged);
}

const TutorialView::Templates& TutorialView::TemplatesFor(const Controller* controller) const {
  if (!controller || controller->kind == ControllerKind::Touch) return mobileTutorials;
  const bool isPlayStation = controller->kind == ControllerKind::Gamepad &&
                             InputManager::IsPlayStationControllerName(controller->name);
  return isPlayStation ? ps4Tutorials : xboxOneTutorials;
}

void TutorialView::OnControllerChanged(Controller& controller) {
  const Templates* wanted = &TemplatesFor(&controller);
  // Going from keys to an Xbox gamepad keeps the same list, so the tip is not rebuilt.
  if (std::exchange(tutorialObjects, wanted) == wanted) return;
  StopTransitions();
  canvasGroup->alpha = Instantiate() ? 1 : 0;
}

bool TutorialView::Instantiate() {
  for (const Ref<SceneObject>& original : *tutorialObjects) {
    if (!original || original->name != currentTutorialName) continue;
    currentTutorialUI = Copy(*original, tutorialUIParent.Get());
    // ShowTip compares this name to tell whether the same tip is asked for again.
    currentTutorialUI->name = original->name;
    return true;
  }
  return false;
}

void TutorialView::ShowTip(const std::string& tutorialObjectName) {
  currentTutorialName = tutorialObjectName;
  // The same tip keeps its alpha: asked for again when half faded out, it rises from there instead
  // of from 0.
  if (!currentTutorialUI || currentTutorialUI->name != tutorialObjectName) canvasGroup->alpha = 0;
  StopTransitions();
  if (Instantiate()) fade = StartRoutine(TipTransition(1));
}

void TutorialView::HideCurrentTip() {
  // Cleared before the fade, so a change of controller meanwhile finds no template and does not
  // bring the tip back.
  currentTutorialName.clear();
  if (currentTutorialUI && IsActiveAndEnabled()) {
    Restart(fade, FadeAndDestroy());
  } else {
    canvasGroup->alpha = 0;
  }
}

void TutorialView::StopTransitions() {
  // Switched off first, as a destroyed object may last until the next frame and would show beside
  // its successor.
  if (currentTutorialUI) currentTutorialUI->SetActive(false);
  Destroy(std::exchange(currentTutorialUI, nullptr));
  fade.Stop();
}

// The step function holds copies, since it runs after this call has returned.
Routine TutorialView::TipTransition(float targetValue) {
  return Tween(
      tipTransitionTime, Time::UnscaledClock(),
      [=, this, start = canvasGroup->alpha](float progress) {
        canvasGroup->alpha = Lerp(start, targetValue, progress);
      },
      TweenWait::NotAfterLastStep);
}

Routine TutorialView::FadeAndDestroy() {
  co_await TipTransition(0);
  Destroy(std::exchange(currentTutorialUI, nullptr));
}

}  // namespace VesperinYsra
