#include "game/narrative/diary/DiaryStates.h"

#include "engine/animation/Animator.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/narrative/diary/Diary.h"
#include "game/narrative/diary/DiaryView.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

RECORD(DiaryMotionSettings) {
  FIELD(speed);
  FIELD(onStart);
  FIELD(onEnd);
}
RECORD(DiaryClosingSettings, DiaryMotionSettings) { FIELD(instant); }
RECORD(DiaryFlipPageSettings) {
  FIELD(joystickTresshold);
  FIELD(speed);
  FIELD(maxSpeed);
  FIELD(acceleration);
}

// --- Motions of the book

void DiaryStateMotion::Begin() {
  progress = 0;
  diary.bookController->speed = settings.speed;
  GameAction::ActivateAllGameActions(settings.onStart);
}

bool DiaryStateMotion::IsOver() {
  if (!animationLen) animationLen = diary.bookController->GetState().length;
  const bool isOver = *animationLen < progress;
  progress += Time::UnscaledDelta();
  return isOver;
}

void DiaryStateMotion::OnExit() {
  diary.bookController->speed = 1;
  GameAction::ActivateAllGameActions(settings.onEnd);
}

void DiaryStateOpening::OnEnter() {
  diary.pageTurning.Begin(diary.flipPageSettings.joystickTresshold);
  diary.OpenBook();
  Begin();
}

void DiaryStateOpening::OnLateFrame() {
  diary.pageTurning.Direction(diary.flipPageSettings.joystickTresshold);  // it may be let go meanwhile
  if (IsOver()) diary.SetActiveState(DiaryState::Opened);
}

void DiaryStateClosing::OnEnter() {
  diary.CloseBook();
  if (diary.closingSettings.instant) return diary.SetActiveState(DiaryState::Closed);
  Begin();
}

void DiaryStateClosing::OnLateFrame() {
  if (IsOver()) diary.SetActiveState(DiaryState::Closed);
}

void DiaryStateClosed::OnEnter() {
  diary.ResetBook();
  diary.object->SetActive(false);
  GraphicsManager::Instance->diaryView->IsOpen = false;
  GameManager::Instance->ResumeGameplay(GameManager::GameplayPausedState::Diary);
}

void DiaryStateSwitchingTabs::OnEnter() {
  diary.CloseBook();
  closing = true;
  Begin();
}

void DiaryStateSwitchingTabs::OnLateFrame() {
  animationLen.reset();  // it waits for two animations
  if (!IsOver()) return;
  if (!closing) return diary.SetActiveState(DiaryState::Opened);
  closing = false;
  diary.CurrentTab->CloseTab();
  diary.CurrentTab = diary.tabs.at(size_t(targetIdx));
  diary.CurrentTab->OpenTab();
  GraphicsManager::Instance->diaryView->UpdateTitles();
  diary.OpenBook();
  progress = Time::UnscaledDelta();
}

// --- Lying open

void DiaryStateOpened::OnEnter() { diary.CurrentTab->StartRead(); }

void DiaryStateOpened::OnExit() { diary.CurrentTab->StopRead(); }

void DiaryStateOpened::OnFrame() {
  constexpr int tabCount = 2;
  if (InputManager::Instance->GetButtonDown(InputNames::toggleDiaryTab, InputManager::InputType::Gameplay))
    return SwitchTab((diary.ActiveTabIndex() + 1) % tabCount);
  if (InputManager::Instance->GetButtonDown(InputNames::interact, InputManager::InputType::Menu))
    diary.ToggleNarration();
  const int direction = diary.pageTurning.Direction(diary.flipPageSettings.joystickTresshold);
  if (direction != 0 && diary.CurrentTab->IsValidPageIndex(diary.CurrentTab->activePageIndex + direction))
    diary.SetActiveState(DiaryState::FlippingPage);
}

void DiaryStateOpened::SwitchTab(int tabIdx) {
  if (tabIdx < 0 || tabIdx >= int(diary.tabs.size()) || tabIdx == diary.ActiveTabIndex()) return;
  diary.switchingTabs.targetIdx = tabIdx;
  diary.SetActiveState(DiaryState::SwitchingTabs);
}

void DiaryStateFlippingPage::OnEnter() { diary.pageController->speed = diary.flipPageSettings.speed; }

void DiaryStateFlippingPage::OnFrame() {
  const int direction = diary.pageTurning.Direction(diary.flipPageSettings.joystickTresshold);
  if (direction != 0) return diary.KeepFlipping(direction);
  if (!diary.IsFlipping()) diary.SetActiveState(DiaryState::Opened);
}

}  // namespace VesperinYsra
