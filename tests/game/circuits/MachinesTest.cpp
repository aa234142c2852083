/*
 * Builds levels with movers, cranes, diverters, disks, a telephone, gauges and pipes, and checks
 * where parts come to rest and which actions complete. Start begins an action by its path and
 * counts its completions in completions, while Watch only counts, for actions that something else
 * starts. Many tests interrupt a machine halfway, by switching it off, destroying it or giving it
 * a new order, and check that nothing is left waiting. Tests on MachinesAtRateTest run at several
 * frame rates, since arrival must not depend on the length of a frame.
 */
#include "game/circuits/elements/CircuitElement_Diverter.h"
#include "game/circuits/elements/CircuitElement_Receiver.h"
#include "game/circuits/elements/EditablePipe.h"
#include "game/circuits/elements/SavedObject_Diverter.h"
#include "game/circuits/movers/ConnectedObject.h"
#include "game/circuits/puzzles/PuzzleDisk.h"
#include "game/circuits/puzzles/PuzzleManager.h"
#include "game/circuits/puzzles/TelephonePuzzle.h"
#include "game/core/saves/SerializedDataContainer.h"
#include "game/scripting/actions/machines/ValueComparer.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

class MachinesTest : public LevelWorld {
 public:
  // Counts add up over repeated starts of the same path, so a second completion reads as 2. A test
  // that builds several worlds has to clear them itself.
  std::map<std::string, int> completions;

  /// Counts the completions of the action at this path from now on.
  void Watch(const std::string& path) {
    GameAction& action = The<GameAction>(path);
    // The action serves as the key of its own handler. Removing that first keeps a path that is
    // watched twice from counting each completion double.
    action.ActionIsDone.RemoveAll(&action);
    action.ActionIsDone.Add(&action, [this, path](GameAction&) { ++completions[path]; });
  }
  void Start(const std::string& path) {
    // Watched before it is activated, so an action that completes within Activate is counted too.
    Watch(path);
    The<GameAction>(path).Activate();
  }
  static Transform& At(std::string_view path) { return SceneObject::FindByPath(path)->GetTransform(); }

  /// The numbers of the ports that a finger closes one after the other.
  std::string TurnsUnderAFinger(CircuitElement_Diverter& diverter) {
    std::string closed;
    input.Use(TestDevices::Kind::Touch);
    // Set directly, so the taps turn the diverter without her having to take hold of it first.
    diverter.controlled = true;
    for (int turn = 0; turn < 4; ++turn) {
      input.Tap({200, 200});
      // Gives a turn time to end before the next tap.
      Frames(60);
      // Rotations count from 0 and ports from 1, so rotation 1 is written as 2.
      closed += std::to_string(int(diverter.CurrentRotation) + 1);
    }
    return closed;
  }
};

class MachinesAtRateTest : public MachinesTest, public testing::WithParamInterface<int> {
 public:
  void Wait(float seconds) {
    // A part of a frame counts as a whole one: 0.2 seconds at 144 frames a second are 28.8, so 29
    // frames run.
    for (int frame = 0; frame < seconds * float(GetParam()); ++frame) FrameLoop::Run(1.0 / GetParam());
  }
};
INSTANTIATE_TEST_SUITE_P(FramesASecond, MachinesAtRateTest, testing::Values(20, 60, 144));

// Four kinds of machine are sent off together, each at its own height so that they keep apart.
// After ten seconds each must have reported once and stand on its point.
TEST_P(MachinesAtRateTest, WhatIsSentToAPointEndsOnIt) {
  Level(R"(
Circuit: CircuitManager circuitElements=/Ferry/Dock
Ferry: props/machines/ferry at 0 20 with seconds=1.3
Crane: props/machines/crane at 0 40
Lift: EventAction_ControllableMoveToPosition controllableObject=/Crane useMainObject=true targetPositionIndex=2
Grid: props/machines/grid-platform at 0 60
Drive: EventAction_MoveGridPlatform gridPlatform=/Grid/Car checkPoints=/Grid/Way/C, /Grid/Way/B
Lock: props/machines/disk-lock at 0 80
Slide: EventAction_MovePuzzleDisk puzzleDisk=/Lock/Board/Blue/Disk useWaypoints=true puzzleDiskWaypoints=/Lock/Board/Blue/points/Goal
Ground: at 0 -0.5 BoxCollider2D size=20 1
)");
  Stand(0);
  for (const char* action : {"Ferry/Go", "Lift", "Drive", "Slide"}) Start(action);
  Wait(10);
  for (const auto& action : {"Ferry/Go", "Lift", "Drive", "Slide"})
    EXPECT_EQ(completions[action], 1) << action;
  // The places are in the world, so they include the height at which each machine was put: the
  // ferry ends at 6 along its own way, at height 20.
  const std::pair<const char*, Vector2> ends[] = {{"Ferry/Car", {6, 20}},
                                                  {"Crane/Gantry/Trolley", {6.5f, 45}},
                                                  {"Grid/Car", {4, 60}},
                                                  {"Lock/Board/Blue/Disk", {1.1f, 83.2f}}};
  for (const auto& [path, place] : ends)
    EXPECT_LT(Distance(Vector2(At(path).Position()), place), 1e-4f) << path;
}

