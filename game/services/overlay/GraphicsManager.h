#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/math/Color.h"
#include "engine/ui/Font.h"
#include "game/common/Engine.h"

namespace engine {
class Animator;
class Camera;
class Canvas;
class CanvasGroup;
class Image;
class RawImage;
class RectTransform;
class ScrollView;
class Sprite;
class Text;
}  // namespace engine

namespace VesperinYsra {

class DialogAnswers;
class DiaryView;
class EventAction;
class IndicatorAction;
class MoviePlayer;
class ThoughtText;
class TutorialView;
class ZuviView;
struct AnswerOption;

/// What lies over the picture of the game: faded screens, the words of a talk, prompts and signs, and the
/// views that open on top. It shows what it is told; when and why is decided by those who call it.
///
/// There is one, content/overlay/Overlay.object, which lives as long as the program.
class GraphicsManager : public Component {
 public:
  static inline Ref<GraphicsManager> Instance;

  // --- Faded screens (GraphicsManager.cpp)

  /// A fade covers the picture: Ysra stands still.
  bool IsFadingScreen = false;
  /// Whenever a fade ends that took any time, whoever began it: with the opacity that it reached.
  Event<float> DoneFadingEvent;
  Ref<Component> coveredBy;  ///< the scripted action that darkened it, unless another fade followed

  /// During play, in game time. The screen stays covered until FadeIn. A newer fade takes the screen over;
  /// who waits for the older one goes on then.
  Routine FadeOut(float duration, Color color, Ref<EventAction> actionsOnFadedOut);
  Routine FadeIn(float duration);
  void StartFadingOut(float duration, Color color, Ref<EventAction> actionsOnFadedOut);
  void StartFadingOut(float duration, Ref<EventAction> actionsOnFadedOut);
  void StartFadingIn(float duration);
  /// Around loads, also while game time stands still.
  Routine LoadingFadeOut(float duration, Color color);
  Routine LoadingFadeIn(float duration);
  void StopCurrentFade();
  /// For the moment when a load replaces the world: who covered the screen during play cannot uncover it any more.
  void EndInGameFade();

  /// The picture of the level that is loading; no routine where it has none.
  RoutineHandle ShowLoadingImage(const std::string& sceneName);
  RoutineHandle HideLoadingImage();

  /// A game ends: everything of it goes.
  void OnHardLoadReset();
  /// Gives the texts of talks the font of the language.
  void UpdateFont();

  // --- Talks (GraphicsManagerDialogue.cpp)

  void ShowSubtitles(const std::string& subtitle, const std::string& speakerName, bool skippable);
  void HideSubtitles(bool clearSpeakerName);
  void UpdateDialogSpeakerName(const std::string& displayName);
  void FadeInSpeakerName();
  void FadeOutSpeakerName();
  void HideSpeakerNameInstantly();
  void ActivateSubtitles();
  void DeactivateSubtitles();
  void SetPortraitSprite(Ref<Sprite> portrait);
  bool showingSpeakerName = false;

  void ShowDialogAnswers(const AnswerOption& answer1, const AnswerOption& answer2);
  void HideDialogAnswers();

  void SpawnLogEntry(const std::string& speakerName, const std::string& line, bool isAnswer);
  void ClearLogEntries();
  void ToggleLogView();
  void CloseLogView();
  void MoveScrollView(float direction);  ///< 1 goes up, -1 down

  void ShowSkipButton();
  void HideSkipButton();
  bool IsSkipButtonVisible() const;
  void ShowSkipButtonImage();
  void HideSkipButtonImage();
  void ShowHideFastForwardingIcons(bool isNormalSpeed);
  bool skipButtonActivated = false;  ///< the talk offers to be skipped

  // --- Prompts, indicators, notifications (GraphicsManagerPrompts.cpp)

  void ShowContinueActionButton(float fadeTime);  ///< for touch or keys, whatever is used at the moment
  void HideContinueActionButton(float fadeTime);
  void StopContinueObjectChecker();
  void StopContinueObjectFader();
  void ShowCancelActionButton(float fadeTime);
  void HideCancelActionButton(float fadeTime);
  Routine FadeCanvasGroup(Ref<CanvasGroup> group, float target, float time);

  /// Crystals fill while the player holds on; then the film is skipped.
  void ShowSkipMovieIndicator();
  void HideSkipMovieIndicator();
  void StartTimer();
  void StopTimer();

  void NewUnlockedBonusContent();
  void ShowLoadingIndicator();
  void HideLoadingIndicator();
  void ShowSavingIndicator();  ///< only for saves that the player shall know of
  void HideSavingIndicator();
  void ShowTutorialTip(const std::string& tutorialObjectName);
  void HideTutorialTip();
  void ShowContextTutorialTip(const std::string& tutorialObjectName);
  void HideContextTutorialTip();
  void ShowFullScreenImage(Ref<Sprite> picture);
  void HideFullScreenImage();
  // This edition has no vignette of its own: asking for one is fine and changes nothing.
  void ShowVignette(bool /*setGlobalVignette*/) {}
  void HideVignette(bool /*setGlobalVignette*/) {}
  bool globalVignetteIsOn = false;
  Routine MoveVignette(float targetScale);

  // --- Views that open on top, films, the shape of the screen (GraphicsManagerViews.cpp)

