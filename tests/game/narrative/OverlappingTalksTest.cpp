/*
 * Starts talks, thoughts, films and questions on top of one another and checks who is heard, in
 * what order, and who holds her. A remark with lockMovement=false has to wait while a talk that
 * holds her, the pause between its nodes or an open question is under way, and is heard
 * afterwards. Handlers on completion events write into locals of the test, from which order and
 * count are read. The lock belongs to the conversation as a whole, so its release is expected
 * after the last holder ends and not at the first silence.
 */
#include "engine/animation/Animator.h"
#include "engine/audio/Sound.h"
#include "game/narrative/reader/ReadingUI.h"
#include "game/narrative/thoughts/PlayingThoughtEvent.h"
#include "game/narrative/thoughts/ThoughtText.h"
#include "game/services/sound/SoundManager.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/view/ZuviView.h"
#include "tests/support/TalkWorld.h"

using namespace VesperinYsra;

namespace {

using OverlappingTalksTest = TalkWorld;

TEST_F(OverlappingTalksTest, ALineInPassingWaitsForTheEndOfATalkThatHoldsHer) {
  for (const bool isInPause : {false, true}) {
    Add(R"(Talk: talks/Example_Pass
  PlayingDialogEvent activateWhenCompleted=Next
  + Next: talks/Example_Pass
    PlayingDialogEvent startAfter=1
Remark: talks/Example_Pass
  PlayingDialogEvent lockMovement=false
)");
    // Talk's two nodes make one conversation, so the count has to be 1 when Remark starts: 0 would
    // mean that it came too early, in the pause of one second, and 2 that a node was counted as a
    // conversation.
    int ends = 0;
    The("Talk").ConversationCompleted.Add(&The("Talk"), [&](GameAction&) { ++ends; });
    The("Talk").Activate();
    Frames(10);
    // The second round brings the remark into the gap before Next, when nothing is playing but the
    // conversation isn't over.
    if (isInPause) ASSERT_TRUE(Until([] { return !The("Talk").playing; }));
    The("Remark").Activate();
    ASSERT_TRUE(Until([] { return The("Remark").playing; }));
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(IsLocked());
    Unload();
  }
}

/// A talk that holds her, with a pause before its second node.
const char* const pausing = R"(Talk: talks/Example_Pass
  PlayingDialogEvent activateWhenCompleted=Next
  + Next: talks/Example_Pass
    PlayingDialogEvent startAfter=2
)";

TEST_F(OverlappingTalksTest, WhatEndsBesideATalkThatHoldsHerLeavesHerToIt) {
  const struct {
    const char* name;
    std::function<void()> end;
  } rows[] = {
      {"switched off", [] { The("Remark").object->SetActive(false); }},
      {"destroyed", [] { Destroy(Ref<SceneObject>(The("Remark").object)); }},
      {"stopped", [] { The("Remark").StopDialogRecursively(); }},
  };
  for (const auto& row : rows) {
    // Two silences in which the lock has to hold: before the first word, while she finishes an
    // animation, and in the two-second pause between the nodes.
    for (const bool waitsForHer : {false, true}) {
      SCOPED_TRACE(testing::Message()
                   << row.name << (waitsForHer ? " before its first word" : " in its pause"));
      Add(std::string(pausing) + "Remark: talks/Example_Pass\n  PlayingDialogEvent lockMovement=false\n");
      The("Talk").waitForYsraPlayingIdleAnimation = waitsForHer;
      if (waitsForHer) PlayerBehaviour::Instance->characterAnimator->Play("Ysra_push_button");
      The("Talk").Activate();
      Frames(5);
      ASSERT_TRUE(waitsForHer || Until([] { return !The("Talk").playing; }));
      The("Remark").Activate();
      Frames(5);
      row.end();
      // Checked frame by frame, because a lock that was dropped and then taken again when Next
      // starts would go unnoticed afterwards.
      while (!The("Talk/Next").playing) {
        ASSERT_TRUE(IsLocked());
        Frames();
      }
      EXPECT_TRUE(IsLocked() && DialogManager::Instance->DialogPlaying());
      ASSERT_TRUE(Until([] { return !IsLocked(); }));
      Frames(25);
      ExpectAllGivenBack();
      Unload();
    }
  }
}

