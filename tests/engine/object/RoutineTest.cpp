/*
 * Checks routines, coroutines that belong to a component and are continued frame by frame: when
 * their waits end, what stops them, and what a waiter learns. Actor holds the routines and its
 * tests start them, run frames and compare the shared list said. Two ways of waiting are set
 * against each other: awaiting a RoutineHandle, which watches a routine that runs by itself, and
 * awaiting a call directly, which makes the inner routine a part of the outer one. Words named
 * "never" stand behind a point that must not be passed.
 */
#include "engine/object/Tween.h"
#include "tests/support/World.h"

using namespace engine;

namespace {

std::vector<std::string> said;

class Actor : public Component {
 public:
  RoutineHandle own;
  int count = 0;

  Routine Say(std::string word) {
    said.push_back(word);
    co_return;
  }
  Routine SayAfterFrame(std::string word) {
    co_await NextFrame();
    said.push_back(word);
  }
  Routine SayAfter(float seconds, std::string word) {
    co_await Seconds(seconds);
    said.push_back(word);
  }
  Routine Report(RoutineHandle other) {
    // The wait gives true if the other ran to its end, false if it was stopped or cannot be waited
    // for.
    bool finished = co_await other;
    said.push_back(finished ? "finished" : "stopped");
  }
  Routine ReportAfterFrame(Ref<Actor> other) {
    // StartRoutine runs up to the first wait before it returns the handle. The frame gives the
    // test time to store it in own.
    co_await NextFrame();
    co_await Report(other->own);
  }
  enum class Wait { Seconds, Condition, Tween };
  // None of these ends by itself during a test. The condition and the tween also use this object
  // whenever they are looked at, so they must not be looked at once it is gone.
  Routine WaitLong(Wait wait) {
    if (wait == Wait::Seconds) co_await Seconds(100);
    if (wait == Wait::Condition) co_await Until([this] { return ++count < 0; });
    if (wait == Wait::Tween) co_await Tween(100, [this](float) { ++count; });
  }
  Routine Inline(Ref<Actor> body, Wait wait) {
    bool finished = co_await body->WaitLong(wait);
    said.push_back(finished ? "told" : "not told");
  }
  Routine StartsAnotherAtItsEnd() {
    struct End {
      Actor& actor;
      // Runs when the routine's frame is torn down, also when its component is being destroyed,
      // and tries to start another one at that moment.
      ~End() { actor.StartRoutine(actor.CountFrames()); }
    } end{*this};
    co_await Seconds(100);
  }
  Routine StopItself() {
    co_await NextFrame();
    // A routine cannot be cut off in the middle of running code: it goes on to the next co_await
    // and ends there.
    own.Stop();
    said.push_back("end of the stretch");
    co_await NextFrame();
    said.push_back("never");
  }
  Routine StopAllThenStart() {
    co_await NextFrame();
    StopAllRoutines();
    // Started after the stop, so it is not among the routines that were stopped.
    StartRoutine(SayAfterFrame("new life"));
    co_await NextFrame();
    said.push_back("never");
  }
  Routine EndObject() {
    co_await NextFrame();
    Destroy(object);
    said.push_back("destroyed");
    // Still inside the frame in which Destroy was called, so the wait is reached. The next one
    // would lie beyond the object's end.
    co_await EndOfFrame();
    said.push_back("same frame");
    co_await NextFrame();
    said.push_back("never");
  }
  Routine StopsItsWaiter() {
    co_await NextFrame();
    // Routines are stopped by the name of their function. The waiter named here awaits this
    // routine inline, so stopping it ends this one too, at its next wait.
    StopRoutine("AwaitsItsEnd");
    said.push_back("stretch ends");
    co_await NextFrame();
    said.push_back("never");
  }
  Routine AwaitsItsEnd() {
    co_await StopsItsWaiter();
    said.push_back("never");
  }
  Routine Throws() {
    co_await NextFrame();
    throw std::runtime_error("broken lamp");
  }
  Routine ThrowsInACondition() {
    // False at the first look and an exception at the second, so the error arises while the wait
    // is being checked, not in the body of the routine. The lambda is mutable because it changes
    // first.
    co_await Until([first = true]() mutable {
      if (!std::exchange(first, false)) throw std::runtime_error("broken lamp");
      return false;
    });
  }
  Routine AwaitsThrowingCondition() { said.push_back(co_await ThrowsInACondition() ? "fine" : "failed"); }
  Routine AwaitsThrowing() { said.push_back(co_await Throws() ? "fine" : "failed"); }
  Routine AwaitsPart() { said.push_back(co_await SayAfter(5, "late") ? "whole" : "cut"); }
  Routine StartsAndAwaits() {
    // This one runs independently, while the call below is part of this routine and shares its
    // fate.
    StartRoutine(SayAfterFrame("on its own"));
    co_await SayAfterFrame("inline");
  }
  Routine CountFrames() {
    for (;;) {
      // Counts once inside StartRoutine and then once a frame: after n frames count is n + 1.
      ++count;
      co_await NextFrame();
    }
  }
  Routine WaitFor(int wanted) {
    co_await Until([this, wanted] { return count >= wanted; });
    said.push_back("reached");
  }
  Routine CountSteps() {
    for (;;) {
      co_await NextPhysicsStep();
      ++count;
    }
  }
};
COMPONENT(Actor, Component) {}

class RoutineTest : public World {
 public:
  void SetUp() override {
    World::SetUp();
    said.clear();
  }
  using Words = std::vector<std::string>;
};

TEST_F(RoutineTest, RunsToItsFirstWaitInsideTheCall) {
  auto& actor = Make<Actor>();
  actor.StartRoutine(actor.Say("now"));
  EXPECT_EQ(said, Words{"now"});
}

TEST_F(RoutineTest, WaitsNeverEndInTheFrameInWhichTheyBegan) {
  auto& actor = Make<Actor>();
  Frames();
  actor.StartRoutine(actor.SayAfterFrame("frame"));
  // Even 0 seconds wait for the next frame.
  actor.StartRoutine(actor.SayAfter(0, "seconds"));
  EXPECT_TRUE(said.empty());
  Frames();
  EXPECT_EQ(said, (Words{"frame", "seconds"}));
}

TEST_F(RoutineTest, SecondsCountTheClockTheyAreGiven) {
  auto& actor = Make<Actor>();
  Time::SetScale(0);
  actor.StartRoutine(actor.SayAfter(0.5f, "scaled"));
  Frames(60);
  EXPECT_TRUE(said.empty());
  Time::SetScale(1);
  // A frame lasts 1/60 second: 29 frames are 0.483 seconds, and the 30th reaches 0.5. The 60
  // frames at scale 0 added nothing.
  Frames(29);
  EXPECT_TRUE(said.empty());
  Frames(1);
  EXPECT_EQ(said, Words{"scaled"});
}

TEST_F(RoutineTest, AConditionThatHoldsCostsNoFrame) {
  auto& actor = Make<Actor>();
  actor.StartRoutine(actor.WaitFor(0));
  EXPECT_EQ(said, Words{"reached"});
  actor.StartRoutine(actor.CountFrames());
  actor.StartRoutine(actor.WaitFor(4));
  // count is 1 at the start and 4 after three frames. The counter was started first, so the
  // condition sees the 4 in that same frame.
  Frames(3);
  EXPECT_EQ(said.size(), 2u);
}

TEST_F(RoutineTest, StoppingItselfEndsWithTheStretch) {
  auto& actor = Make<Actor>();
  actor.own = actor.StartRoutine(actor.StopItself());
  Frames(3);
  EXPECT_EQ(said, Words{"end of the stretch"});
  EXPECT_FALSE(actor.own.IsRunning());
  actor.own.Stop();  // stale, harmless
}

TEST_F(RoutineTest, WhatStartsAfterAStopOfAllLivesOn) {
  auto& actor = Make<Actor>();
  actor.StartRoutine(actor.StopAllThenStart());
  Frames(4);
  EXPECT_EQ(said, Words{"new life"});
}

TEST_F(RoutineTest, DestroyingTheObjectEndsItWithTheFrame) {
  auto& actor = Make<Actor>();
  actor.StartRoutine(actor.EndObject());
  Frames(4);
  EXPECT_EQ(said, (Words{"destroyed", "same frame"}));
}

TEST_F(RoutineTest, StoppedByWhatItAwaits) {
  auto& actor = Make<Actor>();
  auto run = actor.StartRoutine(actor.AwaitsItsEnd());
  Frames(4);
  // The stop comes from the inner routine, which finishes its stretch; then neither of the two
  // goes on.
  EXPECT_EQ(said, Words{"stretch ends"});
  EXPECT_FALSE(run.IsRunning());
}

TEST_F(RoutineTest, AWaiterIsToldHowItEnded) {
  auto &actor = Make<Actor>(), &other = Make<Actor>();
  auto finishes = actor.StartRoutine(actor.SayAfterFrame("word"));
  other.StartRoutine(other.Report(finishes));
  // The waiter learns of a normal end in the same frame, while news of a stop comes with the next
  // one.
  Frames();
  EXPECT_EQ(said, (Words{"word", "finished"}));
  said.clear();

  auto stopped = actor.StartRoutine(actor.SayAfter(5, "late"));
  other.StartRoutine(other.Report(stopped));
  Frames();
  stopped.Stop();
  EXPECT_TRUE(said.empty()) << "never inside the call that stops";
  Frames();
  EXPECT_EQ(said, Words{"stopped"});
  said.clear();

  other.StartRoutine(other.Report(actor.StartRoutine(actor.SayAfter(5, "late"))));
  Destroy(actor.object);
  // The owner goes at the end of the first frame, and the waiter is told in the second.
  Frames(2);
  EXPECT_EQ(said, Words{"stopped"}) << "its owner is gone";
}

TEST_F(RoutineTest, NobodyWaitsForItselfAlsoNotThroughOthers) {
  ExpectError("would wait for itself");
  auto &alone = Make<Actor>("Alone"), &one = Make<Actor>("One"), &other = Make<Actor>("Other");
  alone.own = alone.StartRoutine(alone.ReportAfterFrame(alone));
  Frames(2);
  EXPECT_EQ(said, Words{"stopped"});
  one.own = one.StartRoutine(one.ReportAfterFrame(other));
  // One already waits for Other when Other wants to wait for One. That would close a ring, so
  // Other gets "stopped" at once and ends, and One then hears "finished".
  other.own = other.StartRoutine(other.ReportAfterFrame(one));
  Frames(2);
  EXPECT_EQ(said, (Words{"stopped", "stopped", "finished"}));
}

TEST_F(RoutineTest, StoppingAllStopsWaiterAndAwaitedInOneGo) {
  auto& actor = Make<Actor>();
  actor.StartRoutine(actor.Report(actor.StartRoutine(actor.SayAfter(5, "late"))));
  actor.StopAllRoutines();
  Frames(3);
  // The waiter is stopped together with what it waits for; otherwise it would report "stopped" a
  // frame later.
  EXPECT_TRUE(said.empty());
}

TEST_F(RoutineTest, AnInlineWaitSurvivesTheObjectWhoseFunctionItIs) {
  for (const auto wait : {Actor::Wait::Seconds, Actor::Wait::Condition, Actor::Wait::Tween}) {
    said.clear();
    auto &actor = Make<Actor>(), &other = Make<Actor>();
    // The routine belongs to actor, but the function it awaits is a member of other. When other
    // dies, the wait ends with false and actor's routine goes on.
    actor.StartRoutine(actor.Inline(other, wait));
    Frames();
    Destroy(other.object);
    Frames(3);
    EXPECT_EQ(said, Words{"not told"}) << int(wait);
  }
}

TEST_F(RoutineTest, NothingStartsOnAComponentThatIsGone) {
  auto& actor = Make<Actor>();
  actor.StartRoutine(actor.StartsAnotherAtItsEnd());
  // Destroys the component alone, not its object. The End object then asks for a new routine, and
  // if that were started, CountFrames would write to a component that is gone.
  Destroy(Ref<Component>(actor));
  Frames(3);
}

TEST_F(RoutineTest, AnErrorEndsItAndTellsWhoWaits) {
  ExpectError("broken lamp");
  auto& actor = Make<Actor>("Lamp");
  actor.StartRoutine(actor.AwaitsThrowing());
  actor.StartRoutine(actor.AwaitsThrowingCondition());
  Frames(3);
  EXPECT_EQ(said, (Words{"failed", "failed"}));
  // One entry for the throw in a body and one for the throw in a condition. Both waiters get false
  // and carry on.
  ASSERT_EQ(log.size(), 2u);
  EXPECT_NE(log[0].find("Lamp"), log[0].npos);
  EXPECT_NE(log[0].find("broken lamp"), log[0].npos);
}

TEST_F(RoutineTest, AStopReachesWhatIsAwaitedInlineAndNothingElse) {
  auto& actor = Make<Actor>();
  // Stopped before a frame has passed. The inline wait ends with it, but the routine it had
  // started lives on.
  actor.StartRoutine(actor.StartsAndAwaits()).Stop();
  Frames(2);
  EXPECT_EQ(said, Words{"on its own"});
}

TEST_F(RoutineTest, APartStoppedByNameLetsItsCallerGoOn) {
  auto& actor = Make<Actor>();
  actor.StartRoutine(actor.AwaitsPart());
  Frames();
  // Names the inner function, so that part ends and its caller goes on with false, in the next
  // frame and not inside this call.
  actor.StopRoutine("SayAfter");
  EXPECT_TRUE(said.empty());
  Frames();
  EXPECT_EQ(said, Words{"cut"});
}

TEST_F(RoutineTest, DeactivatingEndsThemDisablingDoesNot) {
  auto& actor = Make<Actor>();
  auto run = actor.StartRoutine(actor.CountFrames());
  actor.SetEnabled(false);
  Frames(2);
  // 1 at the start and 2 frames more, though the component was disabled.
  EXPECT_EQ(actor.count, 3);
  actor.object->SetActive(false);
  // Switching the object on again does not revive what ended when it went off.
  actor.object->SetActive(true);
  Frames(2);
  EXPECT_EQ(actor.count, 3);
  EXPECT_FALSE(run.IsRunning());

  actor.object->SetActive(false);
  // On an inactive object the routine does not even run to its first wait; a log entry is left
  // instead.
  actor.StartRoutine(actor.Say("never"));
  EXPECT_TRUE(said.empty());
  EXPECT_EQ(log.size(), 1u);
}

TEST_F(RoutineTest, PhysicsStepsComeOncePerFrameAndNotWhileTimeStands) {
  auto& actor = Make<Actor>();
  actor.StartRoutine(actor.CountSteps());
  Frames(10);
  EXPECT_EQ(actor.count, 10);
  Time::SetScale(0);
  Frames(10);
  EXPECT_EQ(actor.count, 10);
}

TEST_F(RoutineTest, DelayedCallsOutliveStopsAndSwitchingOff) {
  auto& actor = Make<Actor>();
  actor.CallLater(0.1f, "late", [&] { said.push_back("late"); });
  actor.CallLater(0.1f, "cancelled", [&] { said.push_back("never"); });
  actor.CallRepeatedly(0.1f, 0.1f, "again", [&] { ++actor.count; });
  actor.StopAllRoutines();
  actor.object->SetActive(false);
  actor.CancelCalls("cancelled");
  // 31 frames are 0.517 seconds. The repeated call is due at 0.1, 0.2, 0.3, 0.4 and 0.5, which
  // makes 5, and the last frame leaves room for rounding.
  Frames(31);
  EXPECT_EQ(said, Words{"late"});
  EXPECT_EQ(actor.count, 5);
  // The repeated call uses actor, so it has to end with the object.
  Destroy(actor.object);
  Frames(60);
  EXPECT_EQ(log.size(), 0u);
}

}  // namespace
