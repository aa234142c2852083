#include "engine/render/SpriteRenderer.h"
#include "game/player/states/PlayerStateJumping.h"
#include "tests/support/PlayerWorld.h"

using namespace VesperinYsra;

class PlayerBehaviourTest : public PlayerWorld {
 public:
  void SetUp() override {
    PlayerWorld::SetUp();
    Block(-50, 0, 100, 1);
    Stand(0);
  }
  Routine PlayAndTell(std::string state) {
    const bool finished = co_await ysra->PlayAnimation(state, 0.0f);
    told.push_back(state + (finished ? " finished" : " replaced"));
  }
  std::vector<std::string> told;
};

TEST_F(PlayerBehaviourTest, OnlyOnePlayerStays) {
  SceneObject& second = Copy(Template::Named("people/Ysra"), Vector3{7, 0, 0});
  Frames(2);
  EXPECT_EQ(PlayerBehaviour::Instance.Get(), ysra);
  EXPECT_NEAR(X(), 0, 0.01f);
  EXPECT_EQ(SceneObject::FindAll<PlayerBehaviour>().size(), 1u) << second.name;

  SceneObject& other = const_cast<SceneObject&>(Template::Named("people/Ysra"));
  const Ref<PlayerBehaviour> data = other.GetComponent<PlayerBehaviour>();
  data->inheritPosition = true;
  Copy(other, Vector3{7, 0, 0});
  data->inheritPosition = false;
  Frames(2);
  EXPECT_NEAR(X(), 7, 0.01f);
}

TEST_F(PlayerBehaviourTest, AListenerMayChangeTheStateAgain) {
  std::vector<State> seen;
  ysra->MovementStateChanged.Add(ysra, [&](Character& who) {
    seen.push_back(who.movementState);
    if (who.movementState == State::Falling) ysra->SetMovementState(State::Idle);
  });
  ysra->SetMovementState(State::Falling);
  EXPECT_EQ(seen, (std::vector<State>{State::Falling, State::Idle}));
  EXPECT_EQ(ysra->movementState, State::Idle);
  ysra->SetMovementState(State::Idle);
  EXPECT_EQ(seen.size(), 2u);
  Frames(10);
  EXPECT_TRUE(ysra->grounded);
}

TEST_F(PlayerBehaviourTest, TheTwoLocksAreIndependent) {
  int locked = 0, unlocked = 0;
  ysra->MovementLocked.Add(ysra, [&](Character&) { ++locked; });
  ysra->MovementUnLocked.Add(ysra, [&](Character&) { ++unlocked; });
  input.Push("Horizontal", 1);
  Frames(40);
  ysra->LockMovement(false);
  ysra->LockMovement(false);
  ysra->LockPlayingEventMovement(*ysra, true);
  EXPECT_EQ(locked, 1);
  Frames(60);
  const float rest = X();
  Frames(30);
  EXPECT_EQ(X(), rest);
  ysra->UnlockMovement();
  Frames(30);
  EXPECT_EQ(X(), rest);
  ysra->UnlockPlayingEventMovement(*ysra);
  ysra->UnlockPlayingEventMovement(*ysra);
  EXPECT_EQ(unlocked, 2);
  Frames(30);
  EXPECT_GT(X(), rest);
}

TEST_F(PlayerBehaviourTest, WhoWaitsForAnAnimationHearsThatItWasReplaced) {
  ysra->StartRoutine(PlayAndTell("Ysra_nod"));
  Frames(5);
  ysra->StartRoutine(PlayAndTell("Ysra_wave"));
  Frames(3);
  EXPECT_EQ(told, std::vector<std::string>{"Ysra_nod replaced"});
  Until([&] { return told.size() == 2; });
  EXPECT_EQ(told.back(), "Ysra_wave finished");
}

TEST_F(PlayerBehaviourTest, SheMovesAgainAfterSheWasSwitchedOffInAJumpOrAWalk) {
  std::string walk;
  const std::function<void()> cases[] = {
      [&] { input.Press("Jump"), Until([&] { return ysra->movementState == State::Jumping; }); },
      [&] {
        ysra->WalkThere(*ysra, {X() + 5, 0, 0}, [&](bool arrived) { walk = arrived ? "arrived" : "missed"; });
        Frames(20);
      },
  };
  for (const auto& begin : cases) {
    SCOPED_TRACE(&begin - cases);
    begin();
    ysra->object->SetActive(false);
    Frames(3);
    ysra->object->SetActive(true);
    Frames(5);
    const float x = X();
    input.Push("Horizontal", 1);
    Until([&] { return X() > x + 1; }, 2);
    input.LetGo("Horizontal");
    Until([&] { return ysra->movementState == State::Idle; });
  }
  EXPECT_EQ(walk, "missed");
}

TEST_F(PlayerBehaviourTest, TheAxesGoByWhatScriptsDidToThem) {
  input.Use(TestDevices::Kind::Gamepad);
  struct Case {
    const char* what;
    void (PlayerBehaviour::*change)();
    float x, y, wantedX, wantedY;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"as it is", &PlayerBehaviour::ResetHorizontalAxis, -0.7f, 1, -0.7f, 1},
           {"a thumb that drifts", &PlayerBehaviour::ResetHorizontalAxis, 0.9f, 0.4f, 0.9f, 0},
           {"up wins over right", &PlayerBehaviour::ResetHorizontalAxis, 0.7f, 1, 0.7f, 1},
           {"down does not", &PlayerBehaviour::ResetHorizontalAxis, 0.7f, -1, 0.7f, 0},
           {"reversed", &PlayerBehaviour::ReverseHorizontalAxisPositive, 0.8f, 1, -0.8f, 1},
           {"blocked", &PlayerBehaviour::BlockHorizontalAxis, -1, -1, 0, -1}}) {
    ysra->ResetHorizontalAxis();
    (ysra->*c.change)();
    input.Push("Horizontal", c.x);
    input.Push("Vertical", c.y);
    Frames(2);
    EXPECT_NEAR(ysra->moveValueX, c.wantedX, 0.01f) << c.what;
    EXPECT_NEAR(ysra->moveValueY, c.wantedY, 0.01f) << c.what;
  }
}

TEST_F(PlayerBehaviourTest, OffsetsStopAtWalls) {
  Block(1, 3, 1, 3);
  ysra->MoveByOffset({0.3f, 0});
  Frames(2);
  EXPECT_NEAR(X(), 0.3f, 0.01f);
  ysra->MoveByOffset({2, 0});
  Frames(2);
  EXPECT_NEAR(X(), 0.3f, 0.01f);
  ysra->MoveByOffsetFromAnimation("0.2, 0.05");
  EXPECT_NEAR(X(), 0.5f, 0.01f);
}

TEST_F(PlayerBehaviourTest, AShadowFadesAlsoWhileTimeStandsStill) {
  SpriteRenderer& shadow = Make<SpriteRenderer>("Shadow");
  ysra->shadow = shadow;
  shadow.color = {0, 0, 0, 1};
  Time::SetScale(0);
  ysra->SetShadowValues(0.25f, 0);
  EXPECT_FLOAT_EQ(shadow.color.a, 0.25f);
  Time::SetScale(1);
  ysra->SetShadowValues(0.75f, 1);
  Frames(30);
  EXPECT_NEAR(shadow.color.a, 0.5f, 0.02f);
}
