/*
 * Runs the actions that move, lock, seat, disguise or otherwise change the player, in a world
 * where she really walks, falls and climbs. Most tests go through Run, which builds an action,
 * counts its completion and lets two frames pass; the seat and landing tests drive a trigger or an
 * Interactable directly. Until waits for a state and Frames for a fixed time, so the order of
 * input, activation and waiting is part of each case.
 */
#include "engine/scene/ObjectBuilder.h"
#include "game/npc/characters/BaseNPC.h"
#include "game/player/Wings.h"
#include "game/player/animation/IdleStateBehaviour.h"
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/scripting/EventActionChainTrigger.h"
#include "game/scripting/Interactable.h"
#include "game/scripting/actions/player/PlayerControlActions.h"
#include "game/scripting/actions/player/PlayerWalkActions.h"
#include "tests/support/TraversalWorld.h"

using namespace VesperinYsra;

class PlayerActionsTest : public TraversalWorld {
 public:
  int completions = 0;

  // Calls setUp before Activate, since the action reads its fields when it starts, and adds the
  // listener before it too, so that a completion within Activate is counted. The counter belongs
  // to the test and adds up over several runs.
  template <class Action>
  Action& Run(const std::function<void(Action&)>& setUp = [](Action&) {}) {
    Action& action = Make<Action>();
    setUp(action);
    action.ActionIsDone.Add(&action, [this](GameAction&) { ++completions; });
    action.Activate();
    Frames(2);
    return action;
  }
};

TEST_F(PlayerActionsTest, AWalkEndsAtItsPointWithTheFacingThatWasAsked) {
  using Move = EventAction_MoveCharacterToPosition;
  Run<Move>([](Move& move) { move.localTargetPosition = {-3, 0, 0}; });
  Until([&] { return completions == 1; });
  // The place and the facing are read well after the completion, so a late slide or turn would
  // show. She walks left to -3 and must still end facing right.
  Frames(40);
  EXPECT_NEAR(Place().x, -3, 0.02f);
  EXPECT_TRUE(ysra->facingRight);
}

TEST_F(PlayerActionsTest, AWalkThatIsCancelledOrReplacedNeverCompletes) {
  using Move = EventAction_MoveCharacterToPosition;
  // Run has already let two frames pass, so the cancel meets a walk that is under way.
  Run<Move>().CancelEventAction();
  Until([&] { return !ysra->AutoMovement(); });
  Run<Move>([](Move& move) { move.localTargetPosition = {-4, 0, 0}; });
  // This walk is not started by the action. It takes the place of the one to -4, whose action must
  // not count the arrival at 0 as its own.
  ysra->MoveToTarget({0, 0, 0}, false);
  Until([&] { return !ysra->AutoMovement(); });
  Frames(5);
  EXPECT_EQ(completions, 0);
}

TEST_F(PlayerActionsTest, ASeatCanBeUsedAgainAfterAScriptWalkedHerAway) {
  const Ref<EventActionChainTrigger> seat =
      Copy(Template::Named("props/staging/seat"), Vector3{2, 0, 0}).GetComponent<EventActionChainTrigger>();
  seat->Activate();
  // Ten frames leave her still on the way to the seat, so the first walk away interrupts the
  // approach. The loop below then interrupts her while she sits down and again when she sits.
  Frames(10);
  EXPECT_TRUE(seat->objectIsActive);
  ysra->MoveToTarget({-1, 0, 0}, false);
  Until([&] { return !ysra->AutoMovement(); });
  EXPECT_FALSE(seat->objectIsActive);
  for (const char* pose : {"Ysra_sit_down", "Ysra_sit"}) {
    seat->Activate();
    Until([&] { return Animation() == pose; });
    ysra->MoveToTarget({-1, 0, 0}, false);
    // Being at -1 is not enough: the next round activates the seat again, which needs her state
    // updates running and her lock released.
    Until([&] { return Place().x == -1 && ysra->StateUpdateAllowed() && !ysra->PlayerLocked(); });
  }
}

TEST_F(PlayerActionsTest, ASeatThatIsSwitchedOffBelowHerLetsHerGo) {
  const Ref<EventActionChainTrigger> seat =
      Copy(Template::Named("props/staging/seat"), Vector3{2, 0, 0}).GetComponent<EventActionChainTrigger>();
  seat->Activate();
  Until([&] { return Animation() == "Ysra_sit"; });
  // The seat took her movement when she sat down and has to give it back as it goes off; the lock
  // is checked at once, the idle animation after the frames it needs.
  seat->object->SetActive(false);
  EXPECT_FALSE(ysra->PlayerMovementLocked());
  Until([&] { return Animation() == "Ysra_idle_alert"; });
  // Whoever locks her after the seat did is the one who lets her go.
  seat->object->SetActive(true);
  seat->Activate();
  Until([&] { return Animation() == "Ysra_sit"; });
  // This lock comes after that of the seat, so switching the seat off must leave it in place until
  // UnlockMovement is called here.
  ysra->LockMovement(false);
  seat->object->SetActive(false);
  EXPECT_TRUE(ysra->PlayerMovementLocked());
  ysra->UnlockMovement();
  input.Push("Horizontal", 1);
  Until([&] { return Place().x > 3; });
}

TEST_F(PlayerActionsTest, SheWalksBesideAPersonAndFacesHim) {
  using Move = EventAction_MovePlayerToNPC;
  SceneObject& person = SceneObject::Create("Person");
  // The person is switched off before BaseNPC is added and stays off, so the walk needs only his
  // position. From x 1 the right side is x 2, where she has to turn left to face him.
  person.SetActive(false);
  person.GetTransform().SetPosition(Vector2{1, 0});
  const Ref<BaseNPC> npc = person.AddComponent<BaseNPC>();
  Run<Move>([&](Move& move) { move.npc = npc, move.side = Move::Side::Right; });
  Until([&] { return completions == 1; });
  EXPECT_NEAR(Place().x, 2, 0.02f);
  EXPECT_FALSE(ysra->facingRight);
}

