#include "game/player/Wings.h"
#include "game/player/modifiers/AnimationSetModifiers.h"
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"
#include "tests/support/PlayerWorld.h"

using namespace VesperinYsra;

class WalkThereTest : public PlayerWorld {
 public:
  void SetUp() override {
    PlayerWorld::SetUp();
    Block(-50, 0, 100, 1);
    Stand(0);
    ysra->ArrivedAtTarget.Add(ysra, [this](Character&) { ++arrivals; });
  }
  /// As a script pushes the stick.
  static void Emulate(float value, float seconds) {
    using Action = InputEmulation::Action;
    InputManager::Instance->RegisterEmulatedInput(
        std::make_shared<Action>(Action::InputType::Axis, "Horizontal", value, seconds));
  }
  int arrivals = 0;
};

TEST_F(WalkThereTest, SheArrivesExactlyAndThenStands) {
  for (const float x : {5.0f, -2.0f, -2.1f, 0.5f}) {
    arrivals = 0;
    ysra->MoveToTarget({x, 7, 3}, false);
    Until([&] { return arrivals == 1; }, 6);
    EXPECT_EQ(X(), x);
    Until([&] { return Animation() == "Ysra_idle_alert"; }, 1);
    EXPECT_NEAR(X(), x, 0.02f);
    EXPECT_EQ(ysra->movementState, State::Idle);
  }
}

TEST_F(WalkThereTest, InDisguiseSheMakesNoGesturesOnTheWay) {
  ysra->dressUpBehaviour->Activate();
  Frames(2);
  EXPECT_FALSE(ysra->dressUpBehaviour->GesturesAreBlocked());
  ysra->MoveToTarget({3, 0, 0}, false);
  Frames(10);
  EXPECT_TRUE(ysra->dressUpBehaviour->GesturesAreBlocked());
}

TEST_F(WalkThereTest, WhatFollowsBelongsToOneWalk) {
  std::vector<std::string> told;
  auto tell = [&](const char* lever) {
    return [&told, lever](bool arrived) {
      told.push_back(std::string(lever) + (arrived ? " reached" : " missed"));
    };
  };
  ysra->WalkThere(*ysra, {10, 0, 0}, tell("first"));
  Frames(30);
  ysra->WalkThere(*ysra, {1, 0, 0}, tell("second"));
  Until([&] { return arrivals == 1; }, 6);
  ysra->MoveToTarget({3, 0, 0}, false);  // somebody else's walk
  Until([&] { return arrivals == 2; }, 6);
  EXPECT_EQ(told, (std::vector<std::string>{"first missed", "second reached"}));
}

TEST_F(WalkThereTest, StartedInTheAirItWaitsForTheLanding) {
  input.Press("Jump");
  Until([&] { return Y() > 1; }, 1);
  ysra->MoveToTarget({3, 0, 0}, false);
  Until([&] { return arrivals == 1; }, 6);
  EXPECT_EQ(X(), 3);

  ysra->wings->hasWings = true;
  ysra->transform->SetPosition(Vector2{3, 9});
  Until([&] { return ysra->movementState == State::SoftFall; }, 3);
  ysra->MoveToTarget({0, 0, 0}, false);
  Until([&] { return arrivals == 2; }, 6);
}

TEST_F(WalkThereTest, SheArrivesOnTheGroundAlsoWhereThatGivesWayAtTheLastStep) {
  Block(-50, 4, 52, 1);
  SceneObject& trapDoor = Block(2, 4, 6, 1);
  ysra->transform->SetPosition(Vector2{0, 4});
  Frames(30);
  bool isOnGround = false;
  ysra->ArrivedAtTarget.Add(ysra, [&](Character&) { isOnGround = ysra->grounded; });
  ysra->MoveToTarget({3, 0, 0}, false);
  Until([&] { return X() > 2.92f; });
  Destroy(Ref<SceneObject>(trapDoor));
  Until([&] { return arrivals == 1; });
  EXPECT_TRUE(isOnGround);
}

