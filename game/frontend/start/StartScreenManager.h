#pragma once

#include <string>
#include <vector>

#include "game/common/Engine.h"

namespace engine {
class Camera;
class CanvasGroup;
class Sprite;
}  // namespace engine

namespace VesperinYsra {

class EngagementUI;
class EventAction;
class GameAction;
class MainMenuView;

/// Runs the scene "StartScreen", the player's way into the game: the splash, the start of the save system,
/// "press any key", and the main menu, which it builds from a template. It begins new games and clears the
/// screen for all that lead out of it.
class StartScreenManager : public Component {
 public:
  static inline Ref<StartScreenManager> Instance;
  static inline Global<bool> showingSplashScreen;

  // The splash, once in a run of the program: a picture or a film.
  bool showSplashScreenImage = false;
  Ref<Sprite> splashScreenImage;
  float splashScreenImageDuration = 3;  ///< seconds
  std::string splashScreenMovie;
  Ref<SceneObject> splashScreenBackground;  ///< behind the film

  // What is on the screen.
  Ref<Camera> guiCamera;
  Ref<CanvasGroup> rootCanvasGroup;       ///< all of it
  Ref<CanvasGroup> startMenuCanvasGroup;  ///< the main menu is built below it
  Ref<CanvasGroup> blackTexture;          ///< darkens what is behind the menu
  Ref<MainMenuView> startMenuTemplate;    ///< for desktops and consoles; this edition builds the next one
  Ref<MainMenuView> startMenuTemplate_mobile;
  Ref<MainMenuView> startMenuRootView;   ///< the built menu; in the scene, an empty page that it replaces
  Ref<MainMenuView> activeMainMenuView;  ///< the page that shows
  Ref<EngagementUI> initialEngagementUI;
  Ref<CanvasGroup> controllerDisconnectEngagementUI, userSignedOutEngagementUI,
      establishNewControllerEngagementUI;
  float fadeDuration = 1;  ///< real seconds, as the next one
  float rootCanvasFadeDuration = 1;

  // Scripted actions along the way.
  Ref<EventAction> actionOnEnterMainMenu, actionsOnExitMainMenu;
  std::vector<Ref<GameAction>> postEngagementActions;  ///< each time the menu was built
  Ref<EventAction> startAmbianceEvent, stopAmbianceEvent;
  float menuAmbianceFadeOutDuration = 5;  ///< seconds, when a new game begins
  std::vector<Ref<GameAction>> newGameActions;

  void SetupMainMenu();
  void StartNewGameFlow();
  void StartMenuMusicAndAmbiance();
  void StopMenuMusicAndAmbiance();
  void FadeOutMenu();  ///< with its music and ambiance
  void FadeRootCanvas(float targetAlpha);
  void FadeBlackTexture(float targetAlpha);
  void SetGUICameraDepthBehindLoadingScreen(bool behindLoadingScreen);

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;
  void OnDestroyed() override;

 private:
  bool BeginSplash();
  Routine ShowSplashPicture();
  Routine PlaySplashMovie();
  void SplashEnded();

  void UserEngagementCompleted();
  void UserDisengagementCompleted();
  Routine EngageAfterLoading();
  void ShowMenuOfEngagedUser();
  void OnSaveManagerFullyInitialized();
  void OnSaveManagerFailedInitialization();
  void HideAllOpenMenus();
  void ReturnAfterFailedLoad();
  void Fade(const Ref<CanvasGroup>& group, float targetAlpha);
  static void AskWhichSaveToKeep();

  std::string currentSplashScreen;
  bool wasAskingToQuit = false;
};

}  // namespace VesperinYsra
