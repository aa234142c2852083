/*
 * Plays a lever between a source and a lamp, by held keys and by direct calls, and checks that
 * handle, power and player agree afterwards. Begin builds the level and sets her down,
 * TakeTheHandle brings her to the lever, and ExpectFree proves by a short walk that nothing holds
 * her any longer. Where the moment matters, the tests wait for a state or an animation instead of
 * counting frames. The later tests add linked, saved and switched-off levers.
 */
#include "game/world/switches/Lever.h"

#include "game/core/saves/SavedSceneHandler.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

/// A source, a lever that rests on its left, and a lamp.
constexpr const char* oneLever = R"(
Ground: at 0 -0.5
  BoxCollider2D size=40 1
Circuit: CircuitManager circuitElements=/Source, /Lever, /Lamp
Source: props/anima-source at -8 0
Lever: props/lever at 0 0
  In: AnimaCircuitElementPort connectedPort=/Source/Out
Lamp: props/circuit-lamp at 3 2
  In: AnimaCircuitElementPort connectedPort=/Lever/Out
)";

}  // namespace

class LeverTest : public LevelWorld {
 public:
  // Begin sets this for the level it builds; a test that calls Level itself has to look its levers
  // up by name.
  Lever* lever = nullptr;

  // The default of 1.2 leaves her a short walk to the handle at 0. Tests of scripted pulls pass -5
  // to keep her out of the way.
  void Begin(const std::string& level, float x = 1.2f) {
    Level(level);
    lever = &The<Lever>("Lever");
    Stand(x);
  }
  // Interact is still held on return, because she keeps the handle only as long as the key is
  // down. The caller has to let go.
  void TakeTheHandle() {
    input.Hold("Interact");
    Until([&] { return lever->atLever(); });
  }
  /// She stands there as if nothing had been, and can go on.
  void ExpectFree(const char* when) {
    Until([&] { return ysra->movementState == State::Idle && !lever->objectIsActive; }, 2);
    Until([&] { return Animation() == "Ysra_idle_alert"; }, 1);
    EXPECT_FALSE(Interactable_Actuator::isActivated) << when;
    EXPECT_FALSE(ysra->PlayerLocked()) << when;
    const float before = X();
    // The walk leaves her further right and facing right, so a loop that needs the same start
    // again must put her back itself.
    input.Push("Horizontal", 1);
    Frames(40);
    input.LetGoOfAll();
    EXPECT_GT(X(), before + 0.5f) << when;
    Until([&] { return Animation() == "Ysra_idle_alert"; }, 2);
  }
};

TEST_F(LeverTest, SheWalksToItPullsItOverAndTheLampShines) {
  Begin(oneLever);
  EXPECT_FALSE(IsOn("Lamp/Shine"));
  TakeTheHandle();
  EXPECT_TRUE(Interactable_Actuator::isActivated);
  // She stands on the side away from the handle: at 0.25 looking left while it rests on the left,
  // and at -0.25 looking right once it is over.
  EXPECT_NEAR(X(), 0.25f, 0.1f);
  EXPECT_FALSE(ysra->facingRight);

  // Towards the side on which it is already, nothing moves.
  input.Push("Horizontal", -1);
  Frames(20);
  EXPECT_FALSE(lever->isMovingLever);

  input.Push("Horizontal", 1);
  Until([&] { return IsOn("Lamp/Shine"); }, 2);
  EXPECT_TRUE(lever->leverIsRight);
  EXPECT_TRUE(ysra->facingRight);
  EXPECT_NEAR(X(), -0.25f, 0.02f);

  // Without letting go she pulls it back.
  input.Push("Horizontal", -1);
  Until([&] { return !IsOn("Lamp/Shine"); }, 2);
  input.LetGoOfAll();
  ExpectFree("after two pulls");
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(LeverTest, WheneverSheLetsGoEverythingFindsItsWayBack) {
  Begin(oneLever);
  struct Case {
    const char* when;
    std::function<bool()> moment;
    bool pulls;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"on the way", [&] { return lever->movingToPosition && X() < 1; }, false},
           {"in the frame of her arrival", [&] { return lever->grabbingLever(); }, false},
           {"reaching for it", [&] { return Animation() == "Ysra_pull_lever_trans_in"; }, false},
           {"holding it", [&] { return lever->atLever(); }, false},
           {"as a pull begins", [&] { return lever->isMovingLever; }, true},
           {"in the middle of a pull", [&] { return Animation() == "Ysra_pull_lever_middle"; }, true},
           {"just before it is over", [&] { return Animation() == "Ysra_pull_lever_end"; }, true},
       }) {
    // The walk in ExpectFree has moved and turned her, so each case puts her back at 1.2, facing
    // left, to begin with the same approach.
    ysra->transform->SetPosition({1.2f, 0, 0});
    if (ysra->facingRight) ysra->FlipCharacter();
    Frames(5);
    input.Hold("Interact");
    if (c.pulls) {
      Until([&] { return lever->atLever(); });
      input.Push("Horizontal", 1);
    }
    Until(c.moment);
    // Interact goes together with the stick. That undoes a pull even in its end part, whereas
    // letting go of the stick alone in that part lets the pull finish.
    input.LetGoOfAll();
    ExpectFree(c.when);
    EXPECT_FALSE(lever->IsOn()) << c.when;
    EXPECT_FALSE(IsOn("Lamp/Shine")) << c.when;
    EXPECT_EQ(lever->leverAnimator->StateName(), "Lever_default_left") << c.when;
  }
}