TEST_P(MachinesAtRateTest, ASteeredPartStopsAtABlockAndAlwaysComesToRestOnAPoint) {
  // The number is where the part rests after a push back from 2 that is shorter than a step.
  // Interruptible and ReturnToLastPosition go back to 2, Unstoppable finishes its step to 1, and
  // ReturnToDefault goes home to 0.
  for (const auto& [behaviour, restsAt] : std::initializer_list<std::pair<std::string, float>>{
           {"Interruptible", 2}, {"Unstoppable", 1}, {"ReturnToLastPosition", 2}, {"ReturnToDefault", 0}}) {
    SCOPED_TRACE(behaviour);
    Restart();
    Level(R"(
Machine:
  CircuitElement_Receiver_Controllable portIn=In
    mainConnectedObject = (obj=Part maxPosition=3 0 0 moveTime=0.7 indexBehaviours=[(positionIndex=2 isBlocking=true)] movementBehaviour=)" +
          behaviour + R"()
  In: AnimaCircuitElementPort
  Part:
)");
    input.Use(TestDevices::Kind::Keyboard);
    auto& machine = The<CircuitElement_Receiver_Controllable>("Machine");
    // The pause after letting go is longer than two steps of 0.7 seconds, so even a return from
    // near 2 to 0 is over when the position is read.
    const auto push = [&](float direction, float seconds) {
      input.Push("Horizontal", direction);
      Wait(seconds);
      input.LetGo("Horizontal");
      Wait(1.5f);
    };
    machine.controlled = true;
    for (const float seconds : {0.2f, 0.25f, 0.3f}) push(-1, seconds);  // against the end, which is its home
    // Compared exactly: pushing against the end several times must not leave even a small offset
    // behind.
    EXPECT_EQ(At("Machine/Part").Position().x, 0);
    // Three seconds would be enough for the whole way to 3, so only the block can hold the part at
    // 2.
    push(1, 3);
    EXPECT_EQ(At("Machine/Part").Position().x, 2);
    // 0.45 seconds is less than the moveTime of 0.7, so the stick is let go in the middle of a
    // step.
    push(-1, 0.45f);
    EXPECT_EQ(At("Machine/Part").Position().x, restsAt);
    push(1, 3);
    EXPECT_EQ(At("Machine/Part").Position().x, 2);
    machine.UnblockPositionIndex(2);
    // With the block gone, the same push leads on to 3, the end of the way, and no further.
    input.Push("Horizontal", 1);
    Wait(2);
    input.LetGo("Horizontal");
    EXPECT_EQ(At("Machine/Part").Position().x, 3);
  }
}

TEST_F(MachinesTest, AMoverReversesOnItsWayAndReportsOnlyItsDestination) {
  Level(R"(
Mover:
  ConnectedObject Object=Part
    translationGrid = (minPosition=0 0 0 maxPosition=4 0 0 sharedMotionTime=1 positions=[(interpolatedPosition=0.5 actionOnReach=/Passed)])
  Part:
Passed: EventAction_SelfComplete
Out: EventAction_ConnectedObjectController commands=[(connectedObject=/Mover index=9)]
Stop: EventAction_ConnectedObjectController commands=[(connectedObject=/Mover type=StopTranslation)]
Home: EventAction_ConnectedObjectController commands=[(connectedObject=/Mover type=ReturnToStart)]
)");
  // Passed is started by the mover and not by this test, so it is only watched.
  Watch("Passed");
  Start("Out");
  // The list holds a single position, so index 9 lies beyond it and the part travels on towards
  // the end at 4. By now it is near 3, past the point at half way, which is x 2.
  Frames(92);
  Start("Stop");
  Frames(30);
  EXPECT_NEAR(At("Mover/Part").Position().x, 3, 0.1f);
  // A stopped move has not reached its destination and so does not count as completed.
  EXPECT_EQ(completions["Out"], 0);
  Start("Home");
  Frames(100);
  EXPECT_EQ(At("Mover/Part").Position().x, 0);
  // The point was passed once on the way out and once on the way home.
  EXPECT_EQ(completions["Passed"], 2);
  EXPECT_EQ(completions["Home"], 1);
}

