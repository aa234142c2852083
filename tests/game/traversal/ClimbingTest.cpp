// Ladders, ledges, rails and fences: their actions and their unusual ends.
#include "game/player/states/PlayerStateJumping.h"
#include "game/traversal/fences/PlayerStateOnFence.h"
#include "game/traversal/ladders/ClimbArea.h"
#include "game/traversal/ladders/PlayerStateClimbing.h"
#include "game/traversal/rails/InteractableLedgeAreaTrigger.h"
#include "tests/support/TraversalWorld.h"

using namespace VesperinYsra;

class ClimbingTest : public TraversalWorld {
 public:
  // Stops at the first position within 0.31 of the height, then gives her 40 frames to come to
  // rest. Climbing to 1.5 from the ground therefore lets go just above 1.19.
  void ClimbTo(float height) {
    Push("Vertical", height > Place().y ? 1 : -1, [&] { return std::abs(Place().y - height) < 0.31f; });
    Frames(40);
  }
};

TEST_F(ClimbingTest, ALaddersActionsRunOncePerPassage) {
  int up = 0, down = 0, fromBottom = 0, fromTop = 0, atTop = 0, atBottom = 0;
  ClimbArea& ladder = Way<ClimbArea>("Ladder");
  // The step actions belong to this one step and run when she passes it, not on every step.
  ladder.triggeringStepNumber = 3;
  ladder.actionsOnStepUp = Counting(up);
  ladder.actionsOnStepDown = Counting(down);
  ladder.actionsOnStartBottom = Counting(fromBottom);
  ladder.actionsOnStartTop = Counting(fromTop);
  ladder.actionsOnReachedTop = Counting(atTop);
  ladder.actionsOnReachedBottom = Counting(atBottom);
  // Listed in the order in which a climb up and back down should raise them, so a wrong count
  // shows which part of the passage failed.
  const auto counts = [&] { return std::vector{fromBottom, up, atTop, fromTop, down, atBottom}; };

  StartAt("AtLadder");
  for (int passage = 1; passage <= 2; ++passage) {
    Push("Vertical", 1, [&] { return Place().y > 4.4f; });
    // On the way up in passage 1 this is 1, 1, 1, 0, 0, 0. The descent then brings all six to the
    // number of the passage.
    EXPECT_EQ(counts(), (std::vector{passage, passage, passage, passage - 1, passage - 1, passage - 1}));
    Push("Vertical", -1, [&] { return Place().y < 0.1f && ysra->movementState == State::Idle; });
    EXPECT_EQ(counts(), std::vector(6, passage));
  }

  Frames(20);
  input.Press("Jump");
  Until(State::Climbing);
  // Two passages have made two starts at the bottom and two at the top. Catching the ladder in a
  // jump must leave that sum at 4.
  EXPECT_EQ(fromBottom + fromTop, 4) << "caught in the air, it runs no start actions";
}

TEST_F(ClimbingTest, LaddersAreCaughtInPassingAndThenUpOrDownWins) {
  struct Case {
    // "from" is the sideways distance to the ladder, "height" the level she starts on and "stick"
    // the direction she runs in, towards the ladder.
    const char* ladder;
    float from, height, stick;
  };
  for (const Case& c : std::initializer_list<Case>{{"Ladder", -3, 0, 1},
                                                   {"Ladder", 3, 4.5f, -1},
                                                   {"MiddleLadder", -3, 0, 1},
                                                   {"MiddleLadder", 3, 0, -1},
                                                   {"MiddleLadder", -1.5f, 4.5f, 1},
                                                   {"MiddleLadder", 3, 4.5f, -1}}) {
    SCOPED_TRACE(c.ladder + (" from " + std::to_string(c.from) + ", " + std::to_string(c.height)));
    StartAt("AtLadder");
    ysra->transform->SetPosition(Vector2{Way(c.ladder).GetTransform().Position().x + c.from, c.height});
    Frames(20);
    input.Push("Horizontal", c.stick);
    // She is already running when up or down is added. The sideways push stays held, so it
    // competes with the climb for the whole way.
    Frames(5);
    input.Push("Vertical", c.height > 0 ? -1 : 1);
    Until([&] { return ysra->movementState == State::Climbing; }, 3);
    // It isn't enough to leave the ladder: she must get off at the other end, more than 4.4 from
    // the level she started on.
    Until([&] { return ysra->movementState != State::Climbing && std::abs(Place().y - c.height) > 4.4f; });
  }
}

