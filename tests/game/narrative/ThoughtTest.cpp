/*
 * Checks that thoughts get along with what happens around them: a talk that is still open, a
 * change of language, and another thought that is just closing. The tests watch the one thought
 * box of the overlay and step frames until it reaches the state they need, because each case
 * depends on the moment at which the next thing happens.
 */
#include "game/narrative/thoughts/ThoughtText.h"
#include "game/services/localization/LocalizationManager.h"
#include "tests/support/TalkWorld.h"

using namespace VesperinYsra;

namespace {

using ThoughtTest = TalkWorld;

TEST_F(ThoughtTest, AThoughtInTheMiddleOfATalkLeavesHerToTheTalk) {
  // The cue completes Idea, which in turn starts Thought while the question is still open.
  Add(R"(Talk: talks/Example_Question
  PlayingDialogEvent answer1=(answerDialog=Left)
  + DialogCue eventAction=/Idea
  + Left: talks/Example_Noted
Idea: EventAction_SelfComplete activateWhenCompleted=/Thought
Thought: PlayingThoughtEvent
)");
  The("Talk").Activate();
  ASSERT_TRUE(Until([] { return Overlay().thoughtText->displayingThought; }));
  ASSERT_TRUE(Until([] { return !Overlay().thoughtText->displayingThought; }));
  Frames(2);
  // The thought is over, but the talk still needs its lock.
  EXPECT_TRUE(IsLocked());
  Choose(Answer::Left);
  ASSERT_TRUE(Until([] { return !DialogManager::Instance->DialogPlaying(); }));
  Frames(25);
  ExpectAllGivenBack();
}

TEST_F(ThoughtTest, AThoughtGoesOnInTheLanguageThatIsChosenMeanwhile) {
  Add("Example_Window: props/talks/thought\n");
  The<PlayingEvent>("Example_Window").Activate();
  const ThoughtText& box = *Overlay().thoughtText;
  // Waits for a line that is fully shown, so the language changes in the middle of the thought and
  // not at its start.
  ASSERT_TRUE(Until([&] { return box.currentLine == 1 && !box.changingText; }));
  GameManager::Instance->InPauseMenu = true;
  Frames();
  LocalizationManager::Instance->ChooseLanguage("German");
  Frames();
  GameManager::Instance->InPauseMenu = false;
  EXPECT_TRUE(box.currentTextObject->text.starts_with("Die Lampen")) << box.currentTextObject->text;
}

TEST_F(ThoughtTest, AThoughtThatBeginsWhileTheLastOneClosesKeepsItsLock) {
  Add(R"(Empty: PlayingThoughtEvent
Example_Window: props/talks/thought
Picture: EventAction_ShowFullScreenImage image=ui/note thought=/Example_Window
)");
  const ThoughtText& box = *Overlay().thoughtText;
  The<PlayingEvent>("Empty").Activate();
  // The text is gone but the box is still closing. In this gap Picture starts the next thought.
  ASSERT_TRUE(Until([&] { return !box.ShowingText; }));
  The<EventAction>("Picture").Activate();
  EXPECT_FALSE(The<PlayingEvent>("Empty").objectIsActive);
  // Long enough for the close of Empty to finish, which must not take the lock or the picture from
  // its successor.
  Frames(90);
  EXPECT_TRUE(IsLocked() && box.ShowingText && Overlay().fullScreenImage->IsActiveAndEnabled());
  // Unloads with thought and picture still open; both must be cleared away and the subtitles be
  // back.
  Unload();
  EXPECT_FALSE(box.displayingThought || Overlay().fullScreenImage->IsActiveAndEnabled());
  EXPECT_TRUE(Overlay().subtitles->IsActiveAndEnabled());
  ExpectAllGivenBack();
}

}  // namespace
