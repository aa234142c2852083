#include "game/narrative/diary/DiaryPage.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/ContentNames.h"
#include "game/core/saves/SaveManager.h"
#include "game/scripting/EventAction.h"
#include "game/services/achievements/AchievementManager.h"

namespace VesperinYsra {

COMPONENT(DiaryPage, Component) {
  FIELD(readTime);
  FIELD(postit);
  FIELD(onShowPageUnread);
  FIELD(onPageRead);
  STATE(isRead);
  STATE(isReading);
  STATE(IsUnlocked);
}
COMPONENT(StoryPage, DiaryPage) {
  FIELD(bookmarkContent);
  FIELD(LeftBookmark);
  FIELD(RightBookmark);
  STATE(isBookmarked);
  STATE(BookmarkContentUnlocked);
}

static const ContentRule<StoryPage> canBeReadAloud([](const StoryPage& self, ContentReport& report) {
  if (!self.transform->Parent()) return;  // the template of all pages
  const std::string mistake = ContentNames::MistakeIn(SoundEventName::kind, "Play_" + self.object->name);
  if (!mistake.empty()) report.Add(mistake);
});
COMPONENT(CollectablePage, DiaryPage) {}

using State = Bookmark::State;

// --- Any page

void DiaryPage::InitializePostit() {
  if (!isRead) GameAction::ActivateAllGameActions(onShowPageUnread);
}

void DiaryPage::Hide(bool hideAll) {
  object->SetActive(false);
  if (hideAll) postit.Hide();
}

void DiaryPage::StartRead() {
  if (isRead) return;
  isReading = true;
  currentReadTime = 0;
}

void DiaryPage::OnFrame() {
  if (isRead || !isReading) return;
  currentReadTime += Time::UnscaledDelta();
  if (readTime <= currentReadTime) MarkAsRead();
}

void DiaryPage::MarkAsRead() {
  isRead = true;
  RecordAsRead();
  GameAction::ActivateAllGameActions(onPageRead);
}

// --- Story

void StoryPage::RecordAsRead() {
  SaveManager::Instance->SaveDiary();
  if (AchievementManager::Instance) AchievementManager::Instance->CheckHaveReadTenStoryPages();
}

void StoryPage::SetBookmarkContentUnlocked(bool isUnlocked) {
  bookmarkContentUnlocked = isUnlocked;
  if (isUnlocked && bookmarkContent) bookmarkContent->SetActive(true);
}

void StoryPage::InitializePostit() {
  GameAction::ActivateAllGameActions(isRead ? onPageRead : onShowPageUnread);
}

void StoryPage::Hide(bool hideAll) {
  DiaryPage::Hide(hideAll);
  if (hideAll) SetupBookmarks(State::Hidden, State::Hidden);
}

void StoryPage::SetupBookmarks(State left, State right) {
  if (!isBookmarked) return;
  LeftBookmark.SetState(left);
  RightBookmark.SetState(right);
}

void StoryPage::AnimateBookmarks(State left, State right) {
  if (!isBookmarked) return;
  LeftBookmark.AnimateState(left);
  RightBookmark.AnimateState(right);
}

void StoryPage::UpdateBookmarks(int delta) {
  if (!isBookmarked || delta == 0) return;
  Bookmark& staying = delta < 0 ? RightBookmark : LeftBookmark;
  Bookmark& leaving = delta < 0 ? LeftBookmark : RightBookmark;
  if (leaving.state == State::Focused || staying.state == State::Focused) staying.Show();
  leaving.Hide();
}

void StoryPage::SetEmpty(bool isEmpty) {
  for (Transform* child : transform->Children()) child->object->SetActive(!isEmpty);
  object->SetActive(isEmpty);
}

// --- Collectables

void CollectablePage::RecordAsRead() { SaveManager::Instance->SaveCollectables(); }

void CollectablePage::Initialize() {
  for (Transform* child : transform->Children()) collectables.push_back({child->object, this});
}

void CollectablePage::SetupPage() {
  for (const Collectable& collectable : collectables) collectable.object->SetActive(collectable.Unlocked);
}

bool CollectablePage::IsUnlocked() const { return std::ranges::any_of(collectables, &Collectable::Unlocked); }

std::vector<std::string> CollectablePage::GetUnlockedCollectables() const {
  std::vector<std::string> names;
  for (const Collectable& collectable : collectables) {
    if (collectable.Unlocked) names.push_back(collectable.object->name);
  }
  return names;
}

}  // namespace VesperinYsra
