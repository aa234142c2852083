/*
 * Plays actions in small scenes and compares what happened, in order, with an expected text.
 * Speakers append the name of their object to the shared string told, callbacks add words of their
 * own, and Told takes the text and empties it, so that a check sees what happened since the one
 * before. SetUp clears the string too, because it outlives a test. Time passes through Frames and
 * Wait; what is expected without them has to happen inside the call. The tests go from
 * completions, delays and saving through triggers, cutscenes and flow actions to keys and state
 * machines.
 */
#include "engine/physics/Collider2D.h"
#include "engine/physics/Rigidbody2D.h"
#include "game/core/saves/SerializedDataContainer.h"
#include "game/scripting/CallbackTrigger.h"
#include "game/scripting/EventActionChainTrigger.h"
#include "game/scripting/actions/flow/FlowActions.h"
#include "game/scripting/cutscenes/EventActionTrack.h"
#include "game/scripting/keys/KeyValues.h"
#include "game/scripting/progression/GameState.h"
#include "game/scripting/progression/ProgressionEventManager.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

namespace {

std::string told;  ///< what happened, in order

/// Writes its name down, and is done when it is told to be, or at once.
class Speaker : public EventAction {
 public:
  bool endsAtOnce = true;

 protected:
  void ActivationTime() override {
    // Written before the completion, which may start the next actions within this same call; the
    // other way round the names would come out in reverse.
    told += object->name + " ";
    if (endsAtOnce) ActionCompleted();
  }
};
COMPONENT(Speaker, EventAction) { FIELD(endsAtOnce); }

class ActionsTest : public GameWorld {
 protected:
  void SetUp() override {
    GameWorld::SetUp();
    told.clear();
  }
  std::string Told() { return std::exchange(told, ""); }
  // Rounded and not cut off, because a product such as 1.1f * 60 need not be exactly 66 and a
  // frame could be lost.
  static void Wait(float seconds) { Frames(int(std::lround(seconds * 60))); }
};

}  // namespace

TEST_F(ActionsTest, ACompletionTellsFirstThenStartsTheNextThenIsDone) {
  Speaker& first = Make<Speaker>("first");
  Speaker& next = Make<Speaker>("next");
  first.ObjectIsCompleted.Add(&next, [](ProgressionEventObject&) { told += "completed "; });
  first.ActionIsDone.Add(&next, [](GameAction&) { told += "done "; });

  // A second speaker on the same object as next. Were it started along with next, the name would
  // appear twice.
  Speaker& hidden = next.object->AddComponent<Speaker>();
  hidden.hiddenInInspector = true;
  Speaker& asleep = Make<Speaker>("asleep");
  asleep.object->SetActive(false);
  // An empty entry and an action on an inactive object stand before next, so that both have to be
  // passed over without ending the list.
  first.activateWhenCompleted = {nullptr, asleep, next};
  first.Activate();
  EXPECT_EQ(Told(), "first completed next done ");
}

TEST_F(ActionsTest, ActionsThatStartEachOtherForeverEndWithTheirNames) {
  ExpectError("start each other without end");
  using namespace GameFlow;
  Speaker &chicken = Make<Speaker>("Chicken"), &egg = Make<Speaker>("Egg");
  // Each names the other twice. Without a guard the calls would not only go on for ever but also
  // double with each round.
  chicken.activateWhenCompleted = {egg, egg};
  egg.activateWhenCompleted = {chicken, chicken};
  chicken.Activate();
  // The message may begin at either of the two, depending on where the loop is cut, so both orders
  // are accepted.
  EXPECT_TRUE(Logged("Chicken > Egg > Chicken") || Logged("Egg > Chicken > Egg"));

  Make<ProgressionEventManager>("Story");
  auto &day = Make<EventAction_SetKeyValue>("Day"), &night = Make<EventAction_SetKeyValue>("Night");
  for (auto* setter : {&day, &night}) setter->keyValueSetter.variableScope = VariableScope::Local;
  // The same loop by another path: here setters follow each other through
  // keyValueSettersOnComplete and not through activateWhenCompleted, and this must be cut off as
  // well.
  day.keyValueSettersOnComplete = {night};
  night.keyValueSettersOnComplete = {day};
  day.Activate();
  EXPECT_TRUE(Logged("Day > Night > Day") || Logged("Night > Day > Night"));

  Told();
  // Whatever counts the nested starts has to be back at rest after the two loops. If it were not,
  // this unrelated action would be refused.
  Speaker& later = Make<Speaker>("later");
  GameAction::ActivateAllGameActions(Ref<GameAction>(later));
  EXPECT_EQ(Told(), "later ") << "others still run";
}