TEST_F(LeverTest, AStickThatSlipsGivesThePullUpUntilItsLastPart) {
  Begin(oneLever);
  TakeTheHandle();
  input.Push("Horizontal", 1);
  Until([&] { return Animation() == "Ysra_pull_lever_middle"; });
  // Only the stick is released. The handle falls back to the left, but she still holds it through
  // Interact and can pull again without a new approach.
  input.LetGo("Horizontal");
  Until([&] { return lever->leverAnimator->StateName() == "Lever_default_left"; }, 1);
  Until([&] { return lever->CanMoveLever(); }, 1);
  EXPECT_TRUE(lever->atLever() && !lever->IsOn());

  input.Push("Horizontal", 1);
  Until([&] { return Animation() == "Ysra_pull_lever_end"; });
  input.LetGo("Horizontal");
  Until([&] { return lever->IsOn(); }, 1);
}

TEST_F(LeverTest, AHoldLeverIsOnWhileTheStickHoldsIt) {
  Begin(std::string(oneLever) + "Friend: props/lever at 9 0\n  Lever isHoldLever=true\n");
  lever->isHoldLever = true;
  Lever& linked = The<Lever>("Friend");
  // Friend is not among the elements of the circuit, so its question for power is answered here by
  // hand.
  linked.ActuatorIsPowered = [] { return true; };
  // The links run both ways, so a change that reaches the friend also points back to the lever
  // where it began.
  linked.connectedLevers = {lever};
  lever->connectedLevers = {linked};
  TakeTheHandle();
  input.Push("Horizontal", 1);
  Until([&] { return IsOn("Lamp/Shine"); }, 2);
  EXPECT_TRUE(linked.IsOn());
  // A hold lever must stay on for as long as the stick is pushed, not just reach its end once;
  // hence another second before the check.
  Frames(60);
  EXPECT_TRUE(IsOn("Lamp/Shine") && lever->reachedHoldPosition);
  input.LetGo("Horizontal");
  Until([&] { return !IsOn("Lamp/Shine"); }, 1);
  EXPECT_FALSE(linked.IsOn());
  Until([&] { return lever->atLever(); }, 2);  // she takes it again
  input.LetGoOfAll();
  ExpectFree("after holding it");
  EXPECT_FALSE(linked.IsOn() || lever->IsOn());
}

TEST_F(LeverTest, WhatTakesHerFromTheLeverLeavesHerFree) {
  struct Case {
    const char* what;
    std::function<void()> happens;
  };
  // Interact is still down while each of these happens. In the last case she must even run past 2
  // with the key held, so the vanished lever itself has to free her.
  for (const Case& c : std::initializer_list<Case>{
           {"a talk begins", [&] { ysra->LockMovement(false), Frames(30), ysra->UnlockMovement(); }},
           {"a script ends a hold", [&] { lever->InterruptHoldLever(); }},
           {"the lever goes",
            [&] { lever->object->SetActive(false), Frames(2), lever->object->SetActive(true); }},
           {"the lever goes, and she runs on at once",
            [&] {
              lever->object->SetActive(false);
              input.Push("Horizontal", 1);
              Until([&] { return X() > 2; }, 2);
            }},
       }) {
    Begin(oneLever);
    TakeTheHandle();
    c.happens();
    input.LetGoOfAll();
    ExpectFree(c.what);
    // Begin stands her in the level again for the next case, so the present player is destroyed
    // first and gets two frames to go.
    Destroy(Ref<SceneObject>(ysra->object));
    Frames(2);
  }
}

