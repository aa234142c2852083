#pragma once

#include "game/frontend/framework/MainMenuView.h"

namespace VesperinYsra {

/// Shows which button does what, on one page for gamepads and one for the keyboard.
class MainMenuControls : public MainMenuView {
 public:
  enum class ViewMode { Controller = 0, Keyboard = 1 };

  ViewMode viewMode = ViewMode::Controller;
  bool canSwitch = true;
  Ref<Text> controllerTitle, keyboardTitle;
  Ref<CanvasGroup> controllerGroup, keyboardGroup;

  void ShowPage(ViewMode mode);  ///< also for fingers on the titles
  void Show() override;          ///< with the page of what the player holds
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  void UpdateView();
};

}  // namespace VesperinYsra
