#pragma once

#include <string>
#include <vector>

#include "game/common/Engine.h"

namespace engine {
class Collider2D;
}

namespace VesperinYsra {

class EventAction_TriggerAreaTransition;
class LevelArea;

/// Stairs, a door, a ladder or a trigger between two areas. Only the ways that begin in the active area can
/// be used.
class LevelAreaBridge : public Component {
 public:
  enum class BridgeType { VerticalStairs = 0, Door = 1, Ladder = 2, Trigger = 3 };
  struct TransitionTriggerMapping {
    std::string tag;
    Ref<EventAction_TriggerAreaTransition> transitionEvent;  ///< its area is where the way begins
    Ref<Collider2D> interactionCollider;                     ///< what the player uses to take it
  };

  BridgeType bridgeType = BridgeType::VerticalStairs;
  std::vector<TransitionTriggerMapping> transitionMappings;
  std::vector<Ref<Collider2D>> nonTriggerColliders;

  void ActiveAreaChanged(Ref<LevelArea> activeArea);
};

}  // namespace VesperinYsra
