/*
 * Checks that whatever moves under the player carries her, and lets her go properly when it stops,
 * is switched off or is destroyed. One group of tests runs the same rides over a table of
 * carriers, each described by level text; the others try single lifts, belts, elevators, platforms
 * and switches. Level builds the scene from such text and has to run before Stand puts her on it.
 * Positions are often compared relative to the carrier, as she moves in the world even while
 * standing still.
 */
#include "game/circuits/movers/ConnectedObject.h"
#include "game/player/edges/EdgeArea.h"
#include "game/scripting/actions/motion/EventAction_MoveObjectToPosition.h"
#include "game/world/lifts/Elevator.h"
#include "game/world/lifts/Lift.h"
#include "game/world/lifts/MovingBridge.h"
#include "game/world/platforms/CableMovement.h"
#include "game/world/platforms/ConveyorBelt.h"
#include "game/world/platforms/Platform_PressurePlate.h"
#include "game/world/platforms/SimpleMovers.h"
#include "game/world/props/KinematicObject.h"
#include "game/world/props/SecurityCamera.h"
#include "game/world/switches/Switch_3State.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

struct Carrier {
  const char* name;
  // Level text that is handed to Level, where indentation places a component or child under its
  // object.
  const char* lines;
  const char* deck;  ///< the object that moves
};

#define DECK "Deck:\n  Rigidbody2D bodyType=Kinematic\n  BoxCollider2D size=4 0.3 offset=0 -0.15\n"
// The names also become the names of the tests, so they must be unique and made of letters, digits
// or underscores.
const Carrier carriers[] = {
    {"Shuttle", "Thing: props/platforms/shuttle with x=5 y=3 speed=3", "Thing/Car"},
    {"CableCar", "Thing: props/platforms/cable-car", "Thing/Car"},
    {"Boat", "Thing: props/platforms/boat\n  MovingBoat moving=true", "Thing"},
    {"Hoist", "Thing: props/lifts/hoist with rise=9", "Thing/Cage"},
    {"Lift", "Thing: props/lifts/lift\nEnd: at 20 70", "Thing"},
    {"Platform", DECK "  Platform\n  MovingObject direction=1 0.3 0", "Deck"},
    {"MovePlayerWithObject", DECK "  MovePlayerWithObject\n  MovingObject direction=0 1 0 fixedUpdate=true",
     "Deck"},
    {"BeltPart", DECK "  ConveyorBeltPart", "Deck"},
    {"CircuitMover",
     "Thing: ConnectedObject Object=Deck translationGrid=(minPosition=0 0 0 maxPosition=6 3 0 "
     "sharedMotionTime=4)\n"
     "  Deck: Rigidbody2D bodyType=Kinematic\n    BoxCollider2D size=4 0.3 offset=0 -0.15\n    "
     "Platform_Moving",
     "Thing/Deck"},
    {"ScriptedMove",
     DECK
     "  Platform_Moving\nA: at 6 3\nB:\n"
     "Out: EventAction_MoveObjectToPosition otherObject=/Deck targetPosition=/A time=4 "
     "faceDirection=false activateWhenCompleted=/Back\n"
     "Back: EventAction_MoveObjectToPosition otherObject=/Deck targetPosition=/B movementType=Speed speed=2",
     "Deck"},
    {"OldCable", DECK "  MovingPlatform moveInWayPoints=/A moveOutWayPoints=/B\nA: at 6 2\nB:", "Deck"},
};

// Runs once for each row of the table. Board sets up the carrier and puts her on it, and
// KeepMoving starts it and keeps it going.
class RideTest : public LevelWorld, public testing::WithParamInterface<Carrier> {
 protected:
  Ref<SceneObject> deck;

