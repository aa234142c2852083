#pragma once

#include <cstdint>

namespace engine {

/// Chance. Plays and tests begin with the same seed, so that the same input makes the same game.
struct Random {
  static int Range(int min, int max);        ///< min to max - 1; min when nothing lies between
  static float Range(float min, float max);  ///< both included
  static float Value() { return Range(0.0f, 1.0f); }
  static void Seed(uint64_t seed);
};

}  // namespace engine
