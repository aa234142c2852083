#pragma once

#include <string>

#include "game/common/Engine.h"

namespace VesperinYsra {

class Diary;

/// The diary on the screen.
class DiaryView : public Component {
 public:
  Ref<Diary> diary;
  bool IsOpen = false;
  bool ShowingDiaryPageNotification = false, ShowingCollectibleNotification = false;
  float notificationSlideInTime = 0.5f, notificationHoldTime = 3,
        notificationSlideOutTime = 0.5f;  ///< seconds

  void OpenDiary() {}
  void CloseDiary() {}
  void NewStoryEntry(const std::string&) {}
  void NewBookmarkEntry(const std::string&) {}
  void RemoveBookmark(const std::string&) {}
  void NewCollectable(const std::string&) {}
  /// Shows the book's pose of this moment, also while time stands still.
  void EvaluateBook() {}
};

}  // namespace VesperinYsra
