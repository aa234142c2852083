/*
 * Plays frames by hand and compares what happened in them with the expected order, number and
 * pace. Components, routines and stage hooks append words to one global list, which the fixture
 * empties before a test. The tests of pace count physics steps instead: they simulate the clock of
 * a screen, ask FrameLimit how long the next picture should last, and hand the resulting seconds
 * to FrameLoop.
 */
#include <cmath>

#include "engine/time/FrameLimit.h"
#include "engine/time/Time.h"
#include "tests/support/World.h"

using namespace engine;

namespace {

using Words = std::vector<std::string>;
Words said;
// The stage hooks below are globals and are not tied to a single test, so they stay silent unless
// a test sets this. Otherwise their words would turn up in lists that expect a component's words
// alone.
bool listens = false;

void SayStage(const char* word) {
  if (listens) said.push_back(word);
}
const AtStage activate(Stage::ActivateScenes, [] { SayStage("scenes"); });
const AtStage animate(Stage::Animate, [] { SayStage("animators"); });
const AtStage draw(Stage::Draw, [] { SayStage("drawing"); });

class Speaker : public Component {
 public:
  int steps = 0;
  float stepDelta = 0;

  void OnFirstFrame() override { said.push_back("first"); }
  void OnPhysicsStep() override {
    said.push_back("step");
    ++steps;
    // Read inside the step, where the delta is the step's length. After the frame Time::Delta()
    // gives the frame's length, which differs as soon as a frame holds several steps.
    stepDelta = Time::Delta();
  }
  void OnFrame() override { said.push_back("frame"); }
  void OnLateFrame() override { said.push_back("late frame"); }
  void OnDestroyed() override { said.push_back("gone"); }

