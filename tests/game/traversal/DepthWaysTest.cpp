// Stairs and bridges that lead into the picture.
#include "engine/scene/ObjectBuilder.h"
#include "game/camera/CameraInGame.h"
#include "game/core/GameManager.h"
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"
#include "game/scripting/actions/player/PlayerControlActions.h"
#include "game/traversal/bridges/Bridge.h"
#include "game/traversal/bridges/BridgeUtility.h"
#include "game/traversal/stairs/PlayerStateClimbingStairs.h"
#include "game/traversal/stairs/VerticalStairs.h"
#include "game/zuvi/device/Zuvi.h"
#include "tests/support/TraversalWorld.h"

using namespace VesperinYsra;

class DepthWaysTest : public TraversalWorld {
 public:
  // At an end endingStairsMovement is true, and it is still true when she sets off from there.
  // Waiting for it to clear first keeps the second wait from being met by the end she is just
  // leaving.
  void ClimbToEnd(float push) {
    input.Push("Vertical", push);
    Until([&] { return !ysra->climbingStairsState->endingStairsMovement; });
    Push("Vertical", push, [&] { return ysra->climbingStairsState->endingStairsMovement; });
    Frames(3);
  }
  /// "Interact" uses it there.
  void PutThingAtTopOfStairs(int& uses) {
    // The thing sits exactly on the upper end, so "Interact" there could mean both leaving the
    // stairs and using the thing.
    SceneObject& thing = SceneObject::Create("Thing");
    thing.SetLayer(Layers::Number("InteractableArea"));
    thing.GetTransform().SetPosition(Way("Stairs/Top").GetTransform().Position());
    thing.AddComponent<BoxCollider2D>().isTrigger = true;
    thing.AddComponent<Interactable>().triggerEventActionsWhenTriggered = Counting(uses);
  }
};

TEST_F(DepthWaysTest, StepsLieAtEvenHeightsBelowTheTop) {
  Way("Stairs/Top").GetTransform().SetLocalPosition({0, 1.2f, 2});
  VerticalStairs& stairs = Way<VerticalStairs>("Stairs");
  stairs.CalculateSteps();
  // Counted from the top, the first step is 0.3 down and the following ones 0.26 each. One more
  // would lie at 0.12, but the list goes straight to the ground, which makes the lowest gap 0.38.
  const float heights[] = {1.2f, 0.9f, 0.64f, 0.38f, 0};
  // Stops the test if the number differs, since the loop reads a step for each expected height.
  ASSERT_EQ(stairs.stepPoints.size(), std::size(heights));
  for (size_t i = 0; i < std::size(heights); ++i) EXPECT_NEAR(stairs.stepPoints[i].y, heights[i], 1e-4f);
}

TEST_F(DepthWaysTest, TheActionsOfStairsRunOncePerCrossing) {
  int stepUp = 0, stepDown = 0, goingUp = 0, goingDown = 0, began = 0, leftAtBottom = 0;
  VerticalStairs& stairs = Way<VerticalStairs>("Stairs");
  stairs.triggeringStepNumber = 3;
  stairs.actionsOnStepUp = Counting(stepUp);
  stairs.actionsOnStepDown = Counting(stepDown);
  stairs.actionsOnGoingUp = Counting(goingUp);
  stairs.actionsOnGoingDown = Counting(goingDown);
  stairs.lowerTrigger->activateWhenArrivedAtTarget = Counting(began);
  stairs.lowerTrigger->activateWhenReachedBottom = Counting(leftAtBottom);
  // In the order of a climb up and down again. At the upper end of the first climb this reads 1,
  // 1, 1, 0, 0, 0.
  const auto counts = [&] { return std::vector{began, goingUp, stepUp, goingDown, stepDown, leftAtBottom}; };

  StartAt("AtStairs");
  for (int climb = 1; climb <= 2; ++climb) {
    ClimbToEnd(1);
    EXPECT_EQ(counts(), (std::vector{climb, climb, climb, climb - 1, climb - 1, climb - 1}));
    ClimbToEnd(-1);
    // Reaching the lower end doesn't yet mean she has left the stairs. The last count is compared
    // once she stands on the ground.
    Until(State::Idle);
    EXPECT_EQ(counts(), std::vector(6, climb));
  }
}