TEST_F(ActionsTest, ABrokenActionDoesNotKeepTheOthersFromStarting) {
  ExpectError("Broken");
  Speaker &first = Make<Speaker>("first"), &next = Make<Speaker>("next");
  first.ActionIsDone.Add(&next, [](GameAction&) { told += "done "; });
  // An EventAction_CancelEventAction that was given nothing to cancel fails with an error when it
  // starts. It stands before next, to show that the rest of the list is still started and that
  // first is still done.
  first.activateWhenCompleted = {Make<EventAction_CancelEventAction>("Broken"), next};
  first.Activate();
  EXPECT_EQ(Told(), "first next done ");
}

TEST_F(ActionsTest, WhoWaitsForABrokenActionGoesOnButNothingFollowsFromIt) {
  ExpectError("Broken");
  Speaker& next = Make<Speaker>("next");
  // Without a delay the action fails inside Activate, with one it fails later, in a frame. In both
  // cases those who wait for ActionIsDone must hear of it, while next must not start.
  for (const float delay : {0.0f, 0.1f}) {
    EventAction& broken = Make<EventAction_CancelEventAction>("Broken");
    broken.startAfter = delay;
    broken.activateWhenCompleted = {next};
    broken.ActionIsDone.Add(&next, [](GameAction&) { told += "done "; });
    broken.Activate();
    Wait(0.2f);
    EXPECT_EQ(Told(), "done ");
  }
}

TEST_F(ActionsTest, OneShotsRunOnceAlsoWhenTheyLeadBackToThemselves) {
  Speaker& action = Make<Speaker>("once");
  action.oneShot = true;
  // The action starts itself again on completion, so it has to be marked as used before its
  // followers are started.
  action.activateWhenCompleted = {action};
  // Whoever saves on its completion finds it used.
  bool savedAsUsed = false;
  // Reads the flag at the very moment of completion; one that was set afterwards would let a save
  // made here bring the action back unused.
  action.ObjectIsCompleted.Add(&action, [&](ProgressionEventObject&) { savedAsUsed = action.used; });
  action.Activate();
  action.Activate();
  EXPECT_EQ(Told(), "once ");
  EXPECT_TRUE(savedAsUsed);
}

TEST_F(ActionsTest, ADelayCountsItsOwnTimeAndEndsWithItsObject) {
  Speaker& scaled = Make<Speaker>("scaled");
  Speaker& real = Make<Speaker>("real");
  Speaker& cancelled = Make<Speaker>("cancelled");
  for (Speaker* action : {&scaled, &real, &cancelled}) action->startAfter = 1;
  real.timeScaleIndependantActivation = true;
  cancelled.oneShot = true;

  Time::SetScale(0);
  for (Speaker* action : {&scaled, &real, &cancelled}) action->Activate();
  // Real time has moved on by 1.1 s and scaled time not at all, so of three delays of 1 s one has
  // ended.
  Wait(1.1f);
  EXPECT_EQ(Told(), "real ");
  Time::SetScale(1);
  Wait(0.5f);
  // At this point the first call has had 0.5 s. It ends at 1.0 s and this one at 1.5 s, so the two
  // waits below, up to 1.1 s and 1.6 s, each see one "scaled ".
  scaled.Activate();  // each call has a delay of its own
  // Switching the object off drops the delay that is running, and switching it on again does not
  // bring it back.
  cancelled.object->SetActive(false);
  cancelled.object->SetActive(true);
  // Has no effect: a one shot is used up by the call that begins its delay, not by the end of the
  // delay, as the last check shows.
  cancelled.Activate();
  Wait(0.6f);
  EXPECT_EQ(Told(), "scaled ");
  Wait(0.5f);
  EXPECT_EQ(Told(), "scaled ");
  EXPECT_TRUE(cancelled.used);
}