TEST_F(OverlappingTalksTest, AConversationInPassingWaitsWithItsNextNodeToo) {
  // The follow-up is either a child of Passing or an object of its own, so the waiting can't
  // depend on where it hangs in the scene.
  for (const char* place : {"+ More", "Other"}) {
    SCOPED_TRACE(place);
    const bool isBelow = place[0] == '+';
    Add(std::string(pausing) + R"(Passing: talks/Example_Pass
  PlayingDialogEvent lockMovement=false activateWhenCompleted=)" +
        (isBelow ? "More\n  + More: talks/Example_Noted\n    " : "/More\nMore: talks/Example_Noted\n  ") +
        "PlayingDialogEvent lockMovement=false startAfter=2.5\n");
    PlayingDialogEvent& more = The(isBelow ? "Passing/More" : "More");
    // Passing ends first, and More's 2.5 seconds start to run. Talk then takes her, speaks and
    // pauses for 2 seconds, and More may not use that pause even if its own delay is over.
    The("Passing").Activate();
    ASSERT_TRUE(Until([] { return !The("Passing").playing; }));
    The("Talk").Activate();
    while (!The("Talk/Next").playing) {
      ASSERT_TRUE(IsLocked() && !more.playing);
      Frames();
    }
    ASSERT_TRUE(Until([&] { return more.playing; }));
    EXPECT_FALSE(IsLocked());
    ASSERT_TRUE(Until([&] { return !more.playing; }));
    Frames(25);
    ExpectAllGivenBack();
    Unload();
  }
}

TEST_F(OverlappingTalksTest, LinesInPassingThatWaitedAreHeardOneAfterTheOther) {
  Add(R"(Talk: talks/Example_Pass
First: talks/Example_Pass
  PlayingDialogEvent lockMovement=false activateWhenCompleted=Rest
  + Rest: talks/Example_Pass
    PlayingDialogEvent lockMovement=false startAfter=0.5
Second: talks/Example_Pass
  PlayingDialogEvent lockMovement=false oneShot=true
Third: talks/Example_Pass
  PlayingDialogEvent lockMovement=false
)");
  std::string order;
  for (const char* name : {"Talk", "First", "Second", "Third"}) {
    // First ends with its child Rest, so its name is written after both, and Second has to let
    // Rest's pause of 0.5 seconds go by.
    const auto hasEnded = [&order, name](GameAction&) { order += std::string(name) + " "; };
    The(name).ConversationCompleted.Add(&The(name), hasEnded);
    The(name).Activate();
  }
  EXPECT_TRUE(Until([&] { return order == "Talk First Second Third "; })) << order;
  Frames(25);
  ExpectAllGivenBack();
}

