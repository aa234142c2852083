#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/common/Engine.h"
#include "game/common/Flags.h"
#include "game/common/Stopwatch.h"

namespace VesperinYsra {

class CheckPoint;
class EventAction;
class GameSettings;
class PlayingEvent;

/// Whether the game goes on or stands still, and for whom. Every screen that must stop play adds a reason
/// here; every screen that must keep the diary shut adds one, too. From the reasons follow time, sound, the
/// film and the play time. It also knows the checkpoints and leads back to the start screen.
class GameManager : public Component {
 public:
  enum class GameplayPausedState {
    None = 1,  ///< the empty set
    PauseScreenMenu = 2,
    PauseScreenEngagement = 4,
    Diary = 8,
    QuitPrompt = 16,
    ProcessingSceneOperations = 32,
  };
  enum class DiaryBlockedState {
    None = 1,  ///< the empty set
    SceneLoading = 2,
    PauseScreenMenu = 4,
    PauseScreenEngagement = 8,
    QuitPrompt = 16,
  };
  enum class CameraMode { Gameplay = 0, InteractionCamera = 1 };
  /// Whom the story's branding fell on.
  enum class JudgementResult { Ysra = 1, Dez = 2, Caretaker = 3, Zorad = 4 };
  struct Resolution {
    int width = 0, height = 0, refreshRate = 0;
    bool operator==(const Resolution&) const = default;
  };

  static inline Ref<GameManager> Instance;
  /// How long the current profile was played since the last save.
  static inline Global<Stopwatch> GameplayStopwatch;

  // Whether game time stands still, and the clocks that know of it. Without a manager nothing is frozen.
  static bool IsTimeFrozen();
  static float FrozenUnscaledDeltaTime();  ///< real seconds of this frame; 0 while frozen
  /// A phase for effects: the scaled clock while frozen, else the unscaled one.
  static float FrozenUnscaledTime();
  static bool InDiary();
  static bool DiaryIsAccessible();
  /// The settings of the save that is being played.
  static VesperinYsra::GameSettings& GameSettings();

  static float TimeScale();
  static void SetTimeScale(float scale);
  /// Sets the time scale from what goes on now: frozen, anima vision, or ordinary play.
  void UpdateTimeScale();

  void PauseGameplay(GameplayPausedState reason);
  void ResumeGameplay(GameplayPausedState reason);
  void BlockDiary(DiaryBlockedState reason);
  void UnblockDiary(DiaryBlockedState reason);
  void PauseAudio();
  void ResumeAudio();

  void Pause();    ///< opens the pause menu
  void UnPause();  ///< closes it
  void PauseFromQuitPrompt();
  void UnPauseFromQuitPrompt();
  void OpenDiary();
  void CloseDiary();

  /// Fits the picture into the phone's screen, no wider than this.
  void SetMobileResolution(int maxWidth);
  static Resolution FitInto(Resolution screen, int maxWidth);

  /// Makes it the latest checkpoint and stores it with the anima amount and the scene's progression.
  void SetCheckPoint(Ref<CheckPoint> checkPoint, const std::string& spawningLevelArea, bool writeToDisk,
                     const std::string& progressionEventName);
  /// By scene name, "_" and the name of the checkpoint's object. Names are unique: a second one is refused.
  bool RegisterCheckPoint(const std::string& key, Ref<CheckPoint> checkPoint);
  void RemoveCheckPoint(const std::string& key, const CheckPoint& checkPoint);
  /// Also one in a part of the scene that the story has yet to switch on.
  Ref<CheckPoint> FindCheckPoint(const std::string& sceneName, const std::string& name) const;

  // An action that waits for its scene to be activated by name.
  void RegisterSceneActivationAction(const std::string& sceneName, Ref<EventAction> action);
  void CallSceneActivationAction(const std::string& sceneName);
  void DeregisterSceneActivation(const std::string& sceneName);

  void ReturnToStartScreen();
  void PerformHardLoadReset();
  void SaveBackUpData();  ///< takes the working save back to the last durable one, and stores that again
  void QuitGame();
  void SetInGameOverlay(bool shown) { InGameOverlay = shown; }
  bool QuitFromMenu() const { return quitFromMenu; }
  void UserLoggedIn();  ///< to the phone's game services
  void UserLoggedOut();

  Event<> OnHardLoadReset;  ///< the world is about to be replaced: sound, overlay, dialogue and vibration
                            ///< start anew
  Event<> LoggedIn;
  Event<> LoggedOut;

  bool ShowedSplashScreen = false;
  bool InIntroFlow = false;  ///< a new game begins: the start screen does not count as the main menu
  bool PlayingIntroMovies = false;
  DiaryBlockedState DiaryBlockedReasons = DiaryBlockedState::None;
  GameplayPausedState GameplayPausedReasons = GameplayPausedState::None;
  Ref<PlayingEvent> CurrentPlayingEvent;
  Ref<CheckPoint> LatestCheckPoint;
  bool InPauseMenu = false;
  bool IsReading = false;
  bool InGameOverlay = false;
  CameraMode CurrentCameraMode = CameraMode::Gameplay;

  bool allowFocusToBeLostInEditor = false;
  bool showPauseEngagementWhenLosingFocus = true;
  int maxMobileScreenWidth = 1920;  ///< in pixels

  std::vector<Resolution> resolutions;  ///< of the screen, the largest first
  std::vector<std::string> qualityNames;
  float originalFixedDeltaTime = 0;  ///< the length of a physics step at scale 1, in seconds

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void OnFocusChanged(bool hasFocus) override;

 private:
  void StandStillWhileAsking();
  // The low frame rate check: five slow half seconds in a row,
  // and the player is asked once for the smaller picture.
  void CheckForLowFPS();
  void AskForSmallerPicture();
  void FPSCheckDialogPressed(const std::string& button);
  void ReloadText();
  void SceneLoaded(const std::string& sceneName);
  void RestartFPSMeasure(double firstAfter);

  /// The reasons that also stop the play time and the diary's pages.
  static const GameplayPausedState diaryPausedStates;
  std::map<std::string, Ref<CheckPoint>> checkpoints;
  std::map<std::string, Ref<EventAction>> sceneActivationActions;
  Resolution nativeScreen;  ///< empty until the first fit
  bool quitFromMenu = false;
  bool wasAsking = false;

  bool runFPSCheck = true;
  float fpsMeasurePeriod = 0.5f;
  int minFps = 20;
  int maxLowFpsOccurences = 5;
  int fpsCounter = 0;
  double fpsNextMeasureTime = 0;
  int lowFpsOccurences = 0;
  int currentFps = 0;
  std::string lowFpsDetectedTitleText, lowFpsDetectedMsgText, yesText, noText;
};

FLAGS(GameManager::GameplayPausedState);
FLAGS(GameManager::DiaryBlockedState);

inline constexpr GameManager::GameplayPausedState GameManager::diaryPausedStates =
    GameplayPausedState::None | GameplayPausedState::PauseScreenMenu |
    GameplayPausedState::PauseScreenEngagement | GameplayPausedState::QuitPrompt;

}  // namespace VesperinYsra