TEST_F(ActionsTest, AUsedOneShotStaysUsedWhereverItWakesUp) {
  Interactable& lever = Make<Interactable>("Lever");
  lever.object->AddComponent<BoxCollider2D>();
  lever.oneShot = true;
  lever.Deactivate();
  SerializedDataContainer saved;
  // One container serves both ways: the lever writes into it, and after ReadMode the same
  // Serialize call reads from it, here into another object.
  saved.WriteMode();
  lever.Serialize(saved);
  saved.ReadMode();

  // Restored while it sleeps, before it ever looked for its collider.
  SceneObject& object = SceneObject::Create("Sleeping lever");
  // Switched off before the components are added, so that the saved state arrives before the
  // Interactable has woken up.
  object.SetActive(false);
  object.AddComponent<BoxCollider2D>();
  Interactable& sleeping = object.AddComponent<Interactable>();
  sleeping.oneShot = true;
  sleeping.Serialize(saved);
  object.SetActive(true);
  Frames();
  // The restored state must survive the waking and take its full effect then: the object gets its
  // tag and loses its collider.
  EXPECT_TRUE(sleeping.used);
  EXPECT_TRUE(object.HasTag("NoCollider"));
  EXPECT_FALSE(object.GetComponent<BoxCollider2D>());
}

TEST_F(ActionsTest, AChainTriggerIsBusyUntilItsLastActionIsDone) {
  EventActionChainTrigger& trigger = Make<EventActionChainTrigger>("Trigger");
  BoxCollider2D& box = trigger.object->AddComponent<BoxCollider2D>();
  trigger.boxCollider = box;
  Speaker& first = Make<Speaker>("first");
  Speaker& last = Make<Speaker>("last");
  first.activateWhenCompleted = {last};
  trigger.triggerThisObject = first;
  trigger.lastEventActionInChain = last;

  // The chain runs to its end before this call returns. The trigger must therefore be marked as
  // busy before it starts the first action; if it were marked after, it would stay busy for good.
  trigger.StartActivation(nullptr);  // it ends inside this call
  EXPECT_FALSE(trigger.objectIsActive);
  last.startAfter = 1;
  trigger.StartActivation(nullptr);
  EXPECT_TRUE(trigger.objectIsActive);
  // While the chain runs the collider is off, so that nobody can set the trigger off a second
  // time.
  EXPECT_FALSE(box.IsEnabled());
  Wait(1.1f);
  EXPECT_FALSE(trigger.objectIsActive);
  EXPECT_TRUE(box.IsEnabled());
  EXPECT_EQ(Told(), "first last first last ");

  // Its completion may use it again.
  trigger.activateWhenCompleted = {trigger};
  trigger.StartActivation(nullptr);
  Wait(1.1f);
  EXPECT_TRUE(trigger.objectIsActive);
  EXPECT_FALSE(box.IsEnabled());
}

TEST_F(ActionsTest, AChainTriggerWhoseLastActionIsUsedUpIsNotBusyForGood) {
  EventActionChainTrigger& trigger = Make<EventActionChainTrigger>("Trigger");
  Speaker& only = Make<Speaker>("only");
  only.oneShot = true;
  trigger.triggerThisObject = trigger.lastEventActionInChain = only;
  // The first round uses the one shot up. From the second on it does not run, and no completion
  // will come from it, yet the trigger must not go on waiting for one.
  for (int use = 0; use < 3; ++use) {
    trigger.Activate();
    EXPECT_FALSE(trigger.objectIsActive);
  }
}

TEST_F(ActionsTest, ACutsceneThatWasCutOffWaitsForAllOfItsActionsAgain) {
  using namespace CutsceneDirector;
  Speaker &bow = Make<Speaker>("bow"), &turn = Make<Speaker>("turn"), &leave = Make<Speaker>("leave");
  turn.startAfter = 1;
  auto &greeting = Make<EventActionTimeChunk>(), &farewell = Make<EventActionTimeChunk>();
  greeting.eventActions = {bow, turn};
  farewell.eventActions = {leave};
  // The farewell waits for both actions of the greeting, so leave may not be heard before turn,
  // which has a delay of 1 s.
  farewell.incomingConnections.emplace_back().completingEventActions = {bow, turn};
  EventActionTrack& track = Make<EventActionTrack>();
  track.timeChunks = {greeting, farewell};
  track.Play();
  // By now bow is done and turn still waits. The second Play must forget that first completion: if
  // it counted, the second bow would make two, and leave would come too early. The dropped delay
  // must not tell a second "turn " either.
  track.CancelActions();
  track.Play();
  EXPECT_EQ(Told(), "bow bow ");
  Wait(1.1f);
  EXPECT_EQ(Told(), "turn leave ");
}