TEST_F(OverlappingTalksTest, ALineThatWaitedLetsOneConversationFinishButNotGossipWithoutEnd) {
  // A line that waited lets a conversation ahead of it finish, but a looping list gets just one of
  // its talks in between. With dialogues One and Two the order is Talk, One, Remark, so Two is not
  // heard first; a list that repeats a single talk must give way just the same.
  const struct {
    const char* name;
    std::string scene;
    const char* order;
  } rows[] = {
      {"what follows the talk", "After: talks/Example_Pass\n  PlayingDialogEvent lockMovement=false\n",
       "Talk After Remark "},
      {"gossip",
       "After: EventAction_DialogueList activateOnStart=false triggerDialogue=true autoPlay=true isLoop=true "
       "dialogues=/One, /Two\n",
       "Talk One Remark "},
      {"gossip of one talk",
       "After: EventAction_DialogueList activateOnStart=false triggerDialogue=true autoPlay=true isLoop=true "
       "dialogues=/One\n",
       "Talk One Remark "},
  };
  for (const auto& row : rows) {
    for (const bool gossipWaits : {false, true}) {
      SCOPED_TRACE(std::string(row.name) + (gossipWaits ? " that waited, too" : ""));
      Add(R"(Talk: talks/Example_Pass
Remark: talks/Example_Pass
  PlayingDialogEvent lockMovement=false
One: talks/Example_Pass
  PlayingDialogEvent lockMovement=false
Two: talks/Example_Pass
  PlayingDialogEvent lockMovement=false
)" + row.scene);
      std::string order;  // of what was heard to its end
      for (const char* name : {"Talk", "Remark", "One", "Two", "After"}) {
        The<GameAction>(name).ActionIsDone.Add(&The("Talk"), [&order, name](GameAction&) {
          // Recording stops with Remark, since a looping list would go on adding names and the
          // comparison would depend on timing.
          if (order.find("Remark") == order.npos) order += std::string(name) + " ";
        });
      }
      // After comes either as the follower of Talk or by its own activation during Talk, ahead of
      // Remark; the expected order is the same.
      if (!gossipWaits) The("Talk").activateWhenConversationCompleted = {The<GameAction>("After")};
      The("Talk").Activate();
      Frames(10);
      if (gossipWaits) The<GameAction>("After").Activate();
      The("Remark").Activate();
      EXPECT_TRUE(Until([&] { return order.find("Remark") != order.npos; }));
      EXPECT_EQ(order, row.order);
      Unload();
    }
  }
}

TEST_F(OverlappingTalksTest, ALineThatWaitsCutsNoOtherOff) {
  Add(R"(Talk: talks/Example_Pass
First: talks/Example_Pass
  PlayingDialogEvent lockMovement=false
Second: talks/Example_Pass
  PlayingDialogEvent lockMovement=false
Met: talks/Example_Pass
  PlayingDialogEvent lockMovement=false
)");
  The("Talk").Activate();
  Frames(10);
  The("First").Activate();
  The("Second").Activate();
  ASSERT_TRUE(Until([] { return The("First").playing; }));
  // Second has been waiting since Talk, while Met is activated when no talk holds her. Met must be
  // the one heard 60 frames on, and Second has to wait for it too.
  The("Met").Activate();
  Frames(60);
  EXPECT_EQ(Current(), "Met");
  EXPECT_TRUE(Until([] { return The("Second").playing; }));
}

TEST_F(OverlappingTalksTest, ALineInPassingTakesNoQuestionAway) {
  Add(R"(Talk: talks/Example_Question
  PlayingDialogEvent lockMovement=false answer1=(answerDialog=Left)
  + Left: talks/Example_Noted
Remark: talks/Example_Pass
  PlayingDialogEvent lockMovement=false
)");
  int ends = 0;
  The("Talk").ConversationCompleted.Add(&The("Talk"), [&](GameAction&) { ++ends; });
  The("Talk").Activate();
  ASSERT_TRUE(Until(IsAsked));
  The("Remark").Activate();
  // The question doesn't lock her, and still the remark has to wait: it may not close the choice
  // before she answers.
  Frames(30);
  EXPECT_TRUE(IsAsked() && !IsLocked());
  Choose(Answer::Left);
  ASSERT_TRUE(Until([] { return The("Remark").playing; }));
  EXPECT_EQ(ends, 1);
}

TEST_F(OverlappingTalksTest, ALineInPassingWaitsWithItsVoiceWhileSheReads) {
  Add("Passing: talks/Example_No\n  PlayingDialogEvent lockMovement=false\nLetter: props/diary/document\n");
  const auto isHeard = [] { return Sound::IsPlaying("Play_Example_No_1", SoundManager::Instance->object); };
  ReadingUI& reader = The<ReadingUI>("Letter/Reader");
  The("Passing").Activate();
  Frames(60);
  reader.StartReading(&The<Reading>("Letter/Reader/Pile"));
  // A long stretch of reading: if the line's time or its voice ran on meanwhile, it could be used
  // up before the reader closes.
  Frames(600);
  reader.StopReading();
  Frames();
  EXPECT_NE(Overlay().subtitles->text, "");
  EXPECT_TRUE(isHeard());
  ASSERT_TRUE(Until([&] { return !isHeard(); }));
  EXPECT_TRUE(The("Passing").playing) << "the voice did not go on";
}