TEST_F(ClimbingTest, ATouchWhileWalkIsHeldDoesNotLetHerClimbOnByHerself) {
  // The touch comes either before the stick is pushed or while she is already catching the ladder.
  // In the second case the stick isn't pushed again, so the push from before the touch has to
  // carry on.
  for (const bool isOnItsWay : {false, true}) {
    SCOPED_TRACE(isOnItsWay);
    StartAt("AtLadder");
    input.Use(TestDevices::Kind::Gamepad);
    input.Hold("Walk");
    if (isOnItsWay) {  // she catches the ladder before the gamepad is heard again
      ysra->transform->SetPosition(Place() - Vector3{1, 0, 0});
      input.Push("Horizontal", 0.7f);
      input.Push("Vertical", 0.7f);
      Frames(2);
    }
    Input::PutFinger(1, {300, 700});
    Input::LiftFinger(1);
    Frames(5);
    if (!isOnItsWay) input.Push("Vertical", 1);
    Until([&] { return Place().y > 1; });
    input.LetGoOfAll();
    // The first second lets a step that has begun come to its end. After that the height must not
    // change at all, hence the exact comparison.
    Frames(60);
    const float height = Place().y;
    Frames(60);
    EXPECT_EQ(Place().y, height);
  }
}

// A thumb that drags her past them drifts a little.
TEST_F(ClimbingTest, ADriftingThumbRunsPastALadder) {
  StartAt("AtMiddleLadder");
  ysra->transform->SetPosition(Place() - Vector3{3, 0, 0});
  const float start = Place().x;
  // The upward share is well below the sideways one, unlike the even 0.7 and 0.7 that catches a
  // ladder in the test above. From 3 units before her starting place, 5 units of running take her
  // 2 past it.
  input.Push("Vertical", 0.4f);
  input.Push("Horizontal", 0.9f);
  Until([&] { return Place().x > start + 5; }, 3);
}

TEST_F(ClimbingTest, AnEndWhoseTriggerIsOffKeepsHerOnTheLadder) {
  StartAt("AtLadder");
  Push("Vertical", 1, State::Climbing);
  // The bottom stays off while the top is tried. Four seconds of pushing are ample to cover the
  // ladder, so she is held at the end and not just still climbing.
  for (const auto& [end, push] : {std::pair{"Ladder/Bottom", -1.0f}, {"Ladder/Top", 1.0f}}) {
    Way(end).SetActive(false);
    input.Push("Vertical", push);
    Frames(4 * 60);
    EXPECT_EQ(ysra->movementState, State::Climbing) << end;
  }
  // The push is still held, so switching the trigger on is enough to let her off without a new
  // input.
  Way("Ladder/Top").SetActive(true);
  Until([&] { return Place().y > 4.4f; });
}

TEST_F(ClimbingTest, AReplacedWalkPutsHerOnNothing) {
  for (const char* start : {"AtLadder", "AtMiddleLadder", "AtStairs", "AtBridge"}) {
    StartAt(start);
    input.Push("Vertical", 1);
    // Pushing up first makes her walk to the starting point by herself. The new target replaces
    // that walk before it arrives, and what was to follow the arrival, such as getting on the
    // ladder, must be dropped with it.
    Until([&] { return ysra->AutoMovement(); });
    ysra->MoveToTarget(Place() - Vector3{3, 0, 0}, false);
    Until([&] { return !ysra->AutoMovement(); });
    Frames(10);
    EXPECT_EQ(ysra->movementState, State::Idle) << start;
  }
}

TEST_F(ClimbingTest, AJumpOffThatIsLockedMeanwhileLetsHerFall) {
  StartAt("AtLadder");
  ClimbTo(1.5f);
  input.Push("Horizontal", -1);
  Until([&] { return Animation() == "Ysra_ladder_lookout_idle"; });
  input.Press("Jump");
  Until([&] { return ysra->climbingState->jumpingOff; });
  input.LetGoOfAll();
  // The lock falls between the decision to jump off and the jump itself. She has let go by then,
  // so she has to fall instead of staying in a jump that can't begin.
  ysra->jumpingState->SetJumpLocked(true);
  Until(State::Falling);
  Until(State::Idle);
}