// --- Flow

TEST_F(ActionsTest, OneActionAfterTheOther) {
  // Five calls on three actions: with the loop they go on from A again, without it they stay at C.
  // The trigger itself is done once in either case, not once for each call.
  for (const bool loops : {true, false}) {
    auto& trigger = Make<EventAction_IncrementalActionTrigger>();
    trigger.loopActions = loops;
    trigger.actionsTriggeredInOrder = {Make<Speaker>("A"), Make<Speaker>("B"), Make<Speaker>("C")};
    int completions = 0;
    trigger.ActionIsDone.Add(&trigger, [&](GameAction&) { ++completions; });
    for (int i = 0; i < 5; ++i) trigger.Activate();
    EXPECT_EQ(Told(), loops ? "A B C A B " : "A B C C C ");
    EXPECT_EQ(completions, 1);
  }
}

TEST_F(ActionsTest, OnlyTheRightOrderCounts) {
  auto& listener = Make<EventAction_ActionOrderListener>("listener");
  Speaker &a = Make<Speaker>("A"), &b = Make<Speaker>("B"), &c = Make<Speaker>("C"),
          &wrong = Make<Speaker>("X");
  listener.actionsToActivateInOrder = {a, b, c};
  listener.actionsRemaining = {wrong};
  listener.actionsOnFailed = Make<Speaker>("failed");
  listener.activateWhenCompleted = {Make<Speaker>("solved")};

  struct Case {
    std::vector<Speaker*> order;
    const char* outcome;
  };
  // C straight after A breaks the order. X is listed in actionsRemaining and fails the attempt at
  // once; the listener then starts over, and C, which is not the first in the order, fails it
  // again.
  for (const Case& attempt :
       {Case{{&a, &c}, "A C failed "}, Case{{&a, &b, &wrong, &c}, "A B X failed C failed "},
        Case{{&a, &b, &c}, "A B C solved "}}) {
    // Arms the listener for each attempt. After a success it stays deaf until it is activated
    // again.
    listener.Activate();
    for (Speaker* action : attempt.order) action->Activate();
    EXPECT_EQ(Told(), attempt.outcome);
  }
  a.Activate();
  b.Activate();
  c.Activate();
  EXPECT_EQ(Told(), "A B C ") << "it was solved, and listens only when it is asked again";
  // Its own completion now activates it again, so that one call is enough for all the rounds that
  // follow.
  listener.activateWhenCompleted.push_back(listener);  // from now on it arms itself
  listener.Activate();
  for (int round = 0; round < 3; ++round) {
    for (Speaker* action : {&a, &b, &c}) action->Activate();
    EXPECT_EQ(Told(), "A B C solved ");
  }
}

TEST_F(ActionsTest, SomebodyMustStandInEveryPlaceAtOnce) {
  auto& listener = Make<EventAction_InsideTriggerListener>("listener");
  for (const float x : {0.f, 10.f}) {
    CallbackTrigger& place = Make<CallbackTrigger>("Place");
    place.transform->SetPosition(Vector3{x, 0, 0});
    place.activationTargetTag = "Follower";
    place.object->AddComponent<BoxCollider2D>().isTrigger = true;
    listener.triggers.push_back(place);
  }
  listener.activateAction = Make<Speaker>("both");
  const auto makeWalker = [](float x) {
    SceneObject& walker = SceneObject::Create("Walker");
    walker.SetTag("Follower");
    // The walkers are moved by setting their positions, and the triggers still need a body to
    // notice them.
    walker.AddComponent<Rigidbody2D>().bodyType = BodyType::Kinematic;
    walker.AddComponent<BoxCollider2D>();
    walker.GetTransform().SetPosition(Vector3{x, 0, 0});
    return Ref<SceneObject>(walker);
  };
  const Ref<SceneObject> one = makeWalker(0);
  // A few frames after each move let the physics notice who has entered or left.
  Frames(3);
  one->GetTransform().SetPosition(Vector3{10, 0, 0});
  Frames(3);
  EXPECT_EQ(Told(), "") << "one after the other is not enough";
  makeWalker(0);
  Frames(3);
  EXPECT_EQ(Told(), "both ");
  // A follower stands in this place, but the question is about the player, so the tag that a place
  // accepts must not change the answer.
  EXPECT_FALSE(listener.triggers[0]->HasThePlayerInRange());
  // Leaving and coming back fills both places once more. The action must not run a second time.
  one->GetTransform().SetPosition(Vector3{20, 0, 0});
  Frames(3);
  one->GetTransform().SetPosition(Vector3{10, 0, 0});
  Frames(3);
  EXPECT_EQ(Told(), "");
}

