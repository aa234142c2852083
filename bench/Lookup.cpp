/*
 * Measures finding a component by its type on an object that carries eight different ones. Each
 * type holds its own number, so the sum over all lookups shows whether the right components were
 * found.
 */
#include "bench/Bench.h"
#include "engine/object/SceneObject.h"
#include "engine/object/TypeTable.h"

using namespace engine;

namespace {

// Each N makes a type of its own, so that the lookups have to tell eight types apart.
template <int N>
class BenchPart : public Component {
 public:
  int number = N;
};
using Part0 = BenchPart<0>;
using Part1 = BenchPart<1>;
using Part2 = BenchPart<2>;
using Part3 = BenchPart<3>;
using Part4 = BenchPart<4>;
using Part5 = BenchPart<5>;
using Part6 = BenchPart<6>;
using Part7 = BenchPart<7>;
COMPONENT(Part0, Component) {}
COMPONENT(Part1, Component) {}
COMPONENT(Part2, Component) {}
COMPONENT(Part3, Component) {}
COMPONENT(Part4, Component) {}
COMPONENT(Part5, Component) {}
COMPONENT(Part6, Component) {}
COMPONENT(Part7, Component) {}

// Looks up every type in the list once; a missing one would be dereferenced without a check.
template <class... Parts>
int Sum(const SceneObject& object) {
  return (object.GetComponent<Parts>()->number + ...);
}

}  // namespace

// Each of 8 component types on one object is looked up.
BENCH(lookup) {
  SceneObject& object = SceneObject::Create("object");
  object.AddComponent<Part0>();
  object.AddComponent<Part1>();
  object.AddComponent<Part2>();
  object.AddComponent<Part3>();
  object.AddComponent<Part4>();
  object.AddComponent<Part5>();
  object.AddComponent<Part6>();
  object.AddComponent<Part7>();
  int sum = 0;
  const double seconds = MedianSeconds(500, [&] {
    for (int i = 0; i < 1000; ++i) sum += Sum<Part0, Part1, Part2, Part3, Part4, Part5, Part6, Part7>(object);
  });
  // The numbers 0 to 7 add up to 28, over 550 rounds of 1,000 sums: 15,400,000, which fits an int.
  Require(sum == 550 * 1000 * 28, "each component is found");
  Print({.name = "lookup", .value = seconds / 8000 * 1e9, .unit = "ns each", .atMost = 20});
}
