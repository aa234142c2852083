/*
 * Turns the player's entering and leaving of a trigger into the alert look of the shared ZuviView.
 * It remembers whether the player is inside, so that a zone destroyed meanwhile can still end the
 * look.
 */
#include "game/zuvi/view/ZuviAlertZone.h"

#include "engine/object/TypeTable.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/zuvi/view/ZuviView.h"

namespace VesperinYsra {

COMPONENT(ZuviAlertZone, Interactable) { STATE(playerIsInsideArea); }

void ZuviAlertZone::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  GraphicsManager::Instance->zuviView->EnterAlertMode();
  playerIsInsideArea = true;
}

void ZuviAlertZone::StartActivationOnExit(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivationOnExit(caller);
  GraphicsManager::Instance->zuviView->ExitAlertMode();
  playerIsInsideArea = false;
}

// The view outlives the level, and nobody leaves a zone that is unloaded.
void ZuviAlertZone::OnDestroyed() {
  const Ref<ZuviView> view = GraphicsManager::Instance ? GraphicsManager::Instance->zuviView : nullptr;
  // ExitAlertMode uses the animator unchecked, so it is tested here. A zone without the player
  // leaves the look alone.
  if (playerIsInsideArea && view && view->animator) view->ExitAlertMode();
}

}  // namespace VesperinYsra
