/*
 * Shows the log view that GraphicsManager keeps as a page of the pause menu. Show opens that
 * shared view and scrolls it a frame later, and Hide closes it again. In between, OnFrame turns a
 * held vertical axis into repeated scroll steps.
 */
#include "game/frontend/pause/PauseMenuLog.h"

#include "engine/object/TypeTable.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/common/InputNames.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(PauseMenuLog, MainMenuView) { STATE(LineCount); }

int PauseMenuLog::LineCount() const {
  return int(GraphicsManager::Instance->logView->content->transform->ChildCount());
}

void PauseMenuLog::BecameVisible() {
  MainMenuView::BecameVisible();
  const bool hasLines = LineCount() > 0;
  object->SetActive(hasLines);
  textComponent->object->SetActive(hasLines);
}

void PauseMenuLog::Show() {
  GraphicsManager& overlay = *GraphicsManager::Instance;
  // ToggleLogView is called only while the log is closed, since toggling an open one would not
  // open it.
  if (!overlay.logView->object->IsActiveSelf()) overlay.ToggleLogView();
  StartRoutine(ShowEnd());
  MainMenuView::Show();
}

Routine PauseMenuLog::ShowEnd() {
  co_await NextFrame();
  GraphicsManager::Instance->logView->SetScrollPosition({0, 0});
}

void PauseMenuLog::Hide(PostHideAction postHideAction) {
  MainMenuView::Hide([after = std::move(postHideAction)] {
    GraphicsManager::Instance->CloseLogView();
    if (after) after();
  });
}

void PauseMenuLog::OnFrame() {
  MainMenuView::OnFrame();
  constexpr float threshold = 0.5f;
  constexpr double secondsBetweenSteps = 0.08;
  const float push = InputManager::Instance->GetAxis(InputNames::vertical, InputManager::InputType::Menu);
  // A push of exactly 0.5 counts. A held stick scrolls at most once in 0.08 real seconds, about
  // twelve steps a second.
  if (!IsInteractable() || std::abs(push) < threshold || Time::RealNow() < scrollsFrom) return;
  GraphicsManager::Instance->MoveScrollView(push > 0 ? 1 : -1);
  scrollsFrom = Time::RealNow() + secondsBetweenSteps;
}

}  // namespace VesperinYsra
