/*
 * Draws from one generator state shared by the whole program, which returns to a fixed seed at the
 * reset stage.
 */
#include "engine/math/Random.h"

#include "engine/time/FrameLoop.h"

namespace engine {

namespace {

constexpr uint64_t firstSeed = 0x9E3779B97F4A7C15;
uint64_t state = firstSeed;

uint32_t Next() {
  // xorshift64*: fast, and good enough for a game.
  state ^= state >> 12;
  state ^= state << 25;
  state ^= state >> 27;
  return uint32_t((state * 0x2545F4914F6CDD1D) >> 32);
}

AtStage reset(Stage::Reset, [] { state = firstSeed; });

}  // namespace

int Random::Range(int min, int max) {
  if (max <= min) return min;
  // Scales without a remainder: a draw of 2^31 over a span of 10 gives 5.
  return int(min + int64_t(Next() * uint64_t(int64_t(max) - min) >> 32));
}

float Random::Range(float min, float max) { return min + (max - min) * (float(Next() >> 8) / 16777215.0f); }

// A state of 0 would stay 0 through every shift.
void Random::Seed(uint64_t seed) { state = seed ? seed : firstSeed; }

}  // namespace engine