TEST_F(LeverTest, AScriptPullsLeversAndTheirFriendsFollow) {
  Begin(std::string(oneLever) + "Friend: props/lever at 9 0\n  Lever leverIsRight=true\n", -5);
  Lever& linked = The<Lever>("Friend");
  lever->connectedLevers = {linked};
  linked.connectedLevers = {lever};
  lever->SimulateActivateLever(true);
  Until([&] { return IsOn("Lamp/Shine"); }, 2);
  // Friend began on the right and ends on the left while the lever goes from left to right: a
  // linked lever turns over from where it stood and does not copy the other.
  Until([&] { return !linked.IsOn(); }, 2);
  Frames(120);
  EXPECT_TRUE(lever->IsOn() && !linked.IsOn());

  lever->isHoldLever = true;
  // The field is written directly, which puts the lever back to off without a pull and without
  // moving its friend.
  lever->leverIsRight = false;
  lever->SimulateHoldLever(2);
  Frames(120);
  EXPECT_TRUE(IsOn("Lamp/Shine"));
  // No frame runs between this call and the check, so the interruption has to cut the power at
  // once.
  lever->InterruptHoldLever();
  EXPECT_FALSE(IsOn("Lamp/Shine"));
}

TEST_F(LeverTest, LinkedLeversStayInStepAlsoWhileOneIsSwitchedOff) {
  struct Case {
    const char* what;
    std::vector<std::function<void(Lever& first, Lever& linked)>> steps;  ///< ten frames lie between them
    bool isOn;
  };
  const auto pull = [](Lever& first, Lever&) { first.ActivateLever(true, true); };
  const auto pullBack = [](Lever& first, Lever&) { first.DeactivateLever(true, true); };
  const auto simulate = [](Lever& first, Lever&) { first.SimulateActivateLever(true); };
  const auto switchOff = [](Lever&, Lever& linked) { linked.object->SetActive(false); };
  const auto switchFirstOff = [](Lever& first, Lever&) { first.object->SetActive(false); };
  for (const Case& c : {Case{"off before the pull", {switchOff, pull}, true},
                        {"off during its pull", {pull, switchOff}, true},
                        {"pulled back during its pull", {pull, pullBack}, false},
                        {"there and back while it is off", {switchOff, pull, pullBack}, false},
                        {"the first one off during its scripted pull", {simulate, switchFirstOff}, true}}) {
    SCOPED_TRACE(c.what);
    Restart();
    Begin(std::string(oneLever) + "Friend: props/lever at 9 0\n", -5);
    Lever& linked = The<Lever>("Friend");
    // The link goes one way only. In every case it is the friend that must catch up with the first
    // lever, even if it was off when that one moved.
    lever->connectedLevers = {linked};
    for (const auto& step : c.steps) {
      step(*lever, linked);
      Frames(10);
    }
    Frames(120);
    // Both are switched on whatever the case did, so that a lever that was off can show its state
    // in its animator before the comparison.
    lever->object->SetActive(true);
    linked.object->SetActive(true);
    Frames(60);
    EXPECT_EQ(lever->IsOn(), c.isOn);
    EXPECT_EQ(linked.IsOn(), c.isOn);
    EXPECT_EQ(linked.leverAnimator->StateName(), c.isOn ? "Lever_default_right" : "Lever_default_left");
  }
}

TEST_F(LeverTest, SavedLeversStandAtOnceWhereTheyStood) {
  const std::string level = std::string(oneLever) + R"(
Second: props/lever at 4 0
  In: AnimaCircuitElementPort connectedPort=/Source/Out
Third: props/lever at 6 0
Asleep: off
  Fourth: props/lever at 9 0
Saved: SavedObject_Lever guid=levers levers=/Lever, /Second, /Asleep/Fourth
)";
  // The level text holds no links, so they have to be set again after each Level. Lever and Second
  // point at each other: if loading one turned the other over, a restored lever would end up back
  // on the left.
  const auto link = [&] {
    The<Lever>("Lever").connectedLevers = {The<Lever>("Second"), The<Lever>("Third")};
    The<Lever>("Second").connectedLevers = {The<Lever>("Lever")};
  };
  SavedSceneHandler saved;
  Level(level);
  Frames(2);
  link();
  // Only the flags are written, so no friend follows: Third is still on the left when the scene is
  // saved.
  for (const char* name : {"Lever", "Second", "Asleep/Fourth"}) The<Lever>(name).leverIsRight = true;
  saved.ParseScene(Scenes::Active());
  saved.Save();

  Level(level);
  Frames(2);
  link();
  saved.ParseScene(Scenes::Active());
  saved.Load(RestoreStage::Machines);
  // Checked before any frame has run: loading must set power and levers at once, without playing a
  // pull.
  EXPECT_TRUE(IsOn("Lamp/Shine"));
  // Third is not in the list of the saver, so it can only stand right through its link from Lever.
  // Fourth must be restored although its parent is off.
  for (const char* name : {"Lever", "Second", "Third", "Asleep/Fourth"}) {
    EXPECT_TRUE(The<Lever>(name).leverIsRight) << name;
  }
  Frames(2);
  EXPECT_EQ(The<Lever>("Second").leverAnimator->StateName(), "Lever_default_right");
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(LeverTest, AScriptThatWalksHerAwayTakesHerOffTheHandle) {
  Begin(oneLever);
  TakeTheHandle();
  input.Push("Horizontal", 1);
  Until([&] { return Animation() == "Ysra_pull_lever_middle"; });
  // Interact and the stick are both still held, so the walk has to win over them, and the
  // half-finished pull must go back to the left.
  ysra->MoveToTarget({2, 0, 0}, false);
  Until([&] { return !ysra->AutoMovement(); });
  EXPECT_NEAR(X(), 2, 0.1f);
  input.LetGoOfAll();
  ExpectFree("after the walk");
  EXPECT_FALSE(IsOn("Lamp/Shine"));
  EXPECT_EQ(lever->leverAnimator->StateName(), "Lever_default_left");
}