  void Board() {
    // Has to be announced before the level is made, because this carrier reports the error by
    // itself.
    if (GetParam().name == std::string("OldCable")) ExpectError("should not be used anymore");
    // The ground's centre is at -3.5 and it is 1 high, so its surface is at -3. That is why the
    // falls below wait for a height under -2.9.
    Level(std::string(GetParam().lines) + "\nGround: at 0 -3.5 BoxCollider2D size=900 1\n");
    deck = SceneObject::FindByPath(GetParam().deck);
    Stand(0, 0.1f);
    Frames(30);
  }
  // Carriers that run by themselves need nothing here. The others stop at an end and are sent off
  // again, so it may be called in every frame.
  void KeepMoving() {
    // May be called while the elevator is on its way, since it ignores use until it has arrived.
    if (const Ref<Elevator> elevator = deck->GetComponent<Elevator>()) elevator->Activate();
    const auto mover = deck->GetComponentInParent<Circuit::ConnectedObject>();
    // Sent only while it rests on a point: from its maximum to 0, from elsewhere to 1.
    if (mover && mover->ActiveState() == Circuit::ConnectedObjectState::OnPoint)
      mover->Move(mover->OnMax() ? 0 : 1, {});
    const auto moves = SceneObject::FindAll<EventAction_MoveObjectToPosition>();
    // Out starts Back when it is done, so the pair is started again only when neither of the two
    // moves.
    if (!moves.empty() && !moves[0]->moving && !moves[1]->moving) The<GameAction>("Out").Activate();
    const Ref<Lift> lift = deck->GetComponent<Lift>();
    // The lift makes a single journey, but a long one: 20 across and 70 up is about 72.8, more
    // than the test below asks for.
    if (lift && !lift->currentPosition)
      lift->StartMovingLift(&SceneObject::FindByPath("End")->GetTransform());
  }
  // Her place as seen from the deck, which stays the same as long as she is carried properly.
  Vector2 OnDeck() const { return ysra->transform->Position() - deck->GetTransform().Position(); }
};

TEST_P(RideTest, SheStandsStillForAMinute) {
  Board();
  const Vector2 start = OnDeck();
  float drift = 0, travelled = 0;
  for (int frame = 0; frame < 3600; ++frame) {
    const Vector3 before = deck->GetTransform().Position();
    KeepMoving();
    Frames();
    // Measured against the start and not the frame before, so that a tiny slip in every frame adds
    // up and is noticed.
    drift = std::max(drift, Distance(OnDeck(), start));
    travelled += Distance(deck->GetTransform().Position(), before);
  }
  EXPECT_LT(drift, 0.02f);
  // Without this, a deck that never moved would pass with no drift at all.
  EXPECT_GT(travelled, 40);
}

TEST_P(RideTest, SheWalksOnItAndFallsWhenItIsDestroyed) {
  Board();
  KeepMoving();
  const float start = OnDeck().x;
  input.Push("Horizontal", -1);
  // Shows that she can walk on the moving deck before it is taken away from under her.
  Until([&] { return OnDeck().x < start - 0.5f; }, 1.5f);
  input.LetGoOfAll();
  Destroy(deck);
  Frames(2);
  // She may be a child of the deck, and must not be destroyed along with it.
  ASSERT_TRUE(PlayerBehaviour::Instance);
  Until([&] { return Y() < -2.9f && ysra->movementState == State::Idle; });
  EXPECT_FALSE(ysra->transform->Parent());
}

TEST_P(RideTest, SheFallsFromWhereSheIsWhenItIsSwitchedOff) {
  Board();
  KeepMoving();
  Frames(60);
  const float height = Y();
  deck->SetActive(false);
  Frames();
  // One frame later she must still be about where she was, and not at some place left over from
  // the ride.
  EXPECT_NEAR(Y(), height, 0.1f);
  Until([&] { return Y() < -2.9f && ysra->movementState == State::Idle && ysra->StateUpdateAllowed(); });
  EXPECT_FALSE(ysra->transform->Parent());
}

INSTANTIATE_TEST_SUITE_P(All, RideTest, testing::ValuesIn(carriers),
                         [](const auto& row) { return row.param.name; });

