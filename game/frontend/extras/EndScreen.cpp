/*
 * Waits for the jump button, fades the picture to black and then hands over to a routine that runs
 * on GraphicsManager. That routine loads the main menu scene and fades back in. The chain can
 * start once canQuit is set, and it takes a single press.
 */
#include "game/frontend/extras/EndScreen.h"

#include "engine/scene/Scene.h"
#include "engine/ui/Graphic.h"
#include "game/common/InputNames.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(EndScreen, Component) {
  FIELD(blackTexture);
  FIELD(fadeTime);
  FIELD(canQuitAfter);
  STATE(canQuit);
}

/// Runs on the overlay, which outlives this scene: the menu comes out of the same darkness.
static Routine LeadToMenu() {
  constexpr float fadeInTime = 0.8f;  // seconds
  GraphicsManager& overlay = *GraphicsManager::Instance;
  co_await overlay.FadeOut(0, Color::Black(), nullptr);
  const Ref<SceneOperation> load = Scenes::Load(SceneLoadingManager::mainMenuSceneName, LoadMode::Replace);
  // A load that gave no operation, or that failed, ends the wait too, so the fade-in below still
  // comes.
  co_await Until([load] { return !load || load->isDone || load->failed; });
  const auto putMenuBehindFade = [](bool isBehind) {
    if (StartScreenManager* screen = StartScreenManager::Instance.Get())
      screen->SetGUICameraDepthBehindLoadingScreen(isBehind);
  };
  putMenuBehindFade(true);
  co_await overlay.FadeIn(fadeInTime);
  putMenuBehindFade(false);
}

void EndScreen::OnFrame() {
  if (!canQuit || !InputManager::Instance->GetButtonDown(InputNames::jump, InputManager::InputType::Menu))
    return;
  // Cleared before the fade starts, so that a second press can't start another one.
  canQuit = false;
  StartRoutine(FadeOut());
}

Routine EndScreen::FadeOut() {
  co_await Tween(fadeTime, [this](float progress) { blackTexture->color.a = progress; });
  GraphicsManager::Instance->StartRoutine(LeadToMenu());
}

}  // namespace VesperinYsra