  // The caller picks the wait, so one coroutine can probe different points of a frame. It keeps
  // only the pointer to the word, which must outlive the wait, as a literal does.
  Routine Say(SimpleWait wait, const char* word) {
    co_await wait;
    said.push_back(word);
  }
};
COMPONENT(Speaker, Component) {}

/// Is gone before its first frame.
class Mayfly : public Component {
 public:
  void OnEnabled() override { Destroy(object); }
  void OnPhysicsStep() override { said.push_back("step"); }
  void OnFrame() override { said.push_back("frame"); }
};
COMPONENT(Mayfly, Component) {}

/// Switches another object on in its frame.
class Waker : public Component {
 public:
  Ref<SceneObject> sleeper;
  void OnFrame() override { sleeper->SetActive(true); }
};
COMPONENT(Waker, Component) {}

class FrameTest : public World {
 public:
  void SetUp() override {
    World::SetUp();
    said.clear();
  }
  void TearDown() override {
    // SetUp does not reset the flag, so a test that set it would make the hooks speak in the next
    // one.
    listens = false;
    World::TearDown();
  }
};

TEST_F(FrameTest, HasItsOrder) {
  auto& speaker = Make<Speaker>();
  Frames();
  said.clear();
  // The routines start in the opposite order to the one expected below, so the result can only
  // come from what they wait for.
  speaker.StartRoutine(speaker.Say(EndOfFrame(), "end of the frame"));
  speaker.StartRoutine(speaker.Say(NextFrame(), "routine"));
  speaker.StartRoutine(speaker.Say(NextPhysicsStep(), "after the step"));
  speaker.CallLater(0, "call", [] { said.push_back("delayed call"); });
  // Destroyed before the frame begins, the object still takes part in the whole of it: "gone" is
  // the last word, even after the end of the frame.
  Destroy(speaker.object);
  listens = true;
  Frames();
  EXPECT_EQ(said, (Words{"step", "after the step", "scenes", "frame", "delayed call", "routine", "animators",
                         "late frame", "drawing", "end of the frame", "gone"}));
}

TEST_F(FrameTest, TheFirstOneComesBeforeWhateverIsFirst) {
  // At scale 0 there are no physics steps, so "step" is missing from both lists of this test.
  Time::SetScale(0);
  Make<Speaker>();
  Frames(2);
  EXPECT_EQ(said, (Words{"first", "frame", "late frame", "frame", "late frame"}));
  said.clear();

  // Switched off before it gets its Speaker, the sleeper has not had its first frame when the
  // Waker wakes it in the middle of one. It then says "first" and "late frame" but no "frame"; the
  // single "frame" and the "gone" come from the older Speaker.
  SceneObject& sleeper = SceneObject::Create("Sleeper");
  sleeper.SetActive(false);
  sleeper.AddComponent<Speaker>();
  Destroy(SceneObject::FindByPath("Thing"));
  Make<Waker>().sleeper = sleeper;
  Frames();
  EXPECT_EQ(said, (Words{"frame", "first", "late frame", "late frame", "gone"}));
}

TEST_F(FrameTest, WhatEndsBeforeItsFirstOneHasNone) {
  Make<Mayfly>();
  Destroy(Make<Speaker>().object);
  Frames(2);
  EXPECT_EQ(said, Words{"gone"});
}

TEST_F(FrameTest, StepsFollowTheScale) {
  // A step lasts scale / 60, so the scale changes the length of steps and not their number: at
  // scale 3 a sixtieth of a second is still one step, of 3/60. Five seconds at once are cut to 6
  // steps, a delta of 0.1. At half speed 0.05 seconds make 3 steps of 1/120, together 0.025.
  const struct {
    float scale;
    double seconds;
    int steps;
    float frameDelta;
  } cases[] = {{1, 1 / 60.0, 1, 1 / 60.0f},
               {3, 1 / 60.0, 1, 3 / 60.0f},
               {0, 1 / 60.0, 0, 0},
               {1, 5, 6, 0.1f},
               {0.5f, 0.05, 3, 0.025f}};
  for (const auto& row : cases) {
    FrameLoop::Reset();
    auto& speaker = Make<Speaker>();
    Time::SetScale(row.scale);
    FrameLoop::Run(row.seconds);
    EXPECT_EQ(speaker.steps, row.steps) << row.scale;
    EXPECT_FLOAT_EQ(speaker.stepDelta, row.steps ? row.scale / 60 : 0);
    EXPECT_FLOAT_EQ(Time::Delta(), row.frameDelta) << row.scale;
    // Real time is neither scaled nor cut: the row of five seconds reads 5 here, though the game
    // moved by 0.1.
    EXPECT_FLOAT_EQ(float(Time::RealNow()), float(row.seconds));
  }
}

TEST_F(FrameTest, TheGameIsAsFastOnEveryScreen) {
  for (const int picturesASecond : {50, 59, 60, 75, 90, 120, 144}) {
    FrameLoop::Reset();
    auto& speaker = Make<Speaker>();
    double now = 0, due = 0;
    while (now < 20) {
      // Pictures are wished for every 1/60 second but can appear only at a refresh, and at least
      // one refresh after the last. At 144 the first is due at refresh 2.4 and shown at 3, the
      // second at 4.8 and shown at 5. The 1e-6 keeps a due time that falls on a refresh, such as
      // 5/60 = 12/144, from being rounded up to the next.
      due = std::max(due + 1 / 60.0, now);
      const double next =
          std::max(std::ceil(due * picturesASecond - 1e-6), std::round(now * picturesASecond) + 1);
      const int before = speaker.steps;
      FrameLoop::Run(next / picturesASecond - now);
      now = next / picturesASecond;
      // From 60 refreshes on, uneven pictures must still get one step each. Below that there are
      // fewer pictures than steps, so some need two, and only the total time is compared.
      if (picturesASecond >= 60) ASSERT_EQ(speaker.steps, before + 1) << picturesASecond << " at " << now;
    }
    EXPECT_NEAR(Time::Now(), now, 0.2) << picturesASecond;
  }
}

TEST_F(FrameTest, PicturesAreEvenAlsoWhereSomeComeLate) {
  // The steps show the pace the limit should settle on. At 90 refreshes, work of 0.019 seconds
  // would fit into two of them, but 1/45 second is 1.33 steps and would alternate between one and
  // two; three refreshes are two steps exactly.
  const struct {
    const char* machine;
    int refreshRate;
    double work, moreWork;  ///< seconds for a picture: at least, and at most in addition
    int steps;              ///< in each picture
  } cases[] = {{"can do it", 60, 0.012, 0.004, 1},
               {"just misses it", 60, 0.014, 0.005, 2},
               {"every second refresh", 90, 0.019, 0.001, 2},
               {"every third refresh", 120, 0.019, 0.001, 2},
               {"slow, of its own pace", 60, 0.022, 0.01, 2},
               {"very slow", 60, 0.04, 0.001, 3}};
  for (const auto& row : cases) {
    FrameLoop::Reset();
    auto& speaker = Make<Speaker>();
    FrameLimit limit(row.refreshRate);
    double now = 0, due = 0, took = 0;
    int pictures = 0, even = 0;
    for (int i = 0; now < 120; ++i) {
      due = std::max(due + limit.Next(took), now);
      // i * 7 % 11 runs through 0 to 10 in mixed order, because 7 and 11 share no factor: 0, 7, 3,
      // 10 and so on. The load therefore varies from work to work + moreWork, the same way in
      // every run.
      const double ready = now + row.work + row.moreWork * (i * 7 % 11) / 10;
      const double next = std::ceil(std::max(ready, due) * row.refreshRate - 1e-6) / row.refreshRate;
      took = next - now;
      now = next;
      const int before = speaker.steps;
      FrameLoop::Run(took);
      // The first minute lets the limit find its pace; only pictures of the second are counted.
      if (now < 60) continue;
      ++pictures;
      even += speaker.steps - before == row.steps;
    }
    EXPECT_GT(even, pictures * 0.95) << row.machine;
    EXPECT_NEAR(Time::Now(), now, 0.2) << row.machine;
  }
}

TEST_F(FrameTest, SixtyPicturesComeBackWhenTheMachineCanDoThem) {
  FrameLimit limit(60);
  // Every other picture takes two refreshes, which must bring the limit down to 30 a second.
  for (int i = 0; i < 600; ++i) limit.Next(i % 2 ? 2 / 60.0 : 1 / 60.0);
  double length = limit.Next(2 / 60.0);
  EXPECT_DOUBLE_EQ(length, 2 / 60.0);
  // Now each picture takes just as long as the limit asked for. A minute without a miss has to be
  // enough for it to try 60 again and stay there.
  for (double now = 0; now < 60; now += length) length = limit.Next(length);
  EXPECT_DOUBLE_EQ(length, 1 / 60.0);
  // While a scene loads, or nobody looks, missed pictures say nothing.
  for (int i = 0; i < 600; ++i) length = limit.Next(i % 2 ? 2 / 60.0 : 1 / 60.0, false);
  EXPECT_DOUBLE_EQ(length, 1 / 60.0);
}

TEST_F(FrameTest, ADelayedEndBelongsToTheObject) {
  SceneObject& empty = SceneObject::Create("Empty");
  auto& speaker = Make<Speaker>("Speaker");
  const Ref<SceneObject> objects[] = {empty, *speaker.object};
  // Half a second is 30 frames of a sixtieth. The checks after 29 and 31 frames leave one frame of
  // room for rounding.
  for (const auto& object : objects) Destroy(object, 0.5f);
  // Neither cancelling the component's calls nor removing the component may call off the end of
  // its object. The empty object shows that no component is needed for it at all.
  speaker.CancelCalls();
  Destroy(Ref<Component>(speaker));
  Frames(29);
  for (const auto& object : objects) EXPECT_TRUE(object);
  Frames(2);
  for (const auto& object : objects) EXPECT_FALSE(object);
}

}  // namespace
