/*
 * Sends Ysra into the air by the jump button, by running off a floor or by lifting her transform,
 * then checks how she comes down. A test lays its blocks first, puts her on them with Stand, and
 * then alternates between input and waiting. The waits follow her movement state or her animation,
 * which change at different moments, so a test waits for the state to be left before it waits for
 * the one that ends the fall. Where a test loops, it lets her come to rest before the next round.
 */
#include "game/player/Wings.h"
#include "game/player/edges/EdgeArea.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/world/platforms/Platform_PressurePlate.h"
#include "tests/support/PlayerWorld.h"

using namespace VesperinYsra;

class AirTest : public PlayerWorld {
 public:
  // Returns the highest Y reached, not the rise above the start. The two are equal for callers
  // whose floor lies at 0.
  float Jump() {
    input.Press("Jump");
    float highest = Y();
    // She is still in her old state in the frame of the press. Without this wait the next one
    // would end at once, as that state is neither Jumping nor Falling.
    Until([&] { return ysra->movementState == State::Jumping; }, 0.2f);
    Until(
        [&] {
          highest = std::max(highest, Y());
          return ysra->movementState != State::Jumping && ysra->movementState != State::Falling;
        },
        3);
    return highest;
  }
};

TEST_F(AirTest, SheJumpsUpFromRestAndForwardFromARun) {
  Block(-50, 0, 100, 1);
  Stand(0);
  EXPECT_NEAR(Jump(), 1.8f, 0.15f);
  EXPECT_NEAR(X(), 0, 0.01f);
  EXPECT_NEAR(Y(), 0, 0.02f);

  input.Push("Horizontal", 1);
  Frames(60);
  const float start = X();
  // The key is still held, so this jump is lower than the one from rest but carries her more than
  // 5.5 forward.
  EXPECT_NEAR(Jump(), 1, 0.15f);
  EXPECT_GT(X() - start, 5.5f);
  Frames(20);
  EXPECT_EQ(ysra->movementState, State::Running);  // she lands running
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(AirTest, ALowCeilingEndsAJumpOnTheGround) {
  Block(-10, 0, 20, 1);
  for (const float height : {2.15f, 2.3f, 2.6f, 3.2f}) {
    // A block is given by its top and is 1 thick here, so height + 1 puts its underside at height:
    // 2.15 gives a block from 2.15 to 3.15.
    SceneObject& ceiling = Block(-10, height + 1, 20, 1);
    // She is made once, under the first ceiling, and stays for the other three.
    if (!ysra) Stand(0);
    Jump();
    Until([&] { return Animation() == "Ysra_idle_alert"; }, 2);
    Frames(5);
    EXPECT_NEAR(Y(), 0, 0.02f) << height;
    Destroy(ceiling);
    Frames(5);
  }
}

TEST_F(AirTest, TheLandingTellsOfTheHeight) {
  Block(-100, 0, 200, 1);
  Stand(0);
  Jump();  // the very first landing only puts her on her feet
  Until([&] { return Animation() == "Ysra_idle_alert"; }, 2);
  struct Case {
    float height;
    const char* landing;
  };
  for (const Case& c : {Case{1.2f, "Ysra_land_light"}, {3, "Ysra_land_soft"}, {8, "Ysra_land_hard"}}) {
    // Lifting her without a jump makes the height of the fall exactly known.
    ysra->transform->SetPosition(Vector2{X(), c.height});
    // She is still Idle from the round before, so waiting for Idle alone would pass before she has
    // fallen.
    Until([&] { return ysra->movementState == State::Falling; }, 0.2f);
    Until([&] { return ysra->movementState == State::Idle; }, 3);
    EXPECT_NEAR(ysra->fallingState->landingDistanceY, c.height, 0.35f);
    Until([&] { return Animation() == c.landing; }, 0.1f);
    Until([&] { return Animation() == "Ysra_idle_alert"; }, 2);
  }
}

TEST_F(AirTest, NoRunLeadsOverAnEdgeWithoutAFall) {
  Block(-20, 0, 25, 1);
  Block(-20, -3, 60, 1);
  Stand(0);
  input.Push("Horizontal", 1);
  // The upper floor ends at x = 5 and the lower one lies 3 below it. No jump is pressed, so the
  // fall comes from running alone.
  Until([&] { return ysra->movementState == State::Falling; });
  EXPECT_EQ(Animation(), "Ysra_run_over_edge");
  EXPECT_GT(X(), 5);
  Until([&] { return ysra->movementState == State::Running; });
  EXPECT_NEAR(Y(), -3, 0.1f);
}

TEST_F(AirTest, LockedInTheAirSheStillLands) {
  Block(-20, 0, 40, 1);
  Stand(0);
  // The second round shows that UnlockMovement gave the jump back: if she stayed locked, she would
  // not rise above 0.5 again.
  for (int landing = 0; landing < 2; ++landing) {
    input.Press("Jump");
    Until([&] { return Y() > 0.5f; }, 1);
    ysra->LockMovement(false);
    Until([&] { return ysra->grounded; }, 2);
    Frames(2);
    EXPECT_EQ(ysra->movementState, State::Idle);
    ysra->UnlockMovement();
    Until([&] { return Animation() == "Ysra_idle_alert"; }, 2);
  }
}

TEST_F(AirTest, WingsCatchAHeavyFallAboveTheGround) {
  Block(-20, 0, 40, 1);
  Stand(0);
  ysra->wings->hasWings = true;
  ysra->transform->SetPosition(Vector2{0, 6});
  Until([&] { return ysra->movementState == State::Falling; }, 1);
  Until([&] { return ysra->movementState == State::Idle; }, 3);
  // The state before Idle tells whether wings came between: after a soft fall it would not be
  // Falling.
  EXPECT_EQ(ysra->previousMovementState, State::Falling) << "too low for wings";
  Until([&] { return Animation() == "Ysra_idle_alert"; }, 2);

  ysra->transform->SetPosition(Vector2{0, 9});
  Until([&] { return ysra->movementState == State::SoftFall; }, 3);
  EXPECT_GT(Y(), 1);
  Until([&] { return ysra->grounded; }, 2);
  // Velocity is negative on the way down, so this says that she lands slower than 4.
  EXPECT_GT(ysra->rigidBody2D->velocity.y, -4);
  Until([&] { return ysra->movementState == State::Idle; }, 2);
  Until([&] { return Animation() == "Ysra_idle_alert"; }, 1);

  ysra->transform->SetPosition(Vector2{0, 9});
  Until([&] { return ysra->movementState == State::SoftFall; }, 3);
  ysra->LockMovement(false);  // somebody begins to talk
  Until([&] { return Animation() == "Ysra_idle_alert"; }, 2);
  ysra->UnlockMovement();
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(AirTest, WingsCatchAFallOverStairsAndPlatesAsOverAnyFloor) {
  // The plate component sits on the floor itself, so the first fall ends on a pressure plate and
  // the second, at x = 11.5, on the stairs copied to x = 10.
  Block(-20, 0, 40, 1).AddComponent<Platform_PressurePlate>();
  Copy(Template::Named("props/side-stairs"), Vector3{10, 0, 0});
  Stand(0);
  ysra->wings->hasWings = true;
  for (const float x : {0.0f, 11.5f}) {
    ysra->transform->SetPosition(Vector2{x, 10});
    Until([&] { return ysra->movementState == State::SoftFall; }, 3);
    float lastHeight = Y(), landingSpeed = 0;
    const int frames = Until(
        [&] {
          // Keeps the speed of the last frame in which her height changed. A drop of 0.05 in a
          // frame gives 3 a second, and a frame at rest does not overwrite it with 0.
          if (lastHeight != Y()) landingSpeed = (lastHeight - Y()) * 60;
          lastHeight = Y();
          return ysra->grounded || ysra->movementState == State::OnSideStairs;
        },
        2);
    EXPECT_LT(frames, 30) << "she does not stop in mid-air";
    EXPECT_LT(landingSpeed, 4);
    Until([&] { return ysra->movementState != State::SoftFall; }, 2);
    Frames(60);
    EXPECT_EQ(ysra->movementState, x == 0 ? State::Idle : State::OnSideStairs);
  }
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(AirTest, UnderALedgeSheWalksToItsEndFirst) {
  Block(-20, 0, 40, 1);
  Block(1, 3.5f, 5, 0.4f);
  SceneObject& ledge = SceneObject::Create("Ledge");
  // The ledge is put together while inactive, so it is switched on with its tag, layer and trigger
  // in place.
  ledge.SetActive(false);
  ledge.SetTag("GrabableLeft");
  ledge.SetLayer(Layers::Number("InteractableArea"));
  ledge.GetTransform().SetPosition(Vector2{1.2f, 3.3f});
  ledge.AddComponent<BoxCollider2D>().size = {0.4f, 0.4f};
  ledge.GetComponent<BoxCollider2D>()->isTrigger = true;
  ledge.AddComponent<EdgeArea>();
  ledge.SetActive(true);
  Stand(1.5f);

  input.Press("Jump");
  Until([&] { return ysra->AutoMovement(); }, 0.2f);
  // Replaces the walk to the ledge's end that the jump press began. The second of waiting further
  // down would reveal a jump that was merely put off.
  ysra->MoveToTarget({3, 0, 0}, false);  // a lever wants her
  Until([&] { return X() == 3 && !ysra->AutoMovement(); }, 3);
  Frames(60);
  EXPECT_EQ(ysra->movementState, State::Idle) << "the jump was given up with its walk";

  ysra->MoveToTarget({1.5f, 0, 0}, false);
  Until([&] { return X() == 1.5f && !ysra->AutoMovement(); }, 3);
  Frames(60);
  input.Press("Jump");
  Until([&] { return ysra->movementState == State::Jumping; }, 3);
  EXPECT_EQ(ysra->jumpingState->currentJumpType, PlayerStateJumping::JumpType::JumpUpEdge);
  // The block above her begins at x = 1, so she has to stand left of it, at 0.76, to rise past its
  // end.
  EXPECT_NEAR(X(), 1 - 0.24f, 0.02f);
  EXPECT_TRUE(ysra->facingRight);
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(AirTest, ARunningJumpLandsWithoutAStumble) {
  Block(-10, 0, 60, 1);
  Stand(0);
  input.Push("Horizontal", 1);
  Frames(40);
  input.Press("Jump");
  Until([&] { return !ysra->grounded; });
  Until([&] { return ysra->rigidBody2D->velocity.y < 0; });
  std::string landing;
  for (int frame = 0; frame < 60; ++frame) {
    const float before = X();
    Frames();
    // A speed of 2.5 is about 0.042 a frame. One slower frame during the descent, the landing or
    // the run after it ends the test and names the clip that was playing.
    ASSERT_GT((X() - before) * 60, 2.5f) << Animation();
    if (landing.empty() && ysra->movementState == State::Running) landing = Animation();
  }
  EXPECT_EQ(landing, "Ysra_land_run");
}

TEST_F(AirTest, HerFirstJumpLandsLikeAnyOther) {
  Block(-10, 0, 20, 1);
  Stand(0);
  input.Press("Jump");
  Until([&] { return !ysra->grounded; });
  Until([&] { return ysra->movementState == State::Idle; });
  // Jumping and falling each keep a landing distance. The larger one is taken, so it does not
  // matter which state she landed from.
  EXPECT_GT(std::max(ysra->jumpingState->landingDistanceY, ysra->fallingState->landingDistanceY), 0.3f);
}
