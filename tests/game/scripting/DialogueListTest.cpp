/*
 * Checks that a list of talks plays or offers its entries in turn, and that whoever waits for it
 * is freed whatever happens to the talks. Levels are built from text, started and stepped by
 * frames while the tests watch which talk is current and whether she is locked. The usual chain is
 * Lock, List, Free: Lock takes her movement, the list runs its talks, and its completion triggers
 * Free, which gives the movement back. A test that builds several levels unloads one before it
 * adds the next.
 */
#include "engine/render/SpriteRenderer.h"
#include "game/scripting/actions/story/DialogueActions.h"
#include "tests/support/TalkWorld.h"

using namespace VesperinYsra;

namespace {

using DialogueListTest = TalkWorld;

TEST_F(DialogueListTest, ListsPlayOrOfferTheirTalksInTurn) {
  const std::string talks = "W: talks/Example_Pass\nA: talks/Example_Pass\nB: talks/Example_Pass\n";
  Add(talks +
      "List: EventAction_DialogueList triggerDialogue=true autoPlay=true warmUpDialogues=/W dialogues=/A, "
      "/B\n");
  bool isDone = false;
  The<GameAction>("List").ActionIsDone.Add(&The("A"), [&](GameAction&) { isDone = true; });
  std::string order;
  ASSERT_TRUE(Until([&] {
    // A talk lasts many frames, so its name is added once, when the string does not end with it
    // yet. While nobody talks, Current() is empty, and as every string ends with an empty one,
    // nothing is added.
    if (!order.ends_with(Current())) order += Current();
    return isDone;
  }));
  EXPECT_EQ(order, "WAB");
  Unload();

  Add(talks + "List: EventAction_DialogueList isLoop=true dialogues=/A, /A, /B\n");
  // A stands in the list twice and has two turns before B is offered. After B the looping list
  // begins again, hence the fourth turn for A. Just the talk whose turn it is may be active, so
  // the two must differ each time.
  for (const char* offered : {"A", "A", "B", "A"}) {
    EXPECT_NE(The("A").IsActiveAndEnabled(), The("B").IsActiveAndEnabled());
    The(offered).Activate();
    ASSERT_EQ(Current(), offered);
    ASSERT_TRUE(Until([] { return !IsLocked(); }));
  }
}

TEST_F(DialogueListTest, AListGoesOnBehindTheTalkThatCutItsOwnOff) {
  const struct {
    const char* name;
    std::function<void()> cut;
    const char* order;
  } rows[] = {
      {"another talk", [] { The("Other").Activate(); }, "Talk Other A B "},
      {"the next of the list", [] { The<GameAction>("List").Activate(); }, "Talk A B "},
      {"a stop", [] { The("Talk").StopDialogRecursively(); }, "Talk A B "},
      {"a stop for good",
       [] {
         The<EventAction_DialogueList>("List").PauseAutoPlay(true);
         The("Talk").StopDialogRecursively();
       },
       "Talk "},
  };
  for (const bool isLocked : {true, false}) {
    for (const auto& row : rows) {
      SCOPED_TRACE(testing::Message() << row.name << isLocked);
      Add(std::string(R"(Lock: EventAction_EnableDisableCharacterMovement activateWhenCompleted=/List
List:
  EventAction_DialogueList activateOnStart=false triggerDialogue=true autoPlay=true activateWhenCompleted=/Free
    dialogues = /Talk, /A, /B
A: talks/Example_Pass
B: talks/Example_Pass
Other: talks/Example_Pass
  PlayingDialogEvent activateWhenCompleted=Last
  + Last: talks/Example_Pass
    PlayingDialogEvent startAfter=0.2
Free: EventAction_EnableDisableCharacterMovement enableControl=true
)") + question);
      // Set before the chain starts, so that a row runs once with talks that lock her themselves
      // and once with talks that do not. In the second case it is Lock alone that holds her until
      // Free.
      for (const Ref<PlayingDialogEvent>& node : SceneObject::FindAll<PlayingDialogEvent>())
        node->lockMovement = isLocked;
      The<GameAction>("Lock").Activate();
      std::string order;
      // Books the talks in the order they are heard and answers whether all is over. Last is the
      // second node of Other and is booked under that name, so changing from one node to the next
      // adds nothing.
      const auto follow = [&] {
        const std::string name = Current() == "Last" ? "Other" : Current();
        if (!name.empty() && !order.ends_with(name + " ")) order += name + " ";
        return !PlayerBehaviour::Instance->movementLocked && !DialogManager::Instance->DialogPlaying();
      };
      // Books the first talk now, because the thirty frames before the cut pass without anyone
      // watching.
      follow();
      Frames(30);
      row.cut();
      EXPECT_TRUE(Until(follow));
      EXPECT_EQ(order, row.order);
      Frames(25);
      ExpectAllGivenBack();
      Unload();
    }
  }
}

TEST_F(DialogueListTest, AListWithoutATalkThatCanBeHeardHoldsNobodyUp) {
  // Each mishap befalls A before the chain starts. The last one does nothing, so that the same run
  // is also seen with both talks intact. B must be heard in all four cases.
  const std::function<void(PlayingDialogEvent&)> mishaps[] = {
      [](PlayingDialogEvent& talk) { talk.Deactivate(); },  // used up, and the game saved and continued
      [](PlayingDialogEvent& talk) { talk.object->SetActive(false); },
      [](PlayingDialogEvent& talk) { Destroy(Ref<SceneObject>(talk.object)); },
      [](PlayingDialogEvent&) {},
  };
  for (const auto& mishap : mishaps) {
    for (const bool loops : {false, true}) {
      SCOPED_TRACE(testing::Message() << "mishap " << &mishap - mishaps << loops);
      Add(std::string(R"(Lock: EventAction_EnableDisableCharacterMovement activateWhenCompleted=/List
List:
  EventAction_DialogueList activateOnStart=false triggerDialogue=true autoPlay=true activateWhenCompleted=/Free
    dialogues = /A, /B
    isLoop = )") +
          (loops ? "true" : "false") +
          R"(
A: talks/Example_Pass
B: talks/Example_Pass
Free: EventAction_EnableDisableCharacterMovement enableControl=true
)");
      mishap(The("A"));
      Frames();
      The<GameAction>("Lock").Activate();
      ASSERT_TRUE(Until([] { return Current() == "B"; }));
      // A looping list begins again after B instead of completing, so Free would not be reached.
      // It is switched off while B plays, and that has to release her too.
      if (loops) {
        The<GameAction>("List").object->SetActive(false);
      } else {
        ASSERT_TRUE(Until([] { return !IsLocked(); }));
        The<GameAction>("Lock").Activate();  // the list is used up
      }
      ASSERT_TRUE(Until([] { return !IsLocked(); }));
      Frames(25);
      ExpectAllGivenBack();
      Unload();
    }
  }
}

TEST_F(DialogueListTest, WhoIsHiddenForWhatIsSaidOnceIsShownTheSecondTimeToo) {
  Add(R"(Hide:
  EventAction_EnableDisablePlayer
  EventAction_SelfComplete activateWhenCompleted=/Talk
Talk: talks/Example_Pass
  PlayingDialogEvent oneShot=true activateWhenCompleted=/Show
Show: EventAction_EnableDisablePlayer playerEnableDisableAction=Enable
)");
  for (int time = 1; time <= 2; ++time) {
    SCOPED_TRACE(time);
    // Hide carries two actions that start together: one hides her, the other completes and leads
    // to Talk. In the second round the talk has used its one shot, and Show must be reached
    // nevertheless.
    GameAction::ActivateAllGameActions(The<GameAction>("Hide"));
    EXPECT_FALSE(PlayerBehaviour::Instance->spriteRenderer->IsEnabled());
    EXPECT_TRUE(Until([] { return !IsLocked(); }));
    EXPECT_TRUE(PlayerBehaviour::Instance->spriteRenderer->IsEnabled());
  }
}

TEST_F(DialogueListTest, AListWhoseLastTalkHasLostItsLastNodeIsOver) {
  Add(R"(Lock: EventAction_EnableDisableCharacterMovement activateWhenCompleted=/List
List:
  EventAction_DialogueList activateOnStart=false triggerDialogue=true autoPlay=true activateWhenCompleted=/Free
    dialogues = /Talk
Talk: talks/Example_Pass
  PlayingDialogEvent activateWhenCompleted=Last
  + Last: talks/Example_Pass
Free: EventAction_EnableDisableCharacterMovement enableControl=true
)");
  // Counts how often the talk as a whole ends. Its last node is destroyed ten frames in, and the
  // end must neither get lost nor come twice.
  int ends = 0;
  The("Talk").ConversationCompleted.Add(&The("Talk"), [&](GameAction&) { ++ends; });
  The<GameAction>("Lock").Activate();
  Frames(10);
  Destroy(Ref<SceneObject>(The("Talk/Last").object));
  EXPECT_TRUE(Until([] { return !IsLocked(); }));
  EXPECT_EQ(ends, 1);
  Frames(25);
  ExpectAllGivenBack();
}

TEST_F(DialogueListTest, AListThatWasSwitchedOffDuringATalkGoesOnWithTheNext) {
  for (const bool plays : {true, false}) {
    SCOPED_TRACE(plays);
    Add(std::string(
            "A: talks/Example_Pass\nB: talks/Example_Pass\nList: EventAction_DialogueList dialogues=/A, /B") +
        (plays ? " triggerDialogue=true autoPlay=true\n" : "\n"));
    if (!plays) The("A").Activate();
    ASSERT_EQ(Current(), "A");
    SceneObject& list = *The<GameAction>("List").object;
    list.SetActive(false);
    ASSERT_TRUE(Until([] { return !IsLocked(); }));
    Frames(10);
    EXPECT_FALSE(The("B").playing);
    list.SetActive(true);
    // No frame passes between switching the list on and this check, so an automatic list must
    // start B at once. The other kind merely offers it: B is active, but nobody talks.
    EXPECT_EQ(Current(), plays ? "B" : "");
    EXPECT_TRUE(The("B").IsActiveAndEnabled());
    Unload();
  }
}

}  // namespace
