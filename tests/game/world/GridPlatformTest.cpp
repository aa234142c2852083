/*
 * Moves platforms along a network of grid points, by script actions, by a panel or by her own
 * steering, and checks where they stop and that she is released. Most tests share the level from
 * Build, in which the Car's way from A to B passes the crossing X while the Other stands on it.
 * The Car must wait or turn back there until X is free. The remaining tests use the grid-platform
 * template and interrupt or repeat its use at awkward moments.
 */
#include "game/npc/grid/GridPoint.h"
#include "game/scripting/EventAction.h"
#include "game/scripting/Interactable.h"
#include "game/scripting/actions/machines/GridPlatformActions.h"
#include "game/world/grid/GridPlatform.h"
#include "game/zuvi/device/Zuvi.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

using NPC::Platform::GridPlatform;
using NPC::Platform::GridPlatformState;

/// Two platforms whose ways cross. The other one stands on the crossing, at x 4.
class CrossingTest : public LevelWorld {
 protected:
  // Counts how often the Car's start action has run. Build does not set it back, so a test that
  // builds twice must do so itself.
  int departures = 0;

  // Lays A, X and B at x 0, 4 and 8, with C below X. The Car's collider is 0.3 high and set 0.15
  // down, so its top is level with the points, and she starts just above it.
  void Build(bool usesPhysics = false) {
    Level(R"(
Way: GridNetwork lines=(through=[A, X, B])
  A: GridPoint
  X: at 4 0 GridPoint
    GridIntersection occupant=/Other
  B: at 8 0 GridPoint
  C: at 4 -4 GridPoint
  Branch: GridPlatformSegment start=(point=../C) end=(point=../X)
Car: Rigidbody2D bodyType=Kinematic
  BoxCollider2D size=3 0.3 offset=0 -0.15
  GridPlatform acceleration=1 path=(checkpoints=[(point=/Way/A), (point=/Way/X), (point=/Way/B)]) actionsOnStartMove=/Depart
Other: at 4 0 Rigidbody2D bodyType=Kinematic
  GridPlatform maxSpeed=9 acceleration=9 path=(startPoint=1 checkpoints=[(point=/Way/C), (point=/Way/X)])
Depart: EventAction_SelfComplete
Send: EventAction_MoveGridPlatform gridPlatform=/Car checkPoints=/Way/B
Clear: EventAction_MoveGridPlatform gridPlatform=/Other moveDirection=Backwards
)");
    Car().usePhysics = usesPhysics;
    Stand(0, 0.1f);
    GameAction& depart = The<GameAction>("Depart");
    depart.ActionIsActivated.Add(&depart, [this](GameAction&) { ++departures; });
  }
  // Looked up on each call, so it still finds the right platform after Build has made the level
  // anew.
  static GridPlatform& Car() { return The<GridPlatform>("Car"); }
  static float CarX() { return Car().transform->Position().x; }
};

TEST_F(CrossingTest, AScriptedPlatformWaitsUntilTheCrossingIsFree) {
  Build();
  The<GameAction>("Send").Activate();
  Frames(300);
  // The Car stops about 0.4 before the crossing at x 4 and stays there as long as the Other is on
  // it.
  EXPECT_NEAR(CarX(), 3.6f, 0.1f);
  EXPECT_EQ(departures, 1);
  The<GameAction>("Clear").Activate();
  // Waits for the Car to take the crossing before waiting for its arrival, so the last check shows
  // that it has also given X back.
  Until([] { return The<GridIntersection>("Way/X").occupant == Car().object; });
  Until([] { return CarX() > 7.99f; });
  EXPECT_EQ(departures, 3);  // from A, after its wait, and from X
  EXPECT_TRUE(The<GridIntersection>("Way/X").IsFree());
}

// The line is drawn from A through X to B. Checkpoints from X to A need a connection the other
// way, which the network lacks, so Init reports it and GetConnection has to stay empty.
TEST_F(CrossingTest, AWayThatIsDrawnBackwardsIsToldAndNotTravelled) {
  ExpectError("X needs a connection that starts there and leads to A, its next checkpoint");
  Build();
  Car().path.checkpoints = {{&The<GridPoint>("Way/X")}, {&The<GridPoint>("Way/A")}};
  Car().path.Init(Car());
  Car().autoMoveDirection = GridPlatform::AutoMoveDirection::Forward;
  EXPECT_FALSE(Car().path.GetConnection());
}

TEST_F(CrossingTest, APanelLetsHerGoAlsoWhenItsRefusalIsUsedUp) {
  Level(R"(
Ground: at 0 -0.5 BoxCollider2D size=40 1
Thing: props/machines/grid-platform
  Car/Panel/Refuse: EventAction_SelfComplete oneShot=true
)");
  Stand(-1);
  EventAction& refusal = The<EventAction>("Thing/Car/Panel/Refuse");
  // The first round can still spend the one-shot refusal, the second finds it spent, and the third
  // has it out of use.
  for (const bool inUse : {true, true, false}) {
    refusal.inUse = inUse;
    // With true this keeps whatever the round before has left in used; with false it clears the
    // flag, so the last round depends on inUse alone.
    refusal.used &= inUse;
    The<Interactable>("Thing/Car/Panel").Activate(ysra);
    // Seeing the hand go to the panel first makes sure that the idle state below is the one after
    // the use.
    Until([&] { return Animation() == "Ysra_placehand_start"; });
    Until([&] { return ysra->movementState == State::Idle && ysra->StateUpdateAllowed(); });
  }
}