// Rotation 0 is a quarter turn to the right from wherever the mover stands; rotation 1 goes to the
// angle 180. Telling them apart by the final angle shows which order was followed.
TEST_F(MachinesTest, ANewRotationReplacesAnEndlessOneAndAFinishedOneFreesTheMover) {
  Level(R"(
Mover:
  ConnectedObject Object=.
    rotationGrid = (sharedMotionTime=1 rotations=[(angle=90 toRight=true), (angle=90 reachSpecificAngle=true specificAngle=180)])
)");
  auto& mover = The<Circuit::ConnectedObject>("Mover");
  int arrivals = 0;
  mover.OnReachedRotationTarget.Add(&mover, [&] { ++arrivals; });
  mover.RotateInf(0);
  Frames(30);
  // Half a second into an endless turn of one second each, so the single arrival belongs to this
  // new order.
  mover.Rotate(1);
  Frames(200);
  EXPECT_EQ(arrivals, 1);
  EXPECT_NEAR(At("Mover").Angles().z, 180, 0.51f);

  mover.interuptable = false;
  // While the mover may not be interrupted, the second call must be refused, or it would end at
  // 180. Two quarter turns to the right lead from 180 to 0, and the second is accepted only if the
  // first has freed the mover.
  for (int turn = 0; turn < 2; ++turn) {
    mover.Rotate(0);
    mover.Rotate(1);
    Frames(70);
  }
  EXPECT_NEAR(DeltaAngle(At("Mover").Angles().z, 0), 0, 0.51f);
  // The exact difference to 180 is a little over 90. The tiny error in the starting angle must not
  // show up in the turn.
  EXPECT_EQ(mover.rotationGrid.rotations[1].TurnFrom(89.99999f), 90);

  // One arrival from the first part and two from the loop; the count then starts again at 0.
  const int before = std::exchange(arrivals, 0);
  EXPECT_EQ(before, 3);
  mover.Rotate(0);
  Frames(10);
  // Switching off in the middle of a turn puts the mover at its end at once and reports it. A
  // quarter turn to the right from 0 ends at -90.
  mover.object->SetActive(false);
  EXPECT_EQ(arrivals, 1) << "who waits for the turn goes on";
  EXPECT_NEAR(DeltaAngle(At("Mover").Angles().z, -90), 0, 0.51f);
}

TEST_F(MachinesTest, RepeatedTurnsGoOnAfterTheirMoverWasSwitchedOff) {
  Level(R"(
Mover:
  ConnectedObject Object=.
    rotationGrid = (sharedMotionTime=0.1 rotations=[(angle=90)])
)");
  auto& mover = The<Circuit::ConnectedObject>("Mover");
  int arrivals = 0;
  mover.OnReachedRotationTarget.Add(&mover, [&] { ++arrivals; });
  // A turn lasts 0.1 seconds, so three frames lead into the middle of one. The 60 frames at the
  // end leave time for several more.
  const auto switchOffAndOn = [&] {
    Frames(3);
    mover.object->SetActive(false);
    Frames(3);
    mover.object->SetActive(true);
    Frames(60);
  };
  mover.RotateRepeat(0, 3);
  switchOffAndOn();
  // The turn that was cut short counts as one of the three, and the other two follow once the
  // mover is on again.
  EXPECT_EQ(arrivals, 3);
  mover.RotateInf(0);
  switchOffAndOn();
  // The count goes on from 3, so passing 8 takes at least six new turns.
  EXPECT_GT(arrivals, 8);
  mover.StopRotation();
  // Lets the turn that was under way finish, so its arrival does not fall into the count below.
  Frames(10);
  arrivals = 0;
  switchOffAndOn();
  EXPECT_EQ(arrivals, 0);
}

// Nothing is compared here; the order of the calls is the test. The exit reaches a source that was
// switched off while its outline was forming.
TEST_F(MachinesTest, ASourceThatIsSwitchedOffUnderTheFinderLosesItsOutlineQuietly) {
  Level("Source: props/anima-source\n");
  auto& source = The<AnimaCircuitElementTarget>("Source");
  Frames(2);
  source.OnZuviSnappingStart(source);
  Frames(5);
  source.object->SetActive(false);
  source.OnZuviSnappingExit(source);
}

TEST_F(MachinesTest, AScriptedTurnOfADiverterAlwaysCompletes) {
  Level(R"(
Circuit: CircuitManager circuitElements=/Source, /Diverter, /Lamp
Source: props/anima-source
Diverter: props/machines/diverter
  Left: AnimaCircuitElementPort connectedPort=/Source/Out
Lamp: props/circuit-lamp
  In: AnimaCircuitElementPort connectedPort=/Diverter/Right
Open: EventAction_Circuit_TurnDiverter diverter=/Diverter diverterRotation=Top
Shut: EventAction_Circuit_TurnDiverter diverter=/Diverter diverterRotation=Right
)");
  Frames(2);
  Start("Shut");
  EXPECT_EQ(completions["Shut"], 1) << "that side is blocked already";
  Start("Open");
  Frames(10);
  // During the turn no power gets through yet.
  EXPECT_FALSE(IsOn("Lamp/Shine"));
  // Switching the diverter off ends its turn at once: the script completes and the lamp gets its
  // power in the same call.
  At("Diverter").object->SetActive(false);
  EXPECT_EQ(completions["Open"], 1);
  EXPECT_TRUE(IsOn("Lamp/Shine"));
  At("Diverter").object->SetActive(true);
  Start("Shut");
  Frames(60);
  // The count includes the first Shut, which completed without a turn.
  EXPECT_EQ(completions["Shut"], 2);
  EXPECT_FALSE(IsOn("Lamp/Shine"));
  // The power follows whatever becomes of the script.
  for (const bool destroys : {false, true}) {
    Start(destroys ? "Shut" : "Open");
    Frames(10);
    const Ref<SceneObject> script = At(destroys ? "Shut" : "Open").object;
    // The script goes away after ten frames, with the turn still under way. The diverter must
    // finish on its own: Open lights the lamp and Shut darkens it.
    destroys ? Destroy(script) : script->SetActive(false);
    Frames(60);
    EXPECT_EQ(IsOn("Lamp/Shine"), !destroys);
  }
}

