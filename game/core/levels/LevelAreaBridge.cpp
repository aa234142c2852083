#include "game/core/levels/LevelAreaBridge.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Physics2D.h"
#include "game/core/levels/LevelArea.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/actions/scenes/LevelAreaActions.h"

namespace VesperinYsra {

RECORD(LevelAreaBridge::TransitionTriggerMapping) {
  FIELD(tag);
  FIELD(transitionEvent);
  FIELD(interactionCollider);
}

COMPONENT(LevelAreaBridge, Component) {
  FIELD(bridgeType);
  FIELD(transitionMappings);
  FIELD(nonTriggerColliders);
}

void LevelAreaBridge::ActiveAreaChanged(Ref<LevelArea> activeArea) {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player) return;
  // A collider that several ways share is open when any of them is.
  std::vector<std::pair<Ref<Collider2D>, bool>> interaction, solid;
  const auto open = [](auto& colliders, const Ref<Collider2D>& collider, bool isOpen) {
    for (auto& [known, wasOpen] : colliders) {
      if (known == collider) {
        wasOpen |= isOpen;
        return;
      }
    }
    colliders.emplace_back(collider, isOpen);
  };
  for (const TransitionTriggerMapping& mapping : transitionMappings) {
    if (!mapping.interactionCollider) {
      Log::Error("Interaction collider is missing for one of the transitions on a level area bridge!", this);
      continue;
    }
    const bool isOpen = mapping.transitionEvent && mapping.transitionEvent->levelArea == activeArea;
    open(interaction, mapping.interactionCollider, isOpen);
    for (const Ref<Collider2D>& collider : nonTriggerColliders) {
      if (collider) open(solid, collider, isOpen);
    }
  }
  for (const auto& colliders : {interaction, solid}) {
    for (const auto& [collider, isOpen] : colliders) {
      for (const Ref<Collider2D>& own : player->colliders) {
        if (own) Physics2D::IgnoreCollision(collider, own, !isOpen);
      }
    }
  }
}

}  // namespace VesperinYsra