TEST_F(OverlappingTalksTest, SomebodyMayGrowImpatientWhileHisQuestionWaits) {
  // With startAfter=1 Impatient starts a second late, so an answer after 5 frames comes before it
  // and one after 300 frames doesn't. Without the delay it is heard within 5 frames, whether it
  // holds her or not.
  const struct {
    const char* fields;
    int waits;  ///< frames from the question to the answer
    bool isHeard;
  } rows[] = {{"", 5, true},
              {"", 300, true},
              {"lockMovement=false", 5, true},
              {"lockMovement=false", 300, true},
              {"startAfter=1", 5, false},
              {"startAfter=1", 300, true}};
  for (const auto& row : rows) {
    for (const Answer side : {Answer::Left, Answer::Right}) {
      SCOPED_TRACE(testing::Message() << row.fields << " answered after " << row.waits);
      Add(std::string(R"(Talk: talks/Example_Question
  PlayingDialogEvent answer1=(answerDialog=Left) answer2=(answerDialog=Right) activateWhenCompleted=Impatient
  + Left: talks/Example_Noted
  + Right: props/talks/by-script
  + Impatient: talks/Example_Pass
    PlayingDialogEvent )") +
          row.fields + "\nRemark: talks/Example_No\n  PlayingDialogEvent lockMovement=false\n");
      int ends = 0;
      bool isHeard = false;
      The("Talk").ConversationCompleted.Add(&The("Talk"), [&](GameAction&) { ++ends; });
      The("Talk").Activate();
      ASSERT_TRUE(Until(IsAsked));
      The("Remark").Activate();
      for (int frame = 0; frame < row.waits; ++frame, Frames()) {
        // Gathered over the frames, because the impatient line may be over by the time of the
        // answer.
        isHeard |= The("Talk/Impatient").playing;
        ASSERT_TRUE(IsLocked() && IsAsked() && ends == 0 && !The("Remark").playing) << frame;
      }
      EXPECT_EQ(isHeard, row.isHeard);
      Choose(side);
      EXPECT_FALSE(The("Talk/Impatient").playing);
      ASSERT_TRUE(Until([] { return The("Remark").playing; }));
      EXPECT_EQ(ends, 1);
      EXPECT_FALSE(IsLocked() || IsAsked());
      Unload();
      ExpectAllGivenBack();
    }
  }
}

TEST_F(OverlappingTalksTest, AQuestionThatWasLeftOpenIsNotAnsweredWithTheNextOne) {
  Add(R"(First: talks/Example_Question
  PlayingDialogEvent lockMovement=false answer1=(answerDialog=Old) answer2=(answerDialog=Old)
  + Old: talks/Example_Noted
Second: talks/Example_Question
  PlayingDialogEvent answer1=(answerDialog=New) answer2=(answerDialog=New)
  + New: talks/Example_Noted
)");
  // Both sides of a question lead to the same node, so what is heard tells whose question was
  // answered. The flag also catches Old if it started just for a moment.
  bool isOldHeard = false;
  The("First/Old").StartedPlaying.Add(&The("First"), [&](PlayingDialogEvent&) { isOldHeard = true; });
  The("First").Activate();
  ASSERT_TRUE(Until(IsAsked));
  The("Second").Activate();
  EXPECT_FALSE(IsAsked());
  Choose(Answer::Left);
  EXPECT_EQ(Current(), "New");
  ASSERT_TRUE(Until([] { return !DialogManager::Instance->DialogPlaying(); }));
  EXPECT_FALSE(isOldHeard);
  Frames(25);
  ExpectAllGivenBack();
}

