#include "game/player/PlayerHold.h"

#include "tests/support/PlayerWorld.h"

using namespace VesperinYsra;

namespace {

/// Walks her to a place, and does everything to her that a hold can do.
class TestPassage : public Component {
 public:
  std::string said;

  Routine Walk(Ref<PlayerBehaviour> player, float x) {
    const bool arrived = co_await player->WalkTo({x, 0, 0});
    said += arrived ? "arrived " : "cancelled ";
  }
  Routine Pass(Ref<PlayerBehaviour> player) {
    PlayerHold hold(*this, player);
    hold.OnEnd([this] { said += "end"; });
    hold.OnInterrupted([this] { said += "interrupted "; });
    if (!co_await hold.WalkTo({2, 0, 0})) co_return;
    hold.BeginTransition();
    hold.Lock();
    hold.Hide();
    hold.DisablePhysics();
    hold.SetParent(transform);
    co_await Seconds(0.5f);
    said += "through ";
    hold.Release();
  }
};
COMPONENT(TestPassage, Component) {}

}  // namespace

class PlayerHoldTest : public PlayerWorld {
 public:
  void SetUp() override {
    PlayerWorld::SetUp();
    Block(-50, 0, 100, 1);
    Stand(0);
  }
  void ExpectFree() {
    Until([&] { return !ysra->PlayerLocked() && Animation() == "Ysra_idle_alert"; }, 3);
    EXPECT_TRUE(ysra->IsActiveAndEnabled());
    EXPECT_FALSE(ysra->transform->Parent());
    EXPECT_EQ(ysra->rigidBody2D->bodyType, BodyType::Dynamic);
    const float before = X();
    input.Push("Horizontal", 1);
    Frames(40);
    input.LetGoOfAll();
    EXPECT_GT(X(), before + 0.5f);
    Until([&] { return Animation() == "Ysra_idle_alert"; }, 2);
    ysra->transform->SetPosition({0, Y(), 0});
    Frames(2);
  }
};

TEST_F(PlayerHoldTest, AWalkAnswersOnlyForItself) {
  TestPassage &first = Make<TestPassage>(), &second = Make<TestPassage>();
  first.StartRoutine(first.Walk(ysra, 5));
  Frames(10);
  second.StartRoutine(second.Walk(ysra, 2));
  Until([&] { return !second.said.empty(); });
  EXPECT_EQ(first.said, "cancelled ");
  EXPECT_EQ(second.said, "arrived ");
  EXPECT_NEAR(X(), 2, 0.1f);

  second.StartRoutine(second.Walk(ysra, 5));
  Frames(10);
  ysra->StopAutomovement();
  Frames(2);
  EXPECT_EQ(second.said, "arrived cancelled ");
}

TEST_F(PlayerHoldTest, SheIsGivenBackHoweverTheHoldEnds) {
  struct Case {
    const char* how;
    std::function<void(TestPassage&)> act;
  };
  const Case cases[] = {
      {"routine stopped", [](TestPassage& passage) { passage.StopAllRoutines(); }},
      {"component disabled", [](TestPassage& passage) { passage.SetEnabled(false); }},
      {"object switched off", [](TestPassage& passage) { passage.object->SetActive(false); }},
      {"walked elsewhere",
       [&](TestPassage&) {
         ysra->MoveToTarget({1, 0, 0}, false);
       }},
      {"reset", [&](TestPassage&) { ysra->ResetMovementToDefault(); }}};
  for (const Case& c : cases) {
    for (const bool onTheWay : {true, false}) {
      SCOPED_TRACE(std::string(c.how) + (onTheWay ? " on the way" : " in the transition"));
      TestPassage& passage = Make<TestPassage>();
      passage.StartRoutine(passage.Pass(ysra));
      Until([&] { return onTheWay ? X() > 0.5f : ysra->movementState == State::MovementTransition; });
      c.act(passage);
      EXPECT_EQ(passage.said, "interrupted end");
      ExpectFree();
      EXPECT_EQ(passage.said, "interrupted end");
    }
  }

  TestPassage& passage = Make<TestPassage>();
  passage.StartRoutine(passage.Pass(ysra));
  Until([&] { return !passage.said.empty(); });
  EXPECT_EQ(passage.said, "through end");
  ExpectFree();
}

TEST_F(PlayerHoldTest, ADestroyedOwnerGivesHerBack) {
  TestPassage& passage = Make<TestPassage>();
  PlayerHold hold;
  hold.Take(passage, ysra);
  hold.BeginTransition();
  hold.SetParent(passage.transform);
  Destroy(*passage.object);
  const Ref<PlayerBehaviour> alive = ysra;
  Frames(2);
  ASSERT_TRUE(alive);
  EXPECT_FALSE(hold.IsHeld());
  ExpectFree();
}

TEST_F(PlayerHoldTest, ARideSurvivesOtherWalksAndAHandOverKeepsTheLock) {
  PlayerHold ride;
  ride.Take(Make<TestPassage>(), ysra);
  ride.Lock();
  ysra->MoveToTarget({1, 0, 0}, false);
  Until([&] { return !ysra->AutoMovement(); });
  EXPECT_TRUE(ride.IsHeld());
  ride.HandOver();
  EXPECT_TRUE(ysra->movementLocked);
}

TEST_F(PlayerHoldTest, ATransitionEndsTheWalkThatSheIsOn) {
  PlayerHold hold;
  ysra->MoveToTarget({5, 0, 0}, false);
  Frames(20);
  hold.Take(Make<TestPassage>(), ysra);
  hold.BeginTransition();
  EXPECT_FALSE(ysra->AutoMovement());
  hold.Release();
  ExpectFree();
}
