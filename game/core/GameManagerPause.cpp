/*
 * Adds and removes the reasons for which play stops, and derives sound, film, play time and time
 * scale from them. The screens' methods first change their own flag or view, then call
 * PauseGameplay or ResumeGameplay, which end in UpdateTimeScale. That order is required, because
 * the scale follows from IsTimeFrozen, which reads those flags and not the reasons. Reasons are
 * bits, so several screens can overlap, and play goes on only when the last reason is gone.
 */
#include "game/core/GameManager.h"
#include "game/core/UserEngagement.h"
#include "game/core/saves/DiaryData.h"
#include "game/frontend/pause/PauseMenuRoot.h"
#include "game/narrative/diary/Diary.h"
#include "game/narrative/diary/DiaryView.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/SoundManager.h"
#include "game/zuvi/device/Zuvi.h"

// Who stops the game, and what goes on meanwhile.

namespace VesperinYsra {

static MoviePlayer* FindMoviePlayer() {
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  return overlay ? overlay->moviePlayer.Get() : nullptr;
}

void GameManager::PauseGameplay(GameplayPausedState reason) {
  GameplayPausedReasons |= reason;
  // The open diary is not among these states: reading it counts as play time, and its pages must
  // go on.
  if (HasAny(reason, diaryPausedStates)) {
    GameplayStopwatch.Stop();
    if (const Ref<Diary> diary = FindDiary()) diary->Pause();
  }
  // True only if no other reason was there before. With the diary open the set is 1 + 8 = 9; a
  // quit prompt makes it 25, and 25 without 16 is 9, not 1, so sound and film are left as they
  // are.
  if ((GameplayPausedReasons & ~reason) == GameplayPausedState::None) {
    if (reason != GameplayPausedState::ProcessingSceneOperations) PauseAudio();
    if (MoviePlayer* movies = FindMoviePlayer()) movies->PauseMovie();
    UpdateTimeScale();
  }
}

void GameManager::ResumeGameplay(GameplayPausedState reason) {
  GameplayPausedReasons &= ~reason;
  // Scene operations alone do not silence the game. If the pause menu closes while they run, the
  // set falls from 35 to 33 and the sound returns, but film and time still wait.
  if (GameplayPausedReasons == (GameplayPausedState::None | GameplayPausedState::ProcessingSceneOperations)) {
    ResumeAudio();
  }
  // The mask contains None, so a set without any of these states gives exactly None. When the quit
  // prompt closes over the open diary, 9 remains and the play time runs again while the world
  // stands still.
  if ((GameplayPausedReasons & diaryPausedStates) == GameplayPausedState::None) {
    GameplayStopwatch.Start();
    if (const Ref<Diary> diary = FindDiary()) diary->UnPause();
  }
  if (GameplayPausedReasons == GameplayPausedState::None) {
    ResumeAudio();
    if (MoviePlayer* movies = FindMoviePlayer()) movies->ResumeMovie();
    UpdateTimeScale();
  }
}

// Giving the same reason twice sets one bit, so a single UnblockDiary takes it away.
void GameManager::BlockDiary(DiaryBlockedState reason) { DiaryBlockedReasons |= reason; }

void GameManager::UnblockDiary(DiaryBlockedState reason) { DiaryBlockedReasons &= ~reason; }

static bool AnimaVisionIsOn() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  return player && player->zuvi && player->zuvi->IsAnimaVisionOn();
}

void GameManager::PauseAudio() {
  SoundManager* sound = SoundManager::Instance.Get();
  if (!sound) return;
  // Anima vision is asked again in ResumeAudio, so the two calls are a pair only if it has not
  // changed in between.
  AnimaVisionIsOn() ? sound->PauseAllExceptDialogue() : sound->PauseAll();
}

void GameManager::ResumeAudio() {
  SoundManager* sound = SoundManager::Instance.Get();
  if (!sound) return;
  AnimaVisionIsOn() ? sound->ResumeAllExceptDialogue() : sound->ResumeAll();
}

void GameManager::UpdateTimeScale() {
  Zuvi* zuvi = Zuvi::Instance.Get();
  if (zuvi) zuvi->StopScaleTime();
  // Being frozen comes before anima vision, so a menu opened during the vision still stops time.
  if (IsTimeFrozen()) {
    SetTimeScale(0);
  } else if (zuvi && zuvi->InAnimaVision) {
    zuvi->SetTimeInstantly();
  } else {
    SetTimeScale(1);
  }
}

void GameManager::Pause() {
  if (InPauseMenu) return;
  if (InIntroFlow) {
    UserEngagement::DisengageUser(UserEngagement::EngagementType::GamePausedScreen);
    return;
  }
  BlockDiary(DiaryBlockedState::PauseScreenMenu);
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) overlay->ShowPauseMenu();
  // Must come before PauseGameplay, or UpdateTimeScale would find nothing frozen and leave time
  // running. UnPause clears it before resuming for the same reason.
  InPauseMenu = true;
  PauseGameplay(GameplayPausedState::PauseScreenMenu);
}

void GameManager::UnPause() {
  if (!InPauseMenu) return;
  UnblockDiary(DiaryBlockedState::PauseScreenMenu);
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) overlay->HidePauseMenu();
  InPauseMenu = false;
  if (PauseMenuRoot* root = PauseMenuRoot::Instance.Get()) root->ResetMenu();
  ResumeGameplay(GameplayPausedState::PauseScreenMenu);
}

// The prompt must already be visible, since IsTimeFrozen looks at its object. For the counterpart
// below it must already be hidden.
void GameManager::PauseFromQuitPrompt() {
  BlockDiary(DiaryBlockedState::QuitPrompt);
  PauseGameplay(GameplayPausedState::QuitPrompt);
}

void GameManager::UnPauseFromQuitPrompt() {
  UnblockDiary(DiaryBlockedState::QuitPrompt);
  ResumeGameplay(GameplayPausedState::QuitPrompt);
}

void GameManager::OpenDiary() {
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (!overlay) return;
  overlay->OpenDiary();
  // The book can refuse. Only an open diary takes its reason away again.
  if (!InDiary()) return;
  PauseGameplay(GameplayPausedState::Diary);
  // InDiary has just confirmed that diaryView exists.
  overlay->diaryView->EvaluateBook();
}

void GameManager::CloseDiary() {
  // Only tells the overlay; the Diary reason is not removed in this method.
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) overlay->CloseDiary();
}

}  // namespace VesperinYsra
