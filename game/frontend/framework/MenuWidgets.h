#pragma once

#include <string>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/object/TypeTable.h"
#include "engine/ui/Layout.h"
#include "engine/ui/WiredCall.h"
#include "game/frontend/framework/MainMenuItem.h"
#include "game/services/localization/LocalizedText.h"

// Small parts that menus are put together from, and that adapt one design to the place where it is shown.

namespace engine {
class CanvasGroup;
class ColorCurves;
class Shadow;
}  // namespace engine

namespace VesperinYsra {

class MainMenuView;

/// A text of a menu by its id.
class MenuUIText : public LocalizedTextComponent {
 public:
  TextId id;
  bool overrideShadow = false;  ///< another shadow for the fine strokes of Japanese
  Vector2 shadowDistance{2, -1};

  void OnCreated() override;
  void ReloadText() override;

 private:
  Ref<Shadow> shadow;
  Vector2 originalShadowDistance;
};

/// An entry that calls operations of other objects, as a button does.
class MenuCallItem : public MainMenuItem {
 public:
  std::vector<WiredCall> calls;
  void Select() override { CallAll(calls); }
};

/// On the button of an entry: what becomes of its page when it is pressed,
/// before the entry itself hears of it.
class MenuPageButton : public Component {
 public:
  enum class Page { Stays, Hides, Returns };
  Page page = Page::Hides;

  void OnCreated() override;

 private:
  void Pressed();
};

/// A bar behind the selected entry of a page, which glides from one to the next.
/// By touch nothing is selected.
class MenuSelectionMark : public Component {
 public:
  Ref<MainMenuView> view;
  float glide = 0.0001f;  ///< the part of its way that is left a second later

  void OnLateFrame() override;

 private:
  Ref<CanvasGroup> group;
  bool isPlaced = false;
  Ref<MainMenuItem> marked;
  Vector3 lastTarget;
  bool isMoving = false;  ///< the entry that it marks
};

/// Changes the colours of the game's camera, for interfaces that calibrate a screen.
class CalibrationMenu : public Component {
 public:
  void SetGamma(float value);
  void SetContrast(float value);
  void SetBrightness(float value);
  void OnFirstFrame() override;

 private:
  Ref<ColorCurves> colorCorrection;
};

/// Other distances in a row or column, in the main menu, in the pause menu, or on one kind of phone.
class LayoutGroupChangesForMenus : public Component {
 public:
  bool applyChangesInMainMenu = false, applyChangesInPauseMenu = false;
  bool applyChangesForAndroidOnly = false, applyChangesForIOSOnly = false;
  Padding padding;
  float spacing = 0;
  Alignment childAllignment = Alignment::UpperLeft;

  void ApplyChanges();
  void OnFirstFrame() override;

 private:
  Ref<LineLayout> layoutGroup;
};

class DisableObjectOutsideOfMainMenu : public Component {
 public:
  void OnCreated() override;
};

class MoveObjectToPositionOutsideOfMainMenu : public Component {
 public:
  Ref<Transform> Position;
  void OnCreated() override;
};

/// Clips tell it when something has come or gone, and it tells others.
class UIItem : public Component {
 public:
  using UIEvent = Event<UIItem&>;
  UIEvent TransitionDoneAppeard;
  UIEvent TransitionDoneDisappeard;
  void TransitionDoneAppeardEvent() { TransitionDoneAppeard(*this); }
  void TransitionDoneDisappeardEvent() { TransitionDoneDisappeard(*this); }
};

class UIIDs : public Asset {
 public:
  std::vector<std::string> Ids;
};

/// The sign for "choose", shown only where something can be chosen by keys.
class MenuSelectButton : public Component {
 public:
  float fadeDuration = 1;
  bool ShouldHideSelectButton() const;
  void Show();
  void Hide();
  void OnCreated() override;
  void OnFirstFrame() override { Hide(); }
  void OnFrame() override;

 private:
  Ref<CanvasGroup> canvasGroup;
};

/// Shown while another page than the first one of the main menu is open.
class DisplayUIOnlyInSubmenu : public Component {
 public:
  Ref<MainMenuView> mainMenuObj;
  float fadeDuration = 1;  ///< real seconds
  void Show();
  void Hide();
  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  Ref<CanvasGroup> canvasGroup;
};

/// An entry for the makers: players do not get it.
class RemoveMenuItemInMasterBuild : public Component {
 public:
  void OnFirstFrame() override;
};

/// Makes something grow and shrink, slowly, for ever.
class StartTextBouncer : public Component {
 public:
  float bounceSpeed = 0.5f;  ///< ways in a second of game time
  void OnFirstFrame() override { StartRoutine(Bounce()); }

 private:
  Routine Bounce();
};

}  // namespace VesperinYsra
