#pragma once

#include <functional>
#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {

class GameAction;

/// The actions that follow one another because each starts the next ones.
class ActionChain {
 public:
  using Test = std::function<bool(const GameAction&)>;

  /// The action follows from the first one, or lies on its object and was started with it.
  static bool Leads(const GameAction& first, const GameAction& action);
  /// This action will not complete, so nothing follows from it. At the end of the next frame the player gets back what
  /// the chain took from her and would have given back behind it: her controls and the picture. Chain triggers
  /// that wait for its end can be used again. All that unless another action of the chain still leads there.
  static void Cut(const GameAction& action);
  /// Nobody waits for the end of this chain any more: it gives back all that it took, at once.
  static void Abandon(const GameAction& first);
};

}  // namespace VesperinYsra
