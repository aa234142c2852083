#include "game/narrative/diary/DiaryView.h"

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/ui/Text.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/narrative/diary/Diary.h"
#include "game/services/input/InputManager.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/localization/LocalizedText.h"
#include "game/services/sound/SoundManager.h"

namespace VesperinYsra {

COMPONENT(DiaryView, Component) {
  FIELD(diary);
  FIELD(diaryButtonInterface);
  FIELD(title_left);
  FIELD(title_middle);
  FIELD(mobileNotificationObject);
  FIELD(narrationPrompt);
  FIELD(collectableNotification);
  FIELD(diaryNotification);
  FIELD(bookmarkNotification);
  FIELD(notificationSlideInTime);
  FIELD(notificationHoldTime);
  FIELD(notificationSlideOutTime);
  FIELD(notificationIconPulseSpeed);
  FIELD(playDataEntryEvent);
  OPERATION(TouchToggleDiartTab);
  OPERATION(TouchFlipPage);
  STATE(IsOpen);
  STATE(ShowingDiaryPageNotification);
  STATE(ShowingBookmarkNotification);
  STATE(ShowingCollectibleNotification);
}

static Ref<Text> TextOf(const Ref<SceneObject>& title) {
  if (!title || title->GetTransform().ChildCount() == 0) return nullptr;
  return title->GetTransform().Child(0).object->GetComponent<Text>();
}

void DiaryView::OnFirstFrame() {
  if (!mobileNotificationObject) Log::Warning("Missing left notification sign", this);
  if (const Ref<Text> title = TextOf(title_middle)) originalTitleFontStyle = title->fontStyle;
  diary->Initialize();
  if (LocalizationManager::Instance)
    LocalizationManager::Instance->ReloadText.Add(this, &DiaryView::ReloadText);
}

// --- Opening and closing

void DiaryView::OpenDiary() {
  if (!diary->isAccessible || !diary->IsEnabled() || !diary->CurrentTab) return;
  IsOpen = true;
  touchMovePageValue = 0;
  diary->object->SetActive(true);
  diary->SetActiveState(DiaryState::Opening);
  diaryButtonInterface->SetActive(true);
  UpdateTitles();
}

void DiaryView::CloseDiary() {
  if (diary->ActiveState() == DiaryState::Closed) return;
  diary->SetActiveState(DiaryState::Closing);
  diaryButtonInterface->SetActive(false);
}

void DiaryView::EvaluateBook() { diary->bookController->Advance(0); }

// --- Titles

Ref<DiaryTab> DiaryView::OtherTab() const {
  return diary->GetTab(diary->CurrentTab.As<StoryTab>() ? DiaryTabs::Collectables : DiaryTabs::Story);
}

void DiaryView::ShowTitle(const Ref<SceneObject>& title, const Ref<DiaryTab>& tab) const {
  const Ref<Text> text = TextOf(title);
  if (!text || !tab || !tab->titleText) return;
  // It may hear of a new language later than this view.
  const Ref<LocalizedText> source = tab->titleText->GetComponent<LocalizedText>();
  if (source && source->IsActiveAndEnabled()) source->ReloadText();
  text->font = tab->titleText->font;
  text->fontStyle = LocalizationManager::GetFontStyle(originalTitleFontStyle);
  text->text = tab->titleText->text;
}

void DiaryView::ReloadText() {
  ShowTitle(title_middle, diary->CurrentTab);
  ShowTitle(title_left, OtherTab());
}

void DiaryView::UpdateTitles() {
  ReloadText();
  if (!mobileNotificationObject) return;
  const bool isWanted = OtherTab() && OtherTab()->HasUnreadItems;
  mobileNotificationObject->SetActive(isWanted);
  if (!isWanted) {
    pulse.Stop();
  } else if (!pulse.IsRunning()) {
    pulse = StartRoutine(PulseUnreadSign());
  }
}

Routine DiaryView::PulseUnreadSign() {
  constexpr float baseScale = 108, grown = 1.2f, shrunk = 0.9f;
  Transform& sign = mobileNotificationObject->GetTransform();
  for (bool grows = true; IsOpen; grows = !grows) {
    const Vector3 start = sign.LocalScale();
    const Vector3 target = Vector3{1, 1, 1} * (baseScale * (grows ? grown : shrunk));
    co_await Tween(1 / notificationIconPulseSpeed, Time::UnscaledClock(), [&](float progress) {
      sign.SetLocalScale(Lerp(start, target, SmoothStep(0, 1, progress)));
    });
  }
}

// --- Entries

void DiaryView::NewStoryEntry(const std::string& diaryPage) {
  Announce(storySlide, diaryNotification, Side::Right);
  diary->ChangeEntries(diary->StoryTab(), [&] { diary->StoryTab()->UnlockEntry(diaryPage); });
}

void DiaryView::NewBookmarkEntry(const std::string& diaryPage) {
  Announce(bookmarkSlide, bookmarkNotification, Side::Right);
  diary->ChangeEntries(diary->StoryTab(), [&] { diary->StoryTab()->UnlockBookmark(diaryPage); });
}

void DiaryView::RemoveBookmark(const std::string& diaryPage) {
  diary->ChangeEntries(diary->CurrentTab, [&] { diary->StoryTab()->RemoveBookmark(diaryPage); });
}

void DiaryView::NewCollectable(const std::string& collectableName) {
  Announce(collectableSlide, collectableNotification, Side::Left);
  const Ref<CollectablesTab> tab = diary->CollectiblesTab();
  diary->ChangeEntries(tab, [&] { tab->UnlockEntry(collectableName); });
}

void DiaryView::Announce(RoutineHandle& slide, const Ref<RectTransform>& panel, Side from) {
  if (slide.IsRunning()) return;
  slide =
      StartRoutine(SlideInNotification(panel, {from == Side::Right ? -panel->Width() : panel->Width(), 0}));
}

Routine DiaryView::SlideInNotification(Ref<RectTransform> panel, Vector2 way) {
  if (SoundManager* sound = SoundManager::Instance.Get()) sound->PlayGlobalEvent(playDataEntryEvent);
  const Vector2 start = panel->anchoredPosition;
  const auto place = [&](float part) { panel->anchoredPosition = start + way * part; };
  const Clock& clock = Time::UnscaledClock();
  co_await Tween(notificationSlideInTime, clock, place);
  co_await Seconds(notificationHoldTime, clock);
  co_await Tween(notificationSlideOutTime, clock, [&](float progress) { place(1 - progress); });
}

// --- Touches

void DiaryView::TouchToggleDiartTab() {
  if (diary->ActiveState() != DiaryState::Opened) return;
  InputManager::Instance->RegisterEmulatedInput(std::make_shared<InputEmulation::Action>(
      InputEmulation::Action::InputType::Press, std::string(InputNames::toggleDiaryTab), 0.0f, 0.0f));
}

void DiaryView::TouchFlipPage(int value) {
  if (value != 0 && diary->ActiveState() != DiaryState::Opened) return;
  touchMovePageValue = value;
  if (!diary->IsPaused) diary->pageController->speed = diary->flipPageSettings.speed;
}

void DiaryView::OnFrame() {
  if (narrationPrompt)
    narrationPrompt->SetActive(diary->ActiveState() == DiaryState::Opened &&
                               !diary->CurrentTab->GetActiveEntryName().empty());
  if (touchMovePageValue != 0 && diary->ActiveState() == DiaryState::Opened &&
      GameManager::DiaryIsAccessible())
    diary->KeepFlipping(touchMovePageValue);
}

}  // namespace VesperinYsra
