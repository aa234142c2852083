#pragma once

#include "game/scripting/EventAction.h"

namespace VesperinYsra {

/// Re-tints the planes of a level.
class EventAction_MaterialVfx : public EventAction {
 public:
  enum class Direction { Forward = 0, Backward = 1 };
  Direction direction = Direction::Forward;

  void TriggerAsInitialState() {}
  bool CallsSameEventAs(const EventAction_MaterialVfx&) const { return false; }
};

}  // namespace VesperinYsra