TEST_F(WalkThereTest, StoppedInAFallSheFallsOn) {
  Block(-50, 5, 52, 1);
  ysra->transform->SetPosition(Vector2{0, 5});
  Frames(30);
  ysra->MoveToTarget({10, 0, 0}, false);
  Until([&] { return ysra->movementState == State::Falling; }, 3);
  ysra->StopAutomovement();
  Until([&] { return ysra->grounded && ysra->movementState == State::Idle; }, 1.5f);
  EXPECT_EQ(arrivals, 0);
}

TEST_F(WalkThereTest, UnderALockItEndsStanding) {
  for (const bool isStopped : {false, true}) {
    ysra->MoveToTarget({X() + 4, 0, 0}, true, true, false);
    input.Push("Horizontal", 1);
    Frames(20);
    ysra->LockPlayingEventMovement(*ysra, true);
    if (isStopped) ysra->StopAutomovement();
    Until([&] { return !ysra->AutoMovement(); }, 3);
    Until([&] { return Animation() == "Ysra_idle_alert"; }, 1);
    EXPECT_EQ(ysra->movementState, State::Idle);
    ysra->UnlockPlayingEventMovement(*ysra);
    input.LetGoOfAll();
  }
}

TEST_F(WalkThereTest, StoppedInATramSheStandsAndStaysThere) {
  ysra->tramBehaviour->Activate();
  ysra->MoveToTarget({10, 0, 0}, false);
  Frames(30);
  ysra->StopAutomovement();
  Until([&] { return Animation() == "Ysra_idle_alert"; }, 1);
  const float rest = X();
  input.Push("Horizontal", 1);
  Frames(30);
  EXPECT_EQ(X(), rest);
  ysra->tramBehaviour->Deactivate();
  Until([&] { return X() > rest + 1; }, 2);
}

TEST_F(WalkThereTest, TurnedByAScriptOnTheWaySheStillArrives) {
  for (const bool withClip : {false, true}) {
    arrivals = 0;
    ysra->MoveToTarget({X() + 4, 0, 0}, false);
    Frames(20);
    withClip ? ysra->SetFlip(true) : ysra->FlipCharacter();
    Until([&] { return arrivals == 1; }, 3);
  }
}

TEST_F(WalkThereTest, WhatStaysInHerWayEndsTheWalk) {
  for (const bool opens : {true, false}) {
    arrivals = 0;
    const Ref<SceneObject> gate = Block(X() + 1.5f, 3, 0.5f, 3);
    ysra->MoveToTarget({X() + 4, 0, 0}, false);
    Frames(150);
    EXPECT_TRUE(ysra->AutoMovement());
    if (opens) Destroy(gate);
    Until([&] { return !ysra->AutoMovement() && ysra->StateUpdateAllowed(); });
    Frames(2);
    EXPECT_EQ(arrivals, opens);
  }
}

TEST_F(WalkThereTest, APausedWalkGoesOn) {
  ysra->MoveToTarget({6, 0, 0}, false);
  Until([&] { return X() > 2; });
  ysra->PauseAutoMovement();
  Frames(2);
  const float rest = X();
  Frames(60);
  EXPECT_EQ(X(), rest);
  ysra->ResumeAutomovement();
  Until([&] { return arrivals == 1; }, 6);
}

TEST_F(WalkThereTest, AnEmulatedStickWinsUntilItEnds) {
  ysra->LockMovement(false);
  input.Push("Horizontal", -1);
  Emulate(1, 2);
  Frames(110);
  EXPECT_GT(X(), 4);
  EXPECT_TRUE(ysra->facingRight);
  Frames(60);
  const float x = X();
  Frames(60);
  EXPECT_EQ(X(), x);  // the script is over, and she is still locked
  ysra->UnlockMovement();
  Until([&] { return X() < x - 1; }, 2);  // now her own input counts again
}
