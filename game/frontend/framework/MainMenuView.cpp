/*
 * Runs a menu page: its transitions, its selection and the way to other pages. Show and Hide go
 * through Begin, which keeps one transition at a time; ShowRoutine makes the page active and wakes
 * its entries, and HideRoutine runs the stored action once the fade is over. While the page is
 * interactable, OnFrame reads the input, lets Move and Settle change selectedItemIndex, and passes
 * a choice to SelectInputActions. Pages are linked by parentMenuView, which OnCreated sets on
 * those among its options.
 */
#include "game/frontend/framework/MainMenuView.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/frontend/pause/PauseMenuRoot.h"
#include "game/frontend/settings/MainMenuGamma.h"
#include "game/frontend/start/MainMenuCommands.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/InputManager.h"
#include "game/services/sound/SoundManager.h"

namespace VesperinYsra {

RECORD(MainMenuView::SpawnedItem) {
  FIELD(menuItemTemplate);
  FIELD(label);
  FIELD(buttonLabel);
  FIELD(index);
  FIELD(parent);
}
RECORD(MainMenuView::FontStyle) {
  FIELD(size);
  FIELD(color);
}
COMPONENT(MainMenuView, MainMenuItem) {
  FIELD(actionOnEntering);
  FIELD(actionOnExiting);
  FIELD(actionOnReturningToParent);
  FIELD(options);
  FIELD(spawnedItems);
  FIELD(selectedItemIndex);
  FIELD(canvasGroup);
  FIELD(fadeDuration);
  FIELD(inputDelay);
  FIELD(backgroundImage);
  FIELD(backgroundAlphaTarget);
  FIELD(regularFontStyle);
  FIELD(selectedFontStyle);
  FIELD(useGridMovement);
  OPERATION(Show);
  OPERATION(TouchReturn);
  OPERATION(ShowPreviousView);
  STATE(IsActive);
  STATE(IsVisible);
  STATE(IsInteractable);
}

using InputType = InputManager::InputType;

constexpr float pushThreshold = 0.5f;

static void Play(const char* sound) {
  // No sound manager means no sound, not an error.
  if (SoundManager* sounds = SoundManager::Instance.Get()) sounds->PlayGlobalEvent(sound);
}

// --- Its life

void MainMenuView::OnCreated() {
  if (!canvasGroup) canvasGroup = GetComponent<CanvasGroup>();
  for (const SpawnedItem& spawned : spawnedItems) {
    if (!spawned.menuItemTemplate) continue;
    MainMenuItem& item = CopyOf(*spawned.menuItemTemplate, spawned.parent ? spawned.parent.Get() : transform);
    item.textComponent = spawned.label;
    if (spawned.buttonLabel) item.buttonLabel = spawned.buttonLabel;
    // The index is clamped to the list as it has grown so far: with 3 options, 10 appends and -1
    // goes to the front. Two items with index 0 end up in reverse order.
    options.insert(options.begin() + std::clamp(spawned.index, 0, int(options.size())), &item);
  }
  // Runs after the spawning, so that copied pages learn their parent as well.
  for (const Ref<MainMenuItem>& option : options) {
    if (const Ref<MainMenuView> page = option.As<MainMenuView>()) page->parentMenuView = this;
  }
}

void MainMenuView::OnFirstFrame() {
  MainMenuItem::OnFirstFrame();
  if (InputManager* input = InputManager::Instance.Get()) {
    // Touch changes sizes, colours and the marking of the selection, so a switch of input restyles
    // the page.
    input->OnTouchInputChanged.Add(this, &MainMenuView::UpdateStyles);
  }
  UpdateStyles();
}

void MainMenuView::SetIsActive(bool active) {
  isActive = active;
  // Leaving does not clear the registration below: a page that fades out stays the latest until
  // another one becomes active.
  if (!active) return;
  activatedInFrame = Time::FrameCount();
  if (SceneLoadingManager::IsInMainMenu()) {
    if (StartScreenManager* screen = StartScreenManager::Instance.Get()) screen->activeMainMenuView = this;
  } else if (PauseMenuRoot* root = PauseMenuRoot::Instance.Get()) {
    root->activePauseMenuView = this;
  }
}

bool MainMenuView::IsVisible() const { return canvasGroup && canvasGroup->alpha > 0.999f; }

bool MainMenuView::WasActivatedInThisFrame() const { return activatedInFrame == Time::FrameCount(); }

bool MainMenuView::IsInteractable() const {
  const GameManager* game = GameManager::Instance.Get();
  return isActive && !WasActivatedInThisFrame() && UserEngagement::UserIsEngaged &&
         !SceneLoadingManager::IsLoadingOrFading && !(game && game->InIntroFlow);
}

void MainMenuView::Show() {
  // Right after Hide the alpha is still 1, so the transition has to be asked too. A page that is
  // fully shown and not leaving just takes input again.
  if (canvasGroup->alpha < 1 || transition == Transition::Hiding) {
    // The page stays after all, so what was to follow its hiding must not happen.
    afterHiding = {};
    Begin(Transition::Showing);
  } else {
    SetIsActive(true);
  }
}

void MainMenuView::Hide(PostHideAction postHideAction) {
  isActive = false;
  // A second Hide without an action keeps the one that is already waiting.
  if (postHideAction) afterHiding = std::move(postHideAction);
  Begin(Transition::Hiding);
  // Goes through a copy, since an entry may change the options while it is told.
  for (const Ref<MainMenuItem>& option : std::vector(options)) {
    if (option) option->BecameInvisble();
  }
  if (actionOnExiting) GameAction::ActivateAllGameActions(actionOnExiting);
}

void MainMenuView::Begin(Transition next) {
  // The old routine must end first, or it would go on to activate a page that is being hidden, or
  // run the action of one that is shown again.
  running.Stop();
  transition = next;
  if (next != Transition::None)
    running = StartRoutine(next == Transition::Showing ? ShowRoutine() : HideRoutine());
}

void MainMenuView::OnEnabled() {
  // A page that went out of sight halfway, with the whole pause menu, goes on where it was.
  if (transition != Transition::None) Begin(transition);
}

Routine MainMenuView::ShowRoutine() {
  // The fade runs alongside and is not waited for. A routine begun in frame 10 makes the page
  // active in 11; input counts from 12 on, when the entries are told as well.
  ShowHideButtonLabels(true);
  StartFade(true);
  co_await NextFrame();
  SetIsActive(true);
  co_await NextFrame();
  for (const Ref<MainMenuItem>& option : std::vector(options)) {
    if (option) option->BecameVisible();
  }
  SetupGrid();
  transition = Transition::None;
}

Routine MainMenuView::HideRoutine() {
  StartFade(false);
  // Only the group's fade is waited for, so the action follows even where there is no background.
  co_await groupFade;
  transition = Transition::None;
  ShowHideButtonLabels(false);
  // The member is emptied before the call, so the action can hide this page again and leave a new
  // action that is not lost.
  if (const PostHideAction action = std::exchange(afterHiding, {})) action();
}

void MainMenuView::StartFade(bool in) {
  // Replaces a fade that is still under way, so that two never pull the same alpha in different
  // directions.
  Restart(groupFade, FadeGUIElement(canvasGroup, in ? 1 : 0, fadeDuration));
  if (!backgroundImage) return;
  Restart(backgroundFade,
          FadeGUIElement(Ref<Graphic>(backgroundImage), in ? backgroundAlphaTarget : 0, fadeDuration));
}

void MainMenuView::ResetMenu() {
  // Takes effect at once, without a fade, and drops a waiting action. It goes down through all
  // pages among the options, so these must not form a circle.
  isActive = false;
  if (canvasGroup) canvasGroup->alpha = 0;
  selectedItemIndex = 0;
  repeat = {};
  changed = false;
  transition = Transition::None;
  afterHiding = {};
  StopAllRoutines();
  UpdateStyles();
  for (const Ref<MainMenuItem>& option : options) {
    if (const Ref<MainMenuView> page = option.As<MainMenuView>()) page->ResetMenu();
  }
}

// --- From page to page

void MainMenuView::Select() {
  MainMenuItem::Select();
  Show();
}

void MainMenuView::TouchSelect() {
  MainMenuItem::TouchSelect();
  Play("Play_MainMenu_UI_Select");
  Hide();
}

void MainMenuView::TouchReturn() {
  // The button can still be hit while its page fades out.
  if (!isActive) return;
  Play("Play_MainMenu_UI_Select");
  ReturnToParent([this] { ShowPreviousView(); });
}

void MainMenuView::ReturnToParent(PostHideAction postHideAction) {
  // The topmost page has nowhere to go back to: "back" leaves it open and triggers nothing.
  if (!parentMenuView) return;
  if (actionOnReturningToParent) GameAction::ActivateAllGameActions(actionOnReturningToParent);
  Hide(std::move(postHideAction));
}

// Needs a parentMenuView, or an override that leads elsewhere.
void MainMenuView::ShowPreviousView() { parentMenuView->Show(); }

void MainMenuView::ExitInputActions() {
  ReturnToParent([this] { ShowPreviousView(); });
}

void MainMenuView::SelectInputActions() {
  const Ref<MainMenuItem> item = SelectedItem();
  if (!item) return;
  // Such an entry acts at once, while the parent comes back only after the fade.
  if (item->returnOnSelection) {
    Hide([this] { ShowPreviousView(); });
    SelectCurrentItem();
    return;
  }
  Play(item.As<MainMenuPlayDemo>() ? "Play_MainMenu_UI_StartGame" : "Play_MainMenu_UI_Select");
  // With the default flags the entry is chosen when the fade is over. SelectCurrentItem then looks
  // the selection up again, so the entry is the one selected at that moment.
  if (item->hideOnSelection && !item->triggerInstantlyWhenHiding) {
    Hide([this] { SelectCurrentItem(); });
  } else {
    if (item->hideOnSelection) Hide();
    SelectCurrentItem();
  }
}

void MainMenuView::SelectCurrentItem() {
  if (const Ref<MainMenuItem> item = SelectedItem()) item->Select();
}

// --- The selection

Ref<MainMenuItem> MainMenuView::SelectedItem() const {
  // Covers an empty page and an index that a move has just pushed past either end.
  if (selectedItemIndex < 0 || selectedItemIndex >= int(options.size())) return nullptr;
  return options[size_t(selectedItemIndex)];
}

void MainMenuView::PointAt(const MainMenuItem& item) {
  const auto option = std::ranges::find(options, &item, &Ref<MainMenuItem>::Get);
  // An item that is not among the options leaves the selection as it was.
  if (option == options.end()) return;
  selectedItemIndex = int(option - options.begin());
  UpdateStyles();
}

void MainMenuView::ClampSelection() {
  // The inner max keeps the upper bound at 0 for an empty page, as std::clamp needs bounds in
  // order. With 4 options an index of 4 becomes 3.
  selectedItemIndex = std::clamp(selectedItemIndex, 0, std::max(0, int(options.size()) - 1));
}

/// -1, 0 or 1.
static float Pushed(const InputManager& input, std::string_view axis) {
  const float value = input.GetAxis(axis, InputType::Menu);
  // Reducing the axis to three values lets KeyRepeat compare directions exactly: a stick that
  // wavers between 0.7 and 0.9 is still one push.
  return value > pushThreshold ? 1 : value < -pushThreshold ? -1 : 0;
}

void MainMenuView::OnFrame() {
  // Re-arms the entering action, which then runs once per activation, in the first frame in which
  // the page is interactable.
  if (!isActive) doOnce = true;
  if (!IsInteractable()) return;
  if (doOnce) {
    doOnce = false;
    if (actionOnEntering) GameAction::ActivateAllGameActions(actionOnEntering);
  }
  const InputManager* input = InputManager::Instance.Get();
  if (!input) return;
  // Stands before the returns below, because a frame without Follow makes a held direction count
  // as a new push.
  repeat.Follow({Pushed(*input, InputNames::horizontal), Pushed(*input, InputNames::vertical)});
  if (input->GetButtonDown(InputNames::exitMenu, InputType::Menu) || Input::BackPressed()) {
    Play("Play_MainMenu_UI_Select");
    ExitInputActions();
    return;
  }
  // Under touch the entries' buttons do the rest; "back" above works with every kind of input.
  if (input->IsUsingTouchInput()) return;
  // During a search the index may lie outside the list, and Settle needs to see that to know it
  // passed an end.
  if (!changed) ClampSelection();
  const Ref<MainMenuItem> selected = SelectedItem();
  if (!changed && !selected) return;
  if (selected) selected->UpdateBehaviour();

  if (!IsWaitingForInput()) {
    if (!changed) Move();
    // Each hidden entry costs one frame: the search goes on in the next one, without reading a new
    // push.
    if (changed && !Settle()) return;
  }
  previousSelectedIndex = selectedItemIndex;
  // What the entry did just now may have closed the page.
  const bool isEntered = Input::Pressed(Key::Return) && !input->InputBlocked;  // or it belongs to a question
  if (isActive && (input->GetButtonDown(InputNames::interact, InputType::Menu) || isEntered)) {
    SelectInputActions();
  }
}

void MainMenuView::Move() {
  const InputManager& input = *InputManager::Instance;
  const auto pushes = [&](std::string_view axis, float direction, std::string_view button) {
    return Pushed(input, axis) == direction || input.GetButtonDown(button, InputType::Gameplay);
  };
  // The start of the move, to which Settle returns if it finds no entry that can be seen.
  previousSelectedIndex = selectedItemIndex;
  skippedEntries = 0;
  changed = true;
  if (pushes(InputNames::vertical, -1, InputNames::menuDown)) {
    // Rows count downwards, so -1 on the vertical axis is +1 in the grid. On a diagonal push,
    // vertical wins.
    useGridMovement ? ChangeIndexByGrid({0, 1}) : IncrementIndex();
  } else if (pushes(InputNames::vertical, 1, InputNames::menuUp)) {
    useGridMovement ? ChangeIndexByGrid({0, -1}) : DecrementIndex();
  } else if (useGridMovement && pushes(InputNames::horizontal, -1, InputNames::menuLeft)) {
    ChangeIndexByGrid({-1, 0});
  } else if (useGridMovement && pushes(InputNames::horizontal, 1, InputNames::menuRight)) {
    ChangeIndexByGrid({1, 0});
  } else {
    changed = false;
  }
}

bool MainMenuView::Settle() {
  // Compared with the clamped index to tell whether the move left the list. Say entry 3 of 0 to 3
  // is hidden and the move starts at 2: 3 is skipped, 4 is clamped back to 3, and the selection
  // returns to 2 without a sound.
  const int wanted = selectedItemIndex;
  ClampSelection();
  const Ref<MainMenuItem> item = SelectedItem();
  if (item && !item->object->IsActiveInHierarchy() && selectedItemIndex != previousSelectedIndex) {
    // Past the last one, or once round a page that goes round: there is none in this direction.
    if (selectedItemIndex == wanted && ++skippedEntries <= options.size()) {
      selectedItemIndex > previousSelectedIndex ? IncrementIndex() : DecrementIndex();
      return false;
    }
    selectedItemIndex = previousSelectedIndex;
  }
  changed = false;
  if (selectedItemIndex != previousSelectedIndex) Play("Play_MainMenu_UI_Move_Click");
  UpdateStyles();
  // Counts even if the selection stayed, so a push against the end of the list waits like any
  // other.
  DelayInput();
  return true;
}

// With an inputDelay of 0.2, a held direction moves at 0, 0.45 and 0.65 seconds; let go and pushed
// anew, it can count from 0.2 on.
void MainMenuView::DelayInput() { repeat.Count(inputDelay); }

void MainMenuView::SetupGrid() {
  if (!useGridMovement || options.empty()) return;
  // The positions read below must come from a finished layout.
  options.front()->GetComponent<RectTransform>()->Settle();
  std::vector<float> columns, rows;
  const auto addNew = [](std::vector<float>& values, float value) {
    // Exact comparison: entries form one column or row only if their coordinate is identical.
    if (std::find(values.begin(), values.end(), value) == values.end()) values.push_back(value);
  };
  for (const Ref<MainMenuItem>& option : options) {
    const Vector2 place = option->GetComponent<RectTransform>()->anchoredPosition;
    addNew(columns, place.x);
    addNew(rows, place.y);
  }
  // Positions give only the size of the grid; cells are filled in list order. Five entries with
  // three different x and two different y give 0 1 2 and 3 4 -1.
  gridIndexes.assign(rows.size(), std::vector<int>(columns.size(), -1));
  std::string cells;
  int index = 0;
  for (std::vector<int>& row : gridIndexes) {
    for (int& cell : row) {
      if (index < int(options.size())) cell = index++;
      cells += " " + std::to_string(cell);
    }
  }
  Log::Info("Grid of " + std::to_string(rows.size()) + " x " + std::to_string(columns.size()) + ":" + cells,
            object);
}

void MainMenuView::ChangeIndexByGrid(Vector2 direction) {
  // The grid exists only once ShowRoutine has got to SetupGrid.
  if (gridIndexes.empty()) return;
  const int columns = int(gridIndexes[0].size()), rows = int(gridIndexes.size());
  // Clamping stops at the edges instead of wrapping.
  const int row = std::clamp(selectedItemIndex / columns + int(direction.y), 0, rows - 1);
  const int column = std::clamp(selectedItemIndex % columns + int(direction.x), 0, columns - 1);
  const int cell = gridIndexes[size_t(row)][size_t(column)];
  // An empty cell keeps the selection: in a grid of 0 1 2 and 3 4 -1, down from 2 stays at 2.
  if (cell >= 0) selectedItemIndex = cell;
}

// --- What it shows

void MainMenuView::UpdateStyles() {
  const bool isTouched = InputManager::Instance && InputManager::Instance->IsUsingTouchInput();
  for (size_t i = 0; i < options.size(); ++i) {
    const Ref<MainMenuItem>& option = options[i];
    if (!option) continue;
    const bool isSelected = int(i) == selectedItemIndex;
    if (Text* label = option->textComponent.Get()) {
      // Under touch no entry stands out: all have the regular size and the selected colour.
      label->fontSize = (isSelected && !isTouched ? selectedFontStyle : regularFontStyle).size;
      label->color = (isSelected || isTouched ? selectedFontStyle : regularFontStyle).color;
    }
    if (!isTouched) option->ReflectSelection(isSelected);
  }
}

void MainMenuView::RemoveOption(Ref<MainMenuItem> item) {
  // The selected index is not adjusted here; OnFrame clamps it if the list has become too short.
  std::erase(options, item);
  item->DisableLabels();
  UpdateStyles();
}

void MainMenuView::ShowHideButtonLabels(bool show) {
  for (const Ref<MainMenuItem>& option : options) {
    if (!option) continue;
    if (option->buttonLabel) option->buttonLabel->object->SetActive(show);
    if (option->additionalButtonLayoutToHide) option->additionalButtonLayoutToHide->SetActive(show);
  }
}

void MainMenuView::EnableDisableButtonLables(bool enable) {
  for (const Ref<MainMenuItem>& option : options) {
    // Switches the entries themselves, not their buttons; a move then skips those that are off.
    if (option && !option.As<MainMenuGamma>()) option->object->SetActive(enable);
  }
}

}  // namespace VesperinYsra