TEST_F(MachinesTest, ADiverterIsSavedAsItWillStandAfterItsTurn) {
  Level("Diverter: props/machines/diverter");
  Frames(2);
  auto& diverter = The<CircuitElement_Diverter>("Diverter");
  diverter.RotateDiverter(CircuitElement_Diverter::DiverterRotation::Top, true);
  Frames(5);
  // Makes sure that the save below is really taken during the turn.
  EXPECT_TRUE(diverter.rotating);
  SerializedDataContainer container;
  container.WriteMode();
  The<SavedObject_Diverter>("Diverter").Serialize(container);
  container.ReadMode();
  int32_t saved = 0;
  container.Serialize(saved);
  // The saved number is the side the diverter is turning to, not the one it comes from.
  EXPECT_EQ(saved, int32_t(CircuitElement_Diverter::DiverterRotation::Top));
}

// Runs the same turn, save and restore with the diverter placed in four directions. Sides belong
// to the diverter, so turning the whole thing must not change which port is closed.
TEST_F(MachinesTest, ADiverterWorksHoweverItIsPlaced) {
  for (const std::string place : {"", "turned 90", "turned 180", "turned -90"}) {
    SCOPED_TRACE(place);
    const std::string level =
        "Diverter: props/machines/diverter at 0 2 " + place +
        "\nTurn: EventAction_Circuit_TurnDiverter diverter=/Diverter diverterRotation=Top\n";
    Level(level);
    Frames(2);
    Start("Turn");
    Frames(60);
    EXPECT_TRUE(The<CircuitElement_Diverter>("Diverter").port2.blocked());
    SerializedDataContainer container;
    container.WriteMode();
    The<SavedObject_Diverter>("Diverter").Serialize(container);

    // Built anew, so the diverter stands as the level places it and only the save can bring it to
    // Top.
    Level(level);
    Frames(2);
    container.ReadMode();
    The<SavedObject_Diverter>("Diverter").Serialize(container);
    Frames(60);
    // Looked up again, because the level has been built a second time since the turn.
    auto& diverter = The<CircuitElement_Diverter>("Diverter");
    EXPECT_TRUE(diverter.port2.blocked());
    // Both directions are taken in the world: the gate has to point from the middle of the
    // diverter to its Top port, however the whole is turned.
    EXPECT_NEAR(Distance(At("Diverter/Gate").Up(),
                         (At("Diverter/Top").Position() - At("Diverter").Position()).Normalized()),
                0, 1e-3f);
    // Beginning with port 2 closed, the taps close ports 3, 1, 2 and 3; port 4 is passed over.
    EXPECT_EQ(TurnsUnderAFinger(diverter), "3123");
  }
}

TEST_F(MachinesTest, AFingerTurnsADiverterPastAllUnusedSides) {
  Level("Diverter: props/machines/diverter with blocked=1\n  Right: AnimaCircuitElementPort portType=Unused");
  Frames(2);
  // With Right unused, port 3 drops out too, and the taps go back and forth between 2 and 1.
  EXPECT_EQ(TurnsUnderAFinger(The<CircuitElement_Diverter>("Diverter")), "2121");
}

TEST_F(MachinesTest, SeveralBlocksOfADiverterTurnTogether) {
  Level("Diverter: props/machines/diverter with blocked=1\n  Top: AnimaCircuitElementPort blocked=true");
  auto& diverter = The<CircuitElement_Diverter>("Diverter");
  // Here the side is given as a direction, to the right. Both blocks move along, so ports 3 and 4
  // end closed and ports 1 and 2 open.
  diverter.RotateDiverter(Vector2(1, 0), false);
  Frames(60);
  EXPECT_TRUE(diverter.port3.blocked() && diverter.port4.blocked());
  EXPECT_FALSE(diverter.port1.blocked() || diverter.port2.blocked());
  EXPECT_NEAR(At("Diverter/Gate").Up().x, 1, 1e-4f);
}

TEST_F(MachinesTest, QuickStepsOfACraneAddUpAndACancelledOneGivesItBack) {
  Level(R"(
Crane: props/machines/crane
First: EventAction_ControllableMoveToPosition controllableObject=/Crane useMainObject=true movementType=MoveForward overrideTime=true moveTime=2
Second: EventAction_ControllableMoveToPosition controllableObject=/Crane useMainObject=true movementType=MoveForward
)");
  auto& crane = The<CircuitElement_Receiver_Controllable>("Crane");
  Start("First");
  Frames(10);
  Start("Second");
  Frames(150);
  // Second arrives while the first step is under way and adds to it: two steps from 0 lead to 2.
  // First was replaced and does not complete, so only Second reports.
  EXPECT_EQ(crane.CurrentIndex(), 2);
  EXPECT_EQ(completions["First"], 0);
  EXPECT_EQ(completions["Second"], 1);
  Start("First");
  Frames(10);
  // Destroying the script during its step must end the automatic movement and take back its
  // moveTime of 2; 0.9 is the crane's own.
  Destroy(Ref(At("First").object));
  Frames(2);
  EXPECT_FALSE(crane.autoMovement);
  EXPECT_EQ(crane.mainConnectedObject.moveTime, 0.9f);
}

