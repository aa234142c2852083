#include <random>

#include "bench/Bench.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Physics2D.h"

using namespace engine;

// 1,000 boxes of size 1 at random places in a field of 200 x 200, half of them on another layer; 1,000 rays
// of length 50 ask for the nearest on one layer.
BENCH(rays) {
  constexpr int count = 1000;
  std::mt19937 random(1);
  std::uniform_real_distribution<float> place(0, 200), angle(0, 2 * pi);
  for (int i = 0; i < count; ++i) {
    SceneObject& box = SceneObject::Create("box");
    box.SetLayer(i % 2);
    box.GetTransform().SetPosition({place(random), place(random), 0});
    box.AddComponent<BoxCollider2D>();
  }
  struct Ray {
    Vector2 origin, direction;
  };
  std::vector<Ray> rays;
  for (int i = 0; i < count; ++i) {
    const float turn = angle(random);
    rays.push_back({{place(random), place(random)}, {std::cos(turn), std::sin(turn)}});
  }
  int hits = 0;
  const double seconds = MedianSeconds(500, [&] {
    hits = 0;
    for (const Ray& ray : rays) hits += bool(Physics2D::Raycast(ray.origin, ray.direction, 50, LayerMask(1)));
  });
  Require(hits > count / 4 && hits < count * 3 / 4, "about half of the rays hit something");
  Print({.name = "rays", .value = seconds / count * 1e6, .unit = "µs each", .atMost = 0.5});
}