TEST_F(PlayerActionsTest, WhatWaitsForHerLandingEndsWithHer) {
  int uses = 0;
  Interactable& place = Make<Interactable>();
  place.isTrigger = place.forceGroundForTrigger = true;
  place.InteractableTriggered.Add(&place, [&](Interactable&) { ++uses; });
  ysra->transform->SetPosition({0, 3, 0});
  Until([&] { return ysra->currentState != ysra->groundState; });
  // She is in the air and the place demands the ground, so the entry is only remembered.
  // Destroying her must drop what was remembered instead of running it later.
  place.OnTriggerEnter(*ysra->legsCollider, *ysra->legsCollider);
  Destroy(Ref<SceneObject>(ysra->object));  // another world is about to take the place of this one
  Frames(3);
  EXPECT_EQ(uses, 0);
}

TEST_F(PlayerActionsTest, WhatWaitsForHerLandingRunsOnceWhenAScriptIsFaster) {
  int uses = 0;
  Interactable& place = Make<Interactable>();
  place.isTrigger = place.oneShot = place.forceGroundForTrigger = true;
  place.InteractableTriggered.Add(&place, [&](Interactable&) { ++uses; });
  ysra->transform->SetPosition({0, 3, 0});
  Until([&] { return ysra->currentState != ysra->groundState; });
  place.OnTriggerEnter(*ysra->legsCollider, *ysra->legsCollider);
  EXPECT_EQ(uses, 0);
  // The script uses the place while the entry still waits for her landing. With oneShot that use
  // is the only one, so the landing must add nothing and uses stays 1.
  place.Activate();
  Until([&] { return ysra->currentState == ysra->groundState; });
  Frames(5);
  EXPECT_EQ(uses, 1);
}

TEST_F(PlayerActionsTest, LockingTurnsHerAndTakesTheStick) {
  using Lock = EventAction_EnableDisableCharacterMovement;
  Run<Lock>([](Lock& lock) { lock.faceSpecificDirection = true; });
  input.Push("Horizontal", 1);
  Frames(30);
  EXPECT_FALSE(ysra->facingRight);
  EXPECT_NEAR(Place().x, 0, 0.01f);
  // The stick is still pushed from before, so she sets off as soon as control is back, without new
  // input.
  Run<Lock>([](Lock& lock) { lock.enableControl = true; });
  Until([&] { return Place().x > 1; });
  EXPECT_EQ(completions, 2);
}

TEST_F(PlayerActionsTest, SwitchesChangeWhatSheCanDo) {
  using Allow = EventAction_ActivateDeactivatePlayerAction;
  using Special = EventAction_EnableDisableSpecialMovement;
  using Give = EventAction_GiveTakeWings;
  using Scheme = EventAction_ChangeIdleWaitScheme;
  Run<Allow>();
  Run<Allow>([](Allow& allow) { allow.action = Allow::CharacterAction::Sprint; });
  Run<Special>([](Special& special) {
    special.movement = Special::SpecialMovement::WalkMode, special.enableMovement = false;
  });
  Run<Special>();
  Run<Give>([](Give& give) { give.wingsPossessionState = Give::WingsPossessionState::Take; });
  Run<Scheme>([](Scheme& scheme) { scheme.idleWaitScheme = "WeakState"; });
  // Each of the six runs above completes once; a switch that did not report would leave whoever
  // waits for it hanging.
  EXPECT_EQ(completions, 6);
  EXPECT_TRUE(ysra->jumpingState->jumpLocked);
  EXPECT_FALSE(ysra->groundState->canSprint || ysra->groundState->canRun || ysra->wings->hasWings);
  EXPECT_EQ(Animation(), "Ysra_wind_idle_right");

  const auto idle = ysra->characterAnimator->GetBehaviour<IdleStateBehaviour>();
  EXPECT_EQ(idle->GetCurrentIdleSchemeName(), "WeakState");
  // No activation follows: an action without a scheme name puts the scheme back to Alert merely by
  // coming to life within the next frame.
  Make<Scheme>();
  Frames();
  EXPECT_EQ(idle->GetCurrentIdleSchemeName(), "Alert") << "one without a name needs no activation";
}

TEST_F(PlayerActionsTest, EndingAClimbAndHidingHerNeverComplete) {
  StartAt("AtLadder");
  // She must really be on the ladder, above y 1, before the stop; only then does ending the state
  // turn into a fall.
  Push("Vertical", 1, [&] { return Place().y > 1; });
  Run<EventAction_StopPlayerState>();
  EXPECT_EQ(ysra->movementState, State::Falling);
  Run<EventAction_EnableDisablePlayer>();
  EXPECT_TRUE(ysra->movementLocked);
  EXPECT_EQ(completions, 0);
}

TEST_F(PlayerActionsTest, TheCheckOfHerDisguiseStartsOneBranch) {
  int disguised = 0, plain = 0;
  const auto branches = [&](EventAction_DressUpCheck& check) {
    check.isDisguisedEventAction = Counting(disguised);
    check.notDisguisedEventAction = Counting(plain);
  };
  Run<EventAction_DressUpCheck>(branches);
  EXPECT_EQ(std::pair(disguised, plain), std::pair(0, 1));
  // The second run adds to the same counters, so (0, 1) becomes (1, 1): the disguised branch
  // starts and the plain one is not started again.
  ysra->dressUpBehaviour->isActive = true;
  Run<EventAction_DressUpCheck>(branches);
  EXPECT_EQ(std::pair(disguised, plain), std::pair(1, 1));
}