TEST_F(CrossingTest, APanelThatAScriptUsesAtAnyMomentLetsHerGo) {
  for (const bool isOff : {false, true}) {
    SCOPED_TRACE(isOff);
    Restart();
    Level("Ground: at 0 -0.5 BoxCollider2D size=40 1\nGrid: props/machines/grid-platform");
    Stand(-1.2f);
    ysra->zuvi->animaAmount = Zuvi::AnimaAmount::Full;
    Interactable& panel = The<Interactable>("Grid/Car/Panel");
    SceneObject::FindByPath("Grid")->SetActive(!isOff);
    // Activates the panel again 58 frames after the first time, with Interact still held and
    // without waiting for her to be free.
    for (int use = 0; use < 2; ++use) {
      input.Hold("Interact");
      panel.Activate(ysra);
      Frames(58);
    }
    input.LetGoOfAll();
    Until([&] { return !ysra->PlayerLocked() && Animation() == "Ysra_idle_alert"; });
  }
}

TEST_F(CrossingTest, ASteeredPlatformTurnsBackFromAnOccupiedCrossing) {
  for (const bool usesPhysics : {false, true}) {
    SCOPED_TRACE(usesPhysics);
    Build(usesPhysics);
    // The counter still holds the departures of the round before.
    departures = 0;
    input.Hold("Interact");
    Car().Activate(Car().transform);
    Until([] { return Car().Active; });
    // She steers right towards the occupied crossing. The Car must halt before it with her still
    // on top, and go back to A once the keys are let go.
    input.Push("Horizontal", 1);
    Frames(300);
    EXPECT_NEAR(CarX(), 3.6f, 0.1f);
    EXPECT_NEAR(X(), CarX(), 0.02f);
    EXPECT_NEAR(Y(), 0, 0.02f);
    EXPECT_EQ(departures, 1);
    input.LetGoOfAll();
    Until([] { return Car().State() == GridPlatformState::OnPoint; });
    EXPECT_NEAR(CarX(), 0, 0.01f);
    Until([&] { return ysra->StateUpdateAllowed() && !ysra->PlayerLocked(); }, 2);
    EXPECT_NEAR(X(), 0, 0.05f);
    // The next round's Build stands her up again, so this player has to go first.
    Destroy(Ref<SceneObject>(ysra->object));
    Frames(2);
  }
}

TEST_F(CrossingTest, AScriptedPlatformStopsAtItsGoalAlsoWithoutTheScript) {
  for (const bool destroys : {false, true}) {
    SCOPED_TRACE(destroys);
    Build();
    SceneObject& other = *SceneObject::FindByPath("Other");
    // Clears the crossing, as the Car's goal here is X itself.
    other.GetComponent<GridPlatform>()->PutAt(&The<GridPoint>("Way/C"));
    const Ref<SceneObject> send = SceneObject::FindByPath("Send");
    EventAction_MoveGridPlatform& action = The<EventAction_MoveGridPlatform>("Send");
    action.checkPoints = {&The<GridPoint>("Way/X")};
    action.Activate();
    Frames(40);
    EXPECT_TRUE(ysra->PlayerLocked());
    // The script goes while the Car is under way and she is locked. The platform has to finish the
    // move and unlock her without it.
    destroys ? Destroy(send) : send->SetActive(false);
    Until([] { return CarX() > 3.99f; });
    // Long enough to show that the Car stays at x 4 and does not go on towards B.
    Frames(120);
    EXPECT_NEAR(CarX(), 4, 0.01f);
    EXPECT_FALSE(ysra->PlayerLocked());
    Destroy(Ref<SceneObject>(ysra->object));
    Frames(2);
  }
}

TEST_F(CrossingTest, ARedirectedPlatformForgetsTheGoalOfAScriptThatIsGone) {
  Level(R"(
Ground: at 0 -0.5 BoxCollider2D size=40 1
Grid: props/machines/grid-platform at 0 20
First: EventAction_MoveGridPlatform gridPlatform=/Grid/Car checkPoints=/Grid/Way/B
Second: EventAction_MoveGridPlatform gridPlatform=/Grid/Car checkPoints=/Grid/Way/C
)");
  The<EventAction>("First").Activate();
  Frames(40);
  // First is gone while its goal B is still ahead. Second must then reach its own goal and count
  // as finished; a leftover goal would lead the Car elsewhere.
  Destroy(SceneObject::FindByPath("First"));
  Frames(2);
  EventAction& second = The<EventAction>("Second");
  second.Activate();
  Until([&] { return !second.IsUnderWay(); }, 20);
  EXPECT_NEAR(SceneObject::FindByPath("Grid/Car")->GetTransform().Position().x, 8, 0.01f);
}

}  // namespace