class CarriersTest : public LevelWorld {
 protected:
  // Lets go as soon as she has passed x, so she comes to rest somewhat beyond it; the frames
  // afterwards let her stop.
  void WalkRightTo(float x) {
    input.Push("Horizontal", 1);
    Until([&] { return X() > x; });
    input.LetGoOfAll();
    Frames(60);
  }
};

TEST_F(CarriersTest, SheStepsFromOneCarrierToTheNext) {
  Level(R"(
A: BoxCollider2D size=4 1 offset=0 -0.5
  Platform
B: at 4 0 BoxCollider2D size=4 1 offset=0 -0.5
  Platform_Parenting
C: at 8 0 BoxCollider2D size=4 1 offset=0 -0.5
  ConveyorBeltPart speed=0
  Rigidbody2D bodyType=Kinematic
Ground: at 14 0 BoxCollider2D size=8 1 offset=0 -0.5
)");
  Stand(0);
  for (const char* name : {"A", "B", "C"}) {
    ASSERT_TRUE(ysra->transform->Parent()) << name;
    EXPECT_EQ(ysra->transform->Parent()->object->name, name);
    // Each carrier reaches 2 to both sides of its centre. Walking 3.3 from the centre of A at 0
    // ends on B, which covers 2 to 6; from C at 8 it ends at 11.3, on the ground that begins at
    // 10.
    WalkRightTo(ysra->transform->Parent()->Position().x + 3.3f);
  }
  EXPECT_FALSE(ysra->transform->Parent());
}

TEST_F(CarriersTest, MovePlayerWithObjectAddsItsSidewaysStepToHerSpeed) {
  Level("Deck: BoxCollider2D size=9 1 offset=0 -0.5\n  MovePlayerWithObject");
  Stand(0);
  Component& deck = The<MovePlayerWithObject>("Deck");
  deck.transform->SetPosition(Vector2{0.25f, 0});
  // Called by hand, so that exactly one physics step follows the shift of 0.25 and no other
  // movement mixes in.
  deck.OnPhysicsStep();
  EXPECT_NEAR(X(), 0.25f, 0.001f);
  EXPECT_NEAR(ysra->animatedSpeed, 0.25f, 0.001f);
}

TEST_F(CarriersTest, ABeltCarriesHerAndCratesAtItsSpeedAndNoFarther) {
  Level(R"(
Belt: props/platforms/conveyor
Ground: at 17 -0.5 BoxCollider2D size=10 1
Crate: props/crate at 1 1.1 turned 180
)");
  Stand(4);
  Frames(30);
  const Ref<SceneObject> crate = SceneObject::FindByPath("Crate");
  const float start = X(), crateStart = crate->GetTransform().Position().x;
  Frames(180);
  // 180 frames are three seconds, so a way of 3 means one unit a second, for her and the crate
  // alike.
  EXPECT_NEAR(X() - start, 3, 0.02f);
  EXPECT_NEAR(crate->GetTransform().Position().x - crateStart, 3, 0.05f);
  Destroy(crate);
  // The ground begins at 12, so at 13 she is off the belt and must not be pushed any farther.
  WalkRightTo(13);
  const float rest = X();
  Frames(60);
  EXPECT_NEAR(X(), rest, 0.001f);
}

TEST_F(CarriersTest, ABeltCarriesHerOnACrate) {
  Level(R"(
Belt: props/platforms/conveyor
Crate: props/platforms/belt-crate at 2 0.05
  ConveyorBeltObject conveyorBelt=/Belt
)");
  Frames(10);
  ConveyorBeltObject& crate = The<ConveyorBeltObject>("Crate");
  Stand(crate.transform->Position().x + 0.1f, crate.GetComponent<Collider2D>()->Bounds().max.y + 0.02f);
  // She stands a little off the crate's centre, and that offset must last while both travel 4
  // units in four seconds.
  const float place = X() - crate.transform->Position().x, start = X();
  Frames(240);
  EXPECT_TRUE(crate.onObject);
  EXPECT_NEAR(X() - start, 4, 0.1f);
  EXPECT_NEAR(X() - crate.transform->Position().x, place, 0.05f);
}

