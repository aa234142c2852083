/*
 * Measures in frames how long it stays quiet before a remark or a thought is repeated. Each test
 * builds a scene from one of the two texts, mostly with something else that may speak, and then
 * lets FramesOfSilence and HearOut take turns: the first stops as soon as somebody begins, the
 * second lets him finish, so that the next count starts from silence. At 60 frames a second,
 * silence=4 falls due after about 240 frames.
 */
#include "game/narrative/thoughts/ThoughtText.h"
#include "tests/support/TalkWorld.h"

using namespace VesperinYsra;

namespace {

/// She stands in an area that repeats a remark after four seconds. The thought has no pages, and ends by itself.
class ReminderTest : public TalkWorld {
 protected:
  static constexpr const char* talk =
      "Again: props/talks/again with line=Example_Pass\n  Reminder silence=4\n";
  static constexpr const char* thought =
      "Again: props/talks/again-thought with thought=Idea\n  Reminder silence=4\n";

  /// Until somebody speaks or thinks; -1 when nobody does.
  static int FramesOfSilence() {
    // Looks before it steps, so it gives 0 when somebody is already speaking. The limit of 600
    // frames lies far above the 240 awaited.
    for (int frames = 0; frames < 600; ++frames, Frames()) {
      if (DialogManager::Instance->DialogPlaying() || Overlay().thoughtText->displayingThought) return frames;
    }
    return -1;
  }
  static void HearOut() {
    ASSERT_TRUE(Until([] { return !DialogManager::Instance->DialogPlaying() && !IsLocked(); }));
  }
};

TEST_F(ReminderTest, ItCountsFromWhenTheRemarkWasLastSaid) {
  for (const char* again : {talk, thought}) {
    SCOPED_TRACE(again);
    Add(std::string(again) +
        "First: talks/Example_Pass\n  PlayingDialogEvent lockMovement=false\n"
        "Idea: props/talks/thought\n");
    // Uses up 200 of the 240 frames beforehand. A count that ran on from loading would leave about
    // 40 below.
    Frames(200);
    The<PlayingEvent>(again == talk ? "First" : "Idea").Activate();
    HearOut();
    EXPECT_NEAR(FramesOfSilence(), 240, 3);
    HearOut();
    EXPECT_EQ(FramesOfSilence(), -1);
    Unload();
  }
}

TEST_F(ReminderTest, WhatIsStillToComeComesAndIsThenRepeated) {
  Add(std::string(talk) +
      "First: talks/Example_Pass at 5 0 with by=trigger\n  PlayingDialogEvent lockMovement=false\n");
  EXPECT_NEAR(FramesOfSilence(), 240, 3);
  EXPECT_TRUE(The("First").playing && The("First").used);
  HearOut();
  EXPECT_NEAR(FramesOfSilence(), 240, 3);
  EXPECT_TRUE(The("Again/Line").playing);
  HearOut();
  EXPECT_EQ(FramesOfSilence(), -1);
}

TEST_F(ReminderTest, ItWaitsUntilSheIsFreeAndNobodyTalks) {
  Add(std::string(thought) + "Other: talks/Example_Noted\n  PlayingDialogEvent lockMovement=false\n");
  PlayerBehaviour::Instance->LockMovement(false);
  // Ten seconds pass without the thought, though four would do if she were free.
  EXPECT_EQ(FramesOfSilence(), -1);
  The("Other").Activate();
  PlayerBehaviour::Instance->UnlockMovement();
  Frames(5);
  EXPECT_TRUE(The("Other").playing && !Overlay().thoughtText->displayingThought);
  ASSERT_TRUE(Until([] { return Overlay().thoughtText->displayingThought; }));
  EXPECT_FALSE(The("Other").playing);
}

TEST_F(ReminderTest, WhoLeavesAndComesBackIsRemindedAMinuteLater) {
  Add(talk);
  Frames(200);
  const Vector3 here = PlayerBehaviour::Instance->transform->Position();
  PlayerBehaviour::Instance->transform->SetPosition(here + Vector3(8, 0, 0));
  Frames(200);
  EXPECT_FALSE(The("Again/Line").used);
  PlayerBehaviour::Instance->transform->SetPosition(here);
  // The full 240 again, so the 200 frames before she left no longer count.
  EXPECT_NEAR(FramesOfSilence(), 240, 3);
}

}  // namespace