// Trolley is the main part and Hook goes where it goes, step for step. Lamp follows the stick, so
// it can go on when Trolley is held by its block.
TEST_F(MachinesTest, PartsOfACraneGoWithTheMainOneAndOnlyThoseThatFollowTheStickGoOnAlone) {
  Level(R"(
Crane:
  CircuitElement_Receiver_Controllable portIn=In hasChildren=true
    mainConnectedObject = (obj=Trolley maxPosition=3 0 0 moveTime=0.5 indexBehaviours=[(positionIndex=1 isBlocking=true)])
    childConnectedObjects =
      - obj=Hook minPosition=0 5 0 maxPosition=0 8 0 moveTime=0.5
      - obj=Lamp minPosition=0 9 0 maxPosition=3 9 0 moveTime=0.5 followInput=true indexBehaviours=[(positionIndex=2)]
  In: AnimaCircuitElementPort
  Trolley:
  Hook: at 0 5
  Lamp: at 0 9
Block: EventAction_BlockUnblockControllableIndex controllable=/Crane useMainObject=false childObjectIndex=1 positionIndex=2
NoSuch: EventAction_BlockUnblockControllableIndex controllable=/Crane useMainObject=false childObjectIndex=7 positionIndex=2
Free: EventAction_BlockUnblockControllableIndex controllable=/Crane blockAction=Unblock positionIndex=1
Send: EventAction_ControllableMoveToPosition controllableObject=/Crane useMainObject=true targetPositionIndex=3
Lower: EventAction_ControllableMoveToPosition controllableObject=/Crane objectIndex=0 movementType=MoveBackward
)");
  input.Use(TestDevices::Kind::Keyboard);
  auto& crane = The<CircuitElement_Receiver_Controllable>("Crane");
  // Each part is read along the axis it moves on, which is y for Hook, starting at 5, and x for
  // the other two.
  const auto expectParts = [&](float trolley, float hook, float lamp) {
    EXPECT_EQ(At("Crane/Trolley").Position().x, trolley);
    EXPECT_EQ(At("Crane/Hook").Position().y, hook);
    EXPECT_EQ(At("Crane/Lamp").Position().x, lamp);
  };
  // Block holds Lamp at 2. NoSuch names child 7 although there are only two, and this must do no
  // harm.
  for (const char* action : {"Block", "NoSuch"}) Start(action);
  crane.controlled = true;
  input.Push("Horizontal", 1);
  Frames(120);
  input.LetGo("Horizontal");
  crane.controlled = false;
  Frames(60);
  // Trolley is held at 1, and Hook has made the same single step, from 5 to 6. Lamp went on alone
  // to its own block at 2.
  expectParts(1, 6, 2);

  Start("Free");
  Start("Send");
  Frames(120);
  EXPECT_EQ(completions["Send"], 1);
  // Trolley made two steps to 3 and took Hook from 6 to 8. Lamp had one step left to the end of
  // its way.
  expectParts(3, 8, 3);
  // Without useMainObject the index counts among the children, so 0 is Hook. It goes back one
  // step, from 8 to 7, and the others stay.
  Start("Lower");
  Frames(60);
  EXPECT_EQ(completions["Lower"], 1);
  expectParts(3, 7, 3);
}

TEST_F(MachinesTest, APartOfACircuitThatIsSwitchedOnLaterHasItsPower) {
  Level(R"(
Circuit: CircuitManager circuitElements=/Source, /Lamp, /Room/Lamp, /Room/Crane, /Room/Dark
Source: props/anima-source
Lamp: props/circuit-lamp at 2 0
  In: AnimaCircuitElementPort connectedPort=/Source/Out
Room: off
  Lamp: props/circuit-lamp at 4 0
    In: AnimaCircuitElementPort connectedPort=/Lamp/Out actionsOnPowerOn=/Lit
  Crane: props/machines/crane at 6 0
    In: AnimaCircuitElementPort connectedPort=/Room/Lamp/Out
  Dark: props/circuit-lamp at 9 0
    In: AnimaCircuitElementPort actionsOnPowerOff=/Unlit
Lit: EventAction_SelfComplete
Unlit: EventAction_SelfComplete
)");
  // Both are watched before the first frame, so a start while the room is still off would be
  // counted as well.
  for (const char* action : {"Lit", "Unlit"}) Watch(action);
  Frames(5);
  EXPECT_TRUE(IsOn("Lamp/Shine"));
  // The power has to go on through the lamp in the room to the crane behind it, though both were
  // off when the circuit was first updated.
  SceneObject::FindByPath("Room")->SetActive(true);
  Frames(2);
  EXPECT_TRUE(IsOn("Room/Lamp/Shine"));
  EXPECT_TRUE(IsOn("Room/Crane/Eye"));
  EXPECT_EQ(completions["Lit"], 1);
  EXPECT_EQ(completions["Unlit"], 1) << "as in a room that is on from the start";
}

