/*
 * Checks the Animator by running small state machines, written as text, and comparing states,
 * written fields, calls and callbacks. The fixture reads the text into its machine, and Start puts
 * an animator beside a Puppet, whose hooks let a test act in a chosen phase of the frame. Diary
 * notes the state callbacks in the shared list. Tests move time with Frames, where 60 frames make
 * a second, or directly with Advance. The expected numbers follow from the clip lengths.
 */
#include "engine/animation/Animator.h"

#include "engine/animation/ClipBook.h"
#include "engine/animation/internal/Clip.h"
#include "engine/time/Time.h"
#include "tests/support/World.h"

using namespace engine;

namespace {

/// What clips write and call.
class Puppet : public Component {
 public:
  struct Lamp {
    float light = 3;
  };
  float speed = 1;
  // Not zero, so that a test can tell a restored value from a cleared one.
  int count = 5;
  bool open = false;
  Color tint;
  Lamp lamp;
  std::vector<std::string> calls;
  // An empty hook is skipped, so a test sets only the phase it needs.
  std::function<void()> onEnabled, onDisabled, onFrame, onLateFrame, onKnock;

  void Knock() {
    calls.push_back("Knock");
    if (onKnock) onKnock();
  }
  void Say(std::string word) { calls.push_back(word); }
  // Noted as a whole number, so an argument of 90 is found as "90".
  void Turn(float degrees) { calls.push_back(std::to_string(int(degrees))); }

  void OnEnabled() override {
    if (onEnabled) onEnabled();
  }
  void OnDisabled() override {
    if (onDisabled) onDisabled();
  }
  void OnFrame() override {
    if (onFrame) onFrame();
  }
  void OnLateFrame() override {
    if (onLateFrame) onLateFrame();
  }
};
// Clips reach members by the names registered here, as in "set lamp.light 9" or "on end Knock".
RECORD(Puppet::Lamp) { FIELD(light); }
COMPONENT(Puppet, Component) {
  FIELD(speed);
  FIELD(count);
  FIELD(open);
  FIELD(tint);
  FIELD(lamp);
  OPERATION(Knock);
  OPERATION(Say);
  OPERATION(Turn);
}

// Shared by all diaries, so that the order of callbacks between states can be compared. SetUp
// empties it.
std::vector<std::string> told;

class Diary : public StateBehaviour {
 public:
  std::string name;
  // The state to play from within OnStateEnter; empty for none.
  std::string plays;
  int writtenTo = 0;
  void OnStateEnter(const AnimatorState&) override {
    ++writtenTo;
    told.push_back(name + " enter");
    if (!plays.empty()) animator->Play(plays);
  }
  void OnStateFrame(const AnimatorState&) override { told.push_back(name + " frame"); }
  void OnStateExit(const AnimatorState&) override { told.push_back(name + " exit"); }
};
RECORD(Diary, StateBehaviour) {
  FIELD(name);
  FIELD(plays);
}

// Each line gives a name, a length in seconds and whether it loops. A state that names no clip
// takes the one of its own name, and Play also accepts a clip that has no state in the machine.
constexpr const char* clips = R"(
clip rest 2 loop
clip walk 1 loop
clip long 3
clip short 0.1
clip open 0.5
)";

class AnimatorTest : public World {
 public:
  void SetUp() override {
    World::SetUp();
    told.clear();
  }
  void Read(const std::string& states, const std::string& motions = clips) {
    std::vector<std::string> faults;
    auto book = std::make_shared<ClipBook>();
    book->Read(motions, "test.clips", faults);
    machine.Read(states, "test.animator", faults, book);
    // A slip in a test's own text fails here, not later as a puzzling state.
    EXPECT_EQ(faults, std::vector<std::string>());
  }
  /// An animator that runs this machine, beside a puppet.
  Animator& Start(const std::string& states, const std::string& motions = clips) {
    Read(states, motions);
    return Start();
  }
  Animator& Start() {
    SceneObject& object = SceneObject::Create("Puppet");
    // Kept inactive until the puppet, the animator and its machine are in place, so nothing is
    // enabled half built.
    object.SetActive(false);
    puppet = &object.AddComponent<Puppet>();
    auto& animator = object.AddComponent<Animator>();
    animator.machine = &machine;
    object.SetActive(true);
    return animator;
  }
  void TearDown() override {
    // Errors that a test provokes on purpose must be cleared from the log before this.
    EXPECT_EQ(log, std::vector<std::string>());
    World::TearDown();
  }

