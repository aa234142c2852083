#include "game/scripting/actions/input/InputActions.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/frontend/touch/TouchControls.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/narrative/thoughts/ThoughtText.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

namespace {
constexpr float buttonFadeTime = 0.3f;  ///< seconds
constexpr float leastPush = 0.5f;       ///< of the stick
}  // namespace

COMPONENT(EventAction_EmulateInput, EventAction) { FIELD(inputActions); }
COMPONENT(EventAction_InputReceiver, EventAction) {
  FIELD(input);
  FIELD(orWantsToGo);
  FIELD(actionsOnInputReceived);
  STATE(activated);
}
COMPONENT(EventAction_EnableDisableTouchItem, EventAction) {
  FIELD(touchItem);
  FIELD(enableItem);
}

// --- In the player's place

void EventAction_EmulateInput::OnFirstFrame() { Prepare(); }

void EventAction_EmulateInput::Prepare() {
  using Action = InputEmulation::Action;
  if (!prepared.empty()) return;
  for (const Action& action : inputActions) prepared.push_back(std::make_shared<Action>(action));
  for (const Action& action : inputActions) {
    if (action.type != Action::InputType::PressAndHold) continue;
    const auto press = std::make_shared<Action>(action);
    press->type = Action::InputType::Press;
    prepared.push_back(press);
  }
}

void EventAction_EmulateInput::ActivationTime() {
  Prepare();  // another action may start this one before its first frame
  CancelCalls(&EventAction::ActionCompleted);
  float longest = 0;
  for (const InputEmulation::ActionRef& action : prepared) {
    InputManager::Instance->RegisterEmulatedInput(action);
    longest = std::max(longest, action->duration);
  }
  if (longest > 0) {
    CallLater(longest, &EventAction::ActionCompleted);
  } else {
    StartRoutine(ActionCompletedFrameDelay());
  }
}

Routine EventAction_EmulateInput::ActionCompletedFrameDelay() {
  // What the player just used would be used again by what follows.
  if (PlayerBehaviour::Instance && PlayerBehaviour::Instance->InLateUpdate()) co_await NextFrame();
  co_await EndOfFrame();
  ActionCompleted();
}

// --- Waiting for a button

void EventAction_InputReceiver::ActivationTime() {
  if (activated) return;
  currentInputReceiver = this;
  activated = true;
  stickRested = false;
  StartRoutine(InputListener());
}

Routine EventAction_InputReceiver::InputListener() {
  for (; activated; co_await NextFrame()) {
    if (!currentInputReceiver) currentInputReceiver = this;  // a later one was answered first
    // A press in the pause menu is not meant for the game, and none counts twice.
    if (GameManager::IsTimeFrozen() || answeredFrame == Time::FrameCount()) continue;
    const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
    // Nor is one for a talk or a thought, also not the one that ends it.
    const bool wasHeld = std::exchange(isHeld, IsTalkFirst());
    if (isHeld || wasHeld) stickRested = false;
    const bool isAnswered = !isHeld && !wasHeld && (IsPressed() || (orWantsToGo && WantsToGo()));
    const bool isWalkedAway = orWantsToGo && player && player->AutoMovement();
    if (!isAnswered && !isWalkedAway) continue;
    // Before what follows, which may start it again.
    StopBeingCurrent();
    activated = false;
    answeredFrame = Time::FrameCount();
    ActivateAllGameActions(actionsOnInputReceived);
    ActionCompleted();
    co_return;
  }
}

bool EventAction_InputReceiver::IsTalkFirst() const {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  const DialogManager* talks = DialogManager::Instance.Get();
  return player && player->playingEventMovementLocked &&
         (orWantsToGo || ThoughtText::IsOpen() || (talks && talks->OpenQuestion));
}

bool EventAction_InputReceiver::IsPressed() const {
  static constexpr std::string_view names[] = {InputNames::interact, InputNames::zuvi, InputNames::menu,
                                               InputNames::jump};
  return InputManager::Instance->GetButtonDown(names[int(input)], InputManager::InputType::Gameplay);
}

bool EventAction_InputReceiver::WantsToGo() {
  constexpr auto gameplay = InputManager::InputType::Gameplay;
  const InputManager& manager = *InputManager::Instance;
  const Vector2 stick{manager.GetAxis(InputNames::horizontal, gameplay),
                      manager.GetAxis(InputNames::vertical, gameplay)};
  const bool isPushed = stick.Length() > leastPush;
  stickRested = stickRested || !isPushed;
  return (isPushed && stickRested) || manager.GetButtonDown(InputNames::jump, gameplay) ||
         manager.GetButtonDown(InputNames::menu, gameplay);
}

void EventAction_InputReceiver::CancelEventAction() {
  EventAction::CancelEventAction();
  // The button on the screen asks for a press that nobody waits for any more.
  const bool asksOnScreen = std::exchange(activated, false) && input == Input::Interact;
  if (asksOnScreen && GraphicsManager::Instance)
    GraphicsManager::Instance->HideContinueActionButton(buttonFadeTime);
  StopBeingCurrent();
}

void EventAction_InputReceiver::StopBeingCurrent() {
  if (currentInputReceiver == this) currentInputReceiver = nullptr;
}

// --- On the screen

void EventAction_EnableDisableTouchItem::ActivationTime() {
  const Ref<TouchControls> controls = InputManager::Instance->touchControls;
  if (controls && touchItem == TouchItem::Controls) controls->BlockControls = !enableItem;
  ActionCompleted();
}

}  // namespace VesperinYsra
