/*
 * Leads from the splash through user engagement and the save system to a freshly built main menu,
 * and back again when the user leaves. OnFirstFrame ends in SplashEnded, directly or by way of a
 * splash routine, and only there are the engagement events hooked up. From then on
 * UserEngagementCompleted and UserDisengagementCompleted steer the screen, and SetupMainMenu
 * replaces the menu each time it is called. Fades and waits run as routines of this component, so
 * the handlers call StopAllRoutines to drop what is under way before they start something new.
 */
#include "game/frontend/start/StartScreenManager.h"

#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/Platform.h"
#include "engine/render/Camera.h"
#include "engine/render/Sprite.h"
#include "engine/ui/Canvas.h"
#include "game/core/GameManager.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/pause/PauseScreenEngagement.h"
#include "game/frontend/settings/MainMenuGamma.h"
#include "game/scripting/actions/sound/AudioActions.h"
#include "game/services/input/InputManager.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/movies/VideoPlayerBackend.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(StartScreenManager, Component) {
  FIELD(splashScreenMovie);
  FIELD(splashScreenBackground);
  FIELD(showSplashScreenImage);
  FIELD(splashScreenImageDuration);
  FIELD(splashScreenImage);
  FIELD(guiCamera);
  FIELD(rootCanvasGroup);
  FIELD(startMenuCanvasGroup);
  FIELD(startMenuRootView);
  FIELD(fadeDuration);
  FIELD(blackTexture);
  FIELD(startMenuTemplate);
  FIELD(startMenuTemplate_mobile);
  FIELD(actionOnEnterMainMenu);
  FIELD(actionsOnExitMainMenu);
  FIELD(initialEngagementUI);
  FIELD(postEngagementActions);
  FIELD(controllerDisconnectEngagementUI);
  FIELD(userSignedOutEngagementUI);
  FIELD(establishNewControllerEngagementUI);
  FIELD(startAmbianceEvent);
  FIELD(stopAmbianceEvent);
  FIELD(menuAmbianceFadeOutDuration);
  FIELD(newGameActions);
  FIELD(rootCanvasFadeDuration);
  STATE(activeMainMenuView);
}

using Type = UserEngagement::EngagementType;

constexpr float depthBeforeLoadingScreen = 6, depthBehindLoadingScreen = 4;

/// There, the system chooses a user before there can be saves.
static bool SavesStartWithUser() {
  // SplashEnded and ShowMenuOfEngagedUser both ask this: where it is false the saves start right
  // after the splash, where it is true only after engagement. The two must agree, or the saves
  // would be started twice or not at all.
  return Platform::Kind() == PlatformKind::XboxOne || GamePlatform::IsWin10Platform();
}

static void SetAlpha(const Ref<CanvasGroup>& group, float alpha) {
  if (group) group->alpha = alpha;
}

void StartScreenManager::OnCreated() {
  Instance = this;
  // Hidden before the first frame, so that no menu shows ahead of the splash; SplashEnded or a
  // later fade brings the group back.
  startMenuCanvasGroup->alpha = 0;
  if (startMenuRootView) startMenuRootView->object->SetActive(false);
}

// --- The splash

void StartScreenManager::OnFirstFrame() {
  GameManager& game = *GameManager::Instance;
  // The flag lives in GameManager, so it outlasts this screen and a return to it goes straight to
  // SplashEnded. If BeginSplash finds nothing to show, it returns false and the flag stays unset.
  if (!game.ShowedSplashScreen && BeginSplash()) {
    game.ShowedSplashScreen = true;
  } else {
    SplashEnded();
  }
}

bool StartScreenManager::BeginSplash() {
  // The picture takes precedence: with showSplashScreenImage set and no picture given, there is no
  // splash at all, even if a movie is named.
  if (showSplashScreenImage) {
    if (!splashScreenImage) return false;
    StartRoutine(ShowSplashPicture());
    return true;
  }
  currentSplashScreen = splashScreenMovie;
  if (currentSplashScreen.empty()) return false;
  StartRoutine(PlaySplashMovie());
  return true;
}

Routine StartScreenManager::ShowSplashPicture() {
  showingSplashScreen = true;
  GraphicsManager::Instance->ShowFullScreenImage(splashScreenImage);
  co_await Seconds(splashScreenImageDuration);
  GraphicsManager::Instance->HideFullScreenImage();
  showingSplashScreen = false;
  SplashEnded();
}

