/*
 * Builds flights of stairs between two floors and has her walk, sprint, jump and be sent over
 * them. A test calls Build first, because it sets the height of the upper floor that later checks
 * use, then places her with Stand and drives her by input or a scripted walk. Listen, where it is
 * used, records the stair events in a list that is compared at the end. Tests that need several
 * flights take the world down and set it up again between them, so that one flight never stands
 * inside another.
 */
#include "tests/support/PlayerWorld.h"

#include "game/player/modifiers/AnimationSetModifiers.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/traversal/stairs/StairSide.h"

using namespace VesperinYsra;

class StairsTest : public PlayerWorld {
 public:
  // The names of the stair events in the order they came. It belongs to the fixture and survives a
  // TearDown and SetUp by hand, so a looping test must clear it.
  std::vector<std::string> told;

  /// A floor, a flight from it, and an upper floor at its end.
  void Build(int steps, float side = 1) {
    Block(-40, 0, 80, 1);
    SceneObject& flight = SceneObject::Create("Stairs");
    // The flight stays switched off until its slope and step count are set, so that StairSide
    // starts with finished values.
    flight.SetActive(false);
    flight.SetLayer(Layers::Number("Stair"));
    flight.GetTransform().SetPosition(Vector2{4 * side, 0});
    EdgeCollider2D& slope = flight.AddComponent<EdgeCollider2D>();
    slope.isTrigger = true;
    // Each step is 0.35 wide and 0.25 high: 18 steps make a flight 6.3 long and 4.5 high.
    const float width = 0.35f * float(steps), height = 0.25f * float(steps);
    slope.points = {{0, 0}, {width * side, height}};
    StairSide& stairs = flight.AddComponent<StairSide>();
    stairs.stepAmount = steps;
    flight.SetActive(true);
    // Block takes the left edge. For 18 steps to the right the upper floor starts at 10.3; to the
    // left it starts at -20.3 and its right edge meets the flight at -10.3.
    Block(side > 0 ? 4 + width : -4 - width - 10, height, 10, 0.3f);
    top = height;
  }
  // Listens to the events of the present player, so it has to be called again after each SetUp.
  void Listen() {
    PlayerStateOnSideStairs& stairs = *ysra->onSideStairsState;
    for (auto [event, name] : {std::pair(&stairs.StartGoingUp, "start up"),
                               {&stairs.StartGoingDown, "start down"},
                               {&stairs.StopGoingUp, "stop up"},
                               {&stairs.StopGoingDown, "stop down"},
                               {&stairs.IdleUp, "idle up"},
                               {&stairs.IdleDown, "idle down"},
                               {&stairs.EndGoingUp, "end up"},
                               {&stairs.EndGoingDown, "end down"}}) {
      event->Add(ysra, [this, name] { told.push_back(name); });
    }
  }

  float top = 0;
};

TEST_F(StairsTest, SheWalksUpAndDownWhicheverWayTheyLead) {
  for (const float side : {1.0f, -1.0f}) {
    Build(18, side);
    Stand(0);
    Listen();
    input.Push("Horizontal", side);
    Until([&] { return ysra->movementState == State::OnSideStairs; });
    // Leaving the stairs counts only near the top; dropping out of the state halfway would not
    // satisfy the wait.
    Until([&] { return ysra->movementState != State::OnSideStairs && Y() > top - 0.1f; }, 12);
    Frames(40);
    EXPECT_NEAR(Y(), top, 0.03f);
    input.Push("Horizontal", -side);
    Until([&] { return ysra->movementState == State::OnSideStairs; });
    Until([&] { return std::abs(X()) < 2; }, 12);
    EXPECT_NEAR(Y(), 0, 0.03f);
    // Entering from the upper floor tells no "start down". That event appears in the test below,
    // where she turns round in the middle.
    EXPECT_EQ(told, (std::vector<std::string>{"start up", "end up", "end down"}));
    input.LetGoOfAll();
    Frames(60);
    EXPECT_TRUE(log.empty()) << log.front();
    // A new world for the other side; otherwise the first flight and its upper floor would still
    // be there.
    TearDown();
    SetUp();
    told.clear();
  }
}

