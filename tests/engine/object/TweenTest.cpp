/*
 * Checks tweens, restartable routines, delayed calls by method, and globals that return to their
 * first values. A tween runs as a coroutine on a component and reports its progress to a callback,
 * which the test component records, so that steps and waited frames can be counted. The durations
 * are chosen in relation to a frame of 1/60 second, and the expected counts depend on that.
 */
#include "engine/object/Tween.h"

#include "engine/base/Global.h"
#include "engine/object/RoutinePerTarget.h"
#include "tests/support/World.h"

using namespace engine;

namespace {

constexpr float frame = 1.0f / 60;

class Fader : public Component {
 public:
  std::vector<float> steps;
  int calls = 0, otherCalls = 0;

  Routine Fade(float seconds, TweenWait wait = TweenWait::NextFrame) {
    co_await Tween(
        seconds, [&](float progress) { steps.push_back(progress); }, wait);
  }
  void Call() { ++calls; }
  void OtherCall() { ++otherCalls; }
};
COMPONENT(Fader, Component) {}

Global<int> level{2};
Global<std::vector<int>> numbers;

using TweenTest = World;
using SharedPieces = World;

}  // namespace

TEST_F(TweenTest, BeginsAtOnceEndsAtOneAndWaitsAsAsked) {
  struct Case {
    float seconds;
    TweenWait wait;
    size_t steps;
    int frames;
  };
  Frames();
  // At 2.5 frames the first step already counts one frame, 1 / 2.5 = 0.4, and the third is held to
  // 1. Waiting after the last step costs a third frame, leaving that wait out saves it. Zero or
  // negative seconds give a single step at 1.
  for (const Case c : {Case{2.5f * frame, TweenWait::NextFrame, 3, 3},
                       {2.5f * frame, TweenWait::NotAfterLastStep, 3, 2},
                       {2.5f * frame, TweenWait::EndOfFrame, 3, 3},
                       {0, TweenWait::NextFrame, 1, 1},
                       {-1, TweenWait::NotAfterLastStep, 1, 0}}) {
    Fader& fader = Make<Fader>();
    const RoutineHandle fade = fader.StartRoutine(fader.Fade(c.seconds, c.wait));
    // The first step has to come from within StartRoutine, before another frame passes.
    ASSERT_EQ(fader.steps.size(), 1u);
    EXPECT_NEAR(fader.steps[0], c.steps == 1 ? 1 : 0.4f, 1e-4f);
    int frames = 0;
    // The limit of 10 turns a tween that does not end into a failed count instead of a hang.
    for (; fade.IsRunning() && frames < 10; ++frames) Frames();
    EXPECT_EQ(frames, c.frames);
    EXPECT_EQ(fader.steps.size(), c.steps);
    EXPECT_EQ(fader.steps.back(), 1);
  }
}

TEST_F(TweenTest, CountsOnItsOwnClock) {
  Fader& fader = Make<Fader>();
  Time::SetScale(0);
  // Starting at -1 tells a tween that reported 0 from one that did not report at all.
  float scaled = -1, unscaled = -1;
  fader.StartRoutine(Tween(0.1f, [&](float progress) { scaled = progress; }));
  fader.StartRoutine(Tween(0.1f, Time::UnscaledClock(), [&](float progress) { unscaled = progress; }));
  Frames(10);
  EXPECT_EQ(scaled, 0);
  EXPECT_EQ(unscaled, 1);
}

TEST_F(SharedPieces, ARestartStopsTheRoutineOfTheSameHandleOrTarget) {
  Fader &one = Make<Fader>(), &other = Make<Fader>();
  RoutineHandle handle;
  // Kept as a separate copy, because the next Restart puts the new routine into the handle.
  const RoutineHandle first = one.Restart(handle, one.Fade(1));
  one.Restart(handle, one.Fade(1));
  EXPECT_FALSE(first.IsRunning());
  EXPECT_TRUE(handle.IsRunning());

  RoutinePerTarget fades;
  const SceneObject &door = SceneObject::Create("Door"), &lamp = SceneObject::Create("Lamp");
  const RoutineHandle ofDoor = fades.Restart(one, door, one.Fade(1));
  const RoutineHandle ofLamp = fades.Restart(one, lamp, one.Fade(1));
  // The target is the key, not the component that runs the routine: starting on the other
  // component still stops the door's earlier fade and leaves the lamp's alone.
  fades.Restart(other, door, other.Fade(1));
  EXPECT_FALSE(ofDoor.IsRunning());
  EXPECT_TRUE(fades.IsRunning(door));
  EXPECT_TRUE(ofLamp.IsRunning());
  fades.Stop(lamp);
  EXPECT_FALSE(ofLamp.IsRunning());
}

TEST_F(SharedPieces, DelayedCallsAreKnownByTheirMethod) {
  Fader &fader = Make<Fader>(), &neighbour = Make<Fader>();
  fader.CallLater(0.1f, &Fader::Call);
  fader.CallRepeatedly(0.1f, 0.1f, &Fader::OtherCall);
  neighbour.CallLater(0.1f, &Fader::Call);
  fader.CancelCalls(&Fader::Call);
  EXPECT_FALSE(fader.IsCallPending(&Fader::Call));
  EXPECT_TRUE(fader.IsCallPending(&Fader::OtherCall));
  // 21 frames are 0.35 seconds, so the repeated call comes at 0.1, 0.2 and 0.3.
  Frames(21);
  EXPECT_EQ(fader.calls, 0);
  EXPECT_EQ(fader.otherCalls, 3);
  EXPECT_EQ(neighbour.calls, 1);
}

TEST_F(SharedPieces, GlobalsGoBackToTheirFirstValues) {
  level = 7;
  numbers.push_back(1);
  FrameLoop::Reset();
  EXPECT_EQ(level, 2);
  EXPECT_TRUE(numbers.empty());
}
