/*
 * Compares the drawn figure's hips with the body's position, to show that small sudden moves are
 * blended while a teleport is followed at once.
 */
#include "engine/animation/Figure.h"
#include "tests/support/PlayerWorld.h"

using namespace VesperinYsra;

class FigureFollowsTest : public PlayerWorld {
 public:
  Vector2 Hips() const { return ysra->GetComponent<Figure>()->Hips(); }
};

TEST_F(FigureFollowsTest, WhatIsPlacedOrTurnedAtOnceIsBlendedAwayInAFifthOfASecond) {
  Block(-20, 0, 40, 1);
  Stand(0);
  // With physics off she stays where she is put, even 1 above the floor.
  ysra->DisablePhysics();
  ysra->SetMovementState(State::MovementTransition);
  struct Case {
    const char* animation;
    Vector2 way;
    bool turns;
  };
  for (const Case& c :
       {Case{"Ysra_idle_alert", {0.8f, 0}, false}, Case{"Ysra_idle_alert", {-0.3f, 1}, true},
        Case{"Ysra_pull_lever_hold", {}, true}, Case{"Ysra_talk_front", {-0.7f, -0.4f}, false}}) {
    SCOPED_TRACE(c.animation);
    ysra->characterAnimator->Play(c.animation, 0.0f);
    Frames(20);
    const float ahead = Hips().x - X();
    // Turning mirrors the hips about her position: hips 0.1 ahead end 0.1 behind, which is 0.2
    // less.
    const Vector2 expected = Hips() + c.way - Vector2{c.turns ? 2 * ahead : 0, 0};
    Vector2 before = Hips();
    ysra->transform->SetPosition(ysra->transform->Position() + Vector3(c.way));
    if (c.turns) ysra->FlipCharacter();
    for (int frame = 0; frame <= 12; ++frame) {
      Frames();
      // The exchange hands back the last frame's hips and stores the new ones, so this measures
      // one frame's step. Unblended, a move of 0.8 would break the limit.
      EXPECT_LT(Distance(Hips(), std::exchange(before, Hips())), 0.15f) << frame;
    }
    EXPECT_LT(Distance(Hips(), expected), 0.04f);
  }
}

TEST_F(FigureFollowsTest, ATeleportIsNotBlendedAndASprintDoesNotLag) {
  Block(-20, 0, 80, 1);
  Stand(0);
  ysra->transform->SetPosition({5, 0, 0});
  Frames();
  EXPECT_NEAR(Hips().x, 5, 0.1f);
  input.Hold("Sprint");
  input.Push("Horizontal", 1);
  for (int frame = 0; frame < 90; ++frame) {
    Frames();
    EXPECT_GT(Hips().x, X() - 0.05f) << frame;
  }
}
