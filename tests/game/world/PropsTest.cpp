/*
 * Tries moving props, spawners, cameras and switches in small levels written as text. Expected
 * values follow from the time that Frames lets pass, sixty frames to a second, so that speeds and
 * intervals turn into positions, angles and counts. Callbacks write into strings and counters,
 * which shows what was reported as well as what moved. The last test drives one machine of each
 * kind from a single manipulator action.
 */
#include "engine/render/MeshRenderer.h"
#include "engine/render/SpriteRenderer.h"
#include "game/circuits/elements/AnimaCircuitElementPort.h"
#include "game/scripting/EventAction.h"
#include "game/world/areas/Interactable_SaveSceneObjects.h"
#include "game/world/lifts/MovingBridge.h"
#include "game/world/platforms/CableMovement.h"
#include "game/world/props/KinematicObject.h"
#include "game/world/props/ObjectSpawner.h"
#include "game/world/props/SecurityCamera.h"
#include "game/world/switches/ButtonActuator.h"
#include "game/world/switches/Lever.h"
#include "game/world/switches/Lever_3State.h"
#include "game/world/switches/Switch.h"
#include "game/world/switches/Switch_3State.h"
#include "game/zuvi/targets/ZuviCylinder.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

class PropsTest : public LevelWorld {
 protected:
  // Dereferences what the search returns, so the path must name an object that exists at that
  // moment.
  static Transform& At(std::string_view path) { return SceneObject::FindByPath(path)->GetTransform(); }
};

// The pieces rest at 1 and rise by 2. A whole minute is watched so that moves overlap many times;
// the extremes over all three pieces show both that they reach the top and that no overlap carries
// one beyond 1 or 3.
TEST_F(PropsTest, OverlappingMovesOfAWaveStayBetweenRestAndTop) {
  Level("Wave: TrapWave traps=/A, /B, /C\nA: at 0 1\nB: at 1 1\nC: at 2 1");
  float lowest = 1, highest = 1;
  for (int frame = 0; frame < 3600; ++frame) {
    Frames();
    for (const char* piece : {"A", "B", "C"}) {
      lowest = std::min(lowest, At(piece).Position().y);
      highest = std::max(highest, At(piece).Position().y);
    }
  }
  EXPECT_NEAR(lowest, 1, 0.001f);
  EXPECT_NEAR(highest, 3, 0.001f);
}

TEST_F(PropsTest, ABridgeThatIsReversedJumpsToItsEndAndReportsOnlyTheMoveThatFinished) {
  Level("Bridge: MovingBridge endPos=/End\nEnd: at 4 0");
  MovingBridge& bridge = The<MovingBridge>("Bridge");
  std::string heard;
  bridge.ActivatedObject.Add(&bridge, [&](ActivationObject&) { heard += "out"; });
  bridge.DeactivatedObject.Add(&bridge, [&](ActivationObject&) { heard += "in"; });
  Frames();
  bridge.Activate();
  Frames(30);
  bridge.Deactivate();
  // Turned round after half a second, the bridge first jumps to its far end at 4 and travels home
  // from there. The move outwards never finished, so only "in" is reported.
  EXPECT_GT(At("Bridge").Position().x, 3.9f);
  Frames(65);
  EXPECT_EQ(At("Bridge").Position().x, 0);
  EXPECT_EQ(heard, "in");
}