TEST_F(MachinesTest, ASteeredPartMovesInvertedAndTurnsFromWhereItWasPlaced) {
  Level(R"(
Machine: at 0 5 turned 90
  CircuitElement_Receiver_Controllable portIn=In hasChildren=true
    mainConnectedObject = (obj=Part maxPosition=3 0 0 defaultIndex=1 moveTime=0.2 movementBehaviour=Unstoppable invertedDirection=true)
    childConnectedObjects =
      - obj=Along minPosition=0 2 0 maxPosition=3 2 0 defaultIndex=1 moveTime=0.2 movementBehaviour=Unstoppable
      - obj=Against minPosition=0 3 0 maxPosition=3 3 0 defaultIndex=1 moveTime=0.2 movementBehaviour=Unstoppable invertedDirection=true
      - obj=Wheel maxPosition=3 0 0 move=false rotate=true rotationAmount=30 moveTime=0.2 movementBehaviour=Unstoppable
  In: AnimaCircuitElementPort
  Part: at 1 0
  Along: at 1 2
  Against: at 1 3
  Wheel: turned 20
)");
  Frames(2);
  input.Use(TestDevices::Kind::Keyboard);
  auto& machine = The<CircuitElement_Receiver_Controllable>("Machine");
  machine.controlled = true;
  // The machine is turned by 90, so its own x axis points upwards and the vertical stick moves its
  // parts.
  input.Push("Vertical", 1);
  Frames(3);
  // Wheel stands at 20 in a machine turned by 90, so it begins at 110 and has to turn on from
  // there.
  EXPECT_NEAR(At("Machine/Wheel").Angles().z, 110, 15) << "no jump";
  input.LetGo("Vertical");
  Frames(30);
  // Position 1 is the start. The inverted main part goes to 0 when pushed forward, and Along
  // follows it. Against is inverted in relation to the main part and goes the other way, to 2.
  EXPECT_NEAR(At("Machine/Part").LocalPosition().x, 0, 1e-4f);
  EXPECT_NEAR(At("Machine/Along").LocalPosition().x, 0, 1e-4f);
  EXPECT_NEAR(At("Machine/Against").LocalPosition().x, 2, 1e-4f);
  // One step of 30 from 110.
  EXPECT_NEAR(At("Machine/Wheel").Angles().z, 140, 1e-2f);
}

TEST_F(MachinesTest, ADrivenPlatformHoldsItsRiderUntilItArrivesOrIsGone) {
  Level("Grid: props/machines/grid-platform\nDrive: EventAction_MoveGridPlatform gridPlatform=/Grid/Car");
  Stand(1);
  Start("Drive");
  Frames(60);
  // She rides on the platform and cannot walk while it is driven.
  EXPECT_TRUE(ysra->PlayerMovementLocked());
  Until([&] { return completions["Drive"] == 1; });
  EXPECT_NEAR(X(), 5, 0.05f);
  EXPECT_FALSE(ysra->PlayerMovementLocked());
  Start("Drive");
  Frames(60);
  // The platform is destroyed during the ride. She must not go with it, and must get back both her
  // control and her dynamic body.
  Destroy(Ref(At("Grid").object));
  Frames(2);
  // The lines below use her, so the test stops here if she is gone.
  ASSERT_TRUE(PlayerBehaviour::Instance);
  EXPECT_FALSE(ysra->PlayerMovementLocked());
  EXPECT_TRUE(ysra->rigidBody2D->IsDynamic());
}

// Lock takes her control, Move drives the machine, and Free gives the control back once Move has
// completed. If Move waited for a machine that is off, she would stay locked for good.
TEST_F(MachinesTest, SheDoesNotWaitForAMachineThatIsSwitchedOff) {
  const struct {
    const char *machine, *move;
  } rows[] = {
      {"props/machines/grid-platform at 0 20", "EventAction_MoveGridPlatform gridPlatform=/Machine/Car"},
      {"props/machines/disk-lock at 0 20",
       "EventAction_MovePuzzleDisk puzzleDisk=/Machine/Board/Blue/Disk useWaypoints=true "
       "puzzleDiskWaypoints=/Machine/Board/Blue/points/Goal"},
      {"KinematicObject", "EventAction_RotateObject kinematicObject=/Machine"},
      {"ConnectedObject Object=. translationGrid=(maxPosition=4 0 0)",
       "EventAction_ConnectedObjectController commands=[(connectedObject=/Machine type=Forward)]"},
  };
  for (const auto& row : rows) {
    // With 0 the machine is off before Move begins; with 20 it is switched off during the
    // movement.
    for (const int frames : {0, 20}) {
      SCOPED_TRACE(std::string(row.machine) + " after " + std::to_string(frames));
      Restart();
      Level(std::string("Ground: at 0 -0.5 BoxCollider2D size=20 1\nMachine: ") + row.machine +
            "\nLock: EventAction_EnableDisableCharacterMovement activateWhenCompleted=/Move\nMove:\n  " +
            row.move +
            " activateWhenCompleted=/Free\nFree: EventAction_EnableDisableCharacterMovement "
            "enableControl=true\n");
      Stand(0);
      // The map belongs to the test and keeps its counts from the row before.
      completions.clear();
      // Move is started by Lock and not by the test, so it is only watched.
      Watch("Move");
      SceneObject& machine = *At("Machine").object;
      if (frames == 0) machine.SetActive(false);
      The<GameAction>("Lock").Activate();
      Frames(frames);
      // Checked only when the machine was running, to be sure that she was really held before it
      // was switched off.
      if (frames > 0) EXPECT_TRUE(ysra->PlayerMovementLocked());
      machine.SetActive(false);
      Frames(2);
      EXPECT_FALSE(ysra->PlayerMovementLocked());
      machine.SetActive(true);
      // Switching the machine on again must leave Move at exactly one completion.
      Until([&] { return completions["Move"] == 1; }, 20);
    }
  }
}

