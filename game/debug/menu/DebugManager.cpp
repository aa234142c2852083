/*
 * Turns input into debug mode and a menu. Each frame first listens for the cheat code, if that is
 * allowed, and then, in debug mode, for the screenshot key, the menu toggle and, while the menu is
 * open, navigation. currentList is the end of a chain that previousList links back to mainList,
 * and navigation acts on that end; an entry with a sub list lengthens the chain by replacing
 * currentList itself. Opening notes in lockedPlayer and suspendedView what it switched off, so
 * that closing gives back no more than that.
 */
#include "game/debug/menu/DebugManager.h"

#include <filesystem>

#include "engine/base/Log.h"
#include "engine/base/LogFilter.h"
#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/Platform.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/ui/Controls.h"
#include "game/common/InputNames.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/debug/menu/DebugViewItemSubmenu.h"
#include "game/debug/menu/DebugViewList.h"
#include "game/frontend/framework/MainMenuView.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/frontend/touch/TouchControls.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/keys/KeyVariable.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(DebugManager, Component) {
  FIELD(keyVariables);
  FIELD(isActive);
  FIELD(screenshotIndex);
  FIELD(canBeActivatedWithCheatcode);
  FIELD(mainList);
  FIELD(leftPane);
  FIELD(rightPane);
  FIELD(scenes);
  FIELD(screenshotResolutionSize);
  FIELD(toggleDebugMenuButton);
  FIELD(returnItemTemplate);
  OPERATION(ToggleDebugMenu);
  STATE(IsMenuOpen);
  STATE(SelectedLabel);
}

namespace {

using InputType = InputManager::InputType;

// The order counts: step n of the code is the entry at n - 1.
constexpr std::string_view switchingSequence[] = {InputNames::debugCode1, InputNames::debugCode2,
                                                  InputNames::debugCode3, InputNames::debugCode4};
constexpr int sequenceLength = std::size(switchingSequence);
constexpr float stickThreshold = 0.9f;
constexpr float stickRepeatTime = 0.1f;  // unscaled seconds
// The start screen's interface is drawn at depth 6.
constexpr float depthOverStartScreen = 7, usualOverlayDepth = 5;

// Null away from phones, so callers test the result instead of the platform.
Ref<TouchControls> TouchControlsOnPhones() {
  return GamePlatform::IsMobilePlatform() ? InputManager::Instance->touchControls : nullptr;
}

}  // namespace

// --- Debug mode

void DebugManager::OnCreated() {
  Instance = this;
  // SetIsActive runs even if isActive is already true, because the log filter has to follow it. It
  // comes before the button is set up, as the next check must already see a start forced by
  // startsActive.
  if (isActive || startsActive) SetIsActive(true);
  if (isActive && GamePlatform::IsMobilePlatform()) {
    toggleDebugMenuButton->Clicked.Add(this, &DebugManager::ToggleDebugMenu);
  } else {
    toggleDebugMenuButton->object->SetActive(false);
  }
}

void DebugManager::SetIsActive(bool active) {
  isActive = active;
  LogFilter::PrintInfo(active);
}

void DebugManager::OnFrame() {
  if (canBeActivatedWithCheatcode) ListenForDebugMenuActivation();
  if (!isActive) return;
  const InputManager& input = *InputManager::Instance;
  if (Input::Pressed(Key::P)) TakeScreenshot();
  if (input.GetButtonDown(InputNames::debugMenu, InputType::Menu)) ToggleDebugMenu();
  // Asked after the toggle, so a menu opened in this frame already takes input, and one just
  // closed, whose currentList is null, is not navigated.
  if (!IsMenuOpen()) return;

  const bool isPhone = GamePlatform::IsMobilePlatform();
  const Controller* last = input.GetLastActiveController();
  // There may be no last controller yet; then the keys are used, except on phones.
  if (isPhone || (last && last->kind == ControllerKind::Gamepad)) {
    NavigateByStick();
  } else {
    NavigateByKeys();
  }
  // Comes after navigation, so a move and a confirmation in the same frame activate the newly
  // selected entry.
  if (input.GetButtonDown(isPhone ? InputNames::jump : InputNames::interact, InputType::Menu))
    ActivateCurrentItem();
}

