#pragma once

#include "game/scripting/EventAction.h"

namespace VesperinYsra {

/// Carries an object to a point. Not built yet.
class EventAction_MoveObjectToPosition : public EventAction {
 public:
  Event<> OnMoved;  ///< after each step; with physics, once the move of the body was requested
};

}  // namespace VesperinYsra