TEST_F(LeverTest, LettingGoInAnyFrameOfAPullLeavesHandlePowerAndYsraInAgreement) {
  constexpr int framesOfAPull = 80;
  Begin(oneLever, 0.25f);
  for (const std::string action : {"Interact", "Horizontal"}) {
    int finishedPulls = 0;
    // State carries over from one round to the next: a finished pull leaves the handle on the
    // other side, so the next round starts there and pulls the opposite way.
    for (int frame = 1; frame <= framesOfAPull; ++frame) {
      SCOPED_TRACE(action + " let go in frame " + std::to_string(frame));
      const bool wasRight = lever->leverIsRight;
      TakeTheHandle();
      input.Push("Horizontal", wasRight ? -1 : 1);
      Frames(frame);
      // Taken before the key is released. Only a stick let go in the end part is sure to finish
      // its pull; in other frames either result is accepted, as long as everything agrees with it.
      const bool mayFinish = action == "Horizontal" && Animation() == "Ysra_pull_lever_end";
      input.LetGo(action);
      // After the stick goes, Interact stays down for 35 frames, so that the handle can finish or
      // fall back while she still holds it. Letting go of Interact itself needs no such time.
      Frames(action == "Horizontal" ? 35 : 2);
      input.LetGoOfAll();
      Until([&] { return Animation() == "Ysra_idle_alert" && !lever->objectIsActive; }, 2);

      const bool isRight = lever->leverIsRight;
      finishedPulls += isRight != wasRight;
      // Reads as "if it may finish, it did": the check fails only when the stick slipped in the
      // end part and the handle still stayed on its old side.
      ASSERT_TRUE(!mayFinish || isRight != wasRight);
      ASSERT_EQ(lever->leverAnimator->StateName(), isRight ? "Lever_default_right" : "Lever_default_left");
      ASSERT_EQ(IsOn("Lamp/Shine"), isRight);
      ASSERT_EQ(ysra->facingRight, isRight);
      ASSERT_NEAR(X(), isRight ? -0.25f : 0.25f, 0.03f);
      ASSERT_EQ(ysra->movementState, State::Idle);
    }
    EXPECT_GT(finishedPulls, 0) << "the frames reach past the end of a pull";
  }
}

TEST_F(LeverTest, AHoldLeverThatIsSwitchedOffIsReleased) {
  Begin(oneLever);
  lever->isHoldLever = true;
  // The hold comes once from her stick and once from a script. Switching the object off must end
  // both, and switching it on again must not revive either.
  for (const bool byHer : {true, false}) {
    if (byHer) {
      TakeTheHandle();
      input.Push("Horizontal", 1);
    } else {
      lever->SimulateHoldLever(5);
    }
    Until([&] { return IsOn("Lamp/Shine"); }, 2);
    lever->object->SetActive(false);
    input.LetGoOfAll();
    Frames(2);
    lever->object->SetActive(true);
    Frames(30);
    EXPECT_FALSE(lever->activated || IsOn("Lamp/Shine")) << byHer;
  }
}

TEST_F(LeverTest, AnInterruptionEndsEverySimulatedHold) {
  Begin(oneLever, -5);
  lever->isHoldLever = true;
  lever->SimulateHoldLever(2);
  // The second hold starts while the first is running. One interruption must end both, or the one
  // left over would have the lever on when the 120 frames are over.
  lever->SimulateHoldLever(2);
  Frames(10);
  lever->InterruptHoldLever();
  Frames(120);
  EXPECT_FALSE(lever->IsOn());
}
