#pragma once

#include <functional>
#include <vector>

#include "engine/math/Color.h"
#include "game/frontend/framework/KeyRepeat.h"
#include "game/frontend/framework/MainMenuItem.h"

namespace engine {
class Image;
}

namespace VesperinYsra {

class EventAction;

/// A page of a menu: a list or grid of entries, one of which is selected. It fades in and out, moves the
/// selection, and hands "choose" and "back" on. A page can be an entry of another one, and leads back to it.
///
/// On a page that shows, fingers and mouse press the buttons of the entries;
/// keys and gamepads move the selection.
class MainMenuView : public MainMenuItem {
 public:
  using PostHideAction = std::function<void()>;
  /// An entry that is made from a template when the page is created.
  struct SpawnedItem {
    Ref<MainMenuItem> menuItemTemplate;
    Ref<Text> label;
    Ref<Button> buttonLabel;
    int index = 0;  ///< its place among the options
    Ref<Transform> parent;
  };
  struct FontStyle {
    int size = 48;
    Color color = Color::White();
  };

  // Scripted actions along the way.
  Ref<EventAction> actionOnEntering;
  Ref<EventAction> actionOnExiting;
  Ref<EventAction> actionOnReturningToParent;

  std::vector<Ref<MainMenuItem>> options;
  std::vector<SpawnedItem> spawnedItems;
  int selectedItemIndex = 0;
  Ref<MainMenuView> parentMenuView;

  Ref<CanvasGroup> canvasGroup;  ///< what fades; that beside it where none is given
  float fadeDuration = 1;        ///< real seconds, as the next one
  float inputDelay = 0.2f;       ///< between two moves of the selection, while a direction stays pushed
  Ref<Image> backgroundImage;
  float backgroundAlphaTarget = 0.5f;
  FontStyle regularFontStyle, selectedFontStyle;
  /// Up, down, left and right. Entries are listed row by row, and only the last row may be shorter.
  bool useGridMovement = false;

  virtual void Show();
  /// It takes no input from now on; the action follows when it has faded out.
  virtual void Hide(PostHideAction postHideAction = {});
  /// Back to the first entry, hidden, with every page below it.
  void ResetMenu();

  /// The page takes input. Whoever becomes active is the one that shows.
  bool IsActive() const { return isActive; }
  void SetIsActive(bool active);
  bool IsVisible() const;
  /// It is active, since an earlier frame, and nothing stands between it and the player.
  bool IsInteractable() const;
  /// Also for the keys that close a menu from outside: what made a page active does not close it, too.
  bool WasActivatedInThisFrame() const;

  void Select() override;
  /// For the entries' buttons, before the entry itself hears of it: makes room for what it opens.
  void TouchSelect() override;
  void TouchReturn();  ///< for buttons that lead back
  void ReturnToParent(PostHideAction postHideAction);
  virtual void ShowPreviousView();

  /// Makes what was clicked the selected entry.
  void PointAt(const MainMenuItem& item);
  void RemoveOption(Ref<MainMenuItem> item);
  void ShowHideButtonLabels(bool show);
  void EnableDisableButtonLables(bool enable);
  virtual void UpdateStyles();

  void OnCreated() override;
  void OnEnabled() override;
  void OnFirstFrame() override;
  void OnFrame() override;

 protected:
  virtual void ExitInputActions();
  virtual void SelectInputActions();
  // The only way to move along a list. They may leave it: the page brings the selection back.
  virtual void IncrementIndex() { ++selectedItemIndex; }
  virtual void DecrementIndex() { --selectedItemIndex; }

  /// None while the page has no entries.
  Ref<MainMenuItem> SelectedItem() const;
  void SelectCurrentItem();
  void SetupGrid();
  void ChangeIndexByGrid(Vector2 direction);
  /// Further moves are ignored for a while.
  void DelayInput();
  bool IsWaitingForInput() const { return repeat.IsWaiting(); }

 private:
  enum class Transition { None, Showing, Hiding };
  void Begin(Transition next);
  Routine ShowRoutine();
  Routine HideRoutine();
  void StartFade(bool in);
  /// Reads the input and moves the selection by one.
  void Move();
  /// After a move: lands on an entry that can be seen. False while it still looks for one.
  bool Settle();
  void ClampSelection();

  bool isActive = false;
  uint64_t activatedInFrame = 0;
  Transition transition = Transition::None;
  RoutineHandle running;  ///< the transition, and its fades
  RoutineHandle groupFade, backgroundFade;
  PostHideAction afterHiding;
  bool doOnce = true;  ///< the entering action is still due
  KeyRepeat repeat;
  bool changed = false;  ///< a move is on its way past entries that cannot be seen
  int previousSelectedIndex = 0;
  size_t skippedEntries = 0;
  std::vector<std::vector<int>> gridIndexes;  ///< by row and column; -1 where there is no entry
};

}  // namespace VesperinYsra
