/*
 * Checks how one spark moves between the device and a target, and that interruptions neither
 * double nor lose it. A test sets the amount, selects the target, holds the button and then
 * disturbs the transfer from outside or from within a callback. NotingTarget records what it is
 * told in its heard string, so both the number and the order of its notices can be compared. The
 * last part repeats this with real props, disturbing the transfer one frame later each time until
 * it has finished.
 */
#include "engine/object/TypeTable.h"
#include "game/zuvi/targets/ZuviCylinder.h"
#include "tests/game/zuvi/ZuviWorld.h"

using namespace VesperinYsra;
using Animavision::ZuviTarget;

// The base is named without its namespace, which is why the using declaration for ZuviTarget
// stands above.
COMPONENT(NotingTarget, ZuviTarget) {}

namespace {

using ZuviTransferTest = ZuviWorld;

TEST_F(ZuviTransferTest, ARequestDoesWhatTargetAndAmountAllow) {
  // Each row gives the start, the state after two frames with the button held, and the result
  // after release. A request that the amount rules out stays in Scanning and tells the target
  // nothing, whereas a Locked target is told of the start although nothing moves. Controlling uses
  // the amount as a condition without spending it, and its stop comes from the release.
  const struct {
    TargetState target;
    Amount before;
    ZuviState held;
    Amount after;
    const char* heard;
  } cases[] = {
      {TargetState::Distillable, Amount::Empty, ZuviState::Distilling, Amount::Full, "started completed "},
      {TargetState::Distillable, Amount::Full, ZuviState::Scanning, Amount::Full, ""},
      {TargetState::Instillable, Amount::Full, ZuviState::Instilling, Amount::Empty, "started completed "},
      {TargetState::Instillable, Amount::Empty, ZuviState::Scanning, Amount::Empty, ""},
      {TargetState::DistillableWindUp, Amount::Empty, ZuviState::WindingUp, Amount::Full,
       "started completed "},
      {TargetState::InstillableWindUp, Amount::Empty, ZuviState::Scanning, Amount::Empty, ""},
      {TargetState::Controllable, Amount::Full, ZuviState::Controlling, Amount::Full, "started stopped "},
      {TargetState::Controllable, Amount::Empty, ZuviState::Scanning, Amount::Empty, ""},
      {TargetState::Locked, Amount::Full, ZuviState::Scanning, Amount::Full, "started "},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(&each - cases);
    NotingTarget& target = OneTarget(each.target);
    zuvi->animaAmount = each.before;
    SelectToTheRight();
    input.Hold("InstillDistill");
    Frames(2);
    EXPECT_EQ(zuvi->state, each.held);
    // Long enough for the transfers and the wind-up in the table to complete before the button is
    // released.
    Frames(30);
    input.LetGoOfAll();
    Frames(2);
    EXPECT_EQ(zuvi->animaAmount, each.after);
    EXPECT_EQ(target.heard, each.heard);
    StopByScript();
    ExpectFree();
  }
}

TEST_F(ZuviTransferTest, AnInterruptedTargetHearsOfItOnceWhateverItHasBecome) {
  int stoppedTransfers = 0;
  zuvi->AnimaTransferStopped.Add(zuvi, [&](Zuvi&) { ++stoppedTransfers; });
  for (const TargetState state :
       {TargetState::Instillable, TargetState::InstillableWindUp, TargetState::Controllable}) {
    for (const std::string way : {"let go", "by script", "put elsewhere"}) {
      SCOPED_TRACE(std::to_string(int(state)) + " " + way);
      // A transfer time of 1 makes sure that five frames later it is still running.
      NotingTarget& target = OneTarget(state, 1);
      zuvi->animaAmount = Amount::Full;
      SelectToTheRight();
      input.Hold("InstillDistill");
      Frames(5);
      // The target now claims to be something that could not have been started. The notice must
      // follow from what was begun, not from this state. Clearing the record drops the start it
      // has already heard.
      target.state = TargetState::Locked;
      target.heard.clear();
      stoppedTransfers = 0;
      if (way == "by script") StopByScript();
      if (way == "put elsewhere") ysra->ResetMovementToDefault();
      if (way == "let go") input.LetGoOfAll();
      // Longer than the transfer time, so that a completion wrongly left pending would show up in
      // the checks below.
      Frames(70);
      input.LetGoOfAll();
      // Letting go during a wind-up leads back to Scanning and not out, so the button may still be
      // needed to leave.
      if (zuvi->InAnimaVision) input.Press("Zuvi");
      ExpectFree();
      EXPECT_EQ(target.heard, "stopped ");
      // Only the plain Instillable target had a transfer running. A wind-up or a control that is
      // cut short tells the target but raises no AnimaTransferStopped, so the count is 1 or 0.
      EXPECT_EQ(stoppedTransfers, state == TargetState::Instillable);
      EXPECT_EQ(zuvi->animaAmount, Amount::Full);
    }
  }
}

TEST_F(ZuviTransferTest, ATargetThatEndsTheUseAsItStartsGivesNothing) {
  for (const TargetState state : {TargetState::Distillable, TargetState::DistillableWindUp}) {
    NotingTarget& target = OneTarget(state);
    // The stop arrives from inside the start notice, before the starting code has finished. That
    // code must notice on return that its use is over and not go on to the transfer, even with the
    // button still held.
    target.onStarted = [&] { StopByScript(); };
    SelectToTheRight();
    input.Hold("InstillDistill");
    Frames(40);
    ExpectFree();
    EXPECT_EQ(target.heard, "started stopped ");
    EXPECT_EQ(zuvi->animaAmount, Amount::Empty);
  }
}

TEST_F(ZuviTransferTest, WhatTakesHerAtTheCompletionKeepsHer) {
  NotingTarget& target = OneTarget(TargetState::Distillable);
  // The callback moves her to another state while the completion is still being handled. The
  // device must then let go without putting its own idea of her movement over the new one.
  target.onCompleted = [&] { ysra->SetMovementState(State::MovementTransition); };
  SelectToTheRight();
  input.Hold("InstillDistill");
  Until([&] { return zuvi->animaAmount == Amount::Full; });
  EXPECT_EQ(zuvi->state, ZuviState::Default);
  EXPECT_EQ(ysra->movementState, State::MovementTransition);
}

TEST_F(ZuviTransferTest, LettingGoAfterAWindUpThatLedToNothingFreesHer) {
  NotingTarget& target = OneTarget(TargetState::DistillableWindUp);
  SelectToTheRight();
  input.Hold("InstillDistill");
  Frames(3);
  // Changed during the wind-up, so at its end an empty device faces a target that wants to be
  // filled. Nothing can be moved, and the vision must close although the button stays down.
  target.state = TargetState::InstillableWindUp;
  Until([&] { return !zuvi->InAnimaVision; });
  ExpectFree();
  EXPECT_EQ(zuvi->animaAmount, Amount::Empty);
}

TEST_F(ZuviTransferTest, ASparkThatAMachineTakesOrGivesMeanwhileIsNotMovedAsWell) {
  Targets("Cylinder: props/zuvi/cylinder at 2.5 1.6\n  ZuviCylinder transferTime=0.06");
  ZuviCylinder& cylinder = The<ZuviCylinder>("Cylinder");
  for (const Amount before : {Amount::Empty, Amount::Full}) {
    const bool distills = before == Amount::Empty;
    zuvi->animaAmount = before;
    // Puts the cylinder in the state opposite to the device: full when the device is to take,
    // empty when it is to give.
    distills ? cylinder.Activate() : cylinder.Deactivate();
    SelectToTheRight();
    input.Hold("InstillDistill");
    Until([&] { return zuvi->state == (distills ? ZuviState::Distilling : ZuviState::Instilling); });
    // The machine makes the very change the transfer was about to make. Taking from the emptied
    // cylinder would create a spark, and giving to the filled one would lose one, so the device
    // keeps what it had.
    distills ? cylinder.Deactivate() : cylinder.Activate();
    ExpectFree();
    EXPECT_EQ(cylinder.IsFull(), !distills);
    EXPECT_EQ(zuvi->animaAmount, before);
  }
}

TEST_F(ZuviTransferTest, AScriptThatRefillsOrEmptiesTheZuviEndsATransferTheOtherWay) {
  for (const TargetState state : {TargetState::Distillable, TargetState::InstillableWindUp}) {
    NotingTarget& target = OneTarget(state, 0.1f);
    const Amount before = state == TargetState::Distillable ? Amount::Empty : Amount::Full;
    zuvi->animaAmount = before;
    SelectToTheRight();
    input.Hold("InstillDistill");
    Until([&] { return target.heard == "started "; });
    // Asks for the amount the device already has, which runs against the transfer under way.
    // Treating it as no change would let that transfer finish and undo the script's wish.
    zuvi->SetAnimaAmount(before, 0.1f);
    // No frame has passed since the request, so the target must be told within the call itself.
    // Ten frames later the record must still be the same.
    EXPECT_EQ(target.heard, "started stopped ");
    ExpectFree();
    Frames(10);
    EXPECT_EQ(target.heard, "started stopped ");
    EXPECT_EQ(zuvi->animaAmount, before);
  }
}

TEST_F(ZuviTransferTest, ThePadVibratesDuringATransferButNotInItsPause) {
  OneTarget(TargetState::Distillable, 0.5f);
  input.Use(TestDevices::Kind::Gamepad);
  SelectToTheRight();
  input.Hold("InstillDistill");
  // Runs three frames and then reads the value, so a call also moves the transfer on. The time of
  // 0.5 leaves room for the calls before the pause and after it.
  const auto level = [&] { return Frames(3), InputManager::Instance->GetVibrationValue(); };
  EXPECT_FLOAT_EQ(level(), 0.1f);
  Game().Pause();
  EXPECT_EQ(level(), 0);
  Game().UnPause();
  EXPECT_FLOAT_EQ(level(), 0.1f);
  Until([&] { return zuvi->animaAmount == Amount::Full; });
  EXPECT_EQ(level(), 0);
}

TEST_F(ZuviTransferTest, ASaveFromInsideTheCompletionHoldsTheNewAmount) {
  NotingTarget& target = OneTarget(TargetState::Distillable, 0);
  // Each starts with the opposite of what is expected, so a callback that is not called fails the
  // test as well.
  Amount stored = Amount::Full, toSave = Amount::Empty, announced = Amount::Empty;
  // At this moment animaAmount still holds the old value and AmountToSave already gives the new
  // one. A save made here from animaAmount would lose the spark, since the target has been
  // emptied. AnimaTransferComplete comes later, when both agree.
  target.onCompleted = [&] { stored = zuvi->animaAmount, toSave = zuvi->AmountToSave(); };
  zuvi->AnimaTransferComplete.Add(zuvi, [&](Zuvi& done) { announced = done.animaAmount; });
  SelectToTheRight();
  input.Hold("InstillDistill");
  Frames(4);
  EXPECT_EQ(stored, Amount::Empty);
  EXPECT_EQ(toSave, Amount::Full);
  EXPECT_EQ(announced, Amount::Full);
}

TEST_F(ZuviTransferTest, ASparkThatAGateTookCanNeitherBeSpentNorSaved) {
  NotingTarget& target = OneTarget(TargetState::Instillable);
  zuvi->animaAmount = Amount::Full;
  // The change takes 0.5 seconds and animaAmount keeps the old value until it is through.
  // AmountToSave answers with the goal at once.
  zuvi->SetAnimaAmount(Amount::Empty, 0.5f);
  EXPECT_EQ(zuvi->AmountToSave(), Amount::Empty);
  EXPECT_EQ(zuvi->animaAmount, Amount::Full);
  SelectToTheRight();
  input.Hold("InstillDistill");
  Frames(20);
  // The device still looked full, but its spark was already promised elsewhere, so the target must
  // not even hear of a start.
  EXPECT_EQ(target.heard, "");
  EXPECT_EQ(zuvi->animaAmount, Amount::Empty);

  input.LetGoOfAll();
  input.Press("Zuvi");
  ExpectFree();
  zuvi->FillZuvi();
  // Deactivating her cuts off the frames that the fill would need. It has to be settled
  // immediately, or the spark would be lost.
  ysra->object->SetActive(false);
  EXPECT_EQ(zuvi->animaAmount, Amount::Full);
}

TEST_F(ZuviTransferTest, LeavingDuringASnapSelectsNothingAndKeepsAScriptedFill) {
  NotingTarget& target = OneTarget(TargetState::Distillable);
  // The longer snap makes sure that the button, pressed in the frame of the release, interrupts it
  // midway.
  zuvi->zuviTargetFinderSnapTime = 0.3f;
  zuvi->SetAnimaAmount(Amount::Full, 0.5f);
  EnterAnimaVision();
  input.Hold("Horizontal");
  Frames(5);
  input.LetGoOfAll();
  input.Press("Zuvi");
  Frames(45);
  ExpectFree();
  EXPECT_EQ(target.heard, "");
  // Leaving cancels the snap but not the fill of 0.5 seconds, which a script began before the
  // entry.
  EXPECT_EQ(zuvi->animaAmount, Amount::Full);
}

TEST_F(ZuviTransferTest, SheTurnsToATargetBehindHerAndAPausedTransferWaits) {
  NotingTarget& target = OneTarget(TargetState::Distillable);
  ysra->FlipCharacter();
  // After the flip the target on her right is behind her; starting the transfer must turn her
  // round.
  target.transform->SetPosition(Vector2(1.5f, 1.6f));
  SelectToTheRight();
  input.Hold("InstillDistill");
  Frames(3);
  EXPECT_TRUE(ysra->facingRight);
  zuvi->pauseTransfer = true;
  // More frames than a whole transfer takes elsewhere in these tests, so an ignored pause would
  // show as a full device.
  Frames(40);
  EXPECT_EQ(zuvi->animaAmount, Amount::Empty);
  zuvi->pauseTransfer = false;
  Frames(20);
  EXPECT_EQ(zuvi->animaAmount, Amount::Full);
}

// --- Whatever happens, in whichever frame

enum class Disturbance { Pause, LetGo, ScriptStops, TargetDestroyed, SceneUnloaded };

// Runs a transfer up to a given frame, applies the disturbance given as the parameter and checks
// that exactly one side ends up with the spark. The caller raises the frame until DisturbAt
// answers false, which covers the wind-up, the transfer and the moment of completion without
// knowing their lengths.
class ZuviDisturbedTest : public ZuviWorld, public testing::WithParamInterface<Disturbance> {
 public:
  /// Answers false when the transfer was over before that frame.
  bool DisturbAt(int frame, const std::string& scene, Amount before) {
    Targets(scene);
    const Ref<SceneObject> object = SceneObject::FindByPath("Target");
    const Ref<IZuviTarget> target = object->GetComponent<IZuviTarget>();
    zuvi->animaAmount = before;
    SelectToTheRight();
    input.Hold("InstillDistill");
    // One frame is added so that even frame 0 lets the request be taken up before the disturbance.
    Frames(1 + frame);
    const ZuviState state = zuvi->state;
    if (state == ZuviState::Default) return ExpectFree(), false;

    bool mustComplete = false;
    switch (GetParam()) {
      case Disturbance::Pause:
        Game().Pause();
        Frames(15);
        EXPECT_EQ(Time::Scale(), 0);
        Game().UnPause();
        Until([&] { return zuvi->state == ZuviState::Default; });
        mustComplete = true;
        break;
      case Disturbance::LetGo:
        input.LetGoOfAll();
        Frames(2);
        // Letting go calls off a wind-up, which goes back to Scanning, but a transfer already
        // moving runs to its end.
        mustComplete = state != ZuviState::WindingUp;
        EXPECT_EQ(zuvi->state == ZuviState::Scanning, !mustComplete);
        if (!mustComplete) input.Press("Zuvi");
        break;
      case Disturbance::ScriptStops:
        StopByScript();
        break;
      case Disturbance::TargetDestroyed:
        Destroy(object);
        break;
      case Disturbance::SceneUnloaded:
        UnloadTargets();
        break;
    }
    // Relies on the order of the enum: the disturbances that remove the target stand last. A new
    // one that leaves it alive belongs before TargetDestroyed.
    const bool targetIsLost = GetParam() >= Disturbance::TargetDestroyed;
    if (targetIsLost) Frames(3);  // with the button still held
    ExpectFree();
    Frames(8);  // nothing completes late
    if (targetIsLost) {
      // The lost target can no longer be asked for its side. During a wind-up nothing has moved
      // yet, so there the amount must be unchanged; in later states it is left open.
      if (state == ZuviState::WindingUp) EXPECT_EQ(zuvi->animaAmount, before);
      return true;
    }
    // A target that offers itself for distilling is full. Full target and full device must differ:
    // both would be a doubled spark, neither a lost one.
    const bool targetIsFull = target->GetZuviTargetState() == TargetState::DistillableWindUp;
    EXPECT_NE(targetIsFull, zuvi->animaAmount == Amount::Full) << "there is one spark";
    EXPECT_EQ(zuvi->animaAmount != before, mustComplete);
    return true;
  }
};

TEST_P(ZuviDisturbedTest, TheSparkMovesWhollyOrNotAtAll) {
  const std::string source =
      "Circuit: CircuitManager circuitElements=/Target\n"
      "Target: props/anima-source at 2.5 0.6\n  CircuitElement_Power transferTime=0.06\n";
  const std::string cylinder =
      "Target: props/zuvi/cylinder at 2.5 1.6\n  - SavedObject_Cylinder\n  ZuviCylinder transferTime=0.06";
  // Each prop is used in both directions. The appended text continues the last line or adds a
  // child, so the strings depend on how source and cylinder end.
  const std::pair<std::string, Amount> transfers[] = {
      {source, Amount::Empty},
      {source + "  Out: AnimaCircuitElementPort powered=false", Amount::Full},
      {cylinder, Amount::Empty},
      {cylinder + " zuviTargetState=InstillableWindUp", Amount::Full},
  };
  for (const auto& [scene, before] : transfers) {
    int frame = 0;
    // HasFailure ends the loop too; otherwise a transfer that no longer finishes would keep it
    // running forever.
    for (bool isRunning = true; isRunning && !HasFailure(); ++frame) {
      SCOPED_TRACE(scene + "\nin frame " + std::to_string(frame));
      isRunning = DisturbAt(frame, scene, before);
    }
    // Guards against a loop that ended early because no transfer began: at least nine frames must
    // have been disturbed.
    EXPECT_GT(frame, 9);
  }
  // Particles may still be in flight after the last round, and their count must come down to 0 as
  // well.
  Until([&] { return zuvi->AnimaParticleAmount == 0; });
}

INSTANTIATE_TEST_SUITE_P(, ZuviDisturbedTest,
                         testing::Values(Disturbance::Pause, Disturbance::LetGo, Disturbance::ScriptStops,
                                         Disturbance::TargetDestroyed, Disturbance::SceneUnloaded));

}  // namespace