  // Animators only point to it, so it has to live as long as they do.
  AnimatorMachine machine;
  Puppet* puppet = nullptr;
};

TEST_F(AnimatorTest, APlayedStateIsCurrentWithItsTrueLengthAtTheEndOfTheFrame) {
  struct Case {
    const char* name;
    std::function<void()> Puppet::*phase;
    float timeScale;
  };
  for (const Case& c : {Case{"in a frame", &Puppet::onFrame, 1},
                        {"late in a frame", &Puppet::onLateFrame, 1},
                        {"while time stands still", &Puppet::onFrame, 0},
                        {"late, while time stands still", &Puppet::onLateFrame, 0}}) {
    SCOPED_TRACE(c.name);
    FrameLoop::Reset();
    // The machine is read again in each round, so the layers of the last round have to go first.
    machine.layers.clear();
    Animator& animator = Start("state rest\nstate double clip long speed 2\n");
    Frames(3);
    Time::SetScale(c.timeScale);
    bool done = false;
    puppet->*c.phase = [&] {
      // Played a single time; playing in each frame would start the state over and over.
      if (!std::exchange(done, true)) animator.Play("double");
    };
    Frames();
    EXPECT_TRUE(animator.GetState().Is("double"));
    // The clip of 3 seconds at speed 2 lasts 1.5.
    EXPECT_FLOAT_EQ(animator.GetState().length, 1.5f);
  }
}

TEST_F(AnimatorTest, OneThatHasNotRunYetAnswersAtOnce) {
  Animator& animator = Start("state rest\n");
  EXPECT_TRUE(animator.GetState().Is("rest"));
  // No frame has passed yet, so the answer has to come from the call itself. The 0.5 is a share of
  // the length, here 1.5 of 3 seconds.
  animator.Play("long", 0.5f);
  EXPECT_TRUE(animator.GetState().Is("long"));
  EXPECT_FLOAT_EQ(animator.GetState().length, 3);
  EXPECT_FLOAT_EQ(animator.GetState().normalizedTime, 0.5f);
}

TEST_F(AnimatorTest, WaitingForAClipEndsWithItsLastCall) {
  Animator& animator =
      Start("state rest\n", std::string(clips) + "clip turn 0.5\n on end Knock\nclip next 1\n");
  Frames();
  // As the game waits: play, end of frame, the length, the next one.
  struct Waiter {
    static Routine Wait(Ref<Animator> animator) {
      animator->Play("turn");
      // The wait needs the length of "turn", which is current by the end of the frame. Asked for
      // too early, the length could be that of "rest".
      co_await EndOfFrame();
      co_await Seconds(animator->GetState().length);
      animator->Play("next");
    }
  };
  puppet->StartRoutine(Waiter::Wait(animator));
  // The clip lasts 0.5 seconds, or 30 frames, so 40 cover the wait and the next Play. Its call at
  // the very end must not be lost to that Play, nor come twice.
  Frames(40);
  EXPECT_TRUE(animator.GetState().Is("next"));
  EXPECT_EQ(puppet->calls, std::vector<std::string>{"Knock"});
}

TEST_F(AnimatorTest, TakesTheWayOutWhenItsClipEnds) {
  Animator& animator =
      Start("state rest\nstate short\n -> open at end\nstate open\n -> rest at end over 0.2\n");
  animator.Play("short");
  // The clip lasts 0.1 seconds, which is six frames: after five it still plays, and the sixth
  // takes the way out.
  Frames(5);
  EXPECT_TRUE(animator.GetState().Is("short"));
  Frames();
  EXPECT_TRUE(animator.GetState().Is("open"));
  // 30 frames are the 0.5 seconds of "open". The blend to "rest" then takes 0.2 seconds, the 12
  // frames below.
  Frames(30);
  EXPECT_TRUE(animator.IsInTransition());
  EXPECT_TRUE(animator.GetState().Is("open")) << "the state that is left stays the current one";
  EXPECT_TRUE(animator.GetNextState().Is("rest"));
  Frames(12);
  EXPECT_FALSE(animator.IsInTransition());
  EXPECT_TRUE(animator.GetState().Is("rest"));
}

