/*
 * Plays Ysra on the ground by keys and stick and checks the state, clip and place that result. The
 * tests build their floor from blocks, stand her on it and hold input over counted frames, since
 * much of what they check is a matter of timing. Held input stays until it is let go, so loops
 * release it and let her settle before the next case. MarkRightEnd adds the trigger that makes the
 * end of a block a place to balance.
 */
#include "tests/support/PlayerWorld.h"

#include "game/player/edges/EdgeArea.h"

using namespace VesperinYsra;

class GroundTest : public PlayerWorld {
 public:
  /// The end of a block, marked as a place to balance.
  EdgeArea& MarkRightEnd(SceneObject& block) {
    const Ref<BoxCollider2D> ground = block.GetComponent<BoxCollider2D>();
    SceneObject& edge = SceneObject::Create("Edge");
    // Inactive until the collider, the snapper and the area are there, so that they come to life
    // together.
    edge.SetActive(false);
    edge.SetLayer(Layers::Number("InteractableArea"));
    // The box is centred 0.3 in from the top right corner and is 0.6 wide, so it covers the last
    // 0.6 of the block. For a block that ends at x = 2 it reaches from 1.4 to 2.
    edge.GetTransform().SetPosition(ground->Bounds().max - Vector2{0.3f, 0.3f});
    BoxCollider2D& box = edge.AddComponent<BoxCollider2D>();
    box.isTrigger = true;
    box.size = {0.6f, 0.6f};
    edge.AddComponent<EdgeSnapper>().snappedCollider = ground;
    EdgeArea& area = edge.AddComponent<EdgeArea>();
    area.hasEdgeStop = true;
    edge.SetActive(true);
    return area;
  }
};

