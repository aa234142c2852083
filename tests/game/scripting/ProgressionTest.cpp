/*
 * Follows story steps from activation to completion, alone, in a chain and through a fork of
 * branches. The fixture makes events on switched-off objects, wires them and switches them on; a
 * test then activates the actions they need and reads the active and completed flags. Steps hand
 * over to nextProgressionEvent within the same call, so no frames are waited for. The checkpoint
 * tests read the result from the game manager.
 */
#include "game/core/GameManager.h"
#include "game/scripting/actions/flow/FlowActions.h"
#include "game/scripting/progression/ProgressionEvent.h"
#include "game/scripting/progression/ProgressionEventManager.h"
#include "game/world/areas/CheckPoint.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

namespace {

class ProgressionTest : public GameWorld {
 protected:
  // The object is switched off before the event is added, so the event can be wired before it
  // comes to life; the caller switches it on. The needed list starts with an empty entry, which
  // must not block completion, and holds nothing but empty entries when no action is given.
  ProgressionEvent& MakeEvent(const char* name, Ref<ProgressionEventObject> needed = nullptr) {
    SceneObject& object = SceneObject::Create(name);
    object.SetActive(false);
    ProgressionEvent& event = object.AddComponent<ProgressionEvent>();
    event.isSavePoint = false;
    event.needsToBeCompletedGA = {nullptr, needed};
    return event;
  }
  EventAction& MakeAction(const char* name) { return Make<EventAction_SelfComplete>(name); }

  /// Two branches of two steps each, of which one or all must be walked to the end.
  void MakeFork(bool all) {
    for (const char* step : {"left1", "left2", "right1", "right2"}) {
      actions[step] = MakeAction(step);
      events[step] = MakeEvent(step, actions[step]);
    }
    events["left1"]->nextProgressionEvent = events["left2"];
    events["right1"]->nextProgressionEvent = events["right2"];
    ProgressionEvent& fork = MakeEvent("fork");
    fork.completeCondition = ProgressionEvent::CompleteCondition::BranchingProgressionEvent;
    fork.allMustBeCompleted = all;
    // The third branch has no steps. It must neither complete the fork at once nor hold it up when
    // all branches are required.
    fork.needsToBeCompletedBranches = {{events["left1"]}, {events["right1"]}, {}};
    events["after"] = MakeEvent("after");
    fork.nextProgressionEvent = events["after"];
    events["fork"] = fork;
    // Switching on waits until the links are complete, and the fork is activated last, so it finds
    // both first steps ready.
    for (auto& [name, event] : events) event->object->SetActive(true);
    fork.ActivateEvent(false);
  }
  std::map<std::string, Ref<EventAction>> actions;
  std::map<std::string, Ref<ProgressionEvent>> events;
};

}  // namespace

TEST_F(ProgressionTest, AForkEndsWithItsBranches) {
  Make<ProgressionEventManager>("Story");
  for (const bool all : {false, true}) {
    SCOPED_TRACE(all ? "all branches" : "the first branch");
    MakeFork(all);
    EXPECT_TRUE(events["left1"]->active && events["right1"]->active);
    EXPECT_FALSE(events["left2"]->active);
    actions["left1"]->Activate();
    EXPECT_TRUE(events["left2"]->active);
    EXPECT_FALSE(events["fork"]->completed);
    actions["left2"]->Activate();
    // One finished branch ends the fork only when all is false. The step after it then becomes
    // active and the other branch loses its active state; with all set, right1 stays active and
    // the fork waits for it.
    EXPECT_EQ(events["fork"]->completed, !all);
    EXPECT_EQ(events["after"]->active, !all);
    EXPECT_EQ(events["right1"]->active, all) << "a lost branch is no longer active";
    actions["right1"]->Activate();
    actions["right2"]->Activate();
    EXPECT_TRUE(events["right2"]->completed) << "it can still be walked";
    EXPECT_TRUE(events["fork"]->completed);
  }
}

