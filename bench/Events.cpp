/*
 * Measures what an event costs for each subscriber, with every listener a component on its own
 * object. The listeners add up what they hear, which proves afterwards that no call was left out.
 */
#include "bench/Bench.h"
#include "engine/object/Event.h"
#include "engine/object/SceneObject.h"
#include "engine/object/TypeTable.h"

using namespace engine;

namespace {

class BenchListener : public Component {
 public:
  int heard = 0;
  void Hear(int value) { heard += value; }
};
COMPONENT(BenchListener, Component) {}

}  // namespace

// One event with 1,000 subscribers is raised 10 times.
BENCH(events) {
  Event<int> event;
  std::vector<Ref<BenchListener>> listeners;
  for (int i = 0; i < 1000; ++i) {
    listeners.push_back(SceneObject::Create("listener").AddComponent<BenchListener>());
    event.Add(listeners.back().Get(), &BenchListener::Hear);
  }
  const double seconds = MedianSeconds(1000, [&] {
    for (int i = 0; i < 10; ++i) event(1);
  });
  // 1,100 rounds, 100 of them to warm up, raise the event 10 times each with the value 1: 11,000.
  for (const auto& listener : listeners)
    Require(listener->heard == 11'000, "every subscriber is called each time");
  Print({.name = "events", .value = seconds / 10'000 * 1e9, .unit = "ns a subscriber", .atMost = 10});
}
