/*
 * Takes a tutorial tip from Show through two delays onto the screen, and off it again at Hide or
 * Done. The tips share the view's currentTutorialTip and replacedTips: Display pushes the tip that
 * it replaces, and LeaveScreen brings back the one pushed last. Show acts only on an idle tip, so
 * a poll can call it in each frame without starting it twice. The classes with an area call Show
 * and Hide from trigger events or from such a poll, while the base Done waits for the activation
 * delay. Display needs TutorialView and GraphicsManager to exist.
 */
#include "game/narrative/tutorial/Tutorial_Tip.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "engine/scene/ContentNames.h"
#include "engine/scene/ObjectBuilder.h"
#include "game/core/Clocks.h"
#include "game/core/GameManager.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/narrative/tutorial/TutorialView.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/CallbackTrigger.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(Tutorial_Tip, Component) {
  FIELD(tutorialObjectName);
  FIELD(displayDelay);
  FIELD(activationDelay);
  FIELD(useTime);
  FIELD(showForSeconds);
  FIELD(nextAction);
  OPERATION(Show);
  OPERATION(Hide);
  OPERATION(Done);
  OPERATION(Complete);
  STATE(IsCurrent);
}
COMPONENT(Tutorial_TipTriggered, Tutorial_Tip) { FIELD(tutorialTrigger); }
COMPONENT(Tutorial_TipPolled, Tutorial_TipTriggered) {}
COMPONENT(Tutorial_TipPolledOnce, Tutorial_TipPolled) {}
COMPONENT(Tutorial_TipOnEntry, Tutorial_Tip) { FIELD(trigger); }

static const ContentNames tips(tipKind, [](const Component*) {
  std::vector<std::string> names;
  // Reads the lists of all three platforms, wherever it runs. Empty slots are skipped, and a name
  // that stands in two lists is returned twice.
  const Ref<TutorialView> view = Template::Named("tips/View").GetComponent<TutorialView>();
  for (const auto* list : {&view->xboxOneTutorials, &view->ps4Tutorials, &view->mobileTutorials}) {
    for (const Ref<SceneObject>& tip : *list) {
      if (tip) names.push_back(tip->name);
    }
  }
  return names;
});

// Markers without behaviour.
class TutorialManager : public Component {
 public:
  static inline Ref<TutorialManager> Instance;
  void OnCreated() override { Instance = this; }
};
class TriggerTutorialTemp : public Component {};
COMPONENT(TutorialManager, Component) {}
COMPONENT(TriggerTutorialTemp, Component) {}

constexpr auto gameplay = InputManager::InputType::Gameplay;

// --- Any tip

bool Tutorial_Tip::IsCurrent() const {
  return TutorialView::Instance && TutorialView::Instance->currentTutorialTip == this;
}

void Tutorial_Tip::Show() {
  if (IsIdle() && object->IsActiveInHierarchy()) delays = StartRoutine(WaitForDelays());
}

Routine Tutorial_Tip::WaitForDelays() {
  // A negative displayDelay counts as 0. With displayDelay 1 and activationDelay 3, the tip is
  // displayed after 1 second and active 2 seconds later; with activationDelay 0.5 it is active as
  // soon as it is displayed.
  const float untilDisplay = std::max(displayDelay, 0.0f);
  co_await WaitForSecondsFrozenUnscaled(untilDisplay);
  Display();
  if (activationDelay > untilDisplay) co_await WaitForSecondsFrozenUnscaled(activationDelay - untilDisplay);
  active = true;
}

void Tutorial_Tip::Display() {
  Ref<Tutorial_Tip>& current = TutorialView::Instance->currentTutorialTip;
  // `current` refers to the view's own field, which Remove empties, so the old tip is pushed
  // first. It keeps its active flag and its running delays, and can therefore be done while it is
  // off the screen.
  if (current) {
    current->timeOut.Stop();  // nobody sees it meanwhile
    TutorialView::Instance->replacedTips.push_back(current);
    current->Remove();
  }
  if (tutorialObjectName.empty())
    Log::Error("No Tutorial UI Element has been selected on this tutorial script!", this);
  GraphicsManager::Instance->ShowTutorialTip(tutorialObjectName);
  current = this;
  timeOut.Stop();  // of the last time that it was shown
  // A tip that comes back after being replaced gets the whole of showForSeconds again.
  if (useTime) timeOut = StartRoutine(CompleteInTime());
}

Routine Tutorial_Tip::CompleteInTime() {
  co_await WaitForSecondsFrozenUnscaled(showForSeconds);
  Complete();
}

void Tutorial_Tip::Hide() {
  delays.Stop();
  // timeOut is not stopped here: if it ends meanwhile, the base Done finds active false and
  // returns, and the next Display stops it.
  active = false;
  LeaveScreen();
}

