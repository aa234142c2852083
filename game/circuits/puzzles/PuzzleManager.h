#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra::Puzzle {

/// A puzzle of disks.
class PuzzleManager : public Component {
 public:
  static inline Global<bool> InPuzzle;
  static inline Global<bool> IsAutoInteracting;  ///< its disk moves without "Interact"
};

}  // namespace VesperinYsra::Puzzle