TEST_F(DepthWaysTest, AnEndOfStairsHandsInteractOnAndHearsNothingInAPause) {
  int uses = 0;
  PutThingAtTopOfStairs(uses);
  StartAt("AtStairs");
  ClimbToEnd(1);

  GameManager::Instance->IsReading = true;
  input.Press("Jump");
  // The press falls into the pause. The 30 frames after it show that it isn't kept and carried out
  // when the pause ends.
  Frames(5);
  GameManager::Instance->IsReading = false;
  Frames(30);
  EXPECT_TRUE(ysra->climbingStairsState->endingStairsMovement);

  input.Press("Interact");
  // One press has to do both: take her off the stairs and use the thing, once.
  Until(State::Idle);
  Frames(5);
  EXPECT_EQ(uses, 1);
}

TEST_F(DepthWaysTest, ALockHoldsHerAtAnEndOfStairs) {
  int uses = 0;
  PutThingAtTopOfStairs(uses);
  StartAt("AtStairs");
  for (const float way : {1.0f, -1.0f}) {
    ClimbToEnd(way);
    ysra->LockMovement(false);
    for (const char* button : {"Interact", "Jump", "Zuvi"}) {
      input.Press(button);
      Frames(20);
    }
    // Besides the buttons, walking away sideways is tried for four seconds, because that too could
    // lead her off an end.
    input.Push("Horizontal", 1);
    Frames(4 * 60);
    input.LetGoOfAll();
    EXPECT_TRUE(ysra->climbingStairsState->endingStairsMovement);
    ysra->UnlockMovement();
  }
  // Checked after the unlock, so a press that was merely put off until then would show up here.
  EXPECT_EQ(uses, 0);
  Until(State::Idle);
}

TEST_F(DepthWaysTest, APressAtAnEndOfStairsDoesNotPassTheLockThatIsTakenThere) {
  int uses = 0;
  PutThingAtTopOfStairs(uses);
  // The lock is taken by the stairs' own action at the top. The button is pressed before that lock
  // is in force, so the press and the lock meet while she is leaving.
  Way<VerticalStairs>("Stairs").upperTrigger->activateWhenReachedTop =
      Make<EventAction_EnableDisableCharacterMovement>();
  // With the device active, its button could take effect, so that its absence below is due to the
  // lock.
  ysra->zuvi->active = true;
  for (const char* button : {"Interact", "Jump", "Zuvi"}) {
    SCOPED_TRACE(button);
    StartAt("AtStairs");
    ClimbToEnd(1);
    input.Press(button);
    Until([&] { return ysra->movementLocked; });
    const float height = Place().y;
    // The loop steps one frame per round and checks each, so even a short hop or a brief change to
    // another state is caught. She may be on the stairs or on the ground, but at the same height.
    for (int frame = 0; frame < 90; ++frame, Frames()) {
      ASSERT_TRUE(ysra->currentState == ysra->groundState || ysra->currentState == ysra->climbingStairsState);
      ASSERT_NEAR(Place().y, height, 0.05f);
    }
    EXPECT_EQ(ysra->movementState, State::Idle);
  }
  EXPECT_EQ(uses, 0);
}

TEST_F(DepthWaysTest, AnEndWhoseTriggerIsOffHoldsHerUntilItIsOn) {
  StartAt("AtStairs");
  Way("Stairs/Top").SetActive(false);
  ClimbToEnd(1);
  input.Push("Horizontal", 1);
  Frames(4 * 60);
  EXPECT_EQ(ysra->movementState, State::ClimbingStairs);
  input.LetGoOfAll();
  // Nothing is pushed any more: switching the trigger on is enough for her to step off.
  Way("Stairs/Top").SetActive(true);
  Until(State::Idle);

  StartAt("AtBridge");
  Way("Bridge/Back").SetActive(false);
  input.Push("Vertical", 1);
  Frames(5 * 60);
  EXPECT_EQ(ysra->movementState, State::OnBridge);
  // She has reached the far end at depth 10 and waits there without running past it. The push is
  // still held when the trigger comes back.
  EXPECT_EQ(Place().z, 10);
  Way("Bridge/Back").SetActive(true);
  Until(State::Idle);
}