TEST_F(AnimatorTest, ExitTimesOfALoopComeRoundAgain) {
  Animator& animator = Start("bool Go\nstate walk\n -> rest at 0.5 when Go\n");
  // 40 frames are 0.67 of the loop, past the exit time of 0.5. After 80 it stands at 1.33, and the
  // 11 frames after that pass 1.5, where the way opens.
  Frames(40);
  animator.SetBool("Go", true);
  Frames(40);
  EXPECT_TRUE(animator.GetState().Is("walk")) << "its moment had passed in this round";
  Frames(11);
  EXPECT_TRUE(animator.GetState().Is("rest"));
}

TEST_F(AnimatorTest, TimeKeepsGrowingInLoops) {
  Animator& animator = Start("state walk\n");
  Frames(150);
  // Whole rounds are counted too: 150 frames of a clip of one second make 2.5. At double speed, 30
  // frames add one more round.
  EXPECT_NEAR(animator.GetState().normalizedTime, 2.5f, 0.01f);
  animator.speed = 2;
  Frames(30);
  EXPECT_NEAR(animator.GetState().normalizedTime, 3.5f, 0.01f);
}

TEST_F(AnimatorTest, ConditionsOpenTheWays) {
  struct Case {
    const char* condition;
    std::function<void(Animator&)> make;
    bool opens;
  };
  // A comma asks for both conditions and a bar for either value. Parameters that no case sets
  // begin as 0 or false, which is why "!On" opens without any call.
  const Case cases[] = {
      {"Mode = Fast", [](Animator& a) { a.SetInt("Mode", 2); }, true},
      {"Mode = Fast", [](Animator& a) { a.SetInt("Mode", 1); }, false},
      {"Mode != Fast", [](Animator& a) { a.SetInt("Mode", 1); }, true},
      {"Height > 3", [](Animator& a) { a.SetFloat("Height", 3.5f); }, true},
      {"Height < 3, On", [](Animator& a) { a.SetFloat("Height", 1); }, false},
      {"Height < 3, On", [](Animator& a) { a.SetBool("On", true); }, true},
      {"!On", [](Animator&) {}, true},
      {"Mode = Slow|Fast", [](Animator& a) { a.SetInt("Mode", 2); }, true},
      {"On = false, Mode = 0", [](Animator&) {}, true},
      {"Go", [](Animator& a) { a.SetTrigger("Go"); }, true},
      {"Go",
       [](Animator& a) {
         a.SetTrigger("Go");
         a.ResetTrigger("Go");
       },
       false},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.condition);
    FrameLoop::Reset();
    // Parameters stay in the machine as layers do, and each case declares the same ones again.
    machine.parameters.clear();
    machine.layers.clear();
    Animator& animator =
        Start("int Mode: Slow=1 Fast=2\nfloat Height\nbool On\ntrigger Go\nstate rest\n -> walk when " +
              std::string(c.condition) + "\n");
    c.make(animator);
    Frames();
    EXPECT_EQ(animator.GetState().Is("walk"), c.opens);
  }
}

TEST_F(AnimatorTest, ATriggerOpensOneWay) {
  Animator& animator = Start("trigger Go\nstate rest\n -> walk when Go\nstate walk\n -> rest when Go\n");
  // Both ways wait for Go, but one SetTrigger serves only one of them: the way into "walk" uses it
  // up.
  animator.SetTrigger("Go");
  Frames(3);
  EXPECT_TRUE(animator.GetState().Is("walk"));
}

