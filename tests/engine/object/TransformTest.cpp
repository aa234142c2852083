/*
 * Checks how a transform behaves within a chain of parents: a world place survives a change of
 * parent, angles read back in one fixed range, and a watcher hears of moves further up. The tests
 * create objects, set them through world or local setters and compare what is read back. Most
 * comparisons allow a small tolerance, since the values pass through turning and scaling
 * arithmetic.
 */
#include "tests/support/World.h"

using namespace engine;

namespace {

class TransformTest : public World {
 public:
  static void ExpectNear(Vector3 a, Vector3 b) {
    EXPECT_LT(Distance(a, b), 1e-4f) << a.x << " " << a.y << " " << a.z;
  }
};

TEST_F(TransformTest, ReparentingKeepsThePlaceUnderMirroredAndTurnedParents) {
  for (Vector3 scale : {Vector3{1, 1, 1}, Vector3{-1, 1, 1}, Vector3{2, -2, 1}}) {
    for (float turn : {0.0f, 30.0f, 180.0f, 250.0f}) {
      Transform& parent = SceneObject::Create("Parent").GetTransform();
      parent.SetPosition({3, 4, 5});
      parent.SetAngles({0, 0, turn});
      parent.SetLocalScale(scale);
      Transform& child = SceneObject::Create("Child").GetTransform();
      child.SetPosition({1, 2, 3});
      child.SetAngles({0, 0, 40});
      // A point beside the centre also shows turn, stretch and mirroring, which the child's
      // position alone would miss.
      Vector3 corner = child.ToWorld({1, 0, 0});
      child.SetParent(&parent);
      ExpectNear(child.Position(), {1, 2, 3});
      ExpectNear(child.ToWorld({1, 0, 0}), corner);
      EXPECT_NEAR(child.Angles().z, 40, 0.01f);
      // Detaching has to give back the local scale that compensated for the parent, so after a
      // parent of {2, -2, 1} it reads {1, 1, 1} again.
      child.SetParent(nullptr);
      ExpectNear(child.ToWorld({1, 0, 0}), corner);
      ExpectNear(child.LocalScale(), {1, 1, 1});
    }
  }
}

TEST_F(TransformTest, AnglesReadBackFrom0ToBelow360) {
  Transform& transform = SceneObject::Create("Thing").GetTransform();
  for (Vector3 angles : {Vector3{0, 0, 350}, {0, 180, 0}, {30, 40, 50}, {90, 20, 0}, {270, 20, 0}}) {
    transform.SetAngles(angles);
    // Plain numbers are compared, so a 0 that came back as 360 would fail.
    ExpectNear(transform.Angles(), angles);
  }
  transform.SetAngles({0, 0, -10});
  EXPECT_NEAR(transform.Angles().z, 350, 0.001f);
}

TEST_F(TransformTest, WatchersHearOfChangesAbove) {
  struct Watcher : TransformWatcher {
    int changes = 0;
    void OnTransformChanged(Transform&, uint8_t what) override { changes |= what; }
  } watcher;
  Transform& parent = SceneObject::Create("Parent").GetTransform();
  Transform& middle = SceneObject::Create("Middle", &parent).GetTransform();
  Transform& child = SceneObject::Create("Child", &middle).GetTransform();
  child.AddWatcher(watcher);
  // Hands over the collected bits and clears them, so a check sees only what changed since the
  // previous one.
  auto heard = [&] { return std::exchange(watcher.changes, 0); };
  parent.SetPosition({1, 0, 0});
  EXPECT_EQ(heard(), TransformWatcher::ParentMoved);
  parent.SetPosition({2, 0, 0});
  EXPECT_EQ(heard(), TransformWatcher::ParentMoved) << "also when nobody read the place in between";
  child.SetLocalPosition({0, 0, 1});
  EXPECT_EQ(heard(), TransformWatcher::PositionZ);
  EXPECT_EQ(child.Position(), (Vector3{2, 0, 1}));
  child.RemoveWatcher(watcher);
  parent.SetPosition({3, 0, 0});
  EXPECT_EQ(heard(), 0);
}

}  // namespace