/// A platform on a long way, with a switch on it.
class SwitchRideTest : public LevelWorld {
 protected:
  void UseSwitch() {
    Level(R"(
Thing: props/platforms/shuttle with x=40 y=6 speed=2
  Car:
    + Switch: props/switches/spring-switch at 1.5 0
Ground: at 0 -3.5 BoxCollider2D size=900 1
)");
    Stand(0, 0.1f);
    // She has not walked, so being past 1 shows that the platform is carrying her.
    Until([&] { return X() > 1; });
    input.Hold("Interact");
    TheSwitch().Activate();
  }
  static Switch_3State& TheSwitch() { return The<Switch_3State>("Thing/Car/Switch"); }
};

TEST_F(SwitchRideTest, SheWalksToASwitchAndStaysAtItWhileBothRide) {
  UseSwitch();
  // The handle obeys only after she has walked up to it, and the switch rides on during that walk.
  Until([&] { return TheSwitch().canMoveHandle; });
  input.Push("Vertical", 1);
  Frames(120);
  EXPECT_EQ(TheSwitch().handleState(), Switch_3State::HandleState::Up);
  // The place for her at the switch moves with the car, so the distance shows whether she kept up.
  EXPECT_LT(Distance(ysra->transform->Position(), TheSwitch().playerPosition->Position()), 0.08f);
  input.LetGoOfAll();
  Until([&] { return ysra->currentState == ysra->groundState; }, 2);
}

TEST_F(SwitchRideTest, AWalkOnAPlatformEndsWithThePlatform) {
  UseSwitch();
  input.LetGoOfAll();
  Frames(5);
  ysra->MoveToTarget({X() + 1.5f, Y(), 0}, false);
  Frames(10);
  // Takes away the platform in the middle of the walk, whose target went with it. She must fall,
  // land and be under control again.
  Destroy(SceneObject::FindByPath("Thing"));
  Until([&] { return Y() < -2.9f && ysra->movementState == State::Idle && ysra->StateUpdateAllowed(); });
}

TEST_F(CarriersTest, APlatformIsNotSolidBetweenItsListedPoints) {
  Level(R"(
Thing: props/platforms/shuttle with x=2 speed=4
  Car: Platform_Moving platformCollision=true collisionOffPoints=../Way/B collisionOnPoints=../Way/A
    + Edge: EdgeArea
      BoxCollider2D isTrigger=true
)");
  const Collider2D& deck = The<Collider2D>("Thing/Car");
  // Limited to 600 frames, so that a collider that never changes makes the test fail instead of
  // hang.
  for (int frame = 0; frame < 600 && deck.IsEnabled(); ++frame) Frames();
  // The way is 2 long: the collider goes off near its far end and comes on again near the start,
  // and the edge area has to follow it.
  EXPECT_GT(deck.transform->Position().x, 1.8f);
  EXPECT_FALSE(The<Collider2D>("Thing/Car/Edge").IsEnabled());
  for (int frame = 0; frame < 600 && !deck.IsEnabled(); ++frame) Frames();
  EXPECT_LT(deck.transform->Position().x, 0.2f);
  EXPECT_TRUE(deck.IsEnabled() && The<Collider2D>("Thing/Car/Edge").IsEnabled());
}

TEST_F(CarriersTest, OnAPlatformAWalkEndsAtWhatStaysInHerWay) {
  Level(R"(
Thing: props/platforms/shuttle with x=30 speed=1
  Car:
    + Chest: at 0.7 0.6 layer EnvironmentLayer BoxCollider2D size=0.4 1.2
)");
  Stand(-1, 0.1f);
  Until([&] { return X() > 1; });
  // The chest covers 0.5 to 0.9 on the deck, between her and the target. It rides along, so the
  // platform's motion will never clear the way.
  ysra->MoveToTarget({X() + 2.7f, Y(), 0}, false);
  Frames(150);
  // She keeps trying for a while, as what is in her way might move, and only later gives up.
  EXPECT_TRUE(ysra->AutoMovement());
  Until([&] { return !ysra->AutoMovement() && ysra->StateUpdateAllowed(); }, 3);
}