TEST_F(DepthWaysTest, TheActionsOfABridgeRunOncePerCrossing) {
  int up = 0, down = 0, back = 0, front = 0;
  Bridge& bridge = Way<Bridge>("Bridge");
  bridge.actionsOnStepUp = Counting(up);
  bridge.actionsOnStepDown = Counting(down);
  bridge.actionsOnReachedBack = Counting(back);
  bridge.actionsOnReachedFront = Counting(front);
  const auto counts = [&] { return std::vector{up, down, back, front}; };

  StartAt("AtBridge");
  // Turning round a little past depth 4 is too early to reach the step that has actions, so
  // nothing is counted. The next turn, past 7, has crossed it once in each direction.
  Push("Vertical", 1, [&] { return Place().z > 4; });
  Push("Vertical", -1, [&] { return Place().z < 2; });
  EXPECT_EQ(counts(), (std::vector{0, 0, 0, 0}));
  Push("Vertical", 1, [&] { return Place().z > 7; });
  Push("Vertical", -1, [&] { return Place().z < 3; });
  EXPECT_EQ(counts(), (std::vector{1, 1, 0, 0}));
  Push("Vertical", 1, State::Idle);
  // The full crossing passes the step a second time and reaches the back for the first time, which
  // gives 2, 1, 1, 0.
  EXPECT_EQ(counts(), (std::vector{2, 1, 1, 0}));
  Push("Vertical", -1, [&] { return Place().z == 0 && ysra->movementState == State::Idle; });
  EXPECT_EQ(counts(), (std::vector{2, 2, 1, 1}));
}

TEST_F(DepthWaysTest, OnABridgeSheStandsWhileLockedAndMakesNoGestures) {
  StartAt("AtBridge");
  input.Push("Vertical", 1);
  Until([&] { return Place().z > 2; });
  ysra->LockMovement(false);
  // The push is held throughout, so the standing animation shows that the lock stops her and not a
  // released stick. It is let go before the unlock to keep her from walking on.
  Frames(30);
  EXPECT_EQ(Animation(), "Ysra_run_back_idle");
  input.Push("Vertical", 0);
  ysra->UnlockMovement(false);

  ysra->dressUpBehaviour->Activate();
  input.Press("Jump");
  Frames(5);
  EXPECT_EQ(ysra->movementState, State::OnBridge);

  // The state is changed from outside in the middle of the bridge. Leaving it this way, and not at
  // an end, must also make her body dynamic again.
  ysra->SetMovementState(State::Idle);
  EXPECT_TRUE(ysra->rigidBody2D->IsDynamic());
}

TEST_F(DepthWaysTest, ACloneClimbsWithoutStepActionsAndGetsItsPhysicsBack) {
  int steps = 0;
  VerticalStairs& stairs = Way<VerticalStairs>("Stairs");
  stairs.actionsOnStepUp = Counting(steps);
  stairs.lowerTrigger->useAnyPlayer = true;
  // A recognisable value: if the camera had taken it over, the clone would have been treated as
  // the player it follows.
  stairs.cameraFollowSpeedX = 7;
  SceneObject& asleep = SceneObject::Create("Asleep");
  // Under a sleeping parent the copy stays inactive, so isClone is set before it first wakes as
  // part of the scene.
  asleep.SetActive(false);
  PlayerBehaviour& clone =
      *Copy(Template::Named("people/Ysra"), Vector3{83.6f, 0, 0}, {}, &asleep.GetTransform())
           .GetComponent<PlayerBehaviour>();
  clone.isClone = true;
  asleep.SetActive(true);
  Frames(20);
  Push("Vertical", 1, [&] { return clone.climbingStairsState->endingStairsMovement; });
  EXPECT_NE(CameraInGame::Instance->xFollowSpeed, stairs.cameraFollowSpeedX);
  Until([&] { return clone.movementState == State::Idle; });
  EXPECT_GT(clone.transform->Position().y, 3);
  EXPECT_TRUE(clone.rigidBody2D->IsDynamic());
  EXPECT_EQ(steps, 0);
}

TEST_F(DepthWaysTest, TheClosestGroundIsTheOneNearestInDepth) {
  SceneObject& behind = SceneObject::Create("Behind");
  // A box of height 1 at -0.5 has its top at 0, the level asked about. Its centre is 3 away from
  // depth 5 and 5 away from depth 3, where the street is found instead.
  behind.GetTransform().SetPosition({0, -0.5f, 8});
  behind.AddComponent<BoxCollider2D>();
  EXPECT_EQ(BridgeUtility::FindClosestGround({0, 0, 5}).collider->object->name, "Behind");
  EXPECT_EQ(BridgeUtility::FindClosestGround({0, 0, 3}).collider->object->name, "Street");
  // Ground 3 units below is too far down to count, and the result then converts to false.
  EXPECT_FALSE(BridgeUtility::FindClosestGround({0, 3, 0}));
}