TEST_F(PropsTest, AWheelTurnsTheStatedWayAndAReplacedTurnNeverCompletes) {
  Level("Wheel: turned 10 KinematicObject");
  KinematicObject& wheel = The<KinematicObject>("Wheel");
  int completed = 0;
  Frames();
  // This turn is replaced in the same frame. Its callback would add 10 and the other adds 1, so a
  // final count of 1 proves that only the second completed.
  wheel.RotateToTarget(0, true, 1, Curve::Linear(0, 0, 1, 1), nullptr, [&] { completed += 10; });
  wheel.RotateToTarget(90, true, 1, Curve::Linear(0, 0, 1, 1), nullptr, [&] { ++completed; });
  Frames(29);
  // The flag sends the wheel downwards from 10 to 90, the long way of 280 degrees. Half of that is
  // 140, and 10 - 140 = -130, which reads as 230.
  EXPECT_NEAR(At("Wheel").Angles().z, 230, 6);
  Frames(40);
  EXPECT_NEAR(At("Wheel").Angles().z, 90, 0.01f);
  EXPECT_EQ(completed, 1);

  // After a turn up to 360 it stands at 0, whichever way that is rounded.
  wheel.RotateToTarget(0, false, 0.1f, Curve::Linear(0, 0, 1, 1), nullptr, nullptr);
  Frames(10);
  // Wheel and target are both at 0, so nothing may move. A full circle by mistake would stand a
  // third of the way round, 120 degrees off, after 20 of its 60 frames.
  wheel.RotateToTarget(0, true, 1, Curve::Linear(0, 0, 1, 1), nullptr, nullptr);
  Frames(20);
  EXPECT_NEAR(std::remainder(At("Wheel").Angles().z, 360), 0, 0.01f);
}

TEST_F(PropsTest, ASecurityCameraHasOneSweepAndCanLookStraightDown) {
  Level("Eye: SecurityCamera rotationPoints=/A, /B, /C\nA: at 0 -4\nB: at -4 0\nC: at 4 0");
  SecurityCamera& eye = The<SecurityCamera>("Eye");
  eye.Activate();
  // The second call must not start another sweep beside the first, or the angles after 110 frames
  // would no longer fit a single one.
  eye.Activate();
  // A lies straight below the camera, which gives 270, and B to its left, which gives 180. The
  // first direction is taken at once, before any frame has run.
  EXPECT_NEAR(At("Eye").Angles().z, 270, 0.01f);
  Frames(110);
  EXPECT_NEAR(At("Eye").Angles().z, 180, 0.01f);
  eye.Deactivate();
  Frames(110);
  EXPECT_NEAR(At("Eye").Angles().z, 180, 0.01f);
}

TEST_F(PropsTest, ASecurityCameraThatWasStoppedWhileItWasOffStandsStill) {
  Level("Eye: SecurityCamera rotationPoints=/A, /B\nA: at 0 -4\nB: at -4 0");
  SecurityCamera& eye = The<SecurityCamera>("Eye");
  eye.Activate();
  Frames(5);
  eye.object->SetActive(false);
  // The stop arrives while the object is off, so the camera must not take up its old sweep when it
  // comes back. The angle is compared exactly, since even a small remaining movement would be
  // wrong.
  eye.Deactivate();
  eye.object->SetActive(true);
  const float angle = At("Eye").Angles().z;
  Frames(110);
  EXPECT_EQ(At("Eye").Angles().z, angle);

  eye.object->SetActive(false);
  eye.Activate();
  eye.object->SetActive(true);
  Frames(110);
  EXPECT_NEAR(At("Eye").Angles().z, 180, 0.01f) << "what was activated meanwhile sweeps";
}