Routine StartScreenManager::PlaySplashMovie() {
  showingSplashScreen = true;
  rootCanvasGroup->object->SetActive(false);
  if (splashScreenBackground) splashScreenBackground->SetActive(true);
  MoviePlayer& movies = *GraphicsManager::Instance->moviePlayer;
  co_await Until([] { return GraphicsManager::Instance->moviePlayer->Backend()->FlippingCheckComplete; });
  movies.PlayMovie(currentSplashScreen);
  // This relies on PlayMovie having set isPlaying by the first check; otherwise the wait would end
  // at once and the menu would come up over the film.
  co_await Until([] { return !GraphicsManager::Instance->moviePlayer->isPlaying; });
  rootCanvasGroup->object->SetActive(true);
  if (splashScreenBackground) splashScreenBackground->SetActive(false);
  showingSplashScreen = false;
  SplashEnded();
}

void StartScreenManager::SplashEnded() {
  // Hooked up only now because the handlers call StopAllRoutines. During the splash that would cut
  // off the very routine that has to call SplashEnded.
  SceneLoadingManager::Instance->LoadFailed.Add(this, &StartScreenManager::ReturnAfterFailedLoad);
  UserEngagement::UserEngaged.Add(this, &StartScreenManager::UserEngagementCompleted);
  UserEngagement::UserDisengaged.Add(this, &StartScreenManager::UserDisengagementCompleted);
  SaveManager& saves = *SaveManager::Instance;
  if (!SavesStartWithUser()) {
    // On a return to this screen the saves are already initialized, so only the open question
    // about the cloud is left to ask.
    saves.IsInitialized() ? AskWhichSaveToKeep() : saves.Initialize(true);
  }
  const bool isEngaged = UserEngagement::UserIsEngaged;
  // A user who is already engaged, as after a return from a level, gets the menu at once, without
  // the prompt and without a fade.
  if (isEngaged) {
    SetAlpha(initialEngagementUI->canvasGroup, 0);
    SetupMainMenu();
  }
  startMenuCanvasGroup->alpha = isEngaged ? 1 : 0;
  StartMenuMusicAndAmbiance();
  // Whoever holds a phone is there.
  if (GamePlatform::IsMobilePlatform() && !isEngaged) UserEngagement::EngageUser();
  // The flag is read afresh instead of using isEngaged, since EngageUser may have changed it one
  // line earlier.
  if (!UserEngagement::UserIsEngaged) Fade(initialEngagementUI->canvasGroup, 1);
}

void StartScreenManager::AskWhichSaveToKeep() {
  SaveManager& saves = *SaveManager::Instance;
  if (saves.gameDataStatus == SaveManager::GameDataStatus::CloudUnsynced) saves.ShowCloudUnsyncedAlert();
}

// --- The main menu

void StartScreenManager::SetupMainMenu() {
  // Taking the old root away first makes this method repeatable: a new user or a failed load never
  // leaves two menus under the group.
  if (startMenuRootView) Destroy(Ref<SceneObject>(startMenuRootView->object));
  MainMenuView& menu = CopyOf(*startMenuTemplate_mobile, startMenuCanvasGroup->transform);
  menu.transform->SetSiblingIndex(0);
  startMenuRootView = menu;
  menu.SetIsActive(true);
  menu.actionOnEntering = actionOnEnterMainMenu;
  menu.actionOnExiting = actionsOnExitMainMenu;
  for (const Ref<GameAction>& action : postEngagementActions) {
    if (action) GameAction::ActivateAllGameActions(action);
  }
  // The press that brought the user here is not for the menu.
  if (InputManager* input = InputManager::Instance.Get()) input->BlockAllInputForOneFrame();
}

void StartScreenManager::HideAllOpenMenus() {
  // Walks from the open page up through its parents, running for each the action it has for going
  // back. The fades run on the views themselves, so StopAllRoutines on this component does not cut
  // them off.
  for (Ref<MainMenuView> view = activeMainMenuView; view; view = view->parentMenuView) {
    if (view->actionOnReturningToParent) GameAction::ActivateAllGameActions(view->actionOnReturningToParent);
    view->StartRoutine(MainMenuItem::FadeGUIElement(view->canvasGroup, 0, fadeDuration));
  }
  if (const Ref<MainMenuGamma> gamma = activeMainMenuView.As<MainMenuGamma>()) gamma->HideAdjustmentView();
}