TEST_F(StairsTest, WeakSheDragsHerselfDownAndStaysOnTheFloor) {
  // An odd and an even number of steps, since the last movement may end differently on the floor.
  for (const int steps : {9, 10}) {
    Build(steps);
    // Two units past the upper end of the flight: for nine steps x = 9.15 at a height of 2.25.
    Stand(4 + 0.35f * float(steps) + 2, top);
    ysra->weakBehaviour->Activate();
    input.Push("Horizontal", -1);
    Until([&] { return ysra->movementState == State::OnSideStairs; });
    Until([&] { return X() < 2; }, 20);
    EXPECT_NEAR(Y(), 0, 0.03f);
    input.LetGoOfAll();
    Until([&] { return ysra->movementState == State::Idle; });
    EXPECT_TRUE(log.empty()) << log.front();
    TearDown();
    SetUp();
  }
}

TEST_F(StairsTest, SheStopsAndTurnsInTheMiddle) {
  Build(18);
  Stand(0);
  Listen();
  input.Push("Horizontal", 1);
  Until([&] { return Y() > 2; }, 8);
  input.LetGo("Horizontal");
  Until([&] { return Animation() == "Ysra_stairs_side_up_idle"; }, 2);
  const float height = Y();
  Frames(60);
  // Exactly equal, as even a slow slide down the slope would be a failure.
  EXPECT_EQ(Y(), height);
  input.Push("Horizontal", -1);
  Until([&] { return Y() < 1; });
  input.Push("Horizontal", 1);
  Until([&] { return Y() > 1.5f; });
  // The last turn, from going down straight to going up, adds no entry, because she did not stop
  // in between.
  EXPECT_EQ(told, (std::vector<std::string>{"start up", "stop up", "idle up", "start down"}));
}

TEST_F(StairsTest, SprintingTakesTwoStepsAtOnce) {
  Build(18);
  Stand(0);
  // Returns the number of frames from entering the stairs to a height of 4, then puts her back at
  // the foot for the next run.
  auto climb = [&] {
    input.Push("Horizontal", 1);
    Until([&] { return ysra->movementState == State::OnSideStairs; });
    const int frames = Until([&] { return Y() > 4; }, 12);
    input.LetGoOfAll();
    ysra->transform->SetPosition(Vector2{0, 0});
    ysra->ResetMovementToDefault();
    Frames(30);
    return frames;
  };
  const int usual = climb();
  // Held only after the first climb, which ends by letting go of all input.
  input.Hold("Sprint");
  EXPECT_LT(climb(), usual * 0.7f);
}

