/*
 * Cuts talks off by replacing, stopping, switching off, destroying or unloading them, and checks
 * that she isn't left locked and that whatever was to follow goes on or stays silent as expected.
 * The larger tests cross a table of cuts with a range of moments and build the scene afresh for
 * each pair. Locks come from two sources, the talk itself and a separate Lock event before it, and
 * both have to be gone once nothing further holds her. Such rounds unload Level at their end
 * unless the cut has done so.
 */
#include "engine/animation/Animator.h"
#include "tests/support/TalkWorld.h"

using namespace VesperinYsra;

namespace {

/// At triple speed: before its first word, said, asked, answered.
constexpr int momentsOfTalk[] = {0, 10, 30, 40, 60};

class InterruptedTalksTest : public TalkWorld {
 protected:
  /// At triple speed.
  static void PlayUntil(int moment, int answeredAt = 35) {
    FastForward();
    // The answer falls at frame 35 by default, between the moments 30 and 40 of the table. A
    // moment at or before answeredAt returns with the question unanswered, because the loop ends
    // before reaching that frame.
    for (int frame = 0; frame < moment; ++frame, Frames()) {
      if (frame == answeredAt) Choose(Answer::Left);
    }
  }
};

TEST_F(InterruptedTalksTest, WhateverCutsATalkOffAtAnyMomentLeavesHerFreeAndTheNextOneWorks) {
  const std::function<void()> cuts[] = {
      Unload,
      [] { The("Talk").object->SetActive(false); },
      [] { The("Talk").StopDialogRecursively(); },
      [] { GameManager::Instance->PerformHardLoadReset(), Unload(); },
  };
  // In steps of 3 the moments run from 0 to 84, which makes 29 for each of the four cuts, with the
  // answer at 40 inside the range.
  constexpr int answeredAt = 40, frames = 85;  // at triple speed
  for (const auto& cut : cuts) {
    for (int moment = 0; moment < frames; moment += 3) {
      SCOPED_TRACE(testing::Message() << "cut " << &cut - cuts << " at frame " << moment);
      Add(question);
      The("Talk").Activate();
      ASSERT_TRUE(IsLocked());
      PlayUntil(moment, answeredAt);
      cut();
      Frames(25);
      ExpectAllGivenBack();
      if (Scenes::Find("Level")) Unload();
      if (HasFailure()) return;
    }
  }
}

TEST_F(InterruptedTalksTest, WhoeverCutsATalkOutOfAChainSheGetsBackWhatTheChainTook) {
  const std::function<void()> cuts[] = {
      [] { The("Other").Activate(); },
      [] { The<EventAction>("Stop").Activate(); },
      [] { The("Talk").object->SetActive(false); },
      Unload,
  };
  for (const char* freeing : {"activateWhenCompleted", "activateWhenConversationCompleted"}) {
    // The lock is given back either by the leaf Talk/Left when it completes or by Talk when the
    // whole conversation does. A cut may come before either point, so Free can't be counted on to
    // have run by then.
    const bool isAtLeaf = std::string_view(freeing) == "activateWhenCompleted";
    for (const auto& cut : cuts) {
      for (const int moment : momentsOfTalk) {
        SCOPED_TRACE(testing::Message() << freeing << " cut " << &cut - cuts << " at frame " << moment);
        Add(std::string("Lock: EventAction_EnableDisableCharacterMovement activateWhenCompleted=/Talk\n") +
            question + R"(Free: EventAction_EnableDisableCharacterMovement enableControl=true
Stop: EventAction_StopDialogue dialogObject=/Talk
Other: talks/Example_Pass
)");
        (isAtLeaf ? The("Talk/Left").activateWhenCompleted
                  : The("Talk").activateWhenConversationCompleted) = {The<GameAction>("Free")};
        The<GameAction>("Lock").Activate();
        PlayUntil(moment);
        ASSERT_TRUE(PlayerBehaviour::Instance->movementLocked);
        cut();
        ASSERT_TRUE(Until([] { return !IsLocked(); }));
        // The extra frames give a late step of the chain time to take her again before the check.
        Frames(25);
        ExpectAllGivenBack();
        if (Scenes::Find("Level")) Unload();
      }
    }
  }
}

TEST_F(InterruptedTalksTest, WhoWaitsForTheEndOfATalkGoesOnWhereverItIsCutOff) {
  const std::function<void()> cuts[] = {
      [] { The("Other").Activate(); },
      [] { The<EventAction>("Stop").Activate(); },
      [] { The("Talk").object->SetActive(false); },
      [] { Destroy(Ref<SceneObject>(The("Talk").object)); },
      Unload,
  };
  // Two ways of waiting for Talk: a list that goes on to Last after it, and a game state that Talk
  // completes. Both end in Free, so a wait that missed the cut would leave her locked.
  const std::pair<const char*, const char*> waiting[] = {
      {"list",
       "Wait: EventAction_DialogueList activateOnStart=false triggerDialogue=true autoPlay=true "
       "dialogues=/Talk, /Last activateWhenCompleted=/Free\n"},
      {"state",
       "Wait: EventAction_SelfComplete gameStatesOnComplete=(stateMachine=/Flow)\n"
       "Flow: GameStateMachine states=Talking\n"
       "  Talking: GameState actions=(type=Activate targetObject=/Talk) completingGameAction=/Talk "
       "gameActionsOnComplete=/Free\n"},
  };
  for (const auto& [name, wait] : waiting) {
    for (const auto& cut : cuts) {
      for (const int moment : momentsOfTalk) {
        SCOPED_TRACE(testing::Message() << name << " cut " << &cut - cuts << " at frame " << moment);
        Add(std::string("Lock: EventAction_EnableDisableCharacterMovement activateWhenCompleted=/Wait\n") +
            wait + question + R"(Free: EventAction_EnableDisableCharacterMovement enableControl=true
Stop: EventAction_StopDialogue dialogObject=/Talk
Other: talks/Example_Pass
Last: talks/Example_Pass
)");
        The<GameAction>("Lock").Activate();
        PlayUntil(moment);
        ASSERT_TRUE(PlayerBehaviour::Instance->movementLocked);
        cut();
        EXPECT_TRUE(Until([] { return !IsLocked(); }));
        Frames(25);
        ExpectAllGivenBack();
        if (Scenes::Find("Level")) Unload();
        if (HasFailure()) return;
      }
    }
  }
}

TEST_F(InterruptedTalksTest, WhatFollowsAStateWhoseTalkIsCutOffStillHoldsHer) {
  Add(std::string(question) +
      R"(Lock: EventAction_EnableDisableCharacterMovement gameStatesOnComplete=(stateMachine=/Flow)
Flow: GameStateMachine states=Talking
  Talking: GameState actions=(type=Activate targetObject=/Talk) completingGameAction=/Talk gameActionsOnComplete=/Film
Film: EventAction_SelfComplete startAfter=1 activateWhenCompleted=/Free
Free: EventAction_EnableDisableCharacterMovement enableControl=true
Stop: EventAction_StopDialogue startAfter=0.2 dialogObject=/Talk
)");
  The<GameAction>("Lock").Activate();
  // Stop is activated right after Lock but waits 0.2 seconds, which gives Talk time to begin. Film
  // then has its own second to wait before Free, and the lock must last through it.
  The<GameAction>("Stop").Activate();
  ASSERT_TRUE(Until([] { return The<GameAction>("Film").IsUnderWay(); }));
  Frames(50);
  EXPECT_TRUE(IsLocked());
  EXPECT_TRUE(Until([] { return !IsLocked(); }));
}

TEST_F(InterruptedTalksTest, WhatFollowsATalkThatIsCutOffDoesNotSpeakIntoTheNext) {
  Add(R"(First: talks/Example_No
  PlayingDialogEvent lockMovement=false activateWhenConversationCompleted=/Follows
Follows: talks/Example_No
  PlayingDialogEvent lockMovement=false
Next: talks/Example_Pass
)");
  The("First").Activate();
  Frames(60);
  The("Next").Activate();
  Frames(30);
  EXPECT_EQ(Current(), "Next");
  EXPECT_FALSE(The("Follows").playing);
}

TEST_F(InterruptedTalksTest, ATalkThatIsSwitchedOffTakesItsCutsceneWithIt) {
  Add(R"(Talk: talks/Example_Noted
  PlayingDialogEvent eventActionTracks=/Cutscene
Cutscene:
  EventAction_SelfComplete startAfter=0.5 oneShot=true activateWhenCompleted=/Next
  EventActionTimeChunk eventActions=.
  EventActionTrack timeChunks=.
Next: talks/Example_Pass
)");
  The("Talk").Activate();
  Frames(10);
  // The cutscene waits 0.5 seconds before it activates Next. If it outlived the talk, Next would
  // start by itself and hold her.
  The("Talk").object->SetActive(false);
  Frames(30);
  ExpectAllGivenBack();
}

// Early fires 0.2 seconds into Talk and activates Next ahead of its turn, so Talk gives way to its
// own follower. The lock taken by Lock has to last until Next ends and Free runs, although a talk
// replaced by a stranger would have released it.
TEST_F(InterruptedTalksTest, ATalkThatIsReplacedByItsOwnNextNodeCutsNoChain) {
  Add(R"(Lock: EventAction_EnableDisableCharacterMovement activateWhenCompleted=/Talk
Talk: talks/Example_Pass
  PlayingDialogEvent activateWhenCompleted=Next
  + DialogCue eventAction=/Early timeOffset=0.2
  + Next: talks/Example_Noted
    PlayingDialogEvent startAfter=0.3 activateWhenCompleted=/Free
Early: EventAction_SelfComplete activateWhenCompleted=/Talk/Next
Free: EventAction_EnableDisableCharacterMovement enableControl=true
)");
  The<GameAction>("Lock").Activate();
  ASSERT_TRUE(Until([] { return The("Talk/Next").playing; }));
  while (The("Talk/Next").playing) {
    ASSERT_TRUE(PlayerBehaviour::Instance->movementLocked);
    Frames();
  }
  Frames(25);
  ExpectAllGivenBack();
}

TEST_F(InterruptedTalksTest, ATalkThatIsReplacedBeforeItsFirstWordStaysSilent) {
  for (const bool waitsForHer : {false, true}) {
    SCOPED_TRACE(waitsForHer);
    Add("First: talks/Example_Pass\nNext: talks/Example_No\n");
    PlayingDialogEvent& first = The("First");
    first.waitForYsraPlayingIdleAnimation = waitsForHer;
    // One cause of silence per round: either the half second before the first line or the
    // animation she has to finish, with the offset at 0.
    first.dialogs.front().startTimeOffset = waitsForHer ? 0 : 0.5f;
    if (waitsForHer) PlayerBehaviour::Instance->characterAnimator->Play("Ysra_push_button");
    first.Activate();
    Frames(2);
    EXPECT_EQ(Overlay().subtitles->text, "");
    The("Next").Activate();
    while (The("Next").playing) {
      ASSERT_TRUE(IsLocked() && !first.IsUnderWay() && Current() == "Next");
      Frames();
    }
    Frames(25);
    ExpectAllGivenBack();
    Unload();
  }
}

TEST_F(InterruptedTalksTest, ALineBesideAQuestionGoesWithIt) {
  const std::function<void()> cuts[] = {
      [] { The("Talk").StopDialogRecursively(); },
      [] { The("Talk").object->SetActive(false); },
      Unload,
  };
  for (const auto& cut : cuts) {
    SCOPED_TRACE(&cut - cuts);
    // The indented line hangs Impatient below Talk, where the question itself activates it and it
    // runs beside the open choice.
    Add(std::string(question) + "  + Impatient: talks/Example_Pass\n");
    The("Talk").activateWhenCompleted = {The("Talk/Impatient")};
    The("Talk").Activate();
    ASSERT_TRUE(Until([] { return The("Talk/Impatient").playing; }));
    Frames(10);
    cut();
    Frames(25);
    ExpectAllGivenBack();
    if (Scenes::Find("Level")) Unload();
  }
}

TEST_F(InterruptedTalksTest, StoppingAnotherTalkLeavesTheQuestionOpen) {
  Add(std::string(question) + "Other: talks/Example_No\n");
  The("Talk").Activate();
  ASSERT_TRUE(Until(IsAsked));
  // Other was not under way, so stopping it must touch neither the question nor the lock that Talk
  // holds.
  The("Other").StopDialogRecursively();
  EXPECT_TRUE(IsAsked() && IsLocked());
  The("Talk").StopDialogRecursively();
  ExpectAllGivenBack();
}

}  // namespace