/// On the first page, the phone's back key asks whether to leave, and so does a desktop's Esc.
void StartScreenManager::OnFrame() {
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (!overlay || !overlay->quitPrompt) return;
  const bool isAsking = overlay->quitPrompt->IsActiveInHierarchy();
  // The exchange stores the new state and yields the old one, so this branch runs for a single
  // frame when the prompt opens and again when it closes.
  if (std::exchange(wasAskingToQuit, isAsking) != isAsking) {
    // The question lies on the overlay, and the press that closed it asks nothing.
    SetGUICameraDepthBehindLoadingScreen(isAsking);
    // Its end lets the play time go on.
    GameManager::GameplayStopwatch.Reset();
    return;
  }
  const bool isPressed =
      GamePlatform::IsWindowsLinuxOrMac() ? Input::Pressed(Key::Escape) : Input::BackPressed();
  if (isAsking || !isPressed || !startMenuRootView || !startMenuRootView->IsInteractable()) return;
  overlay->ShowQuitPrompt();
}

// --- Users come and go

void StartScreenManager::UserEngagementCompleted() {
  StopAllRoutines();
  if (GameManager::Instance->InIntroFlow) return;
  if (SceneLoadingManager::IsLoadingOrFading) {
    // Back on the way to this screen: nobody else would build the menu.
    if (SceneLoadingManager::IsReturningToTheMainMenu) StartRoutine(EngageAfterLoading());
    return;
  }
  const Type state = UserEngagement::ActiveState();
  // In these two cases the menu was only made inactive, not closed, so it is enough to fade out
  // the matching notice and wake the page. Other states need the whole menu built again.
  if (state == Type::ControllerDisconnected || state == Type::EstablishNewController) {
    Fade(state == Type::ControllerDisconnected ? controllerDisconnectEngagementUI
                                               : establishNewControllerEngagementUI,
         0);
    if (activeMainMenuView) activeMainMenuView->SetIsActive(true);
    return;
  }
  ShowMenuOfEngagedUser();
}

Routine StartScreenManager::EngageAfterLoading() {
  co_await Until([] { return !SceneLoadingManager::IsLoadingOrFading; });
  // Asked again because the user may have left while the scene was still loading.
  if (UserEngagement::UserIsEngaged) ShowMenuOfEngagedUser();
}

void StartScreenManager::ShowMenuOfEngagedUser() {
  const Ref<CanvasGroup> others[] = {controllerDisconnectEngagementUI, userSignedOutEngagementUI,
                                     establishNewControllerEngagementUI};
  if (GamePlatform::IsMobilePlatform()) {
    SetAlpha(initialEngagementUI->canvasGroup, 0);
    for (const Ref<CanvasGroup>& screen : others) {
      if (screen) Destroy(Ref<SceneObject>(screen->object));
    }
  } else {
    Fade(initialEngagementUI->canvasGroup, 0);
    for (const Ref<CanvasGroup>& screen : others) Fade(screen, 0);
  }
  if (!SavesStartWithUser()) {
    // On this path the saves were already seen to in SplashEnded, so the success handler is called
    // directly.
    OnSaveManagerFullyInitialized();
    return;
  }
  // Both callbacks are hooked up before Initialize, so that a result reported during the call
  // itself is not missed.
  SaveManager::IsFullyInitializedCallback.Add(this, &StartScreenManager::OnSaveManagerFullyInitialized);
  SaveManager::FailedInitializationCallback.Add(this, &StartScreenManager::OnSaveManagerFailedInitialization);
  SaveManager::Instance->Initialize(true);
}

void StartScreenManager::OnSaveManagerFullyInitialized() {
  // Either outcome ends the wait, so both handlers drop both callbacks. If they stayed, the next
  // engagement would add them a second time and the menu would be built twice.
  SaveManager::IsFullyInitializedCallback.RemoveAll(this);
  SaveManager::FailedInitializationCallback.RemoveAll(this);
  SetupMainMenu();
  if (GamePlatform::IsMobilePlatform()) {
    startMenuCanvasGroup->alpha = 1;
  } else {
    Fade(startMenuCanvasGroup, 1);
  }
  AskWhichSaveToKeep();
}

void StartScreenManager::OnSaveManagerFailedInitialization() {
  SaveManager::IsFullyInitializedCallback.RemoveAll(this);
  SaveManager::FailedInitializationCallback.RemoveAll(this);
  // StartScreen is neither of the controller states nor UserSignedOut, the types that
  // UserDisengagementCompleted treats apart.
  UserEngagement::DisengageUser(Type::StartScreen);
}