// --- What the story remembers

TEST_F(ActionsTest, KeysAreComparedWithinTheirScope) {
  using namespace GameFlow;
  Make<ProgressionEventManager>("Story");
  KeyVariable trust, fear;
  trust.variableName = "trust";
  fear.variableName = "fear";
  auto& setter = Make<EventAction_SetKeyValue>();
  const auto set = [&](VariableScope scope, KeyVariable& key, KeyValueSetterType type, int value) {
    setter.keyValueSetter = {scope, key.variableName, key, value, type};
    setter.Activate();
  };
  for (const VariableScope scope :
       {VariableScope::Global, VariableScope::Local, VariableScope::Persistent, VariableScope::Meta}) {
    // Compares trust with the number or, for the conditions on another key, with fear. The object
    // handed over is the setter's own, so that the local scope reads the keys which the setter
    // wrote.
    const auto holds = [&](KeyValueCondition condition, int value) {
      const KeyValueChecker checker{scope, trust, condition, value, fear, "trust", "fear"};
      return EventAction_CheckKeyValue::IsConditionTrue(checker, *setter.object);
    };
    SCOPED_TRACE(int(scope));
    // The same two names are used in each scope. Since trust is left at 6 at the end of a round,
    // these checks for missing keys would fail if one scope could see the keys of another.
    EXPECT_FALSE(holds(KeyValueCondition::IsTrue, 0));
    EXPECT_TRUE(holds(KeyValueCondition::IsBiggerThanValue, -1)) << "a missing key is 0";
    EXPECT_TRUE(holds(KeyValueCondition::IsEqualToAnotherKey, 0));
    set(scope, trust, KeyValueSetterType::IncrementBy1, 7);
    // IncrementBy1 takes no notice of the 7: a missing key counts as 0, and 0 + 1 = 1.
    EXPECT_TRUE(holds(KeyValueCondition::IsEqualToValue, 1));
    set(scope, fear, KeyValueSetterType::SetBoolean, 5);
    EXPECT_FALSE(holds(KeyValueCondition::IsBiggerThanAnotherKey, 0));
    set(scope, trust, KeyValueSetterType::SetValue, 6);
    // The result turns round with trust alone: at 1 it was not bigger than fear, at 6 it is.
    EXPECT_TRUE(holds(KeyValueCondition::IsBiggerThanAnotherKey, 0));
  }
}

TEST_F(ActionsTest, AStateIsDoneWhenItsActionIs) {
  ExpectError("is out of range for state machine");
  using namespace GameFlow;
  GameStateMachine& machine = Make<GameStateMachine>("Machine");
  Speaker& closing = Make<Speaker>("closing");
  for (const char* name : {"zero", "one", "two"}) {
    GameState& state = Make<GameState>(name, machine.transform);
    state.actions = {{StateActionType::Activate, Make<Speaker>(std::string("enter-") + name).object}};
    machine.states.push_back(state);
  }
  machine.states[1]->completingGameAction = closing;
  // When closing is done, state one is too, and it then sends the machine to state 2, whose own
  // action tells "enter-two ".
  machine.states[1]->gameStatesOnComplete = {{machine, 2}};
  machine.initialStateIndex = 1;
  Frames();
  EXPECT_EQ(Told(), "enter-one ");
  closing.Activate();
  EXPECT_EQ(Told(), "closing enter-two ");
  // State one is no longer the current one, so the action that once completed it has no effect on
  // the machine.
  closing.Activate();
  EXPECT_EQ(Told(), "closing ");
  // The nearest indices outside the three states, 0 to 2, one on each side. Both are reported with
  // the number and the name of the machine.
  for (const int beyond : {-1, 3}) {
    GameStateActivator{machine, beyond}.Activate();
    EXPECT_TRUE(
        Logged("State index " + std::to_string(beyond) + " is out of range for state machine Machine"));
  }
}