TEST_F(AnimatorTest, CallsEachMomentOnceWheneverItIsPassed) {
  const std::string motions = R"(
clip once 0.5
  on 0 Say start
  on 0.2 Turn 90
  on end Say end
clip round 0.1 loop
  on 0.05 Knock
)";
  using Calls = std::vector<std::string>;
  Animator& animator = Start("state once\n", motions);
  Frames(60);
  EXPECT_EQ(puppet->calls, (Calls{"start", "90", "end"}));

  puppet->calls.clear();
  // Starts 0.25 seconds in, behind the calls at 0 and 0.2.
  animator.Play("once", 0.5f);
  Frames(60);
  EXPECT_EQ(puppet->calls, Calls{"end"}) << "what lies before the start is not called";

  puppet->calls.clear();
  animator.Play("once", 0.f);
  animator.Advance(10);
  EXPECT_EQ(puppet->calls, (Calls{"start", "90", "end"})) << "also when a single step passes all";

  puppet->calls.clear();
  animator.Play("round", 0.f);
  // Half a second runs through five rounds of 0.1, each of which passes the moment at 0.05.
  animator.Advance(0.5f);
  EXPECT_EQ(puppet->calls.size(), 5u) << "once in each round";
}

TEST_F(AnimatorTest, WritesFieldsInEveryFrame) {
  // "rest" writes nothing, so playing it later shows what becomes of the fields that "lift" wrote.
  // Keys are written as time:value, and those marked linear are blended.
  const std::string motions = R"(
clip rest 1 loop
clip lift 1
  set Arm.rotation 0:0 1:90 linear
  set Arm.x 2
  set Arm.active 0:true 0.5:false
  set speed 0:0 1:10 linear
  set Puppet.count 7
  set open true
  set tint #ff0000
  set lamp.light 9
)";
  Read("state rest\nstate lift\n", motions);
  SceneObject& object = SceneObject::Create("Puppet");
  SceneObject& arm = SceneObject::Create("Arm", &object.GetTransform());
  object.SetActive(false);
  auto& body = object.AddComponent<Puppet>();
  // Set before the object is active, so that 4 counts as the scene's value and not the 1 of the
  // class.
  body.speed = 4;
  auto& animator = object.AddComponent<Animator>();
  animator.machine = &machine;
  object.SetActive(true);

  animator.Play("lift", 0.25f);
  // A step of no length writes the fields without moving time: at a quarter of the clip the
  // rotation is 90 / 4 = 22.5 and the speed 10 / 4 = 2.5.
  animator.Advance(0);
  EXPECT_NEAR(arm.GetTransform().LocalAngles().z, 22.5f, 0.1f);
  EXPECT_FLOAT_EQ(arm.GetTransform().LocalPosition().x, 2);
  EXPECT_NEAR(body.speed, 2.5f, 0.01f);
  EXPECT_EQ(body.count, 7);
  EXPECT_TRUE(body.open);
  EXPECT_EQ(body.tint, Color(1, 0, 0));
  EXPECT_FLOAT_EQ(body.lamp.light, 9);
  EXPECT_TRUE(arm.IsActiveSelf());
  // Past the key at 0.5, where the arm is switched off. Without "linear" the value holds until its
  // next key.
  animator.Play("lift", 0.75f);
  animator.Advance(0);
  EXPECT_FALSE(arm.IsActiveSelf());

  animator.Play("rest");
  animator.Advance(0);
  EXPECT_FLOAT_EQ(body.speed, 4) << "what a clip leaves out is as the scene says";
  EXPECT_EQ(body.count, 5);
  EXPECT_TRUE(arm.IsActiveSelf());
  // "lift" writes speed, so the animator keeps writing it in "rest" too, and a value set by code
  // lasts only until the next frame.
  body.speed = 100;
  Frames();
  EXPECT_FLOAT_EQ(body.speed, 4);
}

TEST_F(AnimatorTest, BlendsFieldsBetweenStates) {
  Start("state a\n -> b at end over 1\n", "clip a 0.1\n set speed 2\nclip b 1\n set speed 4\n");
  // Six frames end the clip of 0.1 seconds, and the other 30 are half of the blend of one second:
  // halfway from 2 to 4 is 3.
  Frames(36);
  EXPECT_NEAR(puppet->speed, 3, 0.1f);
}

