#pragma once

#include "game/frontend/framework/MainMenuView.h"

namespace VesperinYsra {

/// Where the brightness is set, before a picture to compare with. Picture, slider and the button back belong
/// to the gamma adjustment camera.
class MainMenuGamma : public MainMenuView {
 public:
  // The pause menu calls these as well, when it comes and goes.
  void ShowAdjustmentView();
  void HideAdjustmentView();

  void Show() override;
  void Hide(PostHideAction postHideAction = {}) override;
  void TouchSelect() override;
  void ShowPreviousView() override;
  void OnFrame() override;

 private:
  Ref<Button> backButton;
};

}  // namespace VesperinYsra
