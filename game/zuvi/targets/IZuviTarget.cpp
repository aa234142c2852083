/*
 * Decides whether a subscriber belongs to the area where the player is, trying her active area
 * first and then the one above her last ground.
 */
#include "game/zuvi/targets/IZuviTarget.h"

#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "game/core/levels/LevelArea.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

INTERFACE(IZuviTarget);

bool IZuviTargetExtensions::IsSubscribedToPlayerActiveArea(const ISubscribeToLevelAreas& subscriber) {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  // A subscriber without areas passes here even when there is no player, because an empty list
  // matches whatever area is asked for.
  if (IsSubscribedToLevelArea(subscriber, player ? player->ActiveLevelArea : nullptr)) return true;
  const Ref<LevelArea> area =
      player && player->LastGround ? player->LastGround->GetComponentInParent<LevelArea>() : nullptr;
  return area && IsSubscribedToLevelArea(subscriber, area);
}

bool IZuviTargetExtensions::IsSubscribedToLevelArea(const ISubscribeToLevelAreas& subscriber,
                                                    const Ref<LevelArea>& area) {
  const auto& areas = subscriber.LevelAreaSubscription().levelAreas;
  return areas.empty() || std::find(areas.begin(), areas.end(), area) != areas.end();
}

}  // namespace VesperinYsra
