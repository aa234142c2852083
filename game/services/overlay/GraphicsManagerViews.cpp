/*
 * Passes calls on to the diary, Zuvi, pause menu and film player, and works out from a camera's
 * ratio of width to height which layout fits the screen. Some of these views can be absent, and
 * the methods that check for this then do nothing with them. A film is followed by a routine that
 * waits for the player to finish and then calls back. The pause menu code also looks through the
 * menu's first child for an open brightness page, which needs InPauseMenu to be set at that
 * moment.
 */
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/effects/Bloom.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/camera/CameraInGame.h"
#include "game/common/EnumUtil.h"
#include "game/core/GameManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/frontend/pause/PauseMenuRoot.h"
#include "game/frontend/settings/MainMenuGamma.h"
#include "game/narrative/diary/Diary.h"
#include "game/narrative/diary/DiaryView.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/zuvi/view/ZuviView.h"

// Views of other subsystems that lie on the overlay, films, and the shape of the screen.

namespace VesperinYsra {

// --- Diary and Zuvi

void GraphicsManager::OpenDiary() {
  if (diaryView) diaryView->OpenDiary();
}

void GraphicsManager::CloseDiary() {
  if (!diaryView) return;
  if (diaryView->diary && diaryView->diary->IsPaused) diaryView->diary->UnPause();
  diaryView->CloseDiary();
}

void GraphicsManager::NewDiaryEntry(const std::string& pageName) { diaryView->NewStoryEntry(pageName); }
void GraphicsManager::NewBookmarkEntry(const std::string& pageName) { diaryView->NewBookmarkEntry(pageName); }
void GraphicsManager::RemoveBookmark(const std::string& pageName) { diaryView->RemoveBookmark(pageName); }
void GraphicsManager::NewCollectable(const std::string& name) { diaryView->NewCollectable(name); }

static void SwitchChildren(const Transform& parent, bool on) {
  // The list is copied because switching an object can run code that adds or removes children,
  // which would upset a loop over the original. Only the children are switched; the parent stays
  // as it is.
  for (Transform* child : std::vector(parent.Children())) child->object->SetActive(on);
}

void GraphicsManager::ShowZuviView() { SwitchChildren(*zuviView->transform, true); }
void GraphicsManager::HideZuviView() { SwitchChildren(*zuviView->transform, false); }

void GraphicsManager::ShowCloseButton() {
  closeButton->SetActive(true);
  HideZuviView();
}

void GraphicsManager::HideCloseButton() {
  ShowZuviView();
  closeButton->SetActive(false);
}

// --- Pause menu, quit prompt, credits

/// The page for the brightness, while it is the one that shows.
static Ref<MainMenuGamma> OpenGammaView(const Transform& pauseMenu) {
  if (!GameManager::Instance || !GameManager::Instance->InPauseMenu || pauseMenu.ChildCount() == 0)
    return nullptr;
  const Ref<PauseMenuRoot> root = pauseMenu.Child(0).object->GetComponent<PauseMenuRoot>();
  return root ? root->activePauseMenuView.As<MainMenuGamma>() : nullptr;
}

void GraphicsManager::ShowPauseMenu() {
  if (pauseMenuMobile) {
    pauseMenuMobile->object->SetActive(true);
    const Ref<PauseMenuRoot> root = pauseMenuMobile->ChildCount()
                                        ? pauseMenuMobile->Child(0).object->GetComponent<PauseMenuRoot>()
                                        : nullptr;
    if (root) root->ShowHideButtonLabels(true);
    if (const Ref<MainMenuGamma> gamma = OpenGammaView(*pauseMenuMobile)) gamma->ShowAdjustmentView();
  }
  // Opening the menu puts the icons back to normal speed, which is what true stands for.
  if (skipButtonActivated) ShowHideFastForwardingIcons(true);
}

void GraphicsManager::HidePauseMenu() {
  if (!pauseMenuMobile) return;
  pauseMenuMobile->object->SetActive(false);
  // OpenGammaView gives null once InPauseMenu is cleared, so the flag must still be set when this
  // runs, or the adjustment view is not told to hide.
  if (const Ref<MainMenuGamma> gamma = OpenGammaView(*pauseMenuMobile)) gamma->HideAdjustmentView();
}

void GraphicsManager::ShowQuitPrompt() { quitPrompt->SetActive(true); }
void GraphicsManager::HideQuitPrompt() { quitPrompt->SetActive(false); }

void GraphicsManager::HideCredits() {
  if (!creditsParent) return;
  for (const Ref<Animator>& animator : creditsParent->object->GetComponentsInChildren<Animator>()) {
    animator->Play("Default");
  }
}

// --- Cameras

void GraphicsManager::SetBloomComponent() {
  Ref<SceneObject> camera;
  if (SceneLoadingManager::IsInMainMenu()) {
    camera = SceneObject::FindByTag("MenuCamera");
  } else if (const CameraInGame* inGame = CameraInGame::Instance.Get()) {
    camera = inGame->object;
  }
  const Ref<Bloom> bloom = camera ? camera->GetComponent<Bloom>() : nullptr;
  if (bloom) bloom->SetEnabled(true);
}

GraphicsManager::CameraAspectRatio GraphicsManager::GetAspectRatio() {
  Ref<Camera> camera;
  // The in-game camera comes first, then the menu's, and the main camera only when there is
  // neither an in-game camera nor the main menu. In the main menu a missing tagged camera is not
  // replaced by the main one: the result is Undefined.
  if (const CameraInGame* inGame = CameraInGame::Instance.Get()) {
    camera = inGame->cameraRef;
  } else if (SceneLoadingManager::IsInMainMenu()) {
    const Ref<SceneObject> menuCamera = SceneObject::FindByTag("MenuCamera");
    camera = menuCamera ? menuCamera->GetComponent<Camera>() : nullptr;
  } else {
    camera = Camera::Main();
  }
  if (!camera) {
    Log::Error("Could not get camera reference for aspect ratio!");
    return CameraAspectRatio::Undefined;
  }
  return ClassifyAspect(camera->Aspect());
}

GraphicsManager::CameraAspectRatio GraphicsManager::ClassifyAspect(float a) {
  const auto isAbout = [a](float value) { return Near(a, value, 1e-6f); };
  // Some worked ratios: 2400 by 1080 is 2.22 and gives Aspect2171, 1920 by 1080 is 1.78 and gives
  // Aspect169, 1024 by 768 is 1.33 and gives Aspect43, while 1280 by 1024 is 1.25 and gives
  // Undefined.
  if (a > 1.8f) return CameraAspectRatio::Aspect2171;
  if (a > 1.7f && a < 1.8f) return CameraAspectRatio::Aspect169;
  // Aspect43 also takes in 1.5 and 1.6. These two are compared with a small tolerance, since a
  // floating-point quotient may miss the exact value.
  const bool isNarrow = isAbout(1.6f) || (a > 1.6f && a < 1.7f) || isAbout(1.5f) || (a > 1.3f && a < 1.4f);
  return isNarrow ? CameraAspectRatio::Aspect43 : CameraAspectRatio::Undefined;
}

void GraphicsManager::GetCurrentAspect() const {
  Log::Info("Current aspect " + ValueTypeOf<CameraAspectRatio>().NameOf(int64_t(GetAspectRatio())));
}

// --- Films

void GraphicsManager::PlayMovie(const std::string& movieName, PlaybackFinishedCallBack playbackFinished,
                                Ref<RawImage> targetTexture, float movieVolume) {
  StartRoutine(StartPlayingMovie(movieName, std::move(playbackFinished), targetTexture, movieVolume));
}

// The name is taken by value because the routine outlives the call; a reference could point to a
// string that is gone after the first wait.
Routine GraphicsManager::StartPlayingMovie(std::string movieName, PlaybackFinishedCallBack playbackFinished,
                                           Ref<RawImage> targetTexture, float movieVolume) {
  moviePlayer->PlayMovie(movieName, targetTexture, movieVolume);
  // The wait sees only isPlaying, so the callback cannot tell a film that ran to its end from one
  // that was stopped.
  co_await Until([this] { return !moviePlayer->isPlaying; });
  if (targetTexture) targetTexture->SetEnabled(false);
  if (playbackFinished) playbackFinished();
}

void GraphicsManager::StopMovie() {
  if (moviePlayer) moviePlayer->StopMovie();
}

Ref<SceneObject> GraphicsManager::InstantiateGUIElement(Ref<SceneObject> original, int index) {
  SceneObject& element = Copy(*original, mainCanvas->transform);
  // A negative index would turn into a huge one in this cast, so callers must pass 0 or more.
  element.GetTransform().SetSiblingIndex(size_t(index));
  return element;
}

}  // namespace VesperinYsra
