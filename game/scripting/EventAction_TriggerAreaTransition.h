#pragma once

#include "game/scripting/EventAction.h"

namespace VesperinYsra {

class LevelArea;

/// Takes a way from one level area into another.
class EventAction_TriggerAreaTransition : public EventAction {
 public:
  Ref<LevelArea> levelArea;  ///< where the way begins
};

}  // namespace VesperinYsra
