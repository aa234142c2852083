#include "game/frontend/extras/EndScreen.h"

#include "engine/scene/Scene.h"
#include "engine/ui/Graphic.h"
#include "game/common/InputNames.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

COMPONENT(EndScreen, Component) {
  FIELD(blackTexture);
  FIELD(fadeTime);
  FIELD(canQuitAfter);
  STATE(canQuit);
}

void EndScreen::OnFrame() {
  if (!canQuit || !InputManager::Instance->GetButtonDown(InputNames::jump, InputManager::InputType::Menu))
    return;
  canQuit = false;
  StartRoutine(FadeOut());
}

Routine EndScreen::FadeOut() {
  co_await Tween(fadeTime, [this](float progress) { blackTexture->color.a = progress; });
  Scenes::Load(SceneLoadingManager::mainMenuSceneName, LoadMode::Replace);
}

}  // namespace VesperinYsra
