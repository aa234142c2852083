/*
 * Measures resuming coroutines that wait for the next frame. They share one counter, from which
 * the check tells that none missed a frame.
 */
#include "bench/Bench.h"
#include "engine/object/SceneObject.h"
#include "engine/object/TypeTable.h"
#include "engine/time/FrameLoop.h"

using namespace engine;

namespace {

constexpr int count = 10'000;
int resumed = 0;

class BenchWaiter : public Component {
 public:
  Routine CountFrames() {
    // Never ends, so the number of waiting routines stays the same in every round.
    for (;;) {
      co_await NextFrame();
      ++resumed;
    }
  }
};
COMPONENT(BenchWaiter, Component) {}

}  // namespace

// 10,000 waiting routines, ten on each of a thousand objects, are resumed; each counts and waits again.
BENCH(routines) {
  for (int i = 0; i < count / 10; ++i) {
    BenchWaiter& waiter = SceneObject::Create("waiter").AddComponent<BenchWaiter>();
    for (int j = 0; j < 10; ++j) waiter.StartRoutine(waiter.CountFrames());
  }
  FrameLoop::Run(1 / 60.0);
  // Starts the count after the first frame, so that exactly 550 rounds of 10,000 are expected:
  // 5,500,000.
  resumed = 0;
  const double seconds = MedianSeconds(500, [] { FrameLoop::Run(1 / 60.0); });
  Require(resumed == 550 * count, "each routine is resumed in each frame");
  Print({.name = "routines", .value = seconds / count * 1e9, .unit = "ns each", .atMost = 20});
}