TEST_F(PropsTest, SmallAidsDoTheirWork) {
  Level(R"(
Spawner: ObjectSpawner objectToSpawn=/Store/Spark spawnOnStart=true spawnInterval=0.5
Store: off
  Spark: ObjectSelfDestroy lifeTime=1.2
Arm: ClockArm
Fan: AutoRotate rotateDegreesPerSecond=(value=0 0 30)
Cart: at 0 5 turned 90 MovingObject
Shadow: at 1 0 RelativePositionToObject relativeToObject=/Cart y=true
Mesh: MeshRenderer
  Grid xSize=8 ySize=4
)");
  Frames(130);
  // 130 frames are about 2.17 seconds. Sparks appear at 0, 0.5, 1, 1.5 and 2 and live for 1.2, so
  // those from 1, 1.5 and 2 are left; the template under Store is not counted.
  EXPECT_EQ(SceneObject::FindAll<ObjectSelfDestroy>().size(), 3u);
  EXPECT_LE(At("Arm").Angles().z, 6);
  EXPECT_NEAR(At("Fan").Angles().z, 65, 1);
  // Cart is turned by 90 and so moves upwards, from 5 to about 7.17. Shadow takes over the rise
  // and not the height: 0 + 2.17.
  EXPECT_NEAR(At("Shadow").Position().y, 2.17f, 0.05f);
  // A grid of 8 by 4 cells has 9 * 5 = 45 corners, and its 32 cells take two triangles of three
  // indices each, 192 in all.
  EXPECT_EQ(The<MeshRenderer>("Mesh").mesh->points.size(), 45u);
  EXPECT_EQ(The<MeshRenderer>("Mesh").mesh->surfaces.at(0).size(), 192u);
}

TEST_F(PropsTest, MoreAidsDoTheirWork) {
  ExpectError("should not be used anymore");
  Level(R"(
Launcher: at 0 9 MovingPlatformSpawner objectToSpawn=/Store/Car wayPoints=/End spawnInterval=9
End: at 9 9
Store: off
  Car: MovingPlatform
Lamp: SpriteRenderer
  MachinePart onGraphic=fittings/button offGraphic=fittings/grip reverseStateOnAction=true
Clock: WheelRotate
Mark: SetPositionToTarget target=/End offset=0 1 0
Base: at 20 -0.5 BoxCollider2D size=4 1
Box: at 20 1 BoxCollider2D
  Rigidbody2D
  StackableObject stackableLayer=Default
)");
  Frames(65);
  // With an interval of 9 there is only the first car after 65 frames. It has driven a little over
  // one unit towards End.
  EXPECT_NEAR(SceneObject::FindAll<MovingPlatform>().at(0)->transform->Position().x, 1.05f, 0.05f);
  EXPECT_NEAR(At("Clock").Angles().z, 20, 0.01f);
  EXPECT_EQ(At("Mark").Position().y, 10);
  // Box falls onto Base and becomes its child, which is how it would be carried along.
  EXPECT_EQ(At("Base").ChildCount(), 1);
  MachinePart& lamp = The<MachinePart>("Lamp");
  // With reverseStateOnAction the two calls change places, so Deactivate shows the graphic for on.
  lamp.Deactivate();
  EXPECT_TRUE(The<SpriteRenderer>("Lamp").sprite == lamp.onGraphic);
}

TEST_F(PropsTest, SmallSwitchesDoTheirWork) {
  Level(R"(
Ground: at 0 -0.5 BoxCollider2D size=9 1
Once: InteractableSwitch obj=/Cord oneShot=true
Cord: LightSwitchChain lightGroupA=/A lightGroupB=/B
A:
B:
Held: props/switches/hold-button
  InteractableButtonRelease useReenableTime=true reenableTime=0.5
Busy: InteractableButtonRelease triggerEventActionsWhenButtonReleased=/Work reenableInteractionOnCompleted=/Work
Work: EventAction_SelfComplete startAfter=0.5
Circuit: CircuitManager circuitElements=/Source, /Relay
Source: props/anima-source at -8 0
Relay: props/switches/gate
  + CircuitElement_Actuator connectedActuator=. portIn=In portOut=Out
  + BinaryInteractable shouldTransferPower=true powerOnInteractable=/Lit powerOffInteractable=/Dark
  In: AnimaCircuitElementPort connectedPort=/Source/Out
Lit: off
Dark:
Cut: EventAction_ObjectManipulator power=(isEnabled=true powerElement=/Source)
)");
  Stand(3);
  The<Interactable>("Once").Activate();
  // The one shot is spent, so this call must not pull the cord again; a second pull would change
  // the lights from group A to group B.
  The<Interactable>("Once").Activate();
  EXPECT_TRUE(IsOn("A") && !IsOn("B"));

  input.Hold("Interact");
  Frames();
  The<Interactable>("Held").Activate();
  Frames(60);
  input.LetGoOfAll();
  // The 0.5 seconds count from the release, not from the press: 25 frames are 0.42 seconds and the
  // button is still busy, 35 are 0.58 and it is free.
  Frames(25);
  EXPECT_TRUE(The<Interactable>("Held").objectIsActive);
  Frames(10);
  EXPECT_FALSE(The<Interactable>("Held").objectIsActive);

  input.Hold("Interact");
  The<Interactable>("Busy").Activate();
  Frames(2);
  input.LetGoOfAll();
  Frames(25);
  EXPECT_TRUE(The<Interactable>("Busy").objectIsActive);
  Frames(10);
  EXPECT_FALSE(The<Interactable>("Busy").objectIsActive);

  // Lit starts off and Dark starts on, so this shows that the relay has already acted on its power
  // before the source is cut.
  EXPECT_TRUE(IsOn("Lit") && !IsOn("Dark") && The<AnimaCircuitElementPort>("Relay/Out").powered);
  The<GameAction>("Cut").Activate();
  Frames(5);
  EXPECT_TRUE(!IsOn("Lit") && IsOn("Dark") && !The<AnimaCircuitElementPort>("Relay/Out").powered);
}

