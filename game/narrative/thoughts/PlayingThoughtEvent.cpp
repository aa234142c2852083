#include "game/narrative/thoughts/PlayingThoughtEvent.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Sprite.h"
#include "game/narrative/thoughts/ThoughtText.h"
#include "game/scripting/EventAction.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/SoundManager.h"

namespace VesperinYsra {

RECORD(PlayingThoughtEvent::ThoughtEventPart) {
  FIELD(whenPageAppears);
  FIELD(eventActionsObject);
}

COMPONENT(PlayingThoughtEvent, PlayingEvent) {
  FIELD(portraitSprite);
  FIELD(thoughts);
  FIELD(thoughtEvents);
}

namespace {

std::vector<std::string> PagesOf(const std::string& text) {
  std::vector<std::string> pages(1);
  for (const char letter : text) letter == '\n' ? void(pages.emplace_back()) : pages.back().push_back(letter);
  return pages;
}

void BreakLines(std::string& page) {
  constexpr std::string_view mark = "<br>";
  for (size_t at; (at = page.find(mark)) != std::string::npos;) page.replace(at, mark.size(), "\n");
}

}  // namespace

void PlayingThoughtEvent::LoadLanguage() {
  if (!LocalizationManager::Instance->loadThoughts) return;
  if (!LocalizationManager::xmlThought) return Log::Error("NO THOUGHT FILE FOR THIS LANGUAGE", this);
  const std::vector<LocalizationManager::ThoughtRow>& rows = LocalizationManager::xmlThoughtNodeList;
  const auto row = std::ranges::find_if(rows, [this](const auto& each) { return IsNamedAfter(each.ID); });
  if (row != rows.end() && !row->Text.empty()) thoughts = PagesOf(row->Text);
  for (std::string& page : thoughts) BreakLines(page);
  if (box) box->ReplacePages(thoughts);
}

void PlayingThoughtEvent::StartPlayEvent() {
  GraphicsManager& overlay = *GraphicsManager::Instance;
  // The thought before gives the player back first.
  overlay.thoughtText->FinishClosing();
  LoadLanguage();
  PlayingEvent::StartPlayEvent();
  LockPlayer();
  if (!box) {
    box = overlay.thoughtText;
    box->LineSwitched.Add(this, &PlayingThoughtEvent::HandleLineSwitched);
    box->TextIsFinished.Add(this, &PlayingThoughtEvent::HandleTextIsFinished);
  }
  overlay.SetPortraitSprite(portraitSprite);
  SoundManager::Instance->PlayGlobalEvent("Play_UI_YsroExplicationWindowSlide_OUT");
  box->StartShowingText(thoughts);
  EnableZuviView(false);
}

void PlayingThoughtEvent::HandleLineSwitched(int currentLine) {
  if (currentLine != 0) SoundManager::Instance->PlayGlobalEvent("Play_UI_Click_X_WindowSlide");
  CheckForAction(currentLine);
}

void PlayingThoughtEvent::HandleTextIsFinished(ThoughtText& thought) {
  LeaveBox();
  CheckForAction(thought.currentLine);
  SoundManager::Instance->PlayGlobalEvent("Play_UI_YsroExplicationWindowSlide_IN");
  ActionCompleted();
}

void PlayingThoughtEvent::LeaveBox() {
  box->LineSwitched.RemoveAll(this);
  box->TextIsFinished.RemoveAll(this);
  box = nullptr;
  UnlockPlayer();
}

void PlayingThoughtEvent::CheckForAction(int currentLine) {
  const auto part = std::ranges::find(thoughtEvents, currentLine, &ThoughtEventPart::whenPageAppears);
  if (part != thoughtEvents.end()) ActivateAllGameActions(part->eventActionsObject);
}

void PlayingThoughtEvent::ActionCompleted() {
  PlayingEvent::ActionCompleted();
  EnableZuviView(true);
}

void PlayingThoughtEvent::OnDestroyed() {
  const Ref<ThoughtText> shownIn = box;
  if (!shownIn || !shownIn->IsActiveAndEnabled()) return;
  LeaveBox();
  if (!shownIn->LineSwitched.HasSubscribers()) shownIn->HideThought();
  EnableZuviView(true);
}

}  // namespace VesperinYsra
