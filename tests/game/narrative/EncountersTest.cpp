/*
 * Plays encounters that turn on talks, in small scenes written as text or loaded by path, and
 * checks what they leave behind: the tutorial tip, the movement lock, the films and ending the
 * court picks, and the judgement's verdict. A test adds its scene, sets saved values where the
 * outcome depends on them, activates an object and lets frames pass until a condition holds. Saved
 * values and the player sit in singletons that outlast a scene, so the court tests end a round
 * with a hard reset and Unload.
 */
#include "engine/animation/Animator.h"
#include "engine/render/SpriteRenderer.h"
#include "game/narrative/encounters/InterrogationOutcomeSystem.h"
#include "game/narrative/encounters/Judgement.h"
#include "game/narrative/tutorial/TutorialView.h"
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"
#include "game/rendering/sprites/SpriteBase.h"
#include "tests/support/TalkWorld.h"

using namespace VesperinYsra;

namespace {

using DisguiseTest = TalkWorld;
using CourtTest = TalkWorld;
using JudgementTest = TalkWorld;

// Yes leads through yesOutcome to Last, which plays Pass, so the conversation has one more step
// after the gesture. The tip has to be there as soon as Start is activated and gone once Pass has
// ended.
TEST_F(DisguiseTest, TheGestureTipGoesWithTheConversation) {
  Add(R"(Gate:
  DressUpDialogueArea dialogueRoot=Asks customActivator=/Start tutorialTipName=TutorialUI_Gesture resetActivatorOnCompletion=true
  Asks: PlayDressUpDialogue yesOutcome=../Last dontCompleteOnGestureAction=true
  Last: PlayDressUpDialogue dialogEvent=/Pass
Start: Interactable
Pass: talks/Example_Pass
)");
  const std::string& tip = Overlay().tutorialView->currentTutorialName;
  The<Interactable>("Start").Activate();
  EXPECT_EQ(tip, "TutorialUI_Gesture");
  PlayerBehaviour::Instance->dressUpBehaviour->YesAction();
  // The two waits belong together: before Pass starts it isn't playing either, so waiting just for
  // its end would succeed at once.
  ASSERT_TRUE(Until([] { return The("Pass").playing; }));
  ASSERT_TRUE(Until([] { return !The("Pass").playing; }));
  EXPECT_EQ(tip, "");
}

// No gesture is made here: the talk ends unanswered and takes the tip with it, and activating Gate
// again with the player brings it back.
TEST_F(DisguiseTest, InDisguiseTheTipWaitsForHerToComeBack) {
  Add(R"(Gate: tag Interactable
  DressUpDialogueArea dialogueRoot=Asks customActivator=/Start tutorialTipName=TutorialUI_Gesture
  Asks: PlayDressUpDialogue dialogEvent=/Pass noOutcome=../Asks
Start: Interactable
Pass: talks/Example_Pass
  PlayingDialogEvent lockMovement=false
)");
  const std::string& tip = Overlay().tutorialView->currentTutorialName;
  The<Interactable>("Start").Activate();
  ASSERT_TRUE(Until([] { return !DialogManager::Instance->DialogPlaying(); }));
  EXPECT_EQ(tip, "");
  The<Interactable>("Gate").StartActivation(PlayerBehaviour::Instance);
  EXPECT_EQ(tip, "TutorialUI_Gesture");
}

// Runs three cuts against two scenes, six rounds in total. With yesOutcome the conversation still
// waits for the gesture after the cut; without it the cut talk was the last step, and she must
// come free with no further input.
TEST_F(DisguiseTest, InDisguiseSheIsNotHeldByATalkThatIsCutOff) {
  const std::function<void()> cuts[] = {
      [] { The("Other").Activate(); },
      [] { The("Says").object->SetActive(false); },
      [] { Destroy(Ref<SceneObject>(The("Says").object)); },
  };
  for (const auto& cut : cuts) {
    for (const bool isLast : {false, true}) {
      // The difference of the two pointers is the cut's index, so cut 1 in the scene with
      // yesOutcome is reported as "cut 1false".
      SCOPED_TRACE(testing::Message() << "cut " << &cut - cuts << isLast);
      Add(std::string(R"(Gate:
  DressUpDialogueArea dialogueRoot=Asks customActivator=/Start lockPlayerMovement=true
  Asks: PlayDressUpDialogue dialogEvent=/Says )") +
          (isLast ? "" : "yesOutcome=../Last") + R"(
  Last: PlayDressUpDialogue dialogEvent=/Pass
Start: Interactable
Says: talks/Example_No
  PlayingDialogEvent activateWhenCompleted=More
  + More: talks/Example_Pass
Pass: talks/Example_Pass
Other: talks/Example_Pass
)");
      The<Interactable>("Start").Activate();
      Frames(20);
      ASSERT_TRUE(IsLocked());
      cut();
      Frames(2);
      if (!isLast) PlayerBehaviour::Instance->dressUpBehaviour->YesAction();
      EXPECT_TRUE(Until([] { return !IsLocked(); }));
      Unload();
    }
  }
}

TEST_F(CourtTest, TheCourtCountsLiesInEachPlayThrough) {
  AllowError("NoSuchFilm");
  File("deeds.records", R"(key: KeyVariable
deed: CommittedAction
  key = deeds/key
  goodValue = false
  goodMovieName = NoSuchFilm
  badMovieName = NoSuchFilm
)");
  // A lie is an answer that doesn't fit the deed. goodValue is false, so with deed 1 the good
  // answer on the left is a lie and the bad one on the right is honest; with deed 0 it is the
  // other way round. maxAllowedHypocritical=0 makes one lie enough for Hypocrite.
  const struct {
    int deed;
    Answer answer;
    const char* ending;
  } rows[] = {{1, Answer::Left, "Hypocrite"},
              {1, Answer::Right, "Honest"},
              {0, Answer::Left, "Honest"},
              {0, Answer::Right, "Hypocrite"}};
  for (const auto& row : rows) {
    Add(std::string(question) + R"(Honest: talks/Example_Pass
Hypocrite: talks/Example_Halt
Films: EventAction_OutcomeSystemMoviePlayer outcomeSystem=/Court
Court:
  InterrogationOutcomeSystem honestDialog=/Honest hypocriticalDialog=/Hypocrite maxAllowedHypocritical=0
    questionOutcomeList = (goodAnswer=/Talk/Left badAnswer=/Talk/Right committedActions=deeds/deed)
)");
    SaveManager::Instance->SetKeyValue("key", row.deed, provisional);
    The("Talk").activateWhenConversationCompleted = {The<GameAction>("Films")};
    The("Talk").Activate();
    Choose(row.answer);
    EXPECT_TRUE(Until([&] { return Current() == row.ending; })) << row.deed << row.ending;
    EXPECT_EQ(The<InterrogationOutcomeSystem>("Court").selectedMovies.size(), 1u);
    GameManager::Instance->PerformHardLoadReset();
    Unload();
  }
}

TEST_F(CourtTest, TheCourtBelievesHonestAnswersWhoeverWasEmptied) {
  struct Person {
    const char *name, *deed;
    int bit;
  };
  // The bits are distinct powers of two, so a counter from 0 to 15 runs through each combination
  // of the four. With 5, which is 1 + 4, Vadod and Rozerer are emptied and Darev and Bonkuling are
  // not.
  const Person questions[][2] = {
      {{"Vadod", "1_1_Deed_Vadod", 1}, {"Darev", "1_2_Deed_Darev", 2}},
      {{"Rozerer", "2_1_Deed_Rozerer", 4}, {"Bonkuling", "2_2_Deed_Bonkuling", 8}}};
  SaveManager& saves = *SaveManager::Instance;
  for (int emptied = 0; emptied < 16; ++emptied) {
    SCOPED_TRACE(emptied);
    saves.ClearProvisionalData();
    // She kept the wings and told the hideout, so either answer to the third question is honest.
    saves.SetKeyValue("1_2_Deed_Promise", 1, provisional);
    saves.SetKeyValue("2_2_Deed_Share", 0, provisional);
    saves.SetKeyValue("3_1_Deed_Dez", emptied % 2, provisional);
    for (const auto& question : questions) {
      for (const Person& person : question)
        saves.SetKeyValue(person.deed, (emptied & person.bit) != 0, provisional);
    }

    Add("Hearing: levels/court/hearing\n");
    The<GameAction>("Hearing/StepUp").Activate();
    FastForward();
    for (const auto& [first, second] : questions)
      Choose(emptied & (first.bit | second.bit) ? Answer::Right : Answer::Left);
    // Parity sets the Dez deed above and divisibility by three sets this answer, so both answers
    // meet both values: 0 and 3 answer Right with the deed at 0 and 1, while 2 and 1 answer Left
    // with the same.
    Choose(emptied % 3 == 0 ? Answer::Right : Answer::Left);

    const auto& record = The<InterrogationOutcomeSystem>("Hearing/Record");
    ASSERT_TRUE(Until([&] { return record.selectedMovies.size() == 3; }));
    for (int index = 0; index < 2; ++index) {
      const auto& [first, second] = questions[index];
      const auto& [outcome, film] =
          std::pair(record.selectedMovies[index].outcome, record.selectedMovies[index].movieName);
      const bool isAny = (emptied & (first.bit | second.bit)) != 0;
      using enum InterrogationOutcomeSystem::SelectedMovie::Outcome;
      EXPECT_EQ(outcome, isAny ? HonestBad : HonestGood);
      // The film may show either person of the question, but its ending must fit that one. With
      // emptied at 1 both Deed_Vadod_Took and Deed_Darev_Gave pass, while the outcome is HonestBad
      // for either.
      const Person& shown = film.find(first.name) != film.npos ? first : second;
      EXPECT_EQ(film, std::string("Deed_") + shown.name + (emptied & shown.bit ? "_Took" : "_Gave"));
    }
    EXPECT_LE(record.hypocriticalAmount, record.maxAllowedHypocritical);
    GameManager::Instance->PerformHardLoadReset();
    Unload();
  }
}

TEST_F(CourtTest, TheCourtGoesOnWhenItsCommentIsCutOff) {
  AllowError("NoSuchFilm");
  File("deeds.records", R"(key: KeyVariable
deed: CommittedAction
  key = deeds/key
  goodValue = false
  badMovieName = NoSuchFilm
)");
  // With isWaiting the comment is cut off while it still waits for her idle animation, otherwise
  // when it is already playing. Either way the court must go on to its ending.
  for (const bool isWaiting : {false, true}) {
    Add(std::string(question) + R"(Honest: talks/Example_Pass
Comment: talks/Example_Noted
Other: talks/Example_Noted
Films: EventAction_OutcomeSystemMoviePlayer outcomeSystem=/Court
Court:
  InterrogationOutcomeSystem honestDialog=/Honest hypocriticalDialog=/Honest
    questionOutcomeList = (goodAnswer=/Talk/Left badAnswer=/Talk/Right committedActions=deeds/deed actionsOnHonestBad=/Comment)
)");
    SaveManager::Instance->SetKeyValue("key", 1, provisional);
    The("Talk").activateWhenConversationCompleted = {The<GameAction>("Films")};
    The("Talk").Activate();
    The("Comment").waitForYsraPlayingIdleAnimation = isWaiting;
    ASSERT_TRUE(Until(IsAsked));
    if (isWaiting) PlayerBehaviour::Instance->characterAnimator->Play("Ysra_push_button");
    Choose(Answer::Right);
    ASSERT_TRUE(Until([] { return The("Comment").IsUnderWay(); }));
    EXPECT_NE(The("Comment").playing, isWaiting);
    The("Other").Activate();
    EXPECT_TRUE(Until([] { return Current() == "Honest"; }));
    GameManager::Instance->PerformHardLoadReset();
    Unload();
  }
}

TEST_F(JudgementTest, EachVerdictFollowsFromItsTotals) {
  using enum GameManager::JudgementResult;
  Add("Judgement: props/talks/judgement\n");
  // The first four rows pin the limits: force tips between 1 and 2, ego between 0 and 1. The last
  // two try far values on both sides. Neighbouring rows expect different verdicts, so a result
  // left over from the row before can't pass.
  const struct {
    int force, ego;
    GameManager::JudgementResult verdict;
  } rows[] = {{1, 0, Caretaker},       {1, 1, Dez},      {2, 0, Ysra}, {2, 1, Zorad},
              {-500, -500, Caretaker}, {500, 500, Zorad}};
  SaveManager& saves = *SaveManager::Instance;
  for (const auto& row : rows) {
    saves.SetKeyValue("Force_Total", row.force, provisional);
    saves.SetKeyValue("Ego_Total", row.ego, provisional);
    The<EventAction>("Judgement").Activate();
    EXPECT_EQ(saves.GetValue("JudgementResult", provisional), int(row.verdict))
        << row.force << " " << row.ego;
  }
}

TEST_F(JudgementTest, ACloseupTakesItsCardAndCanLoseItsColours) {
  Add(R"(Card:
  SpriteRenderer sprite=ui/portrait-ysra
  SpriteColorCorrected
  JudgementCloseup spriteExtension=.
Other: SpriteRenderer sprite=ui/note
)");
  const Ref<Sprite> card = The<SpriteRenderer>("Other").sprite;
  for (const bool isGrey : {false, true}) {
    The<JudgementCloseup>("Card").SetContent(card, isGrey, "id");
    EXPECT_EQ(The<SpriteRenderer>("Card").sprite, card);
    EXPECT_EQ(The<SpriteColorCorrected>("Card").saturation.value == 0, isGrey);
  }
}

}  // namespace