TEST_F(CarriersTest, OnAPlatformAWalkThatBeginsInAJumpBeginsWhenSheHasLanded) {
  Level("Thing: props/platforms/shuttle with x=30 speed=1");
  Stand(-1, 0.1f);
  Until([&] { return X() > 1; });
  const Transform& car = *The<Collider2D>("Thing/Car").transform;
  input.Press("Jump");
  Frames(30);
  ASSERT_GT(Y(), 1);
  // The expected place is noted relative to the car, since the car rides on while she is still in
  // the air.
  const float place = X() - car.Position().x - 0.8f;  // behind her
  ysra->MoveToTarget({X() - 0.8f, 0, 0}, false);
  Until([&] { return !ysra->AutoMovement(); }, 5);
  EXPECT_NEAR(X() - car.Position().x, place, 0.05f);
  EXPECT_TRUE(ysra->grounded);
}

TEST_F(CarriersTest, AnOldCableRunsOutOnceAndThenOnlyBack) {
  ExpectError("should not be used anymore");
  Level(R"(
Car: CableMovement useTwoWayMovement=true moveInWayPoints=/A, /B moveOutWayPoints=/C
A: at 2 0
B: at 4 0
C:
)");
  CableMovement& car = The<CableMovement>("Car");
  const auto run = [&] {
    // One frame is run before the first look, so that a journey that has just been asked for can
    // begin.
    do Frames();
    while (car.moveCable);
    return car.transform->Position().x;
  };
  // The car stops half a unit short of the last point: 3.5 on the way to B at 4, and 0.5 on the
  // way back to C at 0.
  EXPECT_NEAR(run(), 3.5f, 0.05f);
  // The second activation finds the car already back and must not send it out again; only
  // ResetPosition does that.
  for (int journey = 0; journey < 2; ++journey) {
    car.ActivateObject();
    EXPECT_NEAR(run(), 0.5f, 0.05f);
  }
  car.ResetPosition();
  EXPECT_NEAR(run(), 3.5f, 0.05f);
}

TEST_F(CarriersTest, AnElevatorIgnoresUseOnItsWayAndFreesItsCallButton) {
  Level(R"(
Ground: at 0 -0.5 BoxCollider2D size=20 1
Cage: at 5 0 Elevator targetPosition=5 3 0
Call: props/lifts/call-button
  LiftMover lift=/Cage
  Send: EventAction_MoveElevator elevator=/Cage
Pause: EventAction_PauseUnpauseElevator elevator=/Cage
GoOn: EventAction_PauseUnpauseElevator elevator=/Cage pause=false
)");
  Stand(0);
  Elevator& cage = The<Elevator>("Cage");
  The<LiftMover>("Call").Activate();
  Frames(90);
  // 90 frames are a second and a half, so it has made half of its 3 units.
  EXPECT_NEAR(cage.transform->Position().y, 1.5f, 0.05f);
  cage.Activate();
  The<GameAction>("Pause").Activate();
  Frames(200);
  EXPECT_NEAR(cage.transform->Position().y, 1.5f, 0.05f);
  // While the elevator is paused on its way the button stays in use, and it comes free only on
  // arrival.
  EXPECT_TRUE(The<LiftMover>("Call").objectIsActive);
  The<GameAction>("GoOn").Activate();
  // The remaining 1.5 units take 90 frames, with five to spare.
  Frames(95);
  EXPECT_TRUE(cage.IsAtTarget());
  EXPECT_FALSE(The<LiftMover>("Call").objectIsActive);
}

