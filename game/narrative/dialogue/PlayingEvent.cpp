/*
 * Carries an event told during play from activation to completion. StartActivation begins it at
 * once or after a delay; StartPlayEvent makes it GameManager's CurrentPlayingEvent and tells its
 * listeners; ActionCompleted undoes this and hands over to Interactable. Besides, OnFrame hooks
 * LoadLanguage to the reloading of texts, and the helpers for player and Zuvi do nothing where
 * these are absent.
 */
#include "game/narrative/dialogue/PlayingEvent.h"

#include "engine/object/TypeTable.h"
#include "game/core/GameManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/view/ZuviView.h"

namespace VesperinYsra {

COMPONENT(PlayingEvent, Interactable) {
  FIELD(startAfter);
  OPERATION(StartPlayEvent);
  OPERATION(EventStarted);
}

void PlayingEvent::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  if (startAfter > 0) {
    CallLater(startAfter, &PlayingEvent::StartPlayEvent);
  } else {
    StartPlayEvent();
  }
}

void PlayingEvent::StartPlayEvent() {
  GameManager::Instance->CurrentPlayingEvent = this;
  ObjectIsActive(true);
  playingEventStarted(*this);
}

void PlayingEvent::ActionCompleted() {
  ObjectIsInactive(true);
  EnablePause();
  // Listeners are told while this may still be the current event; only then is the place given up
  // and the base class completes.
  playingEventFinished(*this);
  StopBeingCurrentEvent();
  Interactable::ActionCompleted();
}

void PlayingEvent::StopBeingCurrentEvent() {
  GameManager* game = GameManager::Instance.Get();
  // Another event may have taken the place since, and it must keep it.
  if (game && game->CurrentPlayingEvent == this) game->CurrentPlayingEvent = nullptr;
}

// The language changes only in a menu.
void PlayingEvent::OnFrame() {
  // The flag lets an event subscribe once; without it each frame in a menu would add another call.
  if (subscribedToLanguageLoading || !GameManager::Instance || !LocalizationManager::Instance) return;
  if (!GameManager::Instance->InPauseMenu && !SceneLoadingManager::IsInMainMenu()) return;
  LocalizationManager::Instance->ReloadText.Add(this, &PlayingEvent::LoadLanguage);
  subscribedToLanguageLoading = true;
}

void PlayingEvent::LockPlayer() {
  if (PlayerBehaviour* player = PlayerBehaviour::Instance.Get())
    player->LockPlayingEventMovement(*this, false);
}

void PlayingEvent::UnlockPlayer() {
  if (PlayerBehaviour* player = PlayerBehaviour::Instance.Get()) player->UnlockPlayingEventMovement(*this);
}

void PlayingEvent::EnableZuviView(bool enabled) {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (!player || !player->zuvi || !player->zuvi->active || !overlay || !overlay->zuviView) return;
  // Only showing is refused under a lock; hiding goes through.
  if (enabled && player->playingEventMovementLocked) return;  // by another event
  enabled ? overlay->zuviView->EnableZuvi() : overlay->zuviView->DisableZuvi();
}

}  // namespace VesperinYsra