void DebugManager::ListenForDebugMenuActivation() {
  const double now = Time::UnscaledNow();
  // A pause longer than the window drops the progress, but an input in this same frame still
  // counts as the first step. A wrong input does not reset anything; only time does.
  if (now - lastPressedKeyTime > k_debugCheatCodeTimeWindow) {
    debugCodeCounter = 0;
    lastPressedKeyTime = now;
  }
  // Steps are tried in ascending order, so inputs that arrive in one frame can advance several
  // steps: with the counter at 1, codes 2 and 3 pressed together bring it to 3.
  for (int step = 1; step <= sequenceLength; ++step) ListenForDebugCode(step);
  if (debugCodeCounter < sequenceLength) return;
  debugCodeCounter = 0;
  SetIsActive(!isActive);
}

void DebugManager::ListenForDebugCode(int codeIndex) {
  // Only the step right after the last completed one is heard. With the counter at 2, that is step
  // 3, read from index 2 of the sequence.
  if (codeIndex != debugCodeCounter + 1) return;
  if (!InputManager::Instance->GetButtonDown(switchingSequence[codeIndex - 1], InputType::Unblockable))
    return;
  ++debugCodeCounter;
  lastPressedKeyTime = Time::UnscaledNow();
}

void DebugManager::TakeScreenshot() {
  // Builds the name anew at each call, so the loop below sees the raised index: if numbers 1 and 2
  // are taken, it stops at 3. The index is not raised after the capture; the next call moves past
  // the file once it exists.
  const auto file = [&] {
    return Folders::Data() / ("Screenshot " + std::to_string(screenshotIndex) + ".png");
  };
  while (std::filesystem::exists(file())) ++screenshotIndex;
  Screen::Capture(file(), screenshotResolutionSize);
  Log::Info("Screenshot captured!");
}

// --- Opening and closing

bool DebugManager::IsMenuOpen() const { return mainList->object->IsActiveInHierarchy(); }

void DebugManager::ToggleDebugMenu() {
  if (IsMenuOpen()) {
    CloseMenu();
  } else {
    OpenMenu();
  }
}

// Each thing taken here is recorded only if it was really in use, as CloseMenu gives back whatever
// is recorded. A player already locked by something else is therefore not recorded, and closing
// leaves that lock alone.
void DebugManager::OpenMenu() {
  if (SceneLoadingManager::IsInMainMenu()) {
    const StartScreenManager* screen = StartScreenManager::Instance.Get();
    if (screen && screen->activeMainMenuView && screen->activeMainMenuView->IsActive()) {
      suspendedView = screen->activeMainMenuView;
      suspendedView->SetIsActive(false);
    }
    // The menu would otherwise be hidden: its usual depth of 5 lies below the start screen's 6.
    GraphicsManager::Instance->uICamera->depth = depthOverStartScreen;
  } else if (const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
             player && !player->movementLocked) {
    lockedPlayer = player;
    player->LockMovement(false, this);
  }
  mainList->object->SetActive(true);
  currentList = mainList;

  if (const Ref<TouchControls> controls = TouchControlsOnPhones()) {
    // Remembered for CloseMenu. Later siblings are drawn over earlier ones, so the controls go
    // before the toggle button, which stays on top: with the button at index 5, they move to 4.
    touchControlsSiblingIndex = controls->transform->SiblingIndex();
    controls->transform->SetSiblingIndex(toggleDebugMenuButton->transform->SiblingIndex() - 1);
    controls->skipDialogue->SetActive(false);
  }
}