TEST_F(GroundTest, AKeyMovesHerAtOnceAndLettingGoStopsHerOnHerFeet) {
  Block(-50, 0, 100, 1);
  Stand(0);
  const float start = X();
  input.Push("Horizontal", 1);
  // Until returns the frames it took: she may need two at most.
  EXPECT_LE(Until([&] { return X() > start; }), 2);
  Until([&] { return Animation() == "Ysra_run"; });
  EXPECT_EQ(ysra->movementState, State::Running);
  Frames(60);
  // Measured after a second of running, so the start does not lower the speed.
  const float before = X();
  Frames(60);
  EXPECT_NEAR(X() - before, 4.6f, 0.4f);

  input.LetGo("Horizontal");
  const float letGo = X();
  Until([&] { return Animation() == "Ysra_idle_alert"; }, 1);
  EXPECT_LT(X() - letGo, 1.5f);
  const float rest = X();
  Frames(30);
  // Compared exactly: once the idle clip plays she must not creep at all.
  EXPECT_EQ(X(), rest);
  EXPECT_NEAR(Y(), 0, 0.02f);
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(GroundTest, TheStickAndTheButtonsChooseHowSheMoves) {
  Block(-200, 0, 400, 1);
  Stand(0);
  input.Use(TestDevices::Kind::Gamepad);
  struct Case {
    const char* what;
    float stick;
    const char* button;
    bool canRun, canSprint;
    State expected;
  };
  // Sprinting needs both permissions: with canRun off she walks, although canSprint is on and the
  // button is held.
  for (const Case& c : std::initializer_list<Case>{
           {"a light push", 0.5f, nullptr, true, true, State::Walking},
           {"a full push", 1, nullptr, true, true, State::Running},
           {"a full push, going slowly", 1, "Walk", true, true, State::Walking},
           {"sprinting", 1, "Sprint", true, true, State::Sprinting},
           {"sprinting is not allowed", 1, "Sprint", true, false, State::Running},
           {"running is not allowed", 1, "Sprint", false, true, State::Walking},
           {"a touch of the stick", 0.15f, nullptr, true, true, State::Idle},
       }) {
    // Both permissions are set in each case, because they would otherwise carry over from the one
    // before.
    ysra->groundState->SetCanRun(c.canRun);
    ysra->groundState->canSprint = c.canSprint;
    input.Push("Horizontal", c.stick);
    if (c.button) input.Hold(c.button);
    Frames(60);
    EXPECT_EQ(ysra->movementState, c.expected) << c.what;
    input.LetGoOfAll();
    Until([&] { return ysra->movementState == State::Idle; }, 1);
  }
}

TEST_F(GroundTest, ASlippingThumbDoesNotEndARun) {
  Block(-50, 0, 100, 1);
  Stand(0);
  input.Push("Horizontal", 1);
  Frames(60);
  input.LetGo("Horizontal");
  Frames(3);
  // The run outlasts the release by three frames and ends in the fourth.
  EXPECT_EQ(ysra->movementState, State::Running);
  Frames();
  EXPECT_EQ(ysra->movementState, State::Idle);

  input.Use(TestDevices::Kind::Gamepad);
  input.Push("Horizontal", 1);
  Frames(60);
  input.Push("Horizontal", 0.5f);
  Frames(9);
  // Easing the stick from running to walking is given longer than letting go of a key: nine frames
  // still run, the tenth walks.
  EXPECT_EQ(ysra->movementState, State::Running);
  Frames();
  EXPECT_EQ(ysra->movementState, State::Walking);
}

TEST_F(GroundTest, SheTurnsOnceWhateverSheDid) {
  Block(-100, 0, 200, 1);
  Stand(0);
  for (const char* manner : {"", "Walk", "Sprint"}) {
    if (*manner) input.Hold(manner);
    for (const float way : {1.0f, -1.0f, 1.0f}) {
      input.Push("Horizontal", way);
      Until([&] { return ysra->facingRight == (way > 0); }, 1);
      // Long enough for a second, unwanted turn to show before the facing is checked again.
      Frames(50);
      EXPECT_EQ(ysra->facingRight, way > 0) << manner;
      // The facing is held twice, in the flag and in the sign of the scale, and the two must
      // agree.
      EXPECT_GT(way * ysra->transform->LocalScale().x, 0);
    }
    input.LetGoOfAll();
    Frames(60);
  }
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(GroundTest, SheKeepsTheGroundUnderHerFeetOverHills) {
  Block(-20, 0, 80, 1);
  SceneObject& hill = SceneObject::Create("Hill");
  // The left slope rises 1.8 over 5 and the right one over 3, so the way back climbs the steeper
  // side.
  hill.AddComponent<PolygonCollider2D>().points = {{3, 0}, {8, 1.8f}, {11, 1.8f}, {14, 0}};
  Stand(0);
  for (const char* manner : {"Walk", "", "Sprint"}) {
    if (*manner) input.Hold(manner);
    for (const float way : {1.0f, -1.0f}) {
      input.Push("Horizontal", way);
      float highest = 0;
      Until(
          [&] {
            // Checked in every frame of the crossing, as she could leave the ground for a moment
            // at the crest and be back on it by the end.
            EXPECT_TRUE(ysra->grounded) << manner << " at " << X();
            highest = std::max(highest, Y());
            return way > 0 ? X() > 17 : X() < 0;
          },
          20);
      EXPECT_NEAR(highest, 1.8f, 0.1f);
    }
    input.LetGoOfAll();
    Frames(60);
  }
}

TEST_F(GroundTest, AWallStopsHerWithoutARunOnTheSpot) {
  Block(-10, 0, 20, 1);
  // The top is at 3 and the block is 3 high, so the wall stands on the floor with its face at x =
  // 3.
  Block(3, 3, 1, 3);
  Stand(0);
  input.Push("Horizontal", 1);
  Frames(180);
  // The key is still held. Idle with the pushing clip is what tells a stop at the wall from
  // running on the spot.
  EXPECT_EQ(ysra->movementState, State::Idle);
  EXPECT_EQ(Animation(), "Ysra_push_wall");
  EXPECT_LT(X(), 3);
  input.Push("Horizontal", -1);
  Until([&] { return X() < 1; }, 3);
}

TEST_F(GroundTest, AtAnEdgeSheBalancesAndTheHandsDecide) {
  SceneObject& roof = Block(-10, 0, 12, 1);
  Block(-10, -3, 30, 1);
  EdgeArea& edge = MarkRightEnd(roof);
  Stand(0);
  input.Hold("Walk");
  input.Push("Horizontal", 1);
  Until([&] { return Animation() == "Ysra_balancing_start"; });
  // Let go while the balancing begins, so that she stays on the edge instead of being pushed over
  // it.
  input.LetGo("Horizontal");
  Until([&] { return Animation() == "Ysra_balancing"; });
  Frames(30);
  EXPECT_NEAR(X(), edge.GetEdgeSnapXValue(), 0.01f);
  EXPECT_TRUE(ysra->groundState->OnEdge());

  input.Push("Horizontal", -1);
  Until([&] { return X() < 1; });
  // Shows that she walked back along the roof and did not drop to the floor at -3.
  EXPECT_EQ(Y() > -0.1f, true);
  EXPECT_FALSE(edge.resetArea);

  input.Push("Horizontal", 1);
  Until([&] { return Animation() == "Ysra_balancing"; });
  Until([&] { return ysra->movementState == State::Falling; });  // she goes on pushing
  // The height is needed as well, since being grounded could also mean the roof.
  Until([&] { return ysra->grounded && Y() < -2.9f; });
  input.LetGoOfAll();
  Until([&] { return Animation() == "Ysra_idle_alert"; });
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(GroundTest, SheCanJumpInEachFrameOfATurn) {
  Block(-50, 0, 100, 1);
  Stand(0);
  input.Use(TestDevices::Kind::Gamepad);
  struct Case {
    const char* turn;
    float stick;
    const char* button;
    float runUp;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"Ysra_turn", 1, nullptr, 0},
           {"Ysra_walk_turn", 0.5f, nullptr, 1},
           {"Ysra_run_turn", 1, nullptr, 1},
           {"Ysra_sprint_turn", 1, "Sprint", 1},
           {"Ysra_sneak_turn", 0.3f, nullptr, 1},
       }) {
    // Jumps one frame later in each round. The first round that finds the turn already over clears
    // turns, but is still checked to its end.
    for (int frame = 0, turns = true; turns; ++frame) {
      SCOPED_TRACE(c.turn + (" in frame " + std::to_string(frame)));
      ysra->transform->SetPosition(Vector2{0, 0});
      // Read anew in each round, because the turn before has left her facing the other way.
      const float forward = ysra->facingRight ? 1 : -1;
      if (c.button) input.Hold(c.button);
      if (c.runUp > 0) input.Push("Horizontal", forward * c.stick);
      // A run-up of 0 gives no frames, so that case turns from standing.
      Frames(int(c.runUp * 60));
      input.Push("Horizontal", -forward * c.stick);
      Until([&] { return Animation() == c.turn; }, 0.5f);
      Frames(frame);
      turns = Animation() == c.turn;
      input.Press("Jump");
      Frames(3);
      EXPECT_EQ(ysra->movementState, State::Jumping) << Animation();
      EXPECT_EQ(ysra->facingRight, forward < 0);
      const float start = X();
      input.LetGoOfAll();
      Until([&] { return ysra->grounded && Animation() == "Ysra_idle_alert"; }, 3);
      // Counts the way towards her new side as positive: having faced right, a jump from 2 to 1
      // gives 1. She may slip back by 0.3 at most.
      EXPECT_GE((start - X()) * forward, -0.3f);
    }
  }
}

TEST_F(GroundTest, InWindSheJumpsAndGoesOnAgainstIt) {
  Block(-50, 0, 100, 1);
  Stand(0);
  ysra->characterAnimator->SetBool("WindMovement", true);
  for (const float stick : {0, 1, -1}) {
    input.Push("Horizontal", stick);
    Frames(90);
    // The leaning clip depends on the stick, so it is remembered and must return after the landing
    // while the stick is still held.
    const std::string leaning = Animation();
    EXPECT_TRUE(leaning.starts_with("Ysra_wind_")) << leaning;
    input.Press("Jump");
    Until([&] { return Y() > 1; }, 1);
    Until([&] { return Animation() == leaning; }, 2);
  }
}