TEST_F(AnimatorTest, DeactivationStartsItAnew) {
  Animator& animator = Start("bool On\nstate rest\nstate walk\n");
  animator.Play("walk");
  animator.SetBool("On", true);
  Frames(10);
  bool wasWalking = false;
  // Asks from within OnDisabled, while the object is being switched off. Only afterwards do the
  // state and the parameters go back to their beginnings.
  puppet->onDisabled = [&] { wasWalking = animator.GetState().Is("walk"); };
  animator.object->SetActive(false);
  // The hook refers to a local variable and must not be called after the test has ended.
  puppet->onDisabled = nullptr;
  EXPECT_TRUE(wasWalking) << "until the last OnDisabled it is as it was";
  EXPECT_TRUE(animator.GetState().Is("rest"));
  EXPECT_FALSE(animator.GetBool("On"));

  // A state played from OnEnabled must outlast the new start that comes with activation.
  puppet->onEnabled = [&] { animator.Play("long"); };
  animator.object->SetActive(true);
  Frames();
  EXPECT_TRUE(animator.GetState().Is("long"));
}

TEST_F(AnimatorTest, BehavioursFollowTheirStates) {
  Animator& animator = Start(R"(
state rest
  -> walk at 0.5 over 0.1
  behaviour Diary
    name = rest
state walk
  behaviour Diary
    name = walk
)");
  Frames(2);
  // 0.495 of 2 seconds is 0.99, so the next frame passes the exit time at 1 second.
  animator.Play("rest", 0.495f);
  told.clear();
  Frames();
  // The first exit and enter belong to the Play above: told was cleared after it, so they come in
  // the frame and not in the call. "walk" is entered as soon as the blend begins.
  EXPECT_EQ(told,
            (std::vector<std::string>{"rest exit", "rest enter", "rest exit", "walk enter", "walk frame"}));
  told.clear();
  animator.object->SetActive(false);
  EXPECT_EQ(told, std::vector<std::string>{"walk exit"});

  // Each animator has its own.
  Animator& other = Start();
  EXPECT_NE(other.GetBehaviour<Diary>(), animator.GetBehaviour<Diary>());
  EXPECT_EQ(other.GetBehaviours<Diary>().size(), 2u);
  // No frame has run for the second animator, so its diary is unwritten, although the first one's
  // has been entered.
  EXPECT_EQ(other.GetBehaviour<Diary>()->writtenTo, 0);
}

TEST_F(AnimatorTest, BehavioursPlayStatesFromTheirCallbacks) {
  Animator& animator = Start("state rest\nstate walk\n behaviour Diary\n  name = walk\n  plays = long\n");
  Frames();
  // Entering "walk" plays "long" at once from the callback, and a single frame has to settle both
  // changes.
  animator.Play("walk");
  Frames();
  EXPECT_TRUE(animator.GetState().Is("long"));
  EXPECT_FLOAT_EQ(animator.GetState().length, 3);
}

TEST_F(AnimatorTest, ACallMaySwitchItsObjectOff) {
  // The two moments fall into the third and the fourth frame. The first call switches the object
  // off, so the second must not come, and the state is back at its start.
  Animator& animator = Start("state open\n", "clip open 0.1\n on 0.05 Knock\n on 0.06 Knock\n");
  puppet->onKnock = [&] { animator.object->SetActive(false); };
  Frames(10);
  EXPECT_EQ(puppet->calls.size(), 1u);
  EXPECT_EQ(animator.GetState().normalizedTime, 0);
}

TEST_F(AnimatorTest, OtherClipsTakeTheirPlaceWithoutAJump) {
  Animator& animator = Start("bool On\nstate rest\nstate walk\n");
  animator.Play("walk", 0.5f);
  animator.SetBool("On", true);
  animator.Advance(0);
  auto slow = std::make_shared<Clip>();
  slow->length = 4;
  slow->loops = true;
  // Replaces the clip by name. The share of 0.5 is kept, so the place in seconds moves from 0.5 to
  // 2, and parameters keep their values.
  animator.ReplaceClips({{"walk", slow}});
  EXPECT_TRUE(animator.GetState().Is("walk"));
  EXPECT_FLOAT_EQ(animator.GetState().length, 4);
  EXPECT_FLOAT_EQ(animator.GetState().normalizedTime, 0.5f);
  EXPECT_TRUE(animator.GetBool("On"));
  // An empty list brings back the clip of the book, one second long.
  animator.ReplaceClips({});
  EXPECT_FLOAT_EQ(animator.GetState().length, 1);
}

