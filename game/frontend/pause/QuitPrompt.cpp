/*
 * Holds the game still while the question is open and turns presses into answers. Enabling the
 * object blocks input and pauses film and game; disabling it lifts the input block and calls
 * UnPauseFromQuitPrompt. OnFrame and the screen buttons both end in Quit or Stay.
 */
#include "game/frontend/pause/QuitPrompt.h"

#include "engine/input/Controller.h"
#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/services/input/InputManager.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(QuitPrompt, Component) {
  OPERATION(Quit);
  OPERATION(Stay);
}

static void BlockInput(bool block) {
  if (InputManager* input = InputManager::Instance.Get()) input->InputBlocked = block;
}

void QuitPrompt::OnEnabled() {
  openedInFrame = Time::FrameCount();
  BlockInput(true);
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (overlay && overlay->moviePlayer) overlay->moviePlayer->PauseMovie();
  GameManager::Instance->PauseFromQuitPrompt();
}

void QuitPrompt::OnFrame() {
  // The press that opened it is no answer.
  if (Time::FrameCount() == openedInFrame) return;
  const InputManager& input = *InputManager::Instance;
  const auto pressed = [&](std::string_view action) {
    // OnEnabled has set InputBlocked, so the prompt asks for the Unblockable type to hear its own
    // keys.
    return input.GetButtonDown(action, InputManager::InputType::Unblockable);
  };
  // A click beside the buttons of the prompt is no answer.
  const Controller* controller = input.GetLastActiveController();
  const bool byMouse = controller && controller->kind == ControllerKind::Mouse;
  if (pressed(InputNames::interact) && !byMouse) {
    Quit();
  } else if (pressed(InputNames::back) || Input::BackPressed()) {
    Stay();
  }
}

void QuitPrompt::Quit() { GameManager::Instance->QuitGame(); }
void QuitPrompt::Stay() { GraphicsManager::Instance->HideQuitPrompt(); }

void QuitPrompt::OnDisabled() {
  GameManager* game = GameManager::Instance.Get();
  // When QuitFromMenu reports true, input stays blocked and the game paused, so nothing resumes on
  // the way out.
  if (!game || game->QuitFromMenu()) return;
  BlockInput(false);
  game->UnPauseFromQuitPrompt();
}

}  // namespace VesperinYsra
