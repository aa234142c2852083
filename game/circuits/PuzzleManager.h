#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra::Puzzle {

/// A puzzle of disks.
class PuzzleManager : public Component {
 public:
  static inline bool InPuzzle = false;
};

}  // namespace VesperinYsra::Puzzle
