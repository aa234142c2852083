/*
 * Compares one frame that updates 10,000 components with a plain loop of virtual calls making the
 * same additions. Both are divided by the count, and the limit applies to their ratio.
 */
#include "bench/Bench.h"
#include "engine/object/SceneObject.h"
#include "engine/object/TypeTable.h"
#include "engine/time/FrameLoop.h"

using namespace engine;

namespace {

constexpr int count = 10'000;

class BenchAdder : public Component {
 public:
  float sum = 0;
  void OnFrame() override { sum += Time::Delta(); }
};
COMPONENT(BenchAdder, Component) {}

struct BareAdder {
  virtual ~BareAdder() = default;
  virtual void Add(float delta) { sum += delta; }
  float sum = 0;
};

}  // namespace

// 10,000 components on objects of their own add up the frame's time.
BENCH(components) {
  std::vector<std::unique_ptr<BareAdder>> bare;
  for (int i = 0; i < count; ++i) bare.push_back(std::make_unique<BareAdder>());
  const double bareSeconds = MedianSeconds(500, [&] {
    for (const auto& adder : bare) adder->Add(1 / 60.f);
  });
  Keep(bare.back()->sum);

  std::vector<Ref<BenchAdder>> adders;
  for (int i = 0; i < count; ++i) adders.push_back(SceneObject::Create("adder").AddComponent<BenchAdder>());
  FrameLoop::Run(1 / 60.0);
  // Drops what the first frame added, so that only the 550 frames of MedianSeconds count: 50 to
  // warm up and 500 timed.
  for (const auto& adder : adders) adder->sum = 0;
  const double seconds = MedianSeconds(500, [] { FrameLoop::Run(1 / 60.0); });
  // 550 frames of 1/60 s add up to about 9.17; the bound of about 9.08 leaves room for float
  // rounding.
  for (const auto& adder : adders)
    Require(adder->sum > 550 / 60.f * 0.99f, "each component ran in each frame");

  Print({.name = "components",
         .value = seconds / count * 1e9,
         .unit = "ns each",
         .bareLoop = bareSeconds / count * 1e9,
         .atMostTimes = 3});
}
