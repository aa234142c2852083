/*
 * Darkens the screen through the GraphicsManager when the player's legs enter the trigger, and
 * brightens it again after fadeTime plus waitTime, 1.5 seconds with the default values.
 */
#include "game/services/overlay/CameraFader.h"

#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(CameraFader, Component) {
  FIELD(fadeTime);
  FIELD(waitTime);
  OPERATION(FadeIn);
}

void CameraFader::OnTriggerEnter(Collider2D&, Collider2D& other) {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player || player->legsCollider.Get() != &other) return;
  GraphicsManager::Instance->StartFadingOut(fadeTime, nullptr);
  // Must follow the fade, because each new fade clears coveredBy. OnDestroyed relies on it to
  // leave a screen alone that another fade has taken over since.
  GraphicsManager::Instance->coveredBy = this;
  CallLater(fadeTime + waitTime, &CameraFader::FadeIn);
}

// It may go with its level while the screen is dark.
void CameraFader::OnDestroyed() {
  if (GraphicsManager::Instance && GraphicsManager::Instance->coveredBy == this) FadeIn();
}

void CameraFader::FadeIn() { GraphicsManager::Instance->StartFadingIn(fadeTime); }

}  // namespace VesperinYsra
