/*
 * Builds small levels from text, changes the power of their sources and checks what lamps, pipes,
 * actions and saved data make of it. A test lets two frames pass after building, so that the
 * circuit has settled, and then reads lamps straight after each change. Fill joins the two steps
 * this takes, switching the source and updating its circuit. TestAction counts its runs and can do
 * work in the middle of a power change, which tests nested updates and saving. Errors gather in
 * log, which most tests expect to be empty at the end.
 */
#include "engine/particles/ParticleSystem.h"
#include "game/circuits/CircuitManager.h"
#include "game/circuits/elements/CircuitElement_Power.h"
#include "game/circuits/elements/SavedObject_Power.h"
#include "game/rendering/sprites/SpriteAnimaHint.h"
#include "game/scripting/EventAction.h"
#include "game/world/switches/SavedObject_Lever.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

/// Counts, and does what a test wants.
class TestAction : public EventAction {
 public:
  int runs = 0;
  std::function<void()> work;

 protected:
  void ActivationTime() override {
    ++runs;
    // Calling an empty std::function throws, so an action without work skips this. The work runs
    // before ActionCompleted, while the action is still under way.
    if (work) work();
    ActionCompleted();
  }
};
COMPONENT(TestAction, EventAction) {}

}  // namespace

class CircuitTest : public LevelWorld {
 public:
  static CircuitElement_Power& Source(std::string_view path) { return The<CircuitElement_Power>(path); }
  // Updates the circuit at once, so a caller can check lamps on its next line without running a
  // frame.
  static void Fill(std::string_view path, bool full) {
    full ? Source(path).PowerOn() : Source(path).PowerOff();
    Source(path).UpdateCircuit();
  }
};

// The circuit lists its elements against the flow of power and with an empty entry among them;
// neither may change the result. In1 gets its power from A through Near, In3 directly from B, and
// In2 is left out because it is not marked inUse.
TEST_F(CircuitTest, AGateOpensWhenEveryInputHasPower) {
  Level(R"(
Circuit: CircuitManager circuitElements=/Far, none, /Gate, /Near, /A, /B
A: props/anima-source
Near: props/circuit-lamp at 4 0
  In: AnimaCircuitElementPort connectedPort=/A/Out
  Out:
    + Pipe: props/anima-pipe
B: props/anima-source at 2 0
  Out: AnimaCircuitElementPort powered=false
Gate:
  CircuitElement_Conditioner portIn1=(port=In1 inUse=true) portIn2=(port=In2) portIn3=(port=In3 inUse=true) portOut=Out
  In1: AnimaCircuitElementPort connectedPort=/Near/Out
  In2: AnimaCircuitElementPort
  In3: AnimaCircuitElementPort connectedPort=/B/Out
  Out: AnimaCircuitElementPort portType=Output
Far: props/circuit-lamp at 8 0
  In: AnimaCircuitElementPort connectedPort=/Gate/Out
)");
  Frames(2);
  struct Case {
    bool a, b;
  };
  // B starts without power, so the gate is closed although A is full.
  EXPECT_FALSE(IsOn("Far/Shine"));
  // Each case differs from the state before it in one source only, beginning from A full and B
  // empty. So a wrong result can be traced to a single change.
  for (const Case& c : std::initializer_list<Case>{
           {true, true}, {false, true}, {false, false}, {true, false}, {true, true}}) {
    Fill("A", c.a);
    Fill("B", c.b);
    EXPECT_EQ(IsOn("Far/Shine"), c.a && c.b) << c.a << c.b;
    // The pipe hangs on Near, before the gate, so it follows A alone: 1 when A is full and 0 when
    // it is empty, whatever B does.
    EXPECT_EQ(The<SpriteAnimaFlickerPipe>("Near/Out/Pipe/Core").fillAmount, c.a) << c.a << c.b;
  }
  // The message is evaluated only when the check fails, so front() is not called on an empty log.
  EXPECT_TRUE(log.empty()) << log.front();
}

