#include "tests/game/player/PlayerWorld.h"

using namespace VesperinYsra;

class GroundTest : public PlayerWorld {};

TEST_F(GroundTest, AKeyMovesHerAtOnceAndLettingGoStopsHerOnHerFeet) {
  Block(-50, 0, 100, 1);
  Stand(0);
  const float start = X();
  hands.Push("Horizontal", 1);
  EXPECT_LE(Until([&] { return X() > start; }), 2);
  Until([&] { return Animation() == "Ysra_run"; });
  EXPECT_EQ(ysra->movementState, State::Running);
  Frames(60);
  const float before = X();
  Frames(60);
  EXPECT_NEAR(X() - before, 4.6f, 0.4f);

  hands.LetGo("Horizontal");
  const float letGo = X();
  Until([&] { return Animation() == "Ysra_idle_alert"; }, 1);
  EXPECT_LT(X() - letGo, 1.5f);
  const float rest = X();
  Frames(30);
  EXPECT_EQ(X(), rest);
  EXPECT_NEAR(Y(), 0, 0.02f);
  EXPECT_TRUE(log.empty()) << log.front();
}
