#pragma once

#include "game/scripting/EventAction.h"

namespace VesperinYsra {

/// Begins a new game: the first level loads while the intro plays.
class EventAction_BeginStory : public EventAction {
 public:
  static inline Ref<EventAction_BeginStory> Instance;
  /// The lines that are spoken over the intro.
  void StopTimedDialogues() {}
};

}  // namespace VesperinYsra
