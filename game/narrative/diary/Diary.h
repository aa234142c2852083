#pragma once

#include <array>
#include <functional>
#include <memory>
#include <vector>

#include "engine/animation/AnimatorName.h"
#include "game/narrative/PageTurning.h"
#include "game/narrative/diary/CollectablesTab.h"
#include "game/narrative/diary/DiaryStates.h"
#include "game/narrative/diary/StoryTab.h"
#include "game/services/overlay/GraphicsManager.h"

namespace engine {
class Animator;
class Camera;
class Material;
class RectTransform;
}  // namespace engine

namespace VesperinYsra {

enum class DiaryTabs { Story = 0, Collectables = 1 };
/// The quarters of what the diary's camera draws: the left and the right page of a spread, and those of the
/// later spread while a page turns.
enum class PageType { Backward = 0, BackwardFlipping = 1, Forward = 2, ForwardFlipping = 3 };

/// The book. It is reached through the overlay's DiaryView, and its object is active only while it shows.
class Diary : public Component {
 public:
  struct AspectRatioSpecificDiaryScales {
    GraphicsManager::CameraAspectRatio aspect = GraphicsManager::CameraAspectRatio::Undefined;
    float diaryScale = 1;
  };
  using AnimateDiary = Event<>;

  AnimateDiary DoneOpening, DoneClosing;  ///< where the book's clips call the operations of these names

  Diary();
  ~Diary() override;
  void Initialize();

  // --- Tabs
  Ref<DiaryTab> GetTab(DiaryTabs tab) const;
  Ref<class StoryTab> StoryTab() const { return GetTab(DiaryTabs::Story).As<class StoryTab>(); }
  Ref<CollectablesTab> CollectiblesTab() const {
    return GetTab(DiaryTabs::Collectables).As<CollectablesTab>();
  }
  int ActiveTabIndex() const;  ///< -1 for none
  /// Makes a change to what the tabs hold, and `newTab` the current one. A book that is open shows it.
  void ChangeEntries(Ref<DiaryTab> newTab, const std::function<void()>& change);

  // --- States
  DiaryState ActiveState() const { return _activeState; }
  /// The same state is left and entered again.
  void SetActiveState(DiaryState state);
  /// While a menu lies over it.
  void Pause();
  void UnPause();

  // --- What its states and its view do with it
  void OpenBook();
  void CloseBook();
  void ResetBook();
  bool IsFlipping() const { return flip.IsRunning(); }
  /// For each frame in which -1 or 1 is held.
  void KeepFlipping(int direction);
  /// Where there is no such page, the book lies open.
  void FlipToPage(int pageIdx);
  void DoneOpeningDiary() { DoneOpening(); }
  void DoneClosingDiary() { DoneClosing(); }

  /// Of the story page that lies open: the sound event "Play_" and its name.
  void ToggleNarration();
  void TryStopNarration();

  // --- Set by the scene
  bool isAccessible = true;
  DiaryTabs startTab = DiaryTabs::Story;
  std::vector<Ref<DiaryTab>> tabs;
  Ref<SceneObject> book, flippingPage;  ///< each with an animator
  /// Graphics: the left page, the front of the turning one, the right page, the back of the turning one.
  std::vector<Ref<SceneObject>> animationPages;
  Ref<Camera> diaryCamera;
  Ref<RectTransform> leftPageTouchArea, rightPageTouchArea;
  std::vector<AspectRatioSpecificDiaryScales> aspectSpecificDiaryScales;
  DiaryOpeningSettings openingSettings;
  DiaryClosingSettings closingSettings;
  DiarySwitchTabSettings switchTabSettings;
  DiaryFlipPageSettings flipPageSettings;
  SoundEventName openDiarySound = "Play_UI_Book_open", closeDiarySound = "Play_UI_Book_Close";
  SoundEventName flipPageSound = "Play_UI_Book_ChangePage", cantFlipPageSound = "Play_UI_Book_CantChange";

  // --- Running values
  Ref<DiaryTab> CurrentTab;
  Ref<Animator> bookController, pageController;
  bool IsPaused = false;
  bool isPlayingNarration = false;
  PageTurning pageTurning;

  void OnCreated() override { SetDiaryObjectsForMobile(); }
  void OnFrame() override;
  void OnLateFrame() override;

 private:
  friend class DiaryStateOpened;

  void SetDiaryObjectsForMobile();
  void InitAnimationObjects();
  void InitRuntimeMaterialLibrary();
  DiaryStateBase& StateOf(DiaryState state);
  void ShowOnSurface(size_t surface, PageType type);
  void RenderPages();
  Routine FlipPage(AnimatorName trigger);
  void ShowFlippingPage(AnimatorName trigger);
  void HideFlippingPage();
  void AbortFlip();

  DiaryState _activeState = DiaryState::Closed;
  DiaryStateOpening opening{*this, openingSettings};
  DiaryStateOpened opened{*this};
  DiaryStateClosing closing{*this, closingSettings};
  DiaryStateClosed closed{*this};
  DiaryStateSwitchingTabs switchingTabs{*this, switchTabSettings};
  DiaryStateFlippingPage flipping{*this};

  std::array<std::unique_ptr<Material>, 4> pageMaterials;  ///< by PageType
  float bookControllerSpeedBuffer = 1, pageControllerSpeedBuffer = 1;
  RoutineHandle flip;
  // When its pages were last drawn:
  bool lacksPictures = false;  ///< some were still being read
  unsigned devicesLostBefore = 0;
};

}  // namespace VesperinYsra
