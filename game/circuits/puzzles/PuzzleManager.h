#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra::Puzzle {

/// A puzzle of disks.
class PuzzleManager : public Component {
 public:
  static inline bool InPuzzle = false;
  static inline bool IsAutoInteracting = false;  ///< its disk moves without "Interact"
};

}  // namespace VesperinYsra::Puzzle