TEST_F(CarriersTest, AnElevatorThatAScriptCannotMoveStillWalksHerIn) {
  Level(R"(
Ground: at 0 -0.5 BoxCollider2D size=20 1
Cage: Elevator useTransition=true targetPosition=0 3 0
Send: EventAction_MoveElevator elevator=/Cage
Call: LiftMover lift=/Cage triggerEventActionsWhenTriggered=/Send
)");
  Elevator& cage = The<Elevator>("Cage");
  Stand(5);
  // Switched off, the elevator cannot be moved by the action that the call starts. The attempt
  // must neither change its setting nor keep the call button occupied.
  cage.object->SetActive(false);
  The<LiftMover>("Call").Activate();
  cage.object->SetActive(true);
  EXPECT_TRUE(cage.useTransition);
  EXPECT_FALSE(The<LiftMover>("Call").objectIsActive) << "she could never call it again";
  cage.Activate();
  The<GameAction>("Send").Activate();  // while she is on her way to it
  // Broken off before she arrives; the setting must have survived the scripted move and the
  // interrupted walk.
  ysra->StopAutomovement();
  EXPECT_TRUE(cage.useTransition);
}

TEST_F(CarriersTest, AnElevatorThatIsPausedAtItsStopArrivesWhenItGoesOn) {
  Level("Cage: Elevator targetPosition=0 3 0\nGround: at 0 -0.5 BoxCollider2D size=20 1");
  Stand(5);
  Elevator& cage = The<Elevator>("Cage");
  cage.Activate();
  Frames(30);
  // Given the height of the target itself, so the elevator comes to rest where its journey ends
  // but still counts as moving until it is released.
  cage.PauseElevator(3);
  Frames(30);
  EXPECT_TRUE(cage.IsMoving());
  cage.UnPauseElevator();
  Frames(3);
  EXPECT_TRUE(cage.IsAtTarget() && !cage.IsMoving());
}

TEST_F(CarriersTest, AMovingPlatformCanLeaveHerBehind) {
  ExpectError("should not be used anymore");
  Level(R"(
Deck: BoxCollider2D size=9 0.3 offset=0 -0.15
  Rigidbody2D bodyType=Kinematic
  MovingPlatform moveInWayPoints=/End
End: at 9 0
)");
  Stand(0, 0.05f);
  Until([&] { return X() > 0.5f; });
  MovingPlatform& deck = The<MovingPlatform>("Deck");
  deck.StopMovingWithPlatform();
  const float place = X();
  // The deck slides on beneath her. It is 9 wide, so she still has it under her feet, but she must
  // keep her place in the world.
  Frames(60);
  EXPECT_NEAR(X(), place, 0.05f);
  EXPECT_FALSE(ysra->transform->Parent());
  input.Press("Jump");
  // Landing on it again after the jump is what attaches her once more.
  Until([&] { return deck.playerIsAttached; });
  EXPECT_EQ(ysra->transform->Parent(), deck.transform);
}

TEST_F(CarriersTest, ALiftKeepsHerLockedUntilItLetsHerOffOrIsGone) {
  Level("Ground: at 0 -0.5 BoxCollider2D size=20 1\nLift: props/lifts/lift\nEnd: at 0 2 7\nTop: at 0 9");
  Stand(0);
  Lift& lift = The<Lift>("Lift");
  lift.AttachPlayerToLift({});
  lift.StartMovingLift(&SceneObject::FindByPath("End")->GetTransform());
  Frames(120);
  EXPECT_NEAR(Y(), 2, 0.02f);
  // The target has a depth of 7, which the lift must not take over.
  EXPECT_EQ(lift.transform->Position().z, 0);
  EXPECT_TRUE(ysra->movementLocked);
  lift.StartMovingLift(&SceneObject::FindByPath("Top")->GetTransform());
  Frames(60);
  lift.StopMovingLift();
  lift.DetachPlayerFromLift(0);
  const float height = Y();
  // She is free again but still stands on the lift, so her height must not change.
  Frames(60);
  EXPECT_NEAR(Y(), height, 0.02f);
  EXPECT_TRUE(ysra->grounded && ysra->StateUpdateAllowed());
  lift.AttachPlayerToLift(lift.transform->Position());
  lift.object->SetActive(false);
  // This time it vanishes while she is attached, and she must drop to the ground and be unlocked.
  Until([&] { return Y() < 0.05f && ysra->StateUpdateAllowed(); }, 2);
}

