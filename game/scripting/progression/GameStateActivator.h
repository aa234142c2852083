#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra::GameFlow {

class GameState;
class GameStateMachine;

/// Activates one state of one machine.
struct GameStateActivator {
  engine::Ref<GameStateMachine> stateMachine;
  int indexOfActivatedState = 0;

  void Activate() const;
  /// The state for the designers' tools; an index out of range is logged and becomes 0.
  engine::Ref<GameState> State();
  void SetState(engine::Ref<GameState> state);
};

}  // namespace VesperinYsra::GameFlow