TEST_F(StairsTest, SheJumpsOffAndLandsOnThem) {
  Build(18);
  Stand(0);
  input.Push("Horizontal", 1);
  Until([&] { return Y() > 2; }, 8);
  input.Press("Jump");
  Until([&] { return ysra->movementState == State::Jumping; }, 1);
  // Let go only once she is in the air, so that she comes down on the flight instead of jumping on
  // along it.
  input.LetGo("Horizontal");
  Until([&] { return ysra->movementState == State::OnSideStairs; }, 3);
  Until([&] { return Animation() == "Ysra_stairs_side_up_idle"; }, 3);
  EXPECT_GT(Y(), 1.5f);

  // Where she may not jump, the press is forgotten and she goes on.
  ysra->jumpingState->SetJumpLocked(true);
  input.Press("Jump");
  input.Push("Horizontal", 1);
  Until([&] { return Y() > top - 0.1f; }, 8);
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(StairsTest, AJumpNeverLeavesHerInTheFloorThatTheyLeadThrough) {
  Build(18);
  // This floor covers the whole flight from 4 to 10.3 at the height of its upper end, so a jump
  // from below meets its underside.
  Block(4, top, 6.3f, 0.3f);
  Stand(0);
  for (int step = 2; step < 17; ++step) {
    for (const float way : {-1.0f, 0.0f, 1.0f}) {
      // Puts her straight on the step: step 2 is at (4.7, 0.5).
      ysra->transform->SetPosition(Vector2{4 + 0.35f * float(step), 0.25f * float(step)});
      Until([&] { return ysra->movementState == State::OnSideStairs; });
      input.Push("Horizontal", way);
      Frames(20);
      input.Press("Jump");
      Until([&] { return ysra->movementState == State::Jumping; });
      Frames(40);
      input.LetGoOfAll();
      Frames(100);
      // She may end idle on the lower or the upper floor, or on the stairs again; anything else
      // means that she is stuck in between.
      const bool stands =
          ysra->movementState == State::Idle && (std::abs(Y()) < 0.05f || std::abs(Y() - top) < 0.05f);
      EXPECT_TRUE(stands || ysra->movementState == State::OnSideStairs)
          << "from step " << step << ", pushed to " << way << ", she came to " << X() << " " << Y();
    }
  }
}

TEST_F(StairsTest, ShortAndSteepFlightsHaveNoTraps) {
  for (const int steps : {1, 2, 3, 5}) {
    Build(steps);
    const Ref<StairSide> stairs = SceneObject::FindFirst<StairSide>();
    stairs->stairType = StairSide::StairType::SteepStairs;
    // As high as it is long, so the slope rises at 45 degrees instead of the flatter one that
    // Build made.
    stairs->GetComponent<EdgeCollider2D>()->points = {{}, {0.25f * float(steps), 0.25f * float(steps)}};
    Stand(0);
    ysra->transform->SetPosition(Vector2{4 + 0.12f * float(steps), 2.5f});  // she comes down onto it
    Frames(90);
    // Up, back and up again, so that she must pass both ends of the flight in both directions and
    // finish on the far side.
    for (const float way : {1.0f, -1.0f, 1.0f}) {
      input.Push("Horizontal", way);
      Frames(200);
    }
    EXPECT_GT(X(), 5) << steps;
    input.LetGoOfAll();
    EXPECT_TRUE(log.empty()) << log.front();
    TearDown();
    SetUp();
  }
}

TEST_F(StairsTest, SentBackFromTheMiddleSheTurnsAndStaysOnTheSlope) {
  Build(18);
  Stand(0);
  input.Push("Horizontal", 1);
  Until([&] { return Y() > 2; }, 8);
  input.LetGoOfAll();
  Frames(60);
  // Down first and then up again, each target measured from where she is by then.
  for (const float way : {-1.4f, 1.4f}) {
    const float target = X() + way;
    ysra->MoveToTarget({target, 0, 0}, false);
    Until([&] {
      // Her height must follow the slope all the way: at x = 6.8 she is 2.8 from the foot, which
      // gives 2.0.
      EXPECT_NEAR(Y(), (X() - 4) * 0.25f / 0.35f, 0.3f);
      return !ysra->AutoMovement();
    });
    EXPECT_NEAR(X(), target, 0.01f);
    Frames(60);
    EXPECT_EQ(ysra->movementState, State::OnSideStairs);
  }
}

TEST_F(StairsTest, AWalkToAFlightThatIsReplacedGivesHerPhysicsBack) {
  Build(18);
  Stand(3);
  ysra->onSideStairsState->StartStairMovement(SceneObject::FindByPath("Stairs")->GetComponent<Collider2D>(),
                                              false);
  ASSERT_TRUE(ysra->AutoMovement() && ysra->rigidBody2D->IsKinematic());
  // The second walk replaces the first before it arrives, so the first must undo its kinematic
  // body at once; no frame passes before the check.
  ysra->MoveToTarget({0, 0, 0}, false);
  EXPECT_TRUE(ysra->rigidBody2D->IsDynamic());
}

TEST_F(StairsTest, ASteepFlightIsEnteredFromItsTopStep) {
  Build(8);
  SceneObject& flight = *SceneObject::FindByPath("Stairs");
  flight.GetTransform().SetPosition(Vector2{4.8f, 0});
  flight.GetComponent<StairSide>()->stairType = StairSide::StairType::SteepStairs;
  Stand(9, top);
  // Called after the flight was moved and its type changed, so that the steps are made from the
  // new values.
  flight.GetComponent<StairSide>()->CreateStairs();
  input.Push("Horizontal", -1);
  Until([&] { return ysra->movementState == State::OnSideStairs; });
  // The flight has eight steps, so index 8 is the uppermost point; a lower one would mean that she
  // was pulled down into the flight.
  EXPECT_EQ(ysra->onSideStairsState->currentStepPointIndex, 8);
}
