/*
 * Loads a scene of 500 crates and runs it in two phases. For 15 seconds it checks that the crates
 * stay within limits while a platform moves; then it stops both cranks, waits, and measures for
 * one second whether the crates lie still. The handles collected at the start serve both phases.
 */
#include "engine/scene/Content.h"
#include "tests/engine/physics/PhysicsTest.h"

namespace engine {
namespace {

using Crates = PhysicsTest;

/// The same scene is shown by tests/play/crates.play.
TEST_F(Crates, StayInTheWorldAndComeToRest) {
  Content::LayOver("tests/content");
  Scenes::LoadNow("Crates");
  std::vector<Ref<Rigidbody2D>> crates;
  for (Transform* crate : SceneObject::FindByPath("Crates")->GetTransform().Children()) {
    crates.push_back(crate->object->GetComponent<Rigidbody2D>());
  }
  ASSERT_EQ(crates.size(), 500u);
  const Ref<Rigidbody2D> platform = SceneObject::FindByPath("Platform1")->GetComponent<Rigidbody2D>();
  // Start at the opposite infinities, so that the first frame sets both.
  float lowest = INFINITY, highest = -INFINITY;
  for (int second = 0; second < 15; ++second) {
    for (int frame = 0; frame < 60; ++frame) {
      Frames();
      lowest = std::min(lowest, platform->Position().y);
      highest = std::max(highest, platform->Position().y);
    }
    for (const Ref<Rigidbody2D>& crate : crates) {
      ASSERT_LT(std::abs(crate->Position().x), 18) << crate->object->name;
      ASSERT_GT(crate->Position().y, -0.1f) << crate->object->name;
    }
  }
  EXPECT_NEAR(highest - lowest, 4, 0.2f);  // the platforms go on under their load
  for (const char* crank : {"Crank1", "Crank2"}) {
    SceneObject::FindByPath(crank)->GetComponent<HingeJoint2D>()->motorSpeed = 0;
  }
  Seconds(10);

  // What jitters goes a long way and gets nowhere.
  struct Way {
    // Length adds up the movement of each frame, while start and last give the net distance.
    Vector2 start, last;
    float length = 0;
  };
  std::vector<Way> ways;
  for (const Ref<Rigidbody2D>& crate : crates) ways.push_back({crate->Position(), crate->Position()});
  for (int frame = 0; frame < 60; ++frame) {
    Frames();
    for (size_t i = 0; i < crates.size(); ++i) {
      ways[i].length += Distance(ways[i].last, crates[i]->Position());
      ways[i].last = crates[i]->Position();
    }
  }
  int resting = 0;
  for (size_t i = 0; i < ways.size(); ++i) {
    const float gone = Distance(ways[i].start, ways[i].last);
    if (gone > 0.01f) continue;  // still slides down somewhere
    ++resting;
    // A crate that shakes by 0.001 each frame collects 0.06 in 60 frames and ends where it began,
    // so it fails here.
    ASSERT_LT(ways[i].length - gone, 0.02f) << crates[i]->object->name;
    // Nothing is pressed into the floor or the walls.
    const Vector2 middle = crates[i]->GetComponent<Collider2D>()->Bounds().Center();
    // Finding the ground within 0.2 of the middle means that the crate has sunk deep into it.
    for (const Ref<Collider2D>& touched : Physics2D::OverlapCircleAll(middle, 0.2f)) {
      ASSERT_NE(touched->object->name, "Ground") << crates[i]->object->name;
    }
  }
  // More than half must have come to rest, or the checks above would cover too few crates.
  EXPECT_GT(resting, 250);
}

}  // namespace
}  // namespace engine
