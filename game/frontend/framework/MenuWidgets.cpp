/*
 * Holds small components that sit on or around menu pages: localized text, page buttons, the mark
 * behind the selected entry, adjustments for a design shared by main and pause menu, and displays
 * that depend on the page that shows. Most of them keep little state and look at the menu instead:
 * the mark reads its view's selection in each late frame, and others ask StartScreenManager or
 * PauseMenuRoot for the page that last became active.
 */
#include "game/frontend/framework/MenuWidgets.h"

#include <cmath>

#include "engine/base/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/effects/ColorCurves.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/camera/CameraInGame.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/debug/menu/DebugManager.h"
#include "game/frontend/extras/MainMenuBonusContent.h"
#include "game/frontend/extras/MainMenuMedia.h"
#include "game/frontend/pause/PauseMenuRoot.h"
#include "game/frontend/settings/MainMenuControls.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/services/input/InputManager.h"
#include "game/services/localization/LocalizationManager.h"

namespace VesperinYsra {

COMPONENT(MenuUIText, LocalizedTextComponent) {
  FIELD(id);
  FIELD(overrideShadow);
  FIELD(shadowDistance);
}
COMPONENT(MenuCallItem, MainMenuItem) { FIELD(calls); }
COMPONENT(MenuPageButton, Component) { FIELD(page); }
COMPONENT(MenuSelectionMark, Component) {
  FIELD(view);
  FIELD(glide);
}
COMPONENT(CalibrationMenu, Component) {
  OPERATION(SetGamma);
  OPERATION(SetContrast);
  OPERATION(SetBrightness);
}
COMPONENT(LayoutGroupChangesForMenus, Component) {
  FIELD(applyChangesInMainMenu);
  FIELD(applyChangesInPauseMenu);
  FIELD(applyChangesForAndroidOnly);
  FIELD(applyChangesForIOSOnly);
  FIELD(padding);
  FIELD(spacing);
  FIELD(childAllignment);
}
COMPONENT(DisableObjectOutsideOfMainMenu, Component) {}
COMPONENT(MoveObjectToPositionOutsideOfMainMenu, Component) { FIELD(Position); }
COMPONENT(UIItem, Component) {
  OPERATION(TransitionDoneAppeardEvent);
  OPERATION(TransitionDoneDisappeardEvent);
}
RECORD(UIIDs, Asset) { FIELD(Ids); }
COMPONENT(MenuSelectButton, Component) { FIELD(fadeDuration); }
COMPONENT(DisplayUIOnlyInSubmenu, Component) { FIELD(fadeDuration); }
COMPONENT(RemoveMenuItemInMasterBuild, Component) {}
COMPONENT(StartTextBouncer, Component) { FIELD(bounceSpeed); }

// --- Words, and the mark behind them

void MenuUIText::OnCreated() {
  LocalizedTextComponent::OnCreated();
  shadow = GetComponent<Shadow>();
  // Remembered so that a change to a language without the override gives the text its own shadow
  // back.
  if (shadow) originalShadowDistance = shadow->distance;
}

void MenuUIText::ReloadText() {
  LocalizedTextComponent::ReloadText();
  const LocalizationManager* texts = LocalizationManager::Instance.Get();
  // Until the localization allows UI text, the words and the shadow stay as the base class left
  // them.
  if (!texts || !texts->loadUIText) return;
  TakeWords(id);
  if (overrideShadow && shadow) {
    shadow->distance = texts->currentLanguage.name == "Japanese" ? shadowDistance : originalShadowDistance;
  }
}

void MenuPageButton::OnCreated() { GetComponent<Button>()->Clicked.Add(this, &MenuPageButton::Pressed); }

void MenuPageButton::Pressed() {
  // The view is looked up at each press, and the button has to lie below one.
  const Ref<MainMenuView> view = GetComponentInParent<MainMenuView>();
  if (page == Page::Hides) view->TouchSelect();
  if (page == Page::Returns) view->TouchReturn();
}

void MenuSelectionMark::OnLateFrame() {
  if (!group) group = GetComponent<CanvasGroup>();
  const InputManager* input = InputManager::Instance.Get();
  // The cast turns a negative index into a huge one, so one comparison covers both ends.
  const bool fits = size_t(view->selectedItemIndex) < view->options.size();
  const Ref<MainMenuItem> item = fits ? view->options[size_t(view->selectedItemIndex)] : nullptr;
  const bool shows = item && item->object->IsActiveInHierarchy() && !(input && input->IsUsingTouchInput());
  group->alpha = shows ? 1 : 0;
  if (!shows) {
    // When it shows again, the mark appears at its entry instead of gliding there from an old
    // place.
    isPlaced = false;
    return;
  }
  // A page has no place here but the line that leads to it.
  const Transform& line = item.As<MainMenuView>() ? *item->textComponent->transform : *item->transform;
  const RectTransform& entry = *line.object->GetComponent<RectTransform>();
  // What stands still lies where the last frame laid it out.
  if (!isPlaced || isMoving || item != marked) entry.Settle();
  const Rect area = entry.Area();
  const Vector3 target = line.ToWorld({(area.min.x + area.max.x) / 2, (area.min.y + area.max.y) / 2, 0});
  // Remembers whether the entry moved, so that its layout is settled in the next frame too, until
  // it rests.
  isMoving = target != lastTarget;
  lastTarget = target;
  marked = item;
  const Vector3 place = transform->Position();
  // The share of the way that is left after this frame. The power makes it independent of the
  // frame rate: with a glide of 0.01, half a second leaves a tenth of the distance, in one frame
  // or in thirty. 0 puts an unplaced mark right on its target.
  const float left = isPlaced ? std::pow(glide, Time::UnscaledDelta()) : 0;
  transform->SetPosition(Vector2(target) + (Vector2(place) - Vector2(target)) * left);
  isPlaced = true;
}

// --- One design in several places

void CalibrationMenu::OnFirstFrame() {
  if (const CameraInGame* camera = CameraInGame::Instance.Get())
    colorCorrection = camera->GetComponent<ColorCurves>();
  // The setters write straight into colorCorrection and rely on its having been found here.
  if (!colorCorrection) SetEnabled(false);
}
void CalibrationMenu::SetGamma(float value) { colorCorrection->gamma = value; }
void CalibrationMenu::SetContrast(float value) { colorCorrection->contrast = value; }
void CalibrationMenu::SetBrightness(float value) { colorCorrection->brightness = value; }

void LayoutGroupChangesForMenus::OnFirstFrame() {
  if (applyChangesForAndroidOnly && applyChangesForIOSOnly) {
    Log::Error("Can't apply both options at the same time!", this);
  }
  layoutGroup = GetComponent<LineLayout>();
  // One layout serves both menus, and each has its own flag for taking the changes.
  if (SceneLoadingManager::IsInMainMenu() ? applyChangesInMainMenu : applyChangesInPauseMenu) ApplyChanges();
}

void LayoutGroupChangesForMenus::ApplyChanges() {
  if (applyChangesForIOSOnly) return;
  layoutGroup->padding = padding;
  layoutGroup->spacing = spacing;
  layoutGroup->childAlignment = childAllignment;
}

void DisableObjectOutsideOfMainMenu::OnCreated() {
  // In the pause menu the whole object goes, not just this component.
  if (!SceneLoadingManager::IsInMainMenu()) Destroy(Ref<SceneObject>(object));
}

void MoveObjectToPositionOutsideOfMainMenu::OnCreated() {
  if (!SceneLoadingManager::IsInMainMenu()) transform->SetPosition(Position->Position());
}

// --- What follows the pages

/// The page that shows, here or in the pause menu.
static Ref<MainMenuView> ActiveView() {
  // Reads what MainMenuView::SetIsActive registered. That can be a page that is already fading
  // out, or null before any page was active.
  if (SceneLoadingManager::IsInMainMenu()) {
    const StartScreenManager* screen = StartScreenManager::Instance.Get();
    return screen ? screen->activeMainMenuView : nullptr;
  }
  const PauseMenuRoot* root = PauseMenuRoot::Instance.Get();
  return root ? root->activePauseMenuView : nullptr;
}

void MenuSelectButton::OnCreated() { canvasGroup = GetComponent<CanvasGroup>(); }

bool MenuSelectButton::ShouldHideSelectButton() const {
  const InputManager* input = InputManager::Instance.Get();
  const MainMenuBonusContent* gallery = MainMenuBonusContent::Instance.Get();
  // The gallery counts only at full alpha, so the button stays while the gallery fades in.
  return (gallery && gallery->artViewRoot->alpha == 1) || (input && input->IsUsingTouchInput()) ||
         ActiveView().As<MainMenuControls>() || ActiveView().As<MainMenuMedia>();
}

// Asked anew in each frame, so no page has to report its opening or closing.
void MenuSelectButton::OnFrame() { ShouldHideSelectButton() ? Hide() : Show(); }
void MenuSelectButton::Show() { canvasGroup->alpha = 1; }
void MenuSelectButton::Hide() { canvasGroup->alpha = 0; }

void DisplayUIOnlyInSubmenu::OnCreated() { canvasGroup = GetComponent<CanvasGroup>(); }

void DisplayUIOnlyInSubmenu::OnFirstFrame() {
  // The start page comes first in the main menu, so this begins hidden there; elsewhere its alpha
  // is left alone.
  if (SceneLoadingManager::IsInMainMenu()) canvasGroup->alpha = 0;
}

void DisplayUIOnlyInSubmenu::OnFrame() {
  if (!SceneLoadingManager::IsInMainMenu() || !StartScreenManager::Instance) return;
  // Fetched in each frame, so a root view that is set later is found as well.
  mainMenuObj = StartScreenManager::Instance->startMenuRootView;
  if (!mainMenuObj) return;
  // It stays the latest page while it fades out: what follows may be a game.
  const bool isLatest = StartScreenManager::Instance->activeMainMenuView == mainMenuObj;
  isLatest || !mainMenuObj->object->IsActiveInHierarchy() ? Hide() : Show();
}

void DisplayUIOnlyInSubmenu::Show() {
  // Show and Hide are called in every frame, but a fade starts only from the far end. With alpha
  // between 0 and 1 neither starts one, and a change of page halfway takes effect when the running
  // fade is over.
  if (canvasGroup->alpha <= 0) StartRoutine(MainMenuItem::FadeGUIElement(canvasGroup, 1, fadeDuration));
}

void DisplayUIOnlyInSubmenu::Hide() {
  if (canvasGroup->alpha >= 1) StartRoutine(MainMenuItem::FadeGUIElement(canvasGroup, 0, fadeDuration));
}

void RemoveMenuItemInMasterBuild::OnFirstFrame() {
  // The entry stays available in debug mode.
  if (DebugManager::InDebugMode()) return;
  if (StartScreenManager* screen = StartScreenManager::Instance.Get()) {
    // Taken out of the root view's options too, so the selection does not have to step over it.
    screen->startMenuRootView->RemoveOption(GetComponent<MainMenuItem>());
  }
}

Routine StartTextBouncer::Bounce() {
  const float z = transform->LocalScale().z;
  // Has no end of its own and runs until the routine is stopped.
  for (bool grows = true;; grows = !grows) {
    // Each half starts from the scale just reached, so the turn shows no jump.
    const float start = transform->LocalScale().x;
    const float target = start * (grows ? 1.1f : 0.9f);
    // A half takes 1 / bounceSpeed seconds, so 2 gives half a second. The speed must be above 0,
    // or progress never reaches 1.
    for (float progress = 0; progress < 1; progress += Time::Delta() * bounceSpeed) {
      const float scale = Lerp(start, target, progress);
      transform->SetLocalScale({scale, scale, z});
      co_await NextFrame();
    }
  }
}

}  // namespace VesperinYsra