void Tutorial_Tip::LeaveScreen() {
  // Also reached from OnDestroyed through Withdraw, so the view and the GraphicsManager are tested
  // here, not taken for granted as in Display.
  TutorialView* view = TutorialView::Instance.Get();
  if (!view) return;
  std::vector<Ref<Tutorial_Tip>>& replaced = view->replacedTips;
  // A tip that is hidden while replaced must leave the stack, or it would come back when the
  // current one goes.
  std::erase(replaced, this);
  if (!IsCurrent()) return;
  view->currentTutorialTip = nullptr;
  std::erase_if(replaced, [](const Ref<Tutorial_Tip>& tip) { return !tip || !tip->IsActiveAndEnabled(); });
  if (!replaced.empty()) {
    // Copied, because pop_back destroys the element. Display then finds no current tip and pushes
    // nothing.
    const Ref<Tutorial_Tip> last = replaced.back();
    replaced.pop_back();
    return last->Display();
  }
  if (GraphicsManager::Instance) GraphicsManager::Instance->HideTutorialTip();
}

// Nobody else would take it off the screen when its level goes.
void Tutorial_Tip::Withdraw() {
  if (!IsIdle()) Hide();
}

void Tutorial_Tip::Done() {
  if (!active) return;
  GameAction::ActivateAllGameActions(nextAction);
  timeOut.Stop();
  SetEnabled(false);
  // Disabling may have hidden it already, as OnDisabled does in Tutorial_TipPolledOnce. Otherwise
  // a tip that is not current only leaves the stack and keeps its active flag, which makes a later
  // Show do nothing.
  IsCurrent() ? Hide() : LeaveScreen();
}

void Tutorial_Tip::Remove() {
  TutorialView::Instance->currentTutorialTip = nullptr;
  GraphicsManager::Instance->tutorialView->StopTransitions();
}

bool Tutorial_Tip::IsLegs(const Collider2D& collider) {
  return PlayerBehaviour::Instance && PlayerBehaviour::Instance->legsCollider.Get() == &collider;
}

bool Tutorial_Tip::IsDialogPlaying() {
  return DialogManager::Instance && DialogManager::Instance->DialogPlaying();
}

/// Who moves through the pause menu has not learned to walk.
static bool IsInPauseMenu() { return GameManager::Instance && GameManager::Instance->InPauseMenu; }

bool Tutorial_Tip::Pressed(std::string_view action) {
  return !IsInPauseMenu() && InputManager::Instance->GetButtonDown(action, gameplay);
}

// Unlike Pressed and Axis, this does not look at the pause menu, so a button held down still
// counts there.
bool Tutorial_Tip::Held(std::string_view action) {
  return InputManager::Instance->GetButton(action, gameplay);
}

float Tutorial_Tip::Axis(std::string_view action) {
  return IsInPauseMenu() ? 0 : InputManager::Instance->GetAxis(action, gameplay);
}

// --- In an area

void Tutorial_TipTriggered::OnFirstFrame() {
  if (!tutorialTrigger) return Log::Warning("Missing tutorial trigger on: " + object->name, this);
  tutorialTrigger->TriggerEnter.Add(this, &Tutorial_TipTriggered::OnAreaEnter);
  tutorialTrigger->TriggerExit.Add(this, &Tutorial_TipTriggered::OnAreaExit);
  // She may already stand in the area before the listeners are added. If an enter event follows as
  // well, the second Show does nothing.
  if (IsInRange()) Show();
}

bool Tutorial_TipTriggered::IsInRange() const {
  return PlayerBehaviour::Instance && tutorialTrigger && tutorialTrigger->object->IsActiveInHierarchy() &&
         tutorialTrigger->HasThePlayerInRange();
}

void Tutorial_TipTriggered::OnAreaEnter(Collider2D& other) {
  if (other.object->HasTag("Player")) Show();
}

void Tutorial_TipTriggered::OnAreaExit(Collider2D& other) {
  if (other.object->HasTag("Player")) Hide();
}

void Tutorial_TipTriggered::Done() {
  // The base makes the same test, but here it also keeps the area on until the tip can be done.
  if (!active) return;
  Tutorial_Tip::Done();
  DisableTrigger();
}

void Tutorial_TipTriggered::DisableTrigger() {
  if (!tutorialTrigger) return;
  // The listeners go first, so that switching the area off cannot call back into this tip.
  for (auto* event :
       {&tutorialTrigger->TriggerEnter, &tutorialTrigger->TriggerStay, &tutorialTrigger->TriggerExit})
    event->RemoveAll(this);
  tutorialTrigger->object->SetActive(false);
  HideUnlessActive();
}

void Tutorial_TipPolledOnce::Done() {
  Tutorial_TipTriggered::Done();
  // Reached even if the tip was inactive and the call above returned early. After a full Done it
  // repeats what is already so.
  DisableTrigger();
}

void Tutorial_TipOnEntry::OnFirstFrame() {
  // The trigger must be set. There is no test for a player who is already inside: the legs have to
  // enter.
  trigger->TriggerEnter.Add(this, &Tutorial_TipOnEntry::OnAreaEnter);
  trigger->TriggerExit.Add(this, &Tutorial_TipOnEntry::OnAreaExit);
}

void Tutorial_TipOnEntry::OnAreaEnter(Collider2D& other) {
  if (IsLegs(other)) Show();
}

void Tutorial_TipOnEntry::OnAreaExit(Collider2D& other) {
  if (IsLegs(other)) Hide();
}

void Tutorial_TipOnEntry::StopListening() {
  // The area's object stays on, unlike in DisableTrigger; just this tip stops hearing from it.
  trigger->TriggerEnter.RemoveAll(this);
  trigger->TriggerExit.RemoveAll(this);
  HideUnlessActive();
}

}  // namespace VesperinYsra