  void OpenDiary();
  void CloseDiary();
  void NewDiaryEntry(const std::string& pageName);
  void NewBookmarkEntry(const std::string& pageName);
  void RemoveBookmark(const std::string& pageName);
  void NewCollectable(const std::string& collectableName);
  void ShowZuviView();
  void HideZuviView();
  void ShowCloseButton();  ///< in place of the Zuvi
  void HideCloseButton();
  void ShowPauseMenu();
  void HidePauseMenu();
  void ShowQuitPrompt();
  void HideQuitPrompt();
  void HideCredits();
  void SetBloomComponent();  ///< lets the present camera shine

  using PlaybackFinishedCallBack = std::function<void()>;
  /// On the whole screen unless an image is given, which disappears after the film.
  void PlayMovie(const std::string& movieName, PlaybackFinishedCallBack playbackFinished = {},
                 Ref<RawImage> targetTexture = nullptr, float movieVolume = 1);
  void StopMovie();

  Ref<SceneObject> InstantiateGUIElement(Ref<SceneObject> original, int index);

  /// The shape of the screen, for which designers can set values of their own.
  enum class CameraAspectRatio {
    Undefined = 0,
    Aspect32 = 1,
    Aspect43 = 2,
    Aspect53 = 3,
    Aspect1610 = 4,
    Aspect169 = 5,
    Aspect2171 = 6
  };
  static CameraAspectRatio GetAspectRatio();
  static CameraAspectRatio ClassifyAspect(float widthByHeight);
  void GetCurrentAspect() const;  ///< into the log

  // --- What it shows with

  Ref<Image> inGameFadeTexture, loadingFadeTexture;
  Ref<CanvasGroup> loadingImage;
  float loadingImageFadeDuration = 0.5f;  ///< seconds

  Ref<Text> subtitles, dialogSpeakerName;
  Ref<Animator> subtitlesAnimator;       ///< of the speaker's name
  float speakerNameFadeDuration = 0.2f;  ///< seconds, as that animator has it
  Ref<DialogAnswers> dialogAnswers;
  Ref<SceneObject> skipButton, skipButtonNormalSpeedIcon, skipButtonFastSpeedIcon, fastForwardIcon;
  Ref<ThoughtText> thoughtText;
  Ref<Text> thoughtTextComponent;
  Ref<Image> portraitImage;
  Ref<ScrollView> logView;
  Ref<SceneObject> logLineTemplate;  ///< with the texts "Speaker" and "Text" below it
  Color logAnswerColor;

  Ref<CanvasGroup> continueActionButton, continueActionMobile, cancelActionButton;
  Ref<CanvasGroup> skipMovieIndicator;
  float timeToSkip = 0;  ///< seconds
  std::vector<Ref<Image>> timerCrystalImages;
  Ref<RectTransform> bonusContentNotification;
  Ref<EventAction> actionOnShowLoadingIndicator, actionOnHideLoadingIndicator;
  Ref<EventAction> actionOnShowSavingIndicator, actionOnHideSavingIndicator;
  Ref<CanvasGroup> saveIndicatorCanvasGroup;
  Ref<TutorialView> tutorialView, contextTutorialView;
  Ref<Image> fullScreenImage;
  Ref<IndicatorAction> indicatorAction;
  Ref<Transform> vignette;
  float vignetteTargetScale = 1.5f;
  float vignetteMoveTime = 1;  ///< ways in a second

  Ref<Canvas> mainCanvas;
  Ref<Camera> uICamera;
  Ref<DiaryView> diaryView;
  Ref<ZuviView> zuviView;
  Ref<SceneObject> closeButton;
  Ref<Transform> pauseMenuMobile;  ///< its first child has the PauseMenuRoot
  Ref<SceneObject> quitPrompt;
  Ref<Transform> creditsParent;
  Ref<MoviePlayer> moviePlayer;
  Ref<SceneObject> mobileButtonLayout;

  void OnCreated() override;
  void OnFirstFrame() override;

 private:
  /// Moves only the opacity. It runs on the overlay, whoever asked.
  Routine Fade(Ref<Image> fader, float start, float target, float duration, bool unscaled);
  /// Takes the screen over from the fade that runs.
  RoutineHandle BeginFade(Ref<Image> fader, float start, float target, float duration, bool unscaled);
  void CoverWith(Image& fader, Color color);
  void CoverTouchControls();  ///< by the in-game fader
  void SwitchOff(Image& fader);
  Routine HideLoadingImageFlow();

  Routine ContinueObjectChecker(float fadeTime);
  void FadeCancelActionButton(float target, float fadeTime);
  Routine Timer(float time);
  void EmptyCrystals();
  Routine StartPlayingMovie(std::string movieName, PlaybackFinishedCallBack playbackFinished,
                            Ref<RawImage> targetTexture, float movieVolume);

  RoutineHandle currentFade;
  Ref<Image> currentFader;
  float currentFadeTarget = 0;
  size_t originalTouchControlsIndex = 0;
  Ref<Sprite> currentLoadingImage;
  float vignetteStartScale = 0.8f;
  FontStyle originalSubtitleFontStyle = FontStyle::Normal, originalThoughtFontStyle = FontStyle::Normal,
            originalDialogSpeakerFontStyle = FontStyle::Normal,
            originalDialogAnswerFontStyle = FontStyle::Normal;
  Ref<Image> skipButtonImage;

  Ref<CanvasGroup> currentContinueObject;
  RoutineHandle continueObjectChecker;  ///< follows the player's input; then fades the prompt out
  RoutineHandle continueObjectFader, cancelActionFader;
  RoutineHandle currentTimer;
  RoutineHandle bonusContentNotificationRoutine;
};

}  // namespace VesperinYsra