TEST_F(MachinesTest, ADiskThatMovesByItselfRunsWhileInteractIsHeld) {
  Level(R"(
Ground: at 0 -0.5 BoxCollider2D size=20 1
Lock: props/machines/disk-lock
Enter: EventAction_PuzzleToggle puzzle=/Lock autoInteract=true
)");
  Stand(0);
  The<Puzzle::PuzzleDisk>("Lock/Board/Blue/Disk").moveSettings.autoMoveDirection =
      Puzzle::MoveSettings::AutoMoveDirection::Forward;
  // Interact is already held when the puzzle opens and stays held, so the disk runs without a new
  // press.
  input.Push("Interact", 1);
  Frames(1);
  Start("Enter");
  Until([&] { return The<Puzzle::PuzzleStopPoint>("Lock/Board/Blue/points/Goal").set; });
  // The goal is reached, but she stays at the lock until Interact is let go.
  EXPECT_TRUE(ysra->PlayerMovementLocked());
  input.LetGo("Interact");
  Frames(40);
  EXPECT_FALSE(Puzzle::PuzzleManager::InPuzzle);
  EXPECT_FALSE(ysra->PlayerMovementLocked());
}

TEST_F(MachinesTest, ADiskThatRestsBetweenTwoPointsCanBeTakenAgain) {
  Level(R"(
Ground: at 0 -0.5 BoxCollider2D size=20 1
Lock: props/machines/disk-lock
Enter: EventAction_PuzzleToggle puzzle=/Lock
Send: EventAction_MovePuzzleDisk puzzleDisk=/Lock/Board/Blue/Disk useWaypoints=true puzzleDiskWaypoints=/Lock/Board/Blue/points/Next
)");
  Stand(0);
  auto& lock = The<Puzzle::PuzzleManager>("Lock");
  auto& disk = The<Puzzle::PuzzleDisk>("Lock/Board/Blue/Disk");
  disk.behaviour = Puzzle::DiskBehaviour::Controllable;
  // Enter is to begin with the blue disk, so it is chosen before.
  lock.controlledDisk = disk;
  Start("Enter");
  Frames(30);
  // Interact takes the disk and the stick then moves it; letting go of both leaves it to come to
  // rest within the 60 frames.
  const auto push = [&](int frames) {
    input.Hold("Interact");
    Frames(2);
    input.Push("Vertical", -1);
    Frames(frames);
    input.LetGoOfAll();
    Frames(60);
  };
  // Ten frames are too few to reach the next point, so the disk rests on the path between two.
  push(10);
  EXPECT_EQ(disk.State(), Puzzle::DiskState::AlongPath);
  const float rest = disk.PathProgress;
  // To the left the choice moves to the brass disk, and to the right it comes back to the blue
  // one, which must still be available between its points.
  input.Push("Horizontal", -1);
  Frames(2);
  input.LetGoOfAll();
  EXPECT_EQ(lock.controlledDisk, &The<Puzzle::PuzzleDisk>("Lock/Board/Brass/Disk"));
  Frames(60);
  input.Push("Horizontal", 1);
  Frames(2);
  input.LetGoOfAll();
  EXPECT_EQ(lock.controlledDisk, &disk);
  push(5);
  // The second push goes on from where the disk rested instead of starting over, and still ends
  // short of the next point.
  EXPECT_GT(disk.PathProgress, rest);
  EXPECT_LT(disk.PathProgress, 1);
  // A script, too, must be able to take the disk from between two points and bring it onto one.
  Start("Send");
  Until([&] { return completions["Send"] == 1; });
  EXPECT_EQ(disk.State(), Puzzle::DiskState::OnPoint);
}

TEST_F(MachinesTest, AScriptSetsTheSpeedOfADiskOnlyWhileSheWorksTheLock) {
  Level(R"(
Ground: at 0 -0.5 BoxCollider2D size=20 1
Lock: props/machines/disk-lock
Enter: EventAction_PuzzleToggle puzzle=/Lock
Slow: EventAction_PuzzleDiskSpeedManipulator puzzleManager=/Lock speed=0.25
)");
  Stand(0);
  // Nobody works the lock yet, so the action does not complete.
  Start("Slow");
  EXPECT_EQ(completions["Slow"], 0);
  Start("Enter");
  Frames(30);
  Start("Slow");
  EXPECT_EQ(completions["Slow"], 1);
  const Puzzle::PuzzleDisk& disk = *The<Puzzle::PuzzleManager>("Lock").controlledDisk;
  EXPECT_EQ(disk.Speed(), 0.25f);
  // The speed goes to the disk and also to each segment of its path.
  for (const auto& segment : disk.spline->segments) EXPECT_EQ(segment->speed, 0.25f);
}