TEST_F(PropsTest, ASaveAreaCoolsDown) {
  Level("Ground: at 0 -0.5 BoxCollider2D size=9 1\nArea: Interactable_SaveSceneObjects sceneName2=Test");
  Stand(0);
  auto& area = The<Interactable_SaveSceneObjects>("Area");
  area.Activate();
  Frames(180);
  area.Activate();
  EXPECT_FALSE(area.canSave);
  Frames(125);
  EXPECT_TRUE(area.canSave);
}

TEST_F(PropsTest, TheManipulatorMovesOneMachineOfEachKind) {
  Level(R"(
Lever: props/lever
Three: props/switches/spring-lever
Button: props/switches/button
Switch: props/switches/switch
Rocker: props/switches/spring-switch
Cylinder: props/zuvi/cylinder
Stop: EventAction_SelfComplete
Hand:
  EventAction_ObjectManipulator
    lever = (isEnabled=true leverElement=/Lever activateActuator=true setInstantly=true)
    lever3 = (isEnabled=true leverElement=/Three moveRight=true secondsToHold=9 interruptOnComplete=/Stop)
    button = (isEnabled=true buttonElement=/Button setOn=true)
    switch2 = (isEnabled=true switchElement=/Switch activateActuator=true)
    switch3 = (isEnabled=true switchElement=/Rocker secondsToHold=1)
    cylinder = (isEnabled=true cylinder=/Cylinder)
)");
  Frames(2);
  GameAction::ActivateAllGameActions(Ref<GameAction>(&The<GameAction>("Hand")));
  Frames(50);
  EXPECT_TRUE(The<Lever>("Lever").IsOn());
  EXPECT_TRUE(The<ButtonActuator>("Button").isOn);
  EXPECT_TRUE(The<Switch>("Switch").IsOn());
  EXPECT_FALSE(The<ZuviCylinder>("Cylinder").IsFull());
  EXPECT_EQ(The<Lever_3State>("Three").handleState(), Lever_3State::LeverState::Right);
  EXPECT_EQ(The<Switch_3State>("Rocker").handleState(), Switch_3State::HandleState::Down);
  // The lever would be held for 9 seconds, so within these 60 frames only Stop can bring it back
  // to the center. The rocker returns by itself when its one second is over.
  The<GameAction>("Stop").Activate();
  Frames(60);
  EXPECT_EQ(The<Lever_3State>("Three").handleState(), Lever_3State::LeverState::Center);
  EXPECT_EQ(The<Switch_3State>("Rocker").handleState(), Switch_3State::HandleState::Center);
}

}  // namespace
