/*
 * Asks the scene with rays, casts and overlaps, and compares names, distances, points and normals
 * with values worked out by hand. Most tests place colliders and ask at once, without running a
 * frame, so they also check that queries see the latest state. Names() turns results into one
 * string, which makes the order of the answers part of each check.
 */
#include "tests/engine/physics/PhysicsTest.h"

namespace engine {
namespace {

using Queries = PhysicsTest;

// Joins the names in the order of the results; an empty string means that nothing was found.
std::string Names(const Physics2D::Colliders& colliders) {
  std::string names;
  for (const auto& collider : colliders) names += (names.empty() ? "" : " ") + collider->object->name;
  return names;
}
std::string Names(const Physics2D::Hits& hits) {
  Physics2D::Colliders colliders;
  for (const RaycastHit2D& hit : hits) colliders.push_back(hit.collider);
  return Names(colliders);
}

TEST_F(Queries, SeeWhatWasWrittenInTheSameCall) {
  BoxCollider2D& floor = Box("floor", {0, 0, 0}, {10, 1});
  SceneObject& cart = Object("cart", {0, 5, 0});
  // The position is in the world, so the crate sits 1 to the right of its parent.
  BoxCollider2D& crate = Box("crate", {1, 5, 0}, {1, 1}, &cart.GetTransform());
  EXPECT_EQ(Physics2D::Raycast({100, 10}, {0, -1}).collider, nullptr);

  floor.transform->SetPosition({100, 0, 0});  // a teleport, then a question in one call
  // The top of the floor is at 0.5, which is 9.5 below the start of the ray.
  EXPECT_FLOAT_EQ(Physics2D::Raycast({100, 10}, {0, -1}).distance, 9.5f);
  EXPECT_EQ(Physics2D::Raycast({0, 4}, {0, -1}).collider, nullptr);

  cart.GetTransform().SetPosition({100, 5, 0});
  // Only the parent was moved; the crate has to follow it to x = 101.
  EXPECT_EQ(Physics2D::OverlapPoint({101, 5})->object, crate.object);
  EXPECT_EQ(crate.Bounds(), (Rect{{100.5f, 4.5f}, {101.5f, 5.5f}}));

  // With time stopped, the answers below cannot come from a physics step.
  Time::SetScale(0);
  Frames();
  // Mirroring the cart puts the crate at 100 - 1 = 99.
  cart.GetTransform().SetLocalScale({-1, 1, 1});
  EXPECT_EQ(Physics2D::OverlapPoint({99, 5})->object, crate.object);
  cart.GetTransform().SetAngles({0, 180, 0});  // mirrored and turned away: the same as neither
  EXPECT_EQ(Physics2D::OverlapPoint({101, 5})->object, crate.object);
  Time::SetScale(1);
}

TEST_F(Queries, FindEveryKindOfShape) {
  Object("circle", {0, 0, 0}).AddComponent<CircleCollider2D>().radius = 1;
  Object("capsule", {10, 0, 0}).AddComponent<CapsuleCollider2D>().size = {1, 4};
  Object("polygon", {20, 0, 0}).AddComponent<PolygonCollider2D>().points = {
      {0, 0}, {4, 0}, {4, 4}, {2, 1}, {0, 4}};
  Object("edge", {30, 0, 0}).AddComponent<EdgeCollider2D>().points = {{0, 0}, {2, 0}, {4, 2}};
  Frames();  // fields that were written count from here on
  const struct {
    Vector2 origin, direction;
    std::string name;
    Vector2 point, normal;
  } rays[] = {
      {{0, 5}, {0, -1}, "circle", {0, 1}, {0, 1}},
      {{10, 5}, {0, -1}, "capsule", {10, 2}, {0, 1}},
      {{5, 1}, {1, 0}, "capsule", {9.5f, 1}, {-1, 0}},
      {{22, 5}, {0, -1}, "polygon", {22, 1}, {}},
      {{31, 5}, {0, -1}, "edge", {31, 0}, {0, 1}},
      {{31, -5}, {0, 1}, "edge", {31, 0}, {0, -1}},
      {{33, 5}, {0, -3}, "edge", {33, 1}, {-std::sqrt(0.5f), std::sqrt(0.5f)}},
  };
  for (const auto& ray : rays) {
    const RaycastHit2D hit = Physics2D::Raycast(ray.origin, ray.direction);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit.collider->object->name, ray.name);
    EXPECT_LT(Distance(hit.point, ray.point), 1e-4f) << ray.name;
    // An empty normal in the table means that it is not compared: the polygon is hit right in the
    // corner of its notch, where two sides meet.
    if (!(ray.normal == Vector2{})) EXPECT_LT(Distance(hit.normal, ray.normal), 1e-4f) << ray.name;
  }
  // The nearest side of the notch is about 0.67 away from this point, so a radius of 0.3 misses it
  // and 0.9 reaches it.
  EXPECT_EQ(Names(Physics2D::OverlapCircleAll({22, 2.2f}, 0.3f)), "");  // in the notch of the polygon
  EXPECT_EQ(Names(Physics2D::OverlapCircleAll({22, 2.2f}, 0.9f)), "polygon");
}

TEST_F(Queries, AnswerNearestFirstAndIncludeWhatTheyStartIn) {
  Box("far", {8, 0, 0});
  Trigger("start", {0, 0, 0}, {2, 2});
  Box("near", {4, 0, 0});
  Box("twin", {8, 0, 3});
  Box("off", {2, 0, 0}).SetEnabled(false);
  // The direction has length 2, yet the distances below are in world units: the box at 4 begins at
  // 3.5.
  const Physics2D::Hits hits = Physics2D::RaycastAll({0, 0}, {2, 0});
  EXPECT_EQ(Names(hits), "start near far twin");  // equally far: in the order of creation
  EXPECT_EQ(hits[0].distance, 0);
  // A ray that starts inside a collider has no surface to report, so the normal points against the
  // ray.
  EXPECT_EQ(hits[0].normal, (Vector2{-1, 0}));
  EXPECT_FLOAT_EQ(hits[1].distance, 3.5f);
  EXPECT_EQ(Physics2D::Raycast({0, 0}, {2, 0}).collider->object->name, "start");
  // The far boxes begin at 7.5, beyond the reach of 5.
  EXPECT_EQ(Names(Physics2D::RaycastAll({0, 0}, {1, 0}, 5)), "start near");
  // The last argument is a range of depth, and only the twin at z = 3 lies within it.
  EXPECT_EQ(Names(Physics2D::RaycastAll({0, 0}, {1, 0}, INFINITY, LayerMask::All(), {2, 4})), "twin");
  EXPECT_EQ(Names(Physics2D::RaycastAll({0, 0}, {0, 0})), "start");  // no direction, nothing on the way

  RaycastHit2D two[2], six[6];
  // Returns how many hits were written, which the size of the array limits: 2 of the 4. In the
  // larger array the entries after the fourth stay empty.
  EXPECT_EQ(Physics2D::RaycastNonAlloc({0, 0}, {1, 0}, two), 2);
  EXPECT_EQ(Physics2D::RaycastNonAlloc({0, 0}, {1, 0}, six), 4);
  EXPECT_FALSE(six[4]);
}

TEST_F(Queries, CastCirclesAndBoxes) {
  Box("wall", {5, 0, 0}, {1, 4});
  const RaycastHit2D circle = Physics2D::CircleCast({0, 0}, 0.5f, {1, 0});
  // The wall begins at 4.5, and the circle's edge is 0.5 ahead of its center. The centroid is
  // where that center stops, the point where the surfaces meet.
  EXPECT_FLOAT_EQ(circle.distance, 4);
  EXPECT_EQ(circle.centroid, (Vector2{4, 0}));
  EXPECT_EQ(circle.point, (Vector2{4.5f, 0}));
  EXPECT_FLOAT_EQ(Physics2D::BoxCast({0, 0}, {2, 2}, 0, {1, 0}).distance, 3.5f);
  // Turned by 45 degrees, the box leads with a corner, which is the square root of 2 from its
  // center instead of 1.
  EXPECT_NEAR(Physics2D::BoxCast({0, 0}, {2, 2}, 45, {1, 0}).distance, 4.5f - std::sqrt(2.0f), 1e-4f);
  // The wall is met after 3.5, so a reach of 3 finds nothing.
  EXPECT_FALSE(Physics2D::BoxCast({0, 0}, {2, 2}, 0, {1, 0}, 3));
  EXPECT_EQ(Names(Physics2D::BoxCastAll({4, 0}, {2, 2}, 0, {1, 0}, 3)), "wall");
}

TEST_F(Queries, TakeAreasByAnyTwoCorners) {
  Box("box", {0, 0, 0});
  Box("other", {3, 0, 0});
  // Each pair is a corner and its opposite, so the four rounds cover every order of the corners.
  for (const Vector2 a : {Vector2{-2, -2}, Vector2{-2, 2}, Vector2{2, -2}, Vector2{2, 2}}) {
    EXPECT_EQ(Names(Physics2D::OverlapAreaAll(a, -a)), "box");
  }
  EXPECT_EQ(Names(Physics2D::OverlapAreaAll({0, 5}, {0, -5})), "box");  // no width
  EXPECT_EQ(Names(Physics2D::OverlapAreaAll({0, 0}, {0, 0})), "box");   // nor height
  // The area reaches from 0.5 to 2.5 and just touches the edge of both boxes, which counts. Turned
  // by 90 degrees it only covers 1 to 2 and touches neither.
  EXPECT_EQ(Names(Physics2D::OverlapBoxAll({1.5f, 0}, {2, 1}, 0)), "box other");
  EXPECT_EQ(Names(Physics2D::OverlapBoxAll({1.5f, 0}, {2, 1}, 90)), "");
}

TEST_F(Queries, LookOnlyAtTheirLayers) {
  // Announced before the unknown name is used below. That name adds nothing to the mask, and the
  // known one beside it still works.
  ExpectError("NoSuchLayer");
  Layers::Define(20, "TestStair");
  Box("ground", {0, 0, 0});
  BoxCollider2D& stair = Box("stair", {0, 0, 0});
  stair.object->SetLayer(Layers::Number("TestStair"));
  EXPECT_EQ(Names(Physics2D::OverlapPointAll({0, 0}, LayerMask::Of("TestStair"))), "stair");
  EXPECT_EQ(Names(Physics2D::OverlapPointAll({0, 0}, LayerMask::Of({"TestStair", "NoSuchLayer"}))), "stair");
  // An empty mask matches no layer, while leaving the argument out asks all of them.
  EXPECT_EQ(Names(Physics2D::OverlapPointAll({0, 0}, LayerMask())), "");
  EXPECT_EQ(Names(Physics2D::OverlapPointAll({0, 0})), "ground stair");
}

TEST_F(Queries, BoundsAreExactAlsoOfDisabledColliders) {
  BoxCollider2D& box = Box("box", {1, 2, 0}, {2, 4});
  box.SetEnabled(false);
  EXPECT_EQ(box.Bounds(), (Rect{{0, 0}, {2, 4}}));
  box.offset = {1, 0};
  box.transform->SetLocalScale({-2, 1, 1});
  // The offset is scaled as well: the center is 1 + 1 * -2 = -1 and the width 2 * 2 = 4, which
  // gives -3 to 1.
  EXPECT_EQ(box.Bounds(), (Rect{{-3, 0}, {1, 4}}));
  box.object->SetActive(false);
  box.transform->SetPosition({0, 0, 0});
  // The object is inactive by now, and its bounds still follow the transform.
  EXPECT_EQ(box.Bounds(), (Rect{{-4, -2}, {0, 2}}));
}

}  // namespace
}  // namespace engine
