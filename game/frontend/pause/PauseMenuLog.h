#pragma once

#include "game/frontend/framework/MainMenuView.h"

namespace VesperinYsra {

/// The page of the pause menu with the log of the latest conversation. Without one, no line leads to it.
class PauseMenuLog : public MainMenuView {
 public:
  int LineCount() const;

  void BecameVisible() override;
  void Show() override;
  void Hide(PostHideAction postHideAction = {}) override;
  void OnFrame() override;

 private:
  /// The latest words stand at the end.
  Routine ShowEnd();

  double scrollsFrom = 0;  ///< real time
};

}  // namespace VesperinYsra
