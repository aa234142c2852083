#pragma once

#include "game/scripting/EventAction.h"

// What follows the story.

namespace VesperinYsra {

/// Rolls the overlay's credits over the game. Done when they have faded.
class EventAction_RollCredits : public EventAction {
 protected:
  void ActivationTime() override;

 private:
  Routine Roll();
};

/// Asks for a rating, unless the player has given one. Done at once, without the answer.
class EventAction_ShowRateApp : public EventAction {
 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