TEST_F(CarriersTest, WhoIsKeptOnALiftThatIsSwitchedOffOnItsWayArrivesWithIt) {
  // The floor's centre is at 8.5 and it is 1 high, so its surface is at 9, where the lift would
  // have arrived and where she can stand without it.
  Level(
      "Ground: at 0 -0.5 BoxCollider2D size=20 1\nLift: props/lifts/lift\nTop: at 0 9\nFloor: at 0 8.5 "
      "BoxCollider2D size=20 1\n");
  Stand(0);
  Lift& lift = The<Lift>("Lift");
  lift.AttachPlayerToLift({});
  lift.StartMovingLift(&SceneObject::FindByPath("Top")->GetTransform());
  Frames(60);
  lift.object->SetActive(false);
  Frames(30);
  EXPECT_NEAR(Y(), 9, 0.05f);
  EXPECT_TRUE(ysra->StateUpdateAllowed());
}

TEST_F(CarriersTest, WhatIsSwitchedOffOnItsWayIsThereWhenItIsOnAgain) {
  Level(R"(
Lift: props/lifts/lift
Bridge: MovingBridge endPos=/End
Wheel: KinematicObject
Fan: KinematicObject
Eye: SecurityCamera waitInterval=0.1 rotationSpeed=2 rotationPoints=[/End, /Top]
End: at 6 0
Top: at 0 6
)");
  Frames(2);
  const auto at = [](const char* path) -> Transform& {
    return SceneObject::FindByPath(path)->GetTransform();
  };
  // Counts the lift, the bridge and the wheel. The fan and the eye turn on without end and report
  // nothing.
  int arrivals = 0;
  The<Lift>("Lift").LiftArrived.Add(&The<Lift>("Lift"), [&](Lift&) { ++arrivals; });
  The<MovingBridge>("Bridge").ActivatedObject.Add(&The<MovingBridge>("Bridge"),
                                                  [&](ActivationObject&) { ++arrivals; });
  The<Lift>("Lift").StartMovingLift(&at("End"));
  The<MovingBridge>("Bridge").Activate();
  The<KinematicObject>("Wheel").RotateToTarget(90, false, 1, Curve::Linear(0, 0, 1, 1), nullptr,
                                               [&] { ++arrivals; });
  The<KinematicObject>("Fan").RotateContinuously(false, 90, 0, Curve::Constant(1));
  The<SecurityCamera>("Eye").Activate();
  // The wheel needs a second, so after 45 frames it is still turning when it is switched off.
  Frames(45);
  for (const char* path : {"Lift", "Bridge", "Wheel", "Fan", "Eye"}) at(path).object->SetActive(false);
  Frames(20);
  for (const char* path : {"Lift", "Bridge", "Wheel", "Fan", "Eye"}) at(path).object->SetActive(true);
  // Checked before another frame runs: a journey that was cut short must already be finished, at
  // its target and with its arrival reported.
  EXPECT_EQ(arrivals, 3);
  EXPECT_EQ(at("Lift").Position().x, 6);
  EXPECT_EQ(at("Bridge").Position().x, 6);
  EXPECT_NEAR(at("Wheel").Angles().z, 90, 0.01f);
  const float fan = at("Fan").Angles().z, eye = at("Eye").Angles().z;
  Frames(20);
  // Twenty frames are a third of a second, which at 90 degrees a second makes 30.
  EXPECT_NEAR(at("Fan").Angles().z, fan + 30, 2);
  EXPECT_GT(std::abs(DeltaAngle(at("Eye").Angles().z, eye)), 5);
  // Still three, so no arrival was reported a second time after switching on.
  EXPECT_EQ(arrivals, 3);
}

}  // namespace