TEST_F(MachinesTest, ATelephoneKnowsOtherWordsAndAsksAfterTooManyLetters) {
  Level(R"(
Keys:
  Abc: EventAction_SelfComplete
  Def: EventAction_SelfComplete
Line:
  TelephonePuzzle finalSolution=(word=Cab) maxLettersBeforeConfirmation=4 actionOnConfirmationRequest=/Ask
    optionalSolutions = [(word=fed actionOnFoundWord=/Fed), (word=ad actionOnFoundWord=/Ad)]
    dialPositions = [(letters=ABC completingEvent=/Keys/Abc), (letters=def completingEvent=/Keys/Def)]
Ask: EventAction_SelfComplete
Fed: EventAction_SelfComplete
Ad: EventAction_SelfComplete
)");
  auto& line = The<TelephonePuzzle>("Line");
  for (const char* action : {"Ask", "Fed", "Ad"}) Watch(action);
  const auto dial = [&](const std::string& keys) {
    // One key stands for three letters: a is the key ABC, any other character the key DEF. So ddd
    // can be read as fed and aaa as cab, in capitals or not.
    for (const char key : keys) The<GameAction>(key == 'a' ? "Keys/Abc" : "Keys/Def").Activate();
  };
  dial("ddd");
  EXPECT_EQ(completions["Fed"], 0) << "nobody listens yet";
  Start("Line");
  // The word is found as soon as its last letter is dialled, though the final solution is still
  // open.
  dial("ad");
  EXPECT_EQ(completions["Ad"], 1);
  dial("a");
  EXPECT_EQ(completions["Ask"], 0);
  // The fourth letter reaches maxLettersBeforeConfirmation. Finding ad did not clear the letters,
  // so those two count as well.
  dial("a");
  EXPECT_EQ(completions["Ask"], 1);
  line.ResetPuzzle();
  dial("ddd");
  EXPECT_EQ(completions["Fed"], 1);
  // An optional word starts its own action but does not solve the puzzle.
  EXPECT_EQ(completions["Line"], 0);
  line.ResetPuzzle();
  dial("aaa");
  EXPECT_EQ(completions["Line"], 1);
}

TEST_F(MachinesTest, AnotherGaugeTakesOverWithTheOldValue) {
  Level(R"(
First: ValueComparer currentValue=30
  ValueComparerManager currentValueComparer=.
Second: ValueComparer
Shift: EventAction_ValueComparerPhaseShift valueComparerManager=/First newValueComparer=/Second retainOldValue=true
Drain: EventAction_ManipulateValueComparer valueComparerManager=/First valueAction=Subtract value=10
Double: EventAction_ManipulateValueComparer valueComparerManager=/First valueAction=Multiply value=2
)");
  // The order matters: Shift hands 30 to Second, Drain leaves 20 and Double makes it 40. Doubling
  // first would give 50.
  for (const char* action : {"Shift", "Drain", "Double"}) Start(action);
  EXPECT_EQ(completions["Shift"], 1);
  // The old gauge keeps its value, since the manager now works on the other one.
  EXPECT_EQ(The<ValueComparer>("First").currentValue, 30);
  EXPECT_EQ(The<ValueComparer>("Second").currentValue, 40);
}

TEST_F(MachinesTest, AGaugeStartsARangeEachTimeThatItIsEntered) {
  Level("Gauge: props/machines/gauge\n  Full: EventAction_Sound_CallEvent startAfter=0");
  int starts = 0;
  GameAction& full = The<GameAction>("Gauge/Full");
  // Counts starts and not completions, because the question is how often the range sets the action
  // off.
  full.ActionIsActivated.Add(&full, [&](GameAction&) { ++starts; });
  for (int feed = 0; feed < 5; ++feed) Start("Gauge/Feed");
  EXPECT_EQ(The<ValueComparer>("Gauge").currentValue, 100);
  // The gauge comes to 100 in five feeds, and Full starts once and not with each feed.
  EXPECT_EQ(starts, 1);
  // Vent takes the value out of the range, so coming back into it starts Full a second time.
  Start("Gauge/Vent");
  for (int feed = 0; feed < 3; ++feed) Start("Gauge/Feed");
  EXPECT_EQ(starts, 2);
}

TEST_F(MachinesTest, TilesOfAPipeShareTheirEdges) {
  Level(R"(
Pipe:
  MeshRenderer
  EditablePipe pipeControlPoints=[(localPosition=0 0.5 0), (localPosition=1.2 0.5 0 connectionType=Right tileRotation=Half180)]
)");
  Frames(1);
  const Mesh& mesh = The<MeshRenderer>("Pipe").mesh->Loaded();
  // Two tiles of four corners each. The lines below read up to index 7, so the test stops here if
  // there are fewer.
  ASSERT_EQ(mesh.points.size(), 8u);
  // Corner 5 belongs to the second tile, whose control point is at 1.2. It lies at 0.5, the edge
  // of the first tile, which is one wide around 0, so no gap is left between them.
  EXPECT_EQ(mesh.points[5], Vector3(0.5f, 1, 0));
  // Half180 turns the picture on the tile and leaves its corners in place, so corner 4 gets the
  // far end of the picture and corner 7 its origin.
  EXPECT_EQ(mesh.uvs[4], Vector2(0.5f, 0.5f));
  EXPECT_EQ(mesh.uvs[7], Vector2(0, 0));
}
