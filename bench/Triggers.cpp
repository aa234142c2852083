/*
 * Scatters still trigger boxes and moving bodies over a field, times physics steps together with
 * the reports that follow them, and then counts the entries that reached the visitors, as proof
 * that the steps had work to do.
 */
#include <random>

#include "bench/Bench.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Physics2D.h"
#include "engine/physics/internal/PhysicsWorld.h"

using namespace engine;

namespace {

class BenchVisitor : public Component {
 public:
  int entered = 0;
  void OnTriggerEnter(Collider2D&, Collider2D&) override { ++entered; }
};
COMPONENT(BenchVisitor, Component) {}

}  // namespace

// 1,000 trigger boxes of size 2 in a field of 200 x 200, 100 moving boxes of size 1; one physics step with
// its pass.
BENCH(triggers) {
  std::mt19937 random(1);
  std::uniform_real_distribution<float> place(20, 180), speed(-2, 2);
  for (int i = 0; i < 1000; ++i) {
    SceneObject& area = SceneObject::Create("area");
    // Stretches 20 to 180 over the whole field: 20 * 1.25 - 25 = 0 and 180 * 1.25 - 25 = 200.
    area.GetTransform().SetPosition({place(random) * 1.25f - 25, place(random) * 1.25f - 25, 0});
    auto& box = area.AddComponent<BoxCollider2D>();
    box.size = {2, 2};
    box.isTrigger = true;
  }
  std::vector<Ref<BenchVisitor>> visitors;
  for (int i = 0; i < 100; ++i) {
    SceneObject& visitor = SceneObject::Create("visitor");
    // Starts at least 20 inside the edge: 500 steps of 1/60 s at speed 2 cover less than 17, so a
    // box stays among the triggers.
    visitor.GetTransform().SetPosition({place(random), place(random), 0});
    visitor.AddComponent<BoxCollider2D>();
    auto& body = visitor.AddComponent<Rigidbody2D>();
    body.bodyType = BodyType::Kinematic;
    body.velocity = {speed(random), speed(random)};
    visitors.push_back(visitor.AddComponent<BenchVisitor>());
  }
  const double seconds = MedianSeconds(500, [] {
    PhysicsWorld::Get().Step(1 / 60.0f);
    PhysicsWorld::Get().Report();
  });
  int entered = 0;
  for (const auto& visitor : visitors) entered += visitor->entered;
  Require(entered > 50, "boxes enter triggers");
  Print({.name = "triggers", .value = seconds * 1e3, .unit = "ms", .atMost = 0.1});
}
