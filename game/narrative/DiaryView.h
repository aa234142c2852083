#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra {

class Diary;

/// The diary on the screen.
class DiaryView : public Component {
 public:
  Ref<Diary> diary;
  bool IsOpen = false;
  /// Shows the book's pose of this moment, also while time stands still.
  void EvaluateBook() {}
};

}  // namespace VesperinYsra
