#include "game/frontend/settings/MainMenuControls.h"

#include "engine/object/TypeTable.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "game/common/InputNames.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

COMPONENT(MainMenuControls, MainMenuView) {
  FIELD(viewMode);
  FIELD(canSwitch);
  FIELD(controllerTitle);
  FIELD(keyboardTitle);
  FIELD(controllerGroup);
  FIELD(keyboardGroup);
  OPERATION(ShowPage);
}

void MainMenuControls::OnFirstFrame() {
  MainMenuView::OnFirstFrame();
  UpdateView();
}

void MainMenuControls::Show() {
  const InputManager* input = InputManager::Instance.Get();
  if (canSwitch && input)
    ShowPage(input->IsActiveControllerValid() ? ViewMode::Controller : ViewMode::Keyboard);
  MainMenuView::Show();
}

void MainMenuControls::OnFrame() {
  MainMenuView::OnFrame();
  const InputManager* input = InputManager::Instance.Get();
  if (!canSwitch || !input) return;
  const float push = input->GetAxis(InputNames::horizontal, InputManager::InputType::Menu);
  if (push < -0.5f) ShowPage(ViewMode::Keyboard);
  if (push > 0.5f) ShowPage(ViewMode::Controller);
}

void MainMenuControls::ShowPage(ViewMode mode) {
  if (mode == viewMode) return;
  viewMode = mode;
  UpdateView();
}

void MainMenuControls::UpdateView() {
  const auto show = [this](const Ref<Text>& title, const Ref<CanvasGroup>& group, bool isShown) {
    const FontStyle& style = isShown ? selectedFontStyle : regularFontStyle;
    if (title) {
      title->fontSize = style.size;
      title->color = style.color;
    }
    if (group) group->alpha = isShown ? 1 : 0;
  };
  show(controllerTitle, controllerGroup, viewMode == ViewMode::Controller);
  show(keyboardTitle, keyboardGroup, viewMode == ViewMode::Keyboard);
}

}  // namespace VesperinYsra