TEST_F(OverlappingTalksTest, TheLastOfThoseWhoHoldHerGivesHerBack) {
  const std::string start = "Start: EventAction_SelfComplete activateWhenCompleted=/Second\n";
  const std::string film = "Second: PlayingMovieEvent movieName=Intro_final_Part2 lockMovement=true\n";
  const struct {
    const char* name;
    std::string scene;
    bool firstEndsFirst;
  } rows[] = {
      {"a talk in a thought",
       "First: PlayingThoughtEvent thoughtEvents=(eventActionsObject=/Start)\nSecond: talks/Example_No\n" +
           start,
       true},
      {"a thought in a talk",
       "First: talks/Example_Pass\n  + DialogCue eventAction=/Start timeOffset=1.4\n"
       "Second: PlayingThoughtEvent\n" +
           start,
       true},
      {"a film in a talk", "First: talks/Example_Pass\n  + DialogCue eventAction=/Start\n" + film + start,
       true},
      {"a film in a thought",
       "First: PlayingThoughtEvent thoughtEvents=(eventActionsObject=/Start)\n" + film + start, true},
      {"a short talk in a thought",
       "First: props/talks/thought\n  PlayingThoughtEvent thoughtEvents=(eventActionsObject=/Start)\n"
       "    thoughts = One, Two\nSecond: talks/Example_Pass\n" +
           start,
       false},
  };
  for (const auto& row : rows) {
    SCOPED_TRACE(row.name);
    Add(row.scene);
    const Ref<PlayingEvent> first = The<PlayingEvent>("First"), second = The<PlayingEvent>("Second");
    // A talk tells by its playing flag whether it is over; thoughts and films are judged by
    // whether their object is still active.
    const auto isOver = [](const Ref<PlayingEvent>& event) {
      const Ref<PlayingDialogEvent> talk = event.As<PlayingDialogEvent>();
      return talk ? !talk->playing : !event->objectIsActive;
    };
    first->Activate();
    ASSERT_TRUE(Until([&] { return !isOver(second); }));
    // firstEndsFirst says which of the two outlasts the other. In the last row First shows two
    // thoughts and outlives the short talk in Second, so First is the longer one.
    const Ref<PlayingEvent> shorter = row.firstEndsFirst ? first : second;
    const Ref<PlayingEvent> longer = row.firstEndsFirst ? second : first;
    ASSERT_TRUE(Until([&] { return isOver(shorter); }));
    Frames(2);
    ASSERT_FALSE(isOver(longer));
    EXPECT_TRUE(IsLocked());
    // A longer talk ends by itself, while a thought has to be hidden and a film stopped. Unloading
    // takes the thought's object away, so longer may be empty afterwards, which the next wait
    // accepts.
    if (longer.As<PlayingThoughtEvent>()) {
      Overlay().thoughtText->HideThought();
      Unload();
    } else if (!longer.As<PlayingDialogEvent>()) {
      Overlay().StopMovie();
    }
    ASSERT_TRUE(Until([&] { return !longer || isOver(longer); }));
    Frames(25);
    ExpectAllGivenBack();
    if (Scenes::Find("Level")) Unload();
  }
}

TEST_F(OverlappingTalksTest, TheZuviStaysOutOfSightUntilTheLastOfWhatFollows) {
  Add(R"(Talk: talks/Example_Pass
  PlayingDialogEvent activateWhenCompleted=/Thought
Thought: PlayingThoughtEvent activateWhenCompleted=/Last
Last: talks/Example_Pass
)");
  PlayerBehaviour::Instance->zuvi->active = true;
  // A reference to the view's flag, read again at each check. It has to be false during the
  // thought and still when Last plays, the end of the chain, and come back afterwards.
  const bool& isThere = Overlay().zuviView->isEnabled;
  The("Talk").Activate();
  ASSERT_TRUE(Until([] { return Overlay().thoughtText->ShowingText; }));
  Frames(2);
  EXPECT_FALSE(isThere);
  ASSERT_TRUE(Until([] { return The("Last").playing; }));
  EXPECT_FALSE(isThere);
  EXPECT_TRUE(Until([&] { return isThere; }));
}

}  // namespace
