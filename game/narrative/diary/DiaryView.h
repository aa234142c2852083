#pragma once

#include <string>

#include "engine/ui/Font.h"
#include "game/common/Engine.h"

namespace engine {
class RectTransform;
}

namespace VesperinYsra {

class Diary;
class DiaryTab;

/// The diary's place in the overlay: it opens and closes the book, shows the titles of its tabs, announces new
/// entries and takes the touches.
class DiaryView : public Component {
 public:
  void OpenDiary();
  void CloseDiary();
  /// Shows the book's pose of this moment, also while time stands still.
  void EvaluateBook();
  /// Also the sign that the other tab has something unread.
  void UpdateTitles();
  void ReloadText();

  // --- Entries. One that comes while its kind is being announced is not announced again.
  void NewStoryEntry(const std::string& diaryPage);
  void NewBookmarkEntry(const std::string& diaryPage);
  void RemoveBookmark(const std::string& diaryPage);
  void NewCollectable(const std::string& collectableName);
  bool ShowingDiaryPageNotification() const { return storySlide.IsRunning(); }
  bool ShowingBookmarkNotification() const { return bookmarkSlide.IsRunning(); }
  bool ShowingCollectibleNotification() const { return collectableSlide.IsRunning(); }
  /// Moves a panel in by `way`, holds it, and moves it back: all news come at this pace.
  Routine SlideInNotification(Ref<RectTransform> panel, Vector2 way);

  // --- For buttons
  void TouchToggleDiartTab();
  /// -1 or 1 when a finger comes down on a page, 0 when it goes.
  void TouchFlipPage(int value);

  Ref<Diary> diary;
  Ref<SceneObject> diaryButtonInterface;
  /// Of the other tab and of this one; the first child has the text.
  Ref<SceneObject> title_left, title_middle;
  Ref<SceneObject> mobileNotificationObject;  ///< the unread sign
  Ref<SceneObject> narrationPrompt;           ///< only on an open page that is read aloud
  Ref<RectTransform> collectableNotification, diaryNotification, bookmarkNotification;
  float notificationSlideInTime = 1, notificationHoldTime = 3, notificationSlideOutTime = 1;  ///< seconds
  float notificationIconPulseSpeed = 1;  ///< times that the sign grows or shrinks in a second
  SoundEventName playDataEntryEvent = "Play_UI_DataEntry_SlideIn";

  bool IsOpen = false;

  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  enum class Side { Left, Right };

  void Announce(RoutineHandle& slide, const Ref<RectTransform>& panel, Side from);
  Ref<DiaryTab> OtherTab() const;
  void ShowTitle(const Ref<SceneObject>& title, const Ref<DiaryTab>& tab) const;
  Routine PulseUnreadSign();

  int touchMovePageValue = 0;
  FontStyle originalTitleFontStyle = FontStyle::Normal;
  RoutineHandle pulse, storySlide, bookmarkSlide, collectableSlide;
};

}  // namespace VesperinYsra