TEST_F(AnimatorTest, TheClockCanBeChosenWhileItRuns) {
  Animator& animator = Start("state walk\n");
  Frames();
  Time::SetScale(0);
  const float before = animator.GetState().normalizedTime;
  // With a time scale of 0 these frames add nothing. On the unscaled clock the same 30 frames add
  // half a second, half of the clip.
  Frames(30);
  EXPECT_FLOAT_EQ(animator.GetState().normalizedTime, before);
  animator.unscaledTime = true;
  Frames(30);
  EXPECT_NEAR(animator.GetState().normalizedTime, before + 0.5f, 0.01f);
}

TEST_F(AnimatorTest, CanGetItsMachineLater) {
  Read("state walk\n");
  // Made without Start, so it is active before it has a machine. Until then its state has no
  // length.
  Animator& animator = Make<Animator>();
  Frames();
  EXPECT_EQ(animator.GetState().length, 0);
  animator.machine = &machine;
  animator.Play("walk");
  Frames();
  EXPECT_TRUE(animator.GetState().Is("walk"));
}

TEST_F(AnimatorTest, LayersHaveWeights) {
  Animator& animator =
      Start("state low\nlayer Over weight 0.5\nstate high\n",
            "clip low 1 loop\n set speed 2\n set count 3\nclip high 1 loop\n set speed 10\n");
  animator.Play("high", 1);
  Frames();
  EXPECT_TRUE(animator.GetState(0).Is("low"));
  EXPECT_TRUE(animator.GetState(1).Is("Over.high"));
  // Half of the upper layer over the lower one: 2 + (10 - 2) * 0.5 = 6. At full weight the upper
  // value stands alone.
  EXPECT_FLOAT_EQ(puppet->speed, 6);
  EXPECT_EQ(puppet->count, 3) << "what the upper clip leaves out stays";
  animator.SetLayerWeight(1, 1);
  Frames();
  EXPECT_FLOAT_EQ(puppet->speed, 10);
}

TEST_F(AnimatorTest, UnknownNamesAreErrorsAndNoneIsSilent) {
  ExpectError("no parameter Modus");
  ExpectError("no state wlak");
  Animator& animator = Start("state walk\n");
  Frames();
  // 0 stands for no name, which is accepted in silence. A name that the machine lacks is told in
  // the log and leaves the state as it was.
  animator.Play(0);
  animator.SetBool(0, true);
  EXPECT_TRUE(log.empty());
  animator.Play("wlak");
  animator.SetInt("Modus", 1);
  Frames();
  EXPECT_EQ(log.size(), 2u);
  EXPECT_TRUE(animator.GetState().Is("walk"));
  log.clear();
}

TEST_F(AnimatorTest, FaultsAreToldWithTheirLine) {
  std::vector<std::string> faults;
  auto book = std::make_shared<ClipBook>();
  // Reading goes on after a fault, so one pass tells them all. The pose "sit" stays known in spite
  // of its bad line, so only "stand" is missed.
  book->Read("pose sit\n  hips 0 -1, elbow 3\nclip walk\nclip rest 1\n  sit\n  stand\n", "broken.clips",
             faults);
  AnimatorMachine broken;
  broken.Read("state rest\n  -> nowhere at end\n  -> rest when Never\n  -> rest\nstate ghost\n",
              "broken.animator", faults, book);
  EXPECT_EQ(
      faults,
      (std::vector<std::string>{
          "broken.clips:2: a pose has no \"elbow\"", "broken.clips:3: a clip needs its length in seconds",
          "broken.clips:6: no pose is called \"stand\"", "broken.animator:3: no parameter is called Never",
          "broken.animator:4: this arrow waits for nothing: give it `at` or `when`",
          "broken.animator:2: no state is called nowhere",
          "broken.animator:5: state ghost has no clip ghost"}));
}

}  // namespace