// Each lamp takes its power from the other and no source feeds them. The update has to come to an
// end, and both must stay dark.
TEST_F(CircuitTest, ARingOfWiresEndsTheSearch) {
  Level(R"(
Circuit: CircuitManager circuitElements=/First, /Second
First: props/circuit-lamp
  In: AnimaCircuitElementPort connectedPort=/Second/Out
Second: props/circuit-lamp at 2 0
  In: AnimaCircuitElementPort connectedPort=/First/Out
)");
  Frames(2);
  EXPECT_FALSE(IsOn("First/Shine") || IsOn("Second/Shine"));
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(CircuitTest, ActionsFollowChangesAndMayAskForTheSameAgain) {
  // The none in extraActionsOnPowerOn causes this error, and /More behind it must still run.
  ExpectError("Action is null in extraActionsOnPowerOn");
  Level(R"(
Circuit: CircuitManager circuitElements=/Source, /Lamp
Source: props/anima-source
  Out: AnimaCircuitElementPort powered=false
Lamp: props/circuit-lamp at 2 0
  In: AnimaCircuitElementPort connectedPort=/Source/Out actionsOnPowerOn=/On extraActionsOnPowerOn=[none, /More] actionsOnPowerOff=/Off
On: TestAction
More: TestAction
Off: TestAction
)");
  Frames(2);
  // At first the level is made to match its circuit.
  EXPECT_EQ(The<TestAction>("Off").runs, 1);
  // On fills the source that is full already, from inside the update that started it. This nested
  // request must not start On again, so its count stays at 1.
  The<TestAction>("On").work = [] { Fill("Source", true); };
  Fill("Source", true);
  EXPECT_TRUE(IsOn("Lamp/Shine"));
  EXPECT_EQ(The<TestAction>("On").runs, 1);
  EXPECT_EQ(The<TestAction>("More").runs, 1);
  EXPECT_EQ(log.size(), 1u);
  EXPECT_TRUE(Logged("Action is null in extraActionsOnPowerOn in Lamp, port Port4"));

  // An update without a change starts no actions, whereas passing true starts them again although
  // the power is the same.
  Source("Source").UpdateCircuit();
  EXPECT_EQ(The<TestAction>("On").runs, 1);
  The<CircuitManager>("Circuit").UpdateCircuit(true);
  EXPECT_EQ(The<TestAction>("On").runs, 2);
}

TEST_F(CircuitTest, TheZuviEmptiesAndFillsASource) {
  Level(R"(
Circuit: CircuitManager circuitElements=/Source, /Lamp
Source: props/anima-source
Lamp: props/circuit-lamp at 2 0
  In: AnimaCircuitElementPort connectedPort=/Source/Out
)");
  Zuvi& zuvi = Make<Zuvi>("Zuvi");
  Frames(2);
  CircuitElement_Power& source = Source("Source");
  EXPECT_EQ(source.GetZuviTargetState(), Zuvi::ZuviTargetState::DistillableWindUp);
  source.TransferStarted(zuvi);
  source.TransferCompleted(zuvi);
  EXPECT_FALSE(IsOn("Lamp/Shine"));
  EXPECT_EQ(source.GetZuviTargetState(), Zuvi::ZuviTargetState::InstillableWindUp);
  // Completing a transfer turns the source to its other state: full to empty before, now empty to
  // full.
  source.TransferCompleted(zuvi);
  EXPECT_TRUE(IsOn("Lamp/Shine"));
  source.isLocked = true;
  EXPECT_EQ(source.GetZuviTargetState(), Zuvi::ZuviTargetState::Locked);
}

TEST_F(CircuitTest, AnOutlineShowsWhatTheZuviCanReach) {
  // The level brings a Zuvi of its own, so the shared pointer is cleared first.
  Zuvi::Instance = nullptr;
  Level(R"(
Zuvi: Zuvi
Source: props/anima-source
  CircuitElement_Power outlineParticles=../Outline outlineColor=lamp expandMultiplier=2 actionsOnLockedState=/Refusal
Other: props/anima-source at 5 0
Outline:
  ParticleSystem main=(playOnAwake=false startColor=mist) shape=(kind=Mesh mesh=Shape)
  Shape: scaled 0.5 MeshRenderer
Refusal: TestAction
)");
  Frames(2);
  Zuvi& zuvi = The<Zuvi>("Zuvi");
  CircuitElement_Power& source = Source("Source");
  ParticleSystem& outline = The<ParticleSystem>("Outline");
  // The shape is placed at scale 0.5, so 0.5 means a fully formed outline and 0 one that is gone.
  const auto size = [] { return SceneObject::FindByPath("Outline/Shape")->GetTransform().LocalScale().x; };

  source.ShowState(Zuvi::AnimaAmount::Empty);
  EXPECT_EQ(size(), 0);
  source.FormOutline(true);
  Frames(70);
  EXPECT_TRUE(outline.IsPlaying());
  EXPECT_FLOAT_EQ(size(), 0.5f);

  zuvi.OnSnappingStart(source);
  Frames(10);
  Game().Pause();  // nothing grows while the game stands still
  const float grown = size();
  Frames(30);
  EXPECT_EQ(size(), grown);
  Game().UnPause();
  Frames(70);
  zuvi.OnSnappingExit(source);
  Frames(70);
  EXPECT_FLOAT_EQ(size(), 0.5f);
  EXPECT_FALSE(outline.IsPlaying());
  source.FormOutline(false);
  Frames(70);
  // Snapping to another source must leave this outline still.
  zuvi.OnSnappingStart(Source("Other"));
  Frames(2);
  EXPECT_FALSE(outline.IsPlaying());
  zuvi.AnimaVisionStopped(zuvi);
  Frames(70);
  EXPECT_EQ(size(), 0);

  source.isLocked = true;
  // A locked source refuses each attempt, so two starts give two runs of Refusal.
  source.TransferStarted(zuvi);
  source.TransferStarted(zuvi);
  EXPECT_EQ(The<TestAction>("Refusal").runs, 2);
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(CircuitTest, WhatASourceStartsSavesItAsItWillBe) {
  Level(R"(
Source: props/anima-source
  Out: AnimaCircuitElementPort actionsOnPowerOn=/Step actionsOnPowerOff=/Step
Saved: SavedObject_Power guid=sources powerElements=/Source
Step: TestAction
)");
  Frames(2);
  bool saved = false;
  // Saves in the middle of the power change and reads back the one bool. It must already hold the
  // new state, not the one the source is leaving.
  The<TestAction>("Step").work = [&] {
    SerializedDataContainer container;
    container.WriteMode();
    The<SavedObject_Power>("Saved").Serialize(container);
    container.ReadMode();
    container.Serialize(saved);
  };
  // The source starts full, so emptying comes first; this way both passes are real changes and
  // start Step.
  for (const bool full : {false, true}) {
    Fill("Source", full);
    EXPECT_EQ(saved, full);
  }
}

TEST_F(CircuitTest, ASourceIsRestoredAlsoWhileItsCircuitSleeps) {
  Level(R"(
House: off
  Circuit: CircuitManager circuitElements=/House/Source, /House/Lamp
  Source: props/anima-source
  Lamp: props/circuit-lamp at 2 0
    In: AnimaCircuitElementPort connectedPort=/House/Source/Out
Saved: SavedObject_Power guid=sources powerElements=/House/Source
)");
  Frames(2);
  SerializedDataContainer container;
  container.WriteMode();
  // A save made by hand: one bool for the one source, the form in which the saved object reads it.
  bool powered = false;
  container.Serialize(powered);
  container.ReadMode();
  The<SavedObject_Power>("Saved").Serialize(container);
  SceneObject::FindByPath("House")->SetActive(true);
  Frames(2);
  EXPECT_FALSE(IsOn("House/Lamp/Shine"));
  // The restored state is only a starting point; the source can still be filled.
  Fill("House/Source", true);
  EXPECT_TRUE(IsOn("House/Lamp/Shine"));
  EXPECT_TRUE(log.empty()) << log.front();
}
