/*
 * Draws colliders into a LineSink that only records strokes, then compares each stroke with what
 * overlap queries find at its middle. The shapes stand far apart, so each stroke can be traced to
 * one collider.
 */
#include "engine/physics/LineSink.h"
#include "tests/engine/physics/PhysicsTest.h"

namespace engine {
namespace {

using ColliderDrawing = PhysicsTest;

struct Paper : LineSink {
  struct Stroke {
    Vector3 from, to;
    Color color;
  };
  std::vector<Stroke> strokes;
  void Line(Vector3 from, Vector3 to, Color color) override { strokes.push_back({from, to, color}); }
};

TEST_F(ColliderDrawing, FollowsTheSurfaceAtTheObjectsDepth) {
  Box("box", {3, 0, 5}, {2, 2});
  Trigger("area", {-3, 0, 5}, {2, 2});
  Object("capsule", {0, 10, 0}).AddComponent<CapsuleCollider2D>().size = {2, 4};
  Frames();
  Paper paper;
  Physics2D::Draw(paper);
  ASSERT_GT(paper.strokes.size(), 20u);
  for (const Paper::Stroke& stroke : paper.strokes) {
    const Vector2 middle = Lerp(stroke.from, stroke.to, 0.5f);
    const auto near = Physics2D::OverlapCircleAll(middle, 0.05f);
    ASSERT_EQ(near.size(), 1u) << middle.x << ", " << middle.y;
    EXPECT_EQ(stroke.from.z, near[0]->transform->Position().z);
    // The first stroke must belong to a solid collider, as its color is the measure: a stroke
    // shares it exactly when its collider is no trigger.
    EXPECT_EQ(stroke.color == paper.strokes[0].color, near[0]->isTrigger == false);
    // On the surface, not inside.
    const Vector2 outward = (middle - Vector2(near[0]->Bounds().Center())).Normalized();
    EXPECT_FALSE(near[0]->Contains(middle + outward * 0.1f));
  }
  Paper onlyTriggers;
  Physics2D::Draw(onlyTriggers, {.solid = false, .triggers = true, .bounds = true});
  // Four sides of the one trigger's box and four of its bounds.
  EXPECT_EQ(onlyTriggers.strokes.size(), 8u);
}

}  // namespace
}  // namespace engine
