/*
 * Checks how rigid bodies move, rest, collide and are carried, by building small scenes and
 * stepping them in frames of 1/60 second. A move can be requested, which the next step carries
 * out, or a position set, which applies at once and drops a pending request; many tests turn on
 * this difference. Other tests cover parents, platforms, slopes, contacts reported to watchers,
 * one-sided lines, hinges and forces. Where a loop runs several cases in one world, it destroys
 * its objects and lets a frame pass before the next case begins. Comparisons are exact where a
 * body must not creep at all and tolerant where the solver settles by itself.
 */
#include "tests/engine/physics/PhysicsTest.h"

namespace engine {
namespace {

using Bodies = PhysicsTest;

TEST_F(Bodies, FallAndComeToRestWhereTheyTouch) {
  Box("floor", {0, -0.5f, 0}, {20, 1});
  Rigidbody2D& crate = Body(Box("crate", {0, 3, 0}));
  Frames(6);
  // Six frames are 0.1 seconds, so gravity has brought the speed to about -0.98.
  EXPECT_LT(crate.velocity.y, -0.9f);
  Seconds(3);
  EXPECT_EQ(crate.velocity, (Vector2{0, 0}));
  EXPECT_EQ(crate.angularVelocity, 0);
  EXPECT_NEAR(crate.Position().y, 0.5f, 0.006f);
  const Vector2 rest = crate.Position();
  Seconds(1);
  // Exact on purpose: a resting body must not drift, not even by a rounding error per step.
  EXPECT_EQ(crate.Position(), rest);
}

TEST_F(Bodies, CarryOutRequestedMovesInTheNextStep) {
  for (const BodyType type : {BodyType::Kinematic, BodyType::Dynamic}) {
    Rigidbody2D& body = Body(Box("body", {0, 0, 0}), type);
    // The dynamic body gets a speed to show that a requested move neither uses it up nor changes
    // it.
    body.velocity = {0, type == BodyType::Dynamic ? 3.0f : 0.0f};
    body.MoveTo({50, 50});
    body.MoveTo({1, 2});  // the last request wins
    EXPECT_EQ(body.Position(), (Vector2{0, 0}));
    Frames();
    EXPECT_EQ(body.Position(), (Vector2{1, 2}));  // neither gravity nor the velocity took part
    EXPECT_EQ(body.velocity, (Vector2{0, type == BodyType::Dynamic ? 3.0f : 0.0f}));
    body.gravityScale = 0;
    body.velocity = {};
    body.MoveTo({100, 2});  // farther than the solver goes in a step
    Frames();
    EXPECT_EQ(body.Position(), (Vector2{100, 2}));

    body.MoveTo({5, 5});
    body.transform->SetPosition({100, 2, 9});  // depth disturbs nothing
    Frames();
    // The request decides x and y, while the depth set in the meantime stays at 9.
    EXPECT_EQ(Vector3(body.transform->Position()), (Vector3{5, 5, 9}));
    body.MoveTo({0, 0});
    body.SetPosition({6, 5});  // this takes the request back
    Frames(2);
    EXPECT_EQ(body.Position(), (Vector2{6, 5}));
    Destroy(Ref<SceneObject>(body.object));
    Frames();
  }
}

TEST_F(Bodies, StopAtSolidThingsOnRequestedMoves) {
  Box("wall", {5, 0, 0}, {0.2f, 10});
  for (const float target : {6.5f, 60.0f}) {
    Rigidbody2D& body = Body(Box("body", {4, 0, 0}));
    body.gravityScale = 0;
    body.MoveTo({target, 0});
    Frames();
    // The near face of the wall is at 5 - 0.1 = 4.9, and half the body's width of 1 leaves its
    // centre at 4.4. The far target must not carry it through the wall in one step.
    EXPECT_NEAR(body.Position().x, 4.4f, 0.02f) << target;
    EXPECT_EQ(body.velocity, (Vector2{0, 0}));
    Destroy(Ref<SceneObject>(body.object));
    Frames();
  }
  // A kinematic body is not held up by solid things and reaches its target beyond the wall.
  Rigidbody2D& ghost = Body(Box("ghost", {4, 0, 0}), BodyType::Kinematic);
  ghost.MoveTo({6.5f, 0});
  Frames();
  EXPECT_EQ(ghost.Position(), (Vector2{6.5f, 0}));
}

/// What the player does in every step on a slope.
TEST_F(Bodies, WalkOnSlopesWithoutHoppingSinkingOrSpeed) {
  Object("slope", {0, 0, 0}).AddComponent<EdgeCollider2D>().points = {
      {-20, 0}, {0, 0}, {10, 5}, {20, 0}, {40, 0}};
  SceneObject& walker = Object("walker", {-3, 0.51f, 0});
  walker.AddComponent<CircleCollider2D>();
  auto& body = walker.AddComponent<Rigidbody2D>();
  body.freeze.rotation = true;
  Seconds(0.5f);
  int steps = 0;
  while (body.Position().x < 25 && ++steps < 2000) {
    // The ray starts inside the walker's own circle, which takes the first hit, so the ground is
    // the second one.
    const RaycastHit2D ground = Physics2D::RaycastAll(body.Position(), {0, -1}, 2).at(1);
    // The normal turned clockwise by a quarter: on flat ground {0, 1} becomes {1, 0}, so the walk
    // goes to the right.
    const Vector2 along{ground.normal.y, -ground.normal.x};
    body.MoveTo(body.Position() + along * (3.0f / 60));
    Frames();
    // The circle touches the ground beside the point under its centre.
    const float gap = Dot(body.Position() - ground.point, ground.normal) - 0.5f;
    // The gap is measured along the normal, less the radius, and is 0 when the circle just touches
    // the ground line. Below the lower limit the walker sinks, above the upper one it hops.
    ASSERT_GT(gap, -0.02f) << body.Position().x;
    ASSERT_LT(gap, 0.12f) << body.Position().x;  // a step past a crest
    ASSERT_EQ(body.velocity, (Vector2{0, 0}));
  }
  // The way is 3 to the foot of the slope, twice 11.18 over the crest and 5 beyond, about 30.4 in
  // all; at 0.05 per step that makes about 607 steps.
  EXPECT_NEAR(float(steps), (8 + 2 * std::hypot(10.0f, 5.0f)) / 0.05f, 5);

  // Standing still on the slope, held sideways, nothing moves and nothing seems to.
  body.freeze.x = true;
  // At x = 5 the slope is 2.5 high and the circle touches it with its centre near 3.06, so the
  // body first drops a little.
  body.SetPosition({5, 3.2f});
  Seconds(1);
  const Vector2 rest = body.Position();
  EXPECT_EQ(rest.x, 5);
  EXPECT_EQ(body.velocity, (Vector2{0, 0}));
  Seconds(1);
  EXPECT_LT(Distance(body.Position(), rest), 1e-4f);
}

TEST_F(Bodies, StayWhereTheyAreFrozen) {
  Rigidbody2D& body = Body(Box("body", {0, 0, 0}));
  body.freeze.y = true;
  // The push has a part along the frozen axis, and only the part along x may have an effect.
  body.AddForce({10, 500}, ForceMode::Push);
  Rigidbody2D& weight = Body(Box("weight", {0.2f, 2, 0}));
  weight.mass = 50;
  Seconds(0.2f);
  EXPECT_EQ(body.Position().y, 0);
  EXPECT_EQ(body.velocity.y, 0);
  EXPECT_GT(body.Position().x, 1);
  // The body is still moving when it is frozen completely, so the freeze has to stop it and not
  // just keep it from speeding up.
  body.freeze = {.x = true, .y = true, .rotation = true};
  const Vector2 rest = body.Position();
  Seconds(1);
  EXPECT_EQ(body.Position(), rest);
  EXPECT_EQ(body.Angle(), 0);
  body.MoveTo({7, 7});  // a requested move goes on
  Frames(2);
  EXPECT_EQ(body.Position(), (Vector2{7, 7}));
  body.freeze = {};
  Frames(10);
  EXPECT_LT(body.Position().y, 7);
}

/// Down a slope, onto a moving platform, a ride, and a jump.
TEST_F(Bodies, RideOnWhatCarriesThem) {
  // The platform moves either by requests to its kinematic body or, without a body, by its
  // transform. The rider has to behave the same in both cases.
  for (const bool platformHasBody : {true, false}) {
    SceneObject& platform = Object("platform", {0, 0, 0});
    platform.AddComponent<BoxCollider2D>().size = {6, 1};
    Rigidbody2D* engine = nullptr;
    if (platformHasBody) {
      // Stays null for a platform without a body, and that is how the ride helper picks the way to
      // move it.
      engine = &platform.AddComponent<Rigidbody2D>();
      engine->bodyType = BodyType::Kinematic;
    }
    SceneObject& rider = Object("rider", {1, 1.01f, 0});
    rider.AddComponent<CircleCollider2D>();
    auto& body = rider.AddComponent<Rigidbody2D>();
    body.freeze.rotation = true;
    Seconds(0.5f);
    rider.GetTransform().SetParent(&platform.GetTransform());
    auto ride = [&](Vector2 step) {
      const Vector2 next = Vector2(platform.GetTransform().Position()) + step;
      if (engine) {
        engine->MoveTo(next);
      } else {
        platform.GetTransform().SetPosition(next);
      }
    };
    // The rider's place relative to the platform; {1, 1} means standing on top, one to the right.
    auto place = [&] {
      return Vector2(rider.GetTransform().Position() - platform.GetTransform().Position());
    };
    for (int i = 0; i < 60; ++i) {
      // Going down matters as much as going up: contact alone can push a rider up, but would leave
      // it behind on the way down.
      ride({0.05f, i < 30 ? 0.04f : -0.03f});
      Frames();
      ASSERT_LT(Distance(place(), {1, 1}), 0.03f) << "step " << i;
      // Being carried must not show up as the rider's own speed.
      ASSERT_EQ(body.velocity.x, 0);
    }
    // Walking on board: the request counts from the platform, whoever moves first.
    for (int i = 0; i < 20; ++i) {
      // Requested before the platform moves on. The rider's -0.05 and the platform's 0.05 cancel
      // out in the world, but on board 20 steps add up to -1, from x = 1 to 0.
      body.MoveTo(body.Position() + Vector2{-0.05f, 0});
      ride({0.05f, 0});
      Frames();
    }
    EXPECT_NEAR(place().x, 0, 0.03f);
    EXPECT_NEAR(place().y, 1, 0.03f);
    rider.GetTransform().SetParent(nullptr);
    body.velocity = {0, 4};
    // In 10 frames the jump gains about 4 * 0.17 - 0.14 = 0.53, well above the limit.
    Frames(10);
    EXPECT_GT(place().y, 1.3f);
    Destroy(Ref<SceneObject>(&platform));
    Destroy(Ref<SceneObject>(&rider));
    Frames();
  }
}

/// A platform can also carry a figure without being its parent: it shifts the body by its own last way, and
/// the figure asks in every step to go on from there.
TEST_F(Bodies, AreShiftedByThePlatformUnderThem) {
  Rigidbody2D& platform = Body(Box("platform", {0, 0, 0}, {4, 1}), BodyType::Kinematic);
  Rigidbody2D& figure = Body(Object("figure", {0, 1.01f, 0}).AddComponent<CircleCollider2D>());
  figure.freeze.rotation = true;
  Seconds(0.5f);
  Vector2 last = platform.Position();
  for (int step = 0; step < 600; ++step) {
    const float turn = float(step) / 40;
    platform.MoveTo({3 * std::sin(turn), 2 - 2 * std::cos(turn)});
    // The request above has not been carried out yet, so this is the way the platform went in the
    // previous step.
    const Vector2 shift = platform.Position() - last;
    last = platform.Position();
    figure.SetPosition(figure.Position() + shift);
    // Asking for the place it already has keeps gravity and speed out of the next step.
    figure.MoveTo(figure.Position());
    Frames();
    const Vector2 place = figure.Position() - platform.Position();
    // The platform covers at most 3 / 40 = 0.075 per step along x and 2 / 40 = 0.05 along y. The
    // limits are twice that.
    ASSERT_NEAR(place.x, 0, 0.15f) << step;  // one step behind
    ASSERT_NEAR(place.y, 1, 0.1f) << step;
    ASSERT_EQ(figure.velocity, (Vector2{0, 0}));
  }
}

TEST_F(Bodies, GoTheirOwnWayOnDynamicParentsAndTakeTheRestAlong) {
  Rigidbody2D& below = Body(Box("below", {0, 10, 0}, {2, 1}));
  Rigidbody2D& stacked = Body(Box("stacked", {0, 11.01f, 0}, {1, 1}, below.transform));
  Rigidbody2D& sign = Body(Box("sign", {0, 15, 0}, {1, 1}, below.transform), BodyType::Kinematic);
  Frames(30);  // both fall alike
  // Half a second of free fall. If the parent's fall were added to the child's own, the gap
  // checked next would change.
  EXPECT_NEAR(stacked.velocity.y, -9.81f / 2, 0.01f);
  EXPECT_NEAR(stacked.Position().y - below.Position().y, 1.01f, 1e-3f);
  EXPECT_NEAR(sign.Position().y - below.Position().y, 5, 1e-3f);
  // The top of the floor lies 0.5 below the underside of the lower box, so both still fall a
  // little.
  Box("floor", {0, below.Position().y - 1.5f, 0}, {40, 1});
  Seconds(2);
  EXPECT_NEAR(stacked.Position().y - below.Position().y, 1, 0.01f);
  below.velocity = {2, 0};  // friction takes the upper one along, not as fast
  Frames(6);
  EXPECT_GT(stacked.velocity.x, 0.1f);
  EXPECT_LT(stacked.Position().x, below.Position().x);
  // The kinematic child has no movement of its own and keeps its place relative to the parent.
  EXPECT_NEAR(sign.Position().x, below.Position().x, 1e-3f);
}

TEST_F(Bodies, LiveUnderMirroredAndTurnedParents) {
  Box("floor", {0, -0.5f, 0}, {40, 1});
  for (const Vector3 angles : {Vector3{0, 0, 0}, Vector3{0, 180, 0}, Vector3{0, 0, 90}}) {
    for (const float mirror : {1.0f, -1.0f}) {
      SceneObject& parent = Object("parent", {5, 1, 3});
      parent.GetTransform().SetAngles(angles);
      parent.GetTransform().SetLocalScale({mirror, 1, 1});
      BoxCollider2D& box = Box("crate", {2, 3, 3}, {1, 1}, &parent.GetTransform());
      Rigidbody2D& crate = Body(box);
      crate.angularVelocity = 90;
      // Measured as a difference, because the parent's turn or mirroring may change the angle the
      // crate starts with.
      const float before = crate.Angle();
      // 90 degrees per second over 20 frames make 30. The crate is still in the air then, so no
      // contact disturbs the turn.
      Frames(20);
      EXPECT_NEAR(DeltaAngle(before, crate.Angle()), 30, 1.5f);  // counterclockwise, whatever the parent does
      Seconds(3);
      EXPECT_NEAR(crate.Position().y, 0.5f, 0.01f);
      EXPECT_NEAR(crate.Position().x, 2, 1);
      // Physics works in x and y only; writing the result back through a turned parent must not
      // shift the depth.
      EXPECT_EQ(crate.transform->Position().z, 3);
      EXPECT_EQ(crate.velocity, (Vector2{0, 0}));
      Destroy(Ref<SceneObject>(&parent));
      Frames();
    }
  }
}

TEST_F(Bodies, TurnAroundWithoutLeavingTheGround) {
  Feeler& floor = Watch(Box("floor", {0, -0.5f, 0}, {20, 1}));
  BoxCollider2D& figure = Box("figure", {0, 0.51f, 0}, {1, 1});
  // Off centre, so that mirroring moves the box from 0.2 to -0.2 while it stands on the floor.
  figure.offset = {0.2f, 0};
  Rigidbody2D& body = Body(figure);
  body.freeze.rotation = true;
  Seconds(1);
  EXPECT_EQ(floor.Told(), "hit figure, touch figure");
  for (int i = 0; i < 6; ++i) {
    figure.transform->SetLocalScale({i % 2 ? 1.0f : -1.0f, 1, 1});
    Frames(3);
    EXPECT_EQ(body.velocity, (Vector2{0, 0}));
  }
  // Only the continuing touch is told: a turn must not end the contact and begin a new one.
  EXPECT_EQ(floor.Told(), "touch figure");
}

TEST_F(Bodies, TouchWithTheSpeedFromBeforeTheImpact) {
  Feeler& floor = Watch(Box("floor", {0, -0.5f, 0}, {20, 1}));
  Rigidbody2D& crate = Body(Box("crate", {0, 2, 0}));
  Feeler& own = Watch(crate);
  Seconds(2);
  ASSERT_EQ(own.relativeVelocities.size(), 1u);
  // The drop from 2 to 0.5 is 1.5 high, which gives a speed of about 5.4. Reading the speed after
  // the impact would give almost nothing.
  EXPECT_NEAR(own.relativeVelocities[0].y, -std::sqrt(2 * 9.81f * 1.5f), 0.3f);
  EXPECT_EQ(own.relativeVelocities[0].Normalized(), (Vector2{0, -1}));
  EXPECT_EQ(floor.relativeVelocities.at(0), -own.relativeVelocities[0]);
  EXPECT_NEAR(own.normals[0].y, 1, 1e-3f);  // toward the receiver
  EXPECT_NEAR(floor.normals.at(0).y, -1, 1e-3f);
  // Switching off a collider during a contact has to report the parting as well.
  crate.GetComponent<Collider2D>()->SetEnabled(false);
  Frames(2);
  EXPECT_EQ(own.Told(), "hit floor, touch floor, part floor");
}

TEST_F(Bodies, FallThroughWhatTheyIgnore) {
  BoxCollider2D& floor = Box("floor", {0, -0.5f, 0}, {20, 1});
  BoxCollider2D& box = Box("crate", {0, 0.5f, 0});
  Rigidbody2D& crate = Body(box);
  Seconds(2);  // long enough to fall asleep
  EXPECT_NEAR(crate.Position().y, 0.5f, 0.01f);
  // The crate is asleep by now, so ignoring the floor also has to wake it, or it would stay in the
  // air.
  Physics2D::IgnoreCollision(&floor, &box);
  Frames(20);
  EXPECT_LT(crate.Position().y, 0.1f);
  Physics2D::IgnoreCollision(&floor, &box, false);
  // Lifted out of the floor it sank into, so that it lands from above once the contact counts
  // again.
  crate.SetPosition({0, 0.6f});
  crate.velocity = {};
  Seconds(1);
  EXPECT_NEAR(crate.Position().y, 0.5f, 0.01f);
  // Taking away the support has to wake the sleeping crate too.
  floor.SetEnabled(false);
  Frames(20);
  EXPECT_LT(crate.Position().y, 0.1f);
}

// A plain line holds the ball whatever the order of its points or the mirroring. A one-sided line
// holds what comes from above and lets through what comes from below, also when mirrored.
TEST_F(Bodies, StandOnLinesFromBothSidesUnlessTheyAreOneSided) {
  const struct {
    bool oneSided, listedLeft, mirrored;
    float speed;  // along y, from the other side
    bool holds;
  } cases[] = {
      {false, false, false, -5, true}, {false, true, false, -5, true}, {false, false, true, 5, true},
      {false, true, true, 5, true},    {true, false, false, -5, true}, {true, false, false, 5, false},
      {true, false, true, -5, true},   {true, false, true, 5, false},
  };
  for (const auto& each : cases) {
    auto& edge = Object("line", {0, 0, 0}).AddComponent<EdgeCollider2D>();
    edge.points = {{-5, 0}, {0, 0}, {5, 0}};
    if (each.listedLeft) std::reverse(edge.points.begin(), edge.points.end());
    edge.oneSided = each.oneSided;
    if (each.mirrored) edge.transform->SetLocalScale({-1, 1, 1});
    Rigidbody2D& ball =
        Body(Object("ball", {0.5f, each.speed < 0 ? 2.0f : -2.0f, 0}).AddComponent<CircleCollider2D>());
    ball.gravityScale = 0;
    ball.velocity = {0, each.speed};
    Seconds(1);
    // Position and speed have opposite signs as long as the ball is on the side it came from. In
    // one second it could travel 5, more than the 2 to the line.
    EXPECT_EQ(ball.Position().y * each.speed < 0, each.holds) << &each - cases;
    Destroy(Ref<SceneObject>(edge.object));
    Destroy(Ref<SceneObject>(ball.object));
    Frames();
  }
}

TEST_F(Bodies, HangOnHingesWithMotors) {
  Rigidbody2D& door = Body(Box("door", {1, 0, 0}, {2, 0.2f}));
  auto& hinge = door.object->AddComponent<HingeJoint2D>();
  // The left end of the door, which lies at the world origin. The centre therefore has to stay at
  // a distance of 1 while the door swings.
  hinge.anchor = {-1, 0};
  hinge.useMotor = true;
  // A motor with a target speed of 0 works as a brake, up to its largest torque.
  hinge.motorSpeed = 0;
  hinge.maxMotorTorque = 1000;
  Seconds(1);
  EXPECT_NEAR(DeltaAngle(0, door.Angle()), 0, 1);  // the motor holds it shut
  hinge.useMotor = false;
  Seconds(0.6f);
  EXPECT_LT(DeltaAngle(0, door.Angle()), -45);  // and lets it swing
  EXPECT_NEAR(Distance(door.Position(), {0, 0}), 1, 0.02f);
  hinge.useMotor = true;
  hinge.motorSpeed = 180;
  Seconds(0.2f);
  EXPECT_NEAR(door.angularVelocity, 180, 1);
}

TEST_F(Bodies, FeelNoForceOfTheTimeInWhichTheyWereOff) {
  Rigidbody2D& body = Body(Box("body", {0, 0, 0}));
  body.gravityScale = 0;
  auto& wind = body.object->AddComponent<ConstantForce2D>();
  wind.force = {1, 0};
  wind.torque = 0.1f;
  // Lets a second pass while the body is off, then switches both settings on, whichever was off.
  // One frame of wind gives 1/60; a force saved up over the second would give about 1.
  const auto pass = [&](const char* what) {
    Seconds(1);
    body.simulated = true;
    body.SetEnabled(true);
    Frames();
    EXPECT_NEAR(body.velocity.x, 1 / 60.0f, 1e-3f) << what;
    EXPECT_LT(body.angularVelocity, 2) << what;
    body.velocity = {};
    body.angularVelocity = 0;
  };
  body.simulated = false;
  pass("not simulated");
  body.SetEnabled(false);
  pass("switched off");
}

TEST_F(Bodies, FeelForcesTorquesGravityAndDrag) {
  Rigidbody2D& body = Body(Box("body", {0, 0, 0}));
  body.gravityScale = 0;
  body.angularDrag = 0;
  body.mass = 2;
  auto& wind = body.object->AddComponent<ConstantForce2D>();
  wind.force = {4, 0};
  Seconds(1);
  // A force of 4 on a mass of 2 for one second gives a speed of 2.
  EXPECT_NEAR(body.velocity.x, 2, 0.05f);
  wind.force = {};
  wind.relativeForce = {0, 4};
  // Turned by 90 degrees, the body's own upward direction points along -x, and so does the force.
  body.SetAngle(90);
  body.velocity = {};
  Seconds(1);
  EXPECT_NEAR(body.velocity.x, -2, 0.05f);
  wind.SetEnabled(false);
  body.AddForce({8, 0}, ForceMode::Push);
  // The push changes the speed at once, without a step: -2 + 8 / 2 = 2.
  EXPECT_NEAR(body.velocity.x, 2, 0.05f);
  body.linearDrag = 5;
  Seconds(1);
  EXPECT_LT(body.velocity.x, 0.05f);
  body.AddTorque(1, ForceMode::Push);
  Frames();
  EXPECT_GT(body.angularVelocity, 100);
  body.simulated = false;
  const Vector2 place = body.Position();
  Frames(3);
  EXPECT_EQ(body.Position(), place);
  // A body that is not simulated also drops out of queries, and returns to them when it is
  // switched on again.
  EXPECT_FALSE(Physics2D::OverlapPoint(place));
  body.simulated = true;
  Frames(3);
  EXPECT_TRUE(Physics2D::OverlapPoint(place));
}

}  // namespace
}  // namespace engine