TEST_F(ClimbingTest, WhileATalkHoldsHerSheStaysWhereSheHangs) {
  // The returned function runs after this lambda has ended, so it holds copies of the direction
  // and the state. References to them would dangle.
  const auto pushesTo = [&](float way, State state) { return [=, this] { Push("Vertical", way, state); }; };
  const auto jumps = [&] {
    input.Press("Jump");
    Until(State::Hanging);
  };
  const std::tuple<const char*, State, std::function<void()>> places[] = {
      {"AtLadder", State::Climbing, pushesTo(1, State::Climbing)},
      {"BelowBalcony", State::Hanging, jumps},
      {"OnRail", State::OnLedge, pushesTo(-1, State::OnLedge)},
  };
  for (const auto& [start, state, getThere] : places) {
    StartAt(start);
    getThere();
    // The movement that got her there must be over before the place is noted, or its rest would
    // count as drift.
    Frames(90);
    const Vector3 place = Place();
    ysra->LockPlayingEventMovement(*ysra, true);
    // Without the lock these buttons and the push up could make her jump off, climb or pull
    // herself up.
    for (const char* button : {"Jump", "Interact"}) {
      input.Press(button);
      Frames(30);
    }
    input.Push("Vertical", 1);
    Frames(60);
    EXPECT_EQ(ysra->movementState, state) << start;
    EXPECT_NEAR(Distance(Place(), place), 0, 0.01f) << start;
    input.LetGoOfAll();
    // Each place unlocks again with the same owner that locked, as the next one has to be reached
    // by normal input.
    ysra->UnlockPlayingEventMovement(*ysra);
  }
}

TEST_F(ClimbingTest, ALedgeCaughtWhileRisingIsGlidedTo) {
  StartAt("BelowBalcony");
  input.Press("Jump");
  Until([&] { return ysra->movementState == State::MovementTransition && Place().y > 0.1f; });
  const float caught = Place().y;
  Frames(5);
  // The floor of the balcony is at 3.5 and she hangs 2.25 below it, at 1.25. She must have been
  // caught below 1.2, which shows that the glide covered a real distance.
  EXPECT_NEAR(Place().y, 3.5f - 2.25f, 0.001f);
  EXPECT_LT(caught, Place().y - 0.05f);
}

TEST_F(ClimbingTest, ARailWithoutAWayUpIsUsedOncePerPushAndEndsAtItsEnd) {
  int uses = 0;
  auto& rail = Way<InteractableLedgeAreaTrigger>("Rail/Grip");
  rail.canPullUp = false;
  StartAt("OnRail");
  Push("Vertical", -1, State::OnLedge);
  // Set only now, so that getting onto the rail isn't counted. The push is then held for half a
  // second and must still count once.
  rail.triggerEventActionsWhenTriggered = Counting(uses);
  input.Push("Vertical", 1);
  Frames(30);
  EXPECT_EQ(uses, 1);
  EXPECT_EQ(ysra->movementState, State::OnLedge);
  input.LetGoOfAll();
  Push("Horizontal", 1, State::Falling);
  EXPECT_NEAR(Place().x, 49.24f, 0.1f);
}

TEST_F(ClimbingTest, LandingOnARailingWithHerBackToTheDropSheStepsDownOnTheFloor) {
  StartAt("OnBalcony");
  ysra->FlipCharacter();
  // She is dropped from above the railing, already falling and facing away from the drop, so both
  // the animation and the state are set to match.
  ysra->transform->SetPosition(Vector3{19.9f, 5.5f, 0});
  ysra->characterAnimator->Play("Ysra_fall");
  ysra->SetMovementState(State::Falling);
  Until(State::OnFence);
  Frames(2);
  EXPECT_EQ(Animation(), "Ysra_fence_hang_stand");
  // Two frames can't have played this much of the clip, so it was entered near its end: she lands
  // standing and skips the part where she pulls herself up.
  EXPECT_GT(ysra->characterAnimator->StateTime(), 0.7f);
  Until(State::Idle);
  EXPECT_NEAR(Place().y, 3.5f, 0.02f);
  EXPECT_LT(Place().x, 19.6f);
}