TEST_F(ProgressionTest, ARestoredStepSwitchesTheSceneAndTellsNobody) {
  EventAction& lever = MakeAction("lever");
  ProgressionEvent& step = MakeEvent("step", lever);
  ProgressionEvent& next = MakeEvent("next");
  SceneObject &bridge = SceneObject::Create("bridge"), &gap = SceneObject::Create("gap");
  bridge.SetActive(false);
  step.enableObjectsWhenCompleted = {nullptr, bridge};
  step.disableObjectsWhenCompleted = {gap};
  EventAction& music = MakeAction("music");
  step.activateObjectsWhenCompleted = {music};
  step.nextProgressionEvent = next;
  int tellings = 0, tunes = 0;
  step.ObjectIsCompleted.Add(&step, [&](ProgressionEventObject&) { ++tellings; });
  music.ActionIsDone.Add(&music, [&](GameAction&) { ++tunes; });

  // The argument true stands for restoring: objects are switched and the music action runs, but
  // ObjectIsCompleted is not raised and the next step is not activated, as the expectations below
  // show.
  step.CompleteEvent(true);
  EXPECT_TRUE(bridge.IsActiveSelf());
  EXPECT_FALSE(gap.IsActiveSelf());
  EXPECT_EQ(tunes, 1);
  EXPECT_EQ(tellings, 0);
  EXPECT_FALSE(next.active);
  step.object->SetActive(true);
  // The step now comes to life already completed, so the action it needed must not complete it a
  // second time and play the music again.
  lever.Activate();
  EXPECT_EQ(tunes, 1) << "what is completed stays so";
}

TEST_F(ProgressionTest, AStepThatCompletesAtOnceKeepsItsLaterCheckpoint) {
  Make<ProgressionEventManager>("Story");
  EventAction &lever = MakeAction("lever"), &gate = MakeAction("gate");
  ProgressionEvent &first = MakeEvent("first", lever), &second = MakeEvent("second", gate);
  first.nextProgressionEvent = second;
  // The second step starts its own needed action as it becomes active, so it completes inside the
  // completion of the first. Its checkpoint is then set before the first step has finished, and
  // the first must not put its own over it.
  second.activateObjectsWhenActiveEvent = {gate};
  first.checkPoint = Make<CheckPoint>("BeforeTheGate");
  second.checkPoint = Make<CheckPoint>("BehindTheGate");
  first.object->SetActive(true);
  second.object->SetActive(true);
  lever.Activate();
  EXPECT_TRUE(second.completed);
  EXPECT_EQ(Game().LatestCheckPoint, second.checkPoint);
}

TEST_F(ProgressionTest, AForkKeepsItsCheckpointWhenItsLastBranchHasOneToo) {
  Make<ProgressionEventManager>("Story");
  MakeFork(true);
  events["right2"]->checkPoint = Make<CheckPoint>("InTheBranch");
  events["fork"]->checkPoint = Make<CheckPoint>("BehindTheFork");
  // The last of these steps completes right2 and, with it, the fork. Both have a checkpoint, and
  // that of the fork, which lies further on, has to remain.
  for (const char* step : {"left1", "left2", "right1", "right2"}) actions[step]->Activate();
  EXPECT_EQ(Game().LatestCheckPoint, events["fork"]->checkPoint);
}

TEST_F(ProgressionTest, WhoRunsAheadOfTheStoryHasDoneItsLaterStep) {
  Make<ProgressionEventManager>("Story");
  EventAction &lever = MakeAction("lever"), &gate = MakeAction("gate");
  ProgressionEvent &first = MakeEvent("first", lever), &second = MakeEvent("second", gate);
  first.nextProgressionEvent = second;
  first.object->SetActive(true);
  second.object->SetActive(true);
  // The gate is done before its step is active. When the lever then hands the story on, the second
  // step must count as completed and must not stay active as well.
  gate.Activate();
  lever.Activate();
  EXPECT_TRUE(second.completed);
  EXPECT_FALSE(second.active) << "a save with both cannot be trusted";
}