void StartScreenManager::UserDisengagementCompleted() {
  // Old news, repeated for a screen that was still loading: it has greeted the user meanwhile.
  if (UserEngagement::UserIsEngaged) return;
  if (GameManager::Instance->InIntroFlow) return;
  // While another scene loads, the change does not concern this screen. On the way back to the
  // main menu it does, and the handler goes on.
  if (SceneLoadingManager::IsLoadingOrFading && !SceneLoadingManager::IsReturningToTheMainMenu) return;
  StopAllRoutines();
  // The routines just stopped may have left these alphas anywhere. Setting them to fixed values
  // gives the next fades a full way to go: a menu caught at 0.4 jumps to 1 before it fades to 0.
  SetAlpha(initialEngagementUI->canvasGroup, 0);
  startMenuCanvasGroup->alpha = 1;
  const Type state = UserEngagement::ActiveState();
  if (state == Type::ControllerDisconnected || state == Type::EstablishNewController) {
    // One flag drives two opposite fades, so of these two notices one comes in while the other
    // goes out.
    const bool isGone = state == Type::ControllerDisconnected;
    Fade(controllerDisconnectEngagementUI, isGone ? 1 : 0);
    Fade(establishNewControllerEngagementUI, isGone ? 0 : 1);
    Fade(userSignedOutEngagementUI, 0);
    if (activeMainMenuView) activeMainMenuView->SetIsActive(false);
    return;
  }
  // Unlike a lost controller, this closes the menu for good; the next engagement builds a new one.
  if (activeMainMenuView) {
    HideAllOpenMenus();
    activeMainMenuView->SetIsActive(false);
    Fade(startMenuCanvasGroup, 0);
  }
  Fade(initialEngagementUI->canvasGroup, 1);
  // The first prompt is shown in all remaining cases; only a sign-out adds its own notice to it.
  if (state != Type::UserSignedOut) return;
  Fade(userSignedOutEngagementUI, 1);
  Fade(controllerDisconnectEngagementUI, 0);
  Fade(establishNewControllerEngagementUI, 0);
}

void StartScreenManager::OnDestroyed() {
  // These events are static and outlive this object, so a handler left behind would be called on a
  // destroyed component.
  UserEngagement::UserEngaged.RemoveAll(this);
  UserEngagement::UserDisengaged.RemoveAll(this);
}

// --- Out of here

void StartScreenManager::StartNewGameFlow() {
  // Raised first, because both engagement handlers return on it: a change of user can then no
  // longer bring the menu up over the intro.
  GameManager::Instance->InIntroFlow = true;
  if (const auto sound = stopAmbianceEvent.As<EventAction_Sound_CallEvent>()) {
    // Must be written before FadeOutMenu, which fires this same event.
    sound->w_event.transitionDuration = menuAmbianceFadeOutDuration;
  }
  FadeOutMenu();
  for (const Ref<GameAction>& action : newGameActions) {
    if (action) action->Activate();
  }
}

void StartScreenManager::FadeOutMenu() {
  FadeRootCanvas(0);
  StopMenuMusicAndAmbiance();
}

void StartScreenManager::ReturnAfterFailedLoad() {
  // A fade to 0 begun by FadeOutMenu may still be running and would pull against the fade back to
  // 1.
  StopAllRoutines();
  FadeRootCanvas(1);
  FadeBlackTexture(0);
  SetupMainMenu();
  StartMenuMusicAndAmbiance();
}

void StartScreenManager::StartMenuMusicAndAmbiance() {
  if (startAmbianceEvent) GameAction::ActivateAllGameActions(startAmbianceEvent);
}

void StartScreenManager::StopMenuMusicAndAmbiance() {
  if (stopAmbianceEvent) GameAction::ActivateAllGameActions(stopAmbianceEvent);
}

void StartScreenManager::Fade(const Ref<CanvasGroup>& group, float targetAlpha) {
  StartRoutine(MainMenuItem::FadeGUIElement(group, targetAlpha, fadeDuration));
}

void StartScreenManager::FadeRootCanvas(float targetAlpha) {
  // Canvas and black texture share one duration, apart from fadeDuration, so that the two move in
  // step.
  StartRoutine(MainMenuItem::FadeGUIElement(rootCanvasGroup, targetAlpha, rootCanvasFadeDuration));
}

void StartScreenManager::FadeBlackTexture(float targetAlpha) {
  StartRoutine(MainMenuItem::FadeGUIElement(blackTexture, targetAlpha, rootCanvasFadeDuration));
}

void StartScreenManager::SetGUICameraDepthBehindLoadingScreen(bool behindLoadingScreen) {
  guiCamera->depth = behindLoadingScreen ? depthBehindLoadingScreen : depthBeforeLoadingScreen;
}

}  // namespace VesperinYsra