void DebugManager::CloseMenu(bool loadFollows) {
  // Without a current list the menu is closed already; going on would write a stale sibling index
  // to the touch controls.
  if (!currentList) return;
  // Walks from the deepest list up to mainList and ends with currentList null, which marks the
  // menu as closed. The touch buttons that ExpandNextMenu disabled on the way down are enabled
  // again for the next opening.
  for (; currentList; currentList = currentList->previousList) {
    currentList->object->SetActive(false);
    currentList->EnableInteraction();
  }
  if (const Ref<PlayerBehaviour> player = std::exchange(lockedPlayer, nullptr)) player->UnlockMovement();
  // The reference is dropped in either case; if a load follows, the view just stays inactive.
  if (const Ref<MainMenuView> view = std::exchange(suspendedView, nullptr); view && !loadFollows)
    view->SetIsActive(true);
  GraphicsManager::Instance->uICamera->depth = usualOverlayDepth;
  if (const Ref<TouchControls> controls = TouchControlsOnPhones())
    controls->transform->SetSiblingIndex(touchControlsSiblingIndex);
}

// --- Moving through the lists

void DebugManager::NavigateByStick() {
  // The push of an axis, or 0 while it is too slight or too soon.
  const auto push = [this](std::string_view axis) {
    const float value = InputManager::Instance->GetAxis(axis, InputType::Menu);
    // Both axes share lastTimeSelected, so an accepted vertical push also blocks the horizontal
    // one for 0.1 seconds. A stick held diagonally thus steps through the entries without
    // expanding or leaving a list by accident.
    if (Time::UnscaledNow() - lastTimeSelected <= stickRepeatTime || std::abs(value) <= stickThreshold)
      return 0.0f;
    lastTimeSelected = Time::UnscaledNow();
    return value;
  };
  if (const float up = push(InputNames::vertical); up != 0) Step(up < 0);
  if (const float right = push(InputNames::horizontal); right < 0) {
    ReturnToPreviousMenu();
  } else if (right > 0) {
    ExpandNextMenu();
  }
}

void DebugManager::NavigateByKeys() {
  if (Input::Pressed(Key::Down) || Input::Pressed(Key::Up)) Step(Input::Pressed(Key::Down));
  if (Input::Pressed(Key::Left)) {
    ReturnToPreviousMenu();
  } else if (Input::Pressed(Key::Right)) {
    ExpandNextMenu();
  }
}

void DebugManager::Step(bool down) {
  if (down) {
    currentList->IncrementIndex();
  } else {
    currentList->DecrementIndex();
  }
}

void DebugManager::ActivateCurrentItem() {
  if (const Ref<DebugViewItem> item = currentList->GetCurrentItem()) item->ActivateWhenReady();
}

void DebugManager::ExpandNextMenu() {
  // A null or plain entry fails the cast, so pushing right on it does nothing.
  auto* submenu = dynamic_cast<DebugViewItemSubmenu*>(currentList->GetCurrentItem().Get());
  if (!submenu || !submenu->HasSubmenu()) return;
  const Ref<DebugViewList> left = currentList;
  submenu->Expand();
  // Expand may decline, for instance if the sub list is already shown. The left list loses its
  // touch buttons only if currentList really moved on.
  if (currentList != left) left->DisableInteraction();
}

void DebugManager::ReturnToPreviousMenu() {
  const Ref<DebugViewList> previous = currentList->previousList;
  // mainList has no previous list, so going back stops there and does not close the menu.
  if (!previous) return;
  previous->EnableInteraction();
  currentList->object->SetActive(false);
  currentList->ShowAsCurrent(false);
  currentList = previous;
  // Expanding had pushed this list to the left pane, over its own parent. Moving it right again
  // uncovers the parent; mainList has none and stays on the left.
  if (previous->previousList) previous->MoveTo(*rightPane);
  previous->ShowAsCurrent(true);
}

std::string DebugManager::SelectedLabel() const {
  const Ref<DebugViewItem> item = currentList ? currentList->GetCurrentItem() : nullptr;
  return item ? item->Label() : "";
}

}  // namespace VesperinYsra
