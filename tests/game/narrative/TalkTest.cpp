#include <functional>

#include "engine/animation/Animator.h"
#include "engine/platform/Platform.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/ContentCheck.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Text.h"
#include "game/core/GameManager.h"
#include "game/core/Manager.h"
#include "game/core/saves/SaveManager.h"
#include "game/narrative/dialogue/AnimationGraph.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/narrative/dialogue/VoiceSource.h"
#include "game/narrative/encounters/InterrogationOutcomeSystem.h"
#include "game/narrative/encounters/Judgement.h"
#include "game/narrative/reader/ReadingUI.h"
#include "game/narrative/thoughts/PlayingThoughtEvent.h"
#include "game/narrative/thoughts/ThoughtText.h"
#include "game/narrative/tutorial/TutorialView.h"
#include "game/narrative/tutorial/Tutorial_Tip.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"
#include "game/rendering/sprites/SpriteBase.h"
#include "game/scripting/actions/story/DialogueActions.h"
#include "game/scripting/keys/KeySelection.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/SoundManager.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/view/ZuviView.h"
#include "tests/support/ContentWorld.h"

using namespace VesperinYsra;

namespace {

using Answer = DialogAnswers::AnswerState;
constexpr auto provisional = KeyValueData::KeyType::Provisional;

/// The real managers and Ysra, and levels with talks that come and go beside them.
class TalkTest : public ContentWorld {
 protected:
  void SetUp() override {
    ContentWorld::SetUp();
    Folders::SetData(folder / "data");
    Background::SetExact(true);
    File("scenes/Stage.scene",
         "Manager: managers/Manager\nYsra: people/Ysra\nCameraRig: camera/CameraRig\n"
         "Ground: at 0 -0.5 BoxCollider2D size=20 1\n");
    Manager::StartGame("Stage");
    Frames(120);
  }

  void Add(const std::string& text) {
    File("scenes/Level.scene", text);
    Scenes::LoadNow("Level", LoadMode::Add);
    Frames();
  }
  static void Unload() {
    const Ref<SceneOperation> unload = Scenes::Unload("Level");
    while (unload && !unload->isDone) Frames();
    Frames();
  }
  template <class T = PlayingDialogEvent>
  static T& The(std::string_view path) {
    return *SceneObject::FindByPath(path)->GetComponent<T>();
  }
  static bool Until(const std::function<bool()>& holds) {
    for (int frame = 0; frame < 1800 && !holds(); ++frame) Frames();
    return holds();
  }
  static GraphicsManager& Overlay() { return *GraphicsManager::Instance; }
  static bool IsLocked() { return PlayerBehaviour::Instance->PlayerMovementLocked(); }
  static bool IsAsked() { return Overlay().dialogAnswers->Active; }
  static std::string Current() {
    const Ref<PlayingDialogEvent> node = DialogManager::Instance->CurrentDialog;
    return node ? node->object->name : "";
  }
  static void Choose(Answer side) {
    ASSERT_TRUE(Until(IsAsked));
    Overlay().dialogAnswers->ChoseAnswer(side);
  }
  static void FastForward() {
    Overlay().skipButtonActivated = true;
    Overlay().ShowSkipButton();
    GameManager::SetTimeScale(3);
  }
  static void ExpectAllGivenBack() {
    EXPECT_FALSE(IsLocked());
    EXPECT_EQ(GameManager::TimeScale(), 1);
    EXPECT_FALSE(IsAsked());
    EXPECT_FALSE(DialogManager::Instance->DialogPlaying());
    EXPECT_FALSE(GameManager::Instance->CurrentPlayingEvent);
    EXPECT_EQ(Current() + Overlay().subtitles->text, "");
  }
};

const char* const question = R"(Talk: talks/Example_Question
  PlayingDialogEvent answer1=(answerDialog=Left) answer2=(answerDialog=Right)
  + Left: talks/Example_Noted
    PlayingDialogEvent startAfter=0.3
  + Right: props/talks/by-script
)";

TEST_F(TalkTest, WhateverCutsATalkOffAtAnyMomentLeavesHerFreeAndTheNextOneWorks) {
  const std::function<void()> cuts[] = {
      Unload,
      [] { The("Talk").object->SetActive(false); },
      [] { The("Talk").StopDialogRecursively(); },
      [] { GameManager::Instance->PerformHardLoadReset(), Unload(); },
  };
  constexpr int answeredAt = 40, frames = 85;  // at triple speed
  for (const auto& cut : cuts) {
    for (int moment = 0; moment < frames; moment += 3) {
      SCOPED_TRACE(testing::Message() << "cut " << &cut - cuts << " at frame " << moment);
      Add(question);
      The("Talk").Activate();
      ASSERT_TRUE(IsLocked());
      FastForward();
      for (int frame = 0; frame < moment; ++frame, Frames()) {
        if (frame == answeredAt) Choose(Answer::Left);
      }
      cut();
      Frames(25);
      ExpectAllGivenBack();
      if (Scenes::Find("Level")) Unload();
      if (HasFailure()) return;
    }
  }
}

TEST_F(TalkTest, ItEndsWhereItsWayHasNoNode) {
  ExpectError("leads to no node");
  Add(R"(Talk: talks/Example_Question
  PlayingDialogEvent answer1=(answerDialog=Branch)
  + Branch: props/talks/branch
    PlayingDialogEvent keyValueChecker=(globalKey=keys/branding) conditionTrueOutcome=Never
    + Never: talks/Example_Noted
  + Off: talks/Example_Noted
)");
  The("Talk/Off").object->SetActive(false);
  int ends = 0;
  The("Talk").ConversationCompleted.Add(&The("Talk"), [&](GameAction&) { ++ends; });
  for (const bool isOff : {false, true}) {
    if (isOff) The("Talk").answer2.answerDialog = The("Talk/Branch").conditionFalseOutcome = The("Talk/Off");
    for (const Answer side : {Answer::Left, Answer::Right}) {
      The("Talk").Activate();
      FastForward();
      Choose(side);
      ExpectAllGivenBack();
    }
  }
  EXPECT_EQ(ends, 4);
}

TEST_F(TalkTest, AnEmptyLeafEndsItAndAnotherTalkMayFollowAtOnce) {
  Add(std::string(question) + "Next: talks/Example_Pass\n");
  The("Talk").Activate();
  Choose(Answer::Right);
  ExpectAllGivenBack();

  The("Talk").activateWhenConversationCompleted = {The("Next")};
  The("Talk").Activate();
  Choose(Answer::Left);
  ASSERT_TRUE(Until([] { return The("Next").playing; }));
  EXPECT_EQ(Current(), "Next");
  EXPECT_TRUE(IsLocked() && DialogManager::Instance->DialogPlaying());
}

TEST_F(TalkTest, ATalkThatIsSwitchedOffTakesItsCutsceneWithIt) {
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
  The("Talk").object->SetActive(false);
  Frames(30);
  ExpectAllGivenBack();
}

TEST_F(TalkTest, AnActivatorTakesANodeOutOfItsHiddenTreeAndWritesItsPresets) {
  File("presets.records", R"(key: KeyVariable
all: KeysAsset
  dialogueKeyValues =
    - dialogueRootId=Other values=[(variable=presets/key value=9)]
    - dialogueRootId=Own values=[(variable=presets/key value=4)]
    - dialogueRootId=Last values=[(variable=presets/key value=7)]
)");
  Add(R"(Hidden: talks/Example_Pass off
  + Inner: talks/Example_Noted
Start: DialogueActivator keysAsset=presets/all dialogEvent=/Hidden/Inner rootID=Own
)");
  SceneObject::FindByPath("Start")->Call("Initialize");
  EXPECT_EQ(SaveManager::Instance->GetValue("key", provisional), 4);
  EXPECT_EQ(Overlay().subtitles->text, "I see.");
  bool hasEnded = false;
  The("Inner").ConversationCompleted.Add(&The("Inner"), [&](GameAction&) { hasEnded = true; });
  ASSERT_TRUE(Until([&] { return hasEnded; }));
  Frames(25);
  ExpectAllGivenBack();
}

TEST_F(TalkTest, ACloneSpeaksAndAsksWithTheWordsOfItsSource) {
  Add(R"(Source: talks/Example_Question
  PlayingDialogEvent clones=/Clone
Clone: talks/Example_Question
  PlayingDialogEvent dialogueCopySource=/Source
)");
  The("Clone").Activate();
  EXPECT_EQ(Overlay().subtitles->text, "Did you?");
  LocalizationManager::Instance->ChooseLanguage("German");
  Frames(2);
  EXPECT_EQ(Overlay().subtitles->text, "Hast du?");
  ASSERT_TRUE(Until(IsAsked));
  EXPECT_EQ(Overlay().dialogAnswers->answerTextLeft->text, "Nein.");
}

TEST_F(TalkTest, SomebodyWhoGoesLeavesHisLinesToTheNextOfHisName) {
  Add("Near:\n  AudioProperties\n  VoiceSource character=Dez\nFar:\n  AudioProperties\n  VoiceSource "
      "character=Dez\n");
  const auto speaker = [] { return DialogManager::Instance->GetSpeaker("Dez")->object->name; };
  EXPECT_EQ(speaker(), "Near");
  The<VoiceSource>("Near").object->SetActive(false);
  EXPECT_EQ(speaker(), "Far");
  The<VoiceSource>("Near").object->SetActive(true);
  EXPECT_EQ(speaker(), "Near");
  The<VoiceSource>("Far").Activate(true);
  EXPECT_EQ(speaker(), "Far");
  Destroy(Ref<SceneObject>(The<VoiceSource>("Far").object));
  Frames();
  EXPECT_EQ(speaker(), "Near");
}

TEST_F(TalkTest, ALineInPassingWaitsWithItsVoiceWhileSheReads) {
  Add("Passing: talks/Example_No\n  PlayingDialogEvent lockMovement=false\nLetter: props/diary/document\n");
  const auto isHeard = [] { return Sound::IsPlaying("Play_Example_No_1", SoundManager::Instance->object); };
  ReadingUI& reader = The<ReadingUI>("Letter/Reader");
  The("Passing").Activate();
  Frames(60);
  reader.StartReading(&The<Reading>("Letter/Reader/Pile"));
  Frames(600);
  reader.StopReading();
  Frames();
  EXPECT_NE(Overlay().subtitles->text, "");
  EXPECT_TRUE(isHeard());
  ASSERT_TRUE(Until([] { return !The("Passing").playing; }));
  Frames(2);
  EXPECT_FALSE(isHeard());
}

TEST_F(TalkTest, WhatFollowsATalkThatIsCutOffDoesNotSpeakIntoTheNext) {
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

TEST_F(TalkTest, ALineInPassingWaitsForTheEndOfATalkThatHoldsHer) {
  for (const bool isInPause : {false, true}) {
    Add(R"(Talk: talks/Example_Pass
  PlayingDialogEvent activateWhenCompleted=Next
  + Next: talks/Example_Pass
    PlayingDialogEvent startAfter=1
Remark: talks/Example_Pass
  PlayingDialogEvent lockMovement=false
)");
    int ends = 0;
    The("Talk").ConversationCompleted.Add(&The("Talk"), [&](GameAction&) { ++ends; });
    The("Talk").Activate();
    Frames(10);
    if (isInPause) ASSERT_TRUE(Until([] { return !The("Talk").playing; }));
    The("Remark").Activate();
    ASSERT_TRUE(Until([] { return The("Remark").playing; }));
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(IsLocked());
    Unload();
  }
}

TEST_F(TalkTest, WhoeverCutsATalkOutOfAChainSheGetsBackWhatTheChainTook) {
  const std::function<void()> cuts[] = {
      [] { The("Other").Activate(); },
      [] { The<EventAction>("Stop").Activate(); },
      [] { The("Talk").object->SetActive(false); },
      Unload,
  };
  constexpr int moments[] = {0, 10, 30, 40, 60};  // at triple speed: said, asked, answered
  for (const char* freeing : {"activateWhenCompleted", "activateWhenConversationCompleted"}) {
    const bool isAtLeaf = std::string_view(freeing) == "activateWhenCompleted";
    for (const auto& cut : cuts) {
      for (const int moment : moments) {
        SCOPED_TRACE(testing::Message() << freeing << " cut " << &cut - cuts << " at frame " << moment);
        Add(std::string("Lock: EventAction_EnableDisableCharacterMovement activateWhenCompleted=/Talk\n") +
            question + R"(Free: EventAction_EnableDisableCharacterMovement enableControl=true
Stop: EventAction_StopDialogue dialogObject=/Talk
Other: talks/Example_Pass
)");
        (isAtLeaf ? The("Talk/Left").activateWhenCompleted
                  : The("Talk").activateWhenConversationCompleted) = {The<GameAction>("Free")};
        The<GameAction>("Lock").Activate();
        FastForward();
        for (int frame = 0; frame < moment; ++frame, Frames()) {
          if (frame == 35) Choose(Answer::Left);
        }
        ASSERT_TRUE(PlayerBehaviour::Instance->movementLocked);
        cut();
        ASSERT_TRUE(Until([] { return !IsLocked(); }));
        Frames(25);
        ExpectAllGivenBack();
        if (Scenes::Find("Level")) Unload();
      }
    }
  }
}

/// Before its first word, said, asked, answered (at triple speed).
constexpr int momentsOfTalk[] = {0, 10, 30, 40, 60};

TEST_F(TalkTest, WhoWaitsForTheEndOfATalkGoesOnWhereverItIsCutOff) {
  const std::function<void()> cuts[] = {
      [] { The("Other").Activate(); },
      [] { The<EventAction>("Stop").Activate(); },
      [] { The("Talk").object->SetActive(false); },
      [] { Destroy(Ref<SceneObject>(The("Talk").object)); },
      Unload,
  };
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
        FastForward();
        for (int frame = 0; frame < moment; ++frame, Frames()) {
          if (frame == 35) Choose(Answer::Left);
        }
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

TEST_F(TalkTest, WhatFollowsAStateWhoseTalkIsCutOffStillHoldsHer) {
  Add(std::string(question) +
      R"(Lock: EventAction_EnableDisableCharacterMovement gameStatesOnComplete=(stateMachine=/Flow)
Flow: GameStateMachine states=Talking
  Talking: GameState actions=(type=Activate targetObject=/Talk) completingGameAction=/Talk gameActionsOnComplete=/Film
Film: EventAction_SelfComplete startAfter=1 activateWhenCompleted=/Free
Free: EventAction_EnableDisableCharacterMovement enableControl=true
Stop: EventAction_StopDialogue startAfter=0.2 dialogObject=/Talk
)");
  The<GameAction>("Lock").Activate();
  The<GameAction>("Stop").Activate();
  ASSERT_TRUE(Until([] { return The<GameAction>("Film").IsUnderWay(); }));
  Frames(50);
  EXPECT_TRUE(IsLocked());
  EXPECT_TRUE(Until([] { return !IsLocked(); }));
}

TEST_F(TalkTest, AListGoesOnBehindTheTalkThatCutItsOwnOff) {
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
      for (const Ref<PlayingDialogEvent>& node : SceneObject::FindAll<PlayingDialogEvent>())
        node->lockMovement = isLocked;
      The<GameAction>("Lock").Activate();
      std::string order;
      const auto follow = [&] {
        const std::string name = Current() == "Last" ? "Other" : Current();
        if (!name.empty() && !order.ends_with(name + " ")) order += name + " ";
        return !PlayerBehaviour::Instance->movementLocked && !DialogManager::Instance->DialogPlaying();
      };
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

TEST_F(TalkTest, AListWithoutATalkThatCanBeHeardHoldsNobodyUp) {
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

TEST_F(TalkTest, ATalkThatIsReplacedByItsOwnNextNodeCutsNoChain) {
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

TEST_F(TalkTest, ATalkThatIsReplacedBeforeItsFirstWordStaysSilent) {
  for (const bool waitsForHer : {false, true}) {
    SCOPED_TRACE(waitsForHer);
    Add("First: talks/Example_Pass\nNext: talks/Example_No\n");
    PlayingDialogEvent& first = The("First");
    first.waitForYsraPlayingIdleAnimation = waitsForHer;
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

TEST_F(TalkTest, ListsPlayOrOfferTheirTalksInTurn) {
  const std::string talks = "W: talks/Example_Pass\nA: talks/Example_Pass\nB: talks/Example_Pass\n";
  Add(talks +
      "List: EventAction_DialogueList triggerDialogue=true autoPlay=true warmUpDialogues=/W dialogues=/A, "
      "/B\n");
  bool isDone = false;
  The<GameAction>("List").ActionIsDone.Add(&The("A"), [&](GameAction&) { isDone = true; });
  std::string order;
  ASSERT_TRUE(Until([&] {
    if (!order.ends_with(Current())) order += Current();
    return isDone;
  }));
  EXPECT_EQ(order, "WAB");
  Unload();

  Add(talks + "List: EventAction_DialogueList isLoop=true dialogues=/A, /A, /B\n");
  for (const char* offered : {"A", "A", "B", "A"}) {
    EXPECT_NE(The("A").IsActiveAndEnabled(), The("B").IsActiveAndEnabled());
    The(offered).Activate();
    ASSERT_EQ(Current(), offered);
    ASSERT_TRUE(Until([] { return !IsLocked(); }));
  }
}

// --- What overlaps

TEST_F(TalkTest, SomebodyMayGrowImpatientWhileHisQuestionWaits) {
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

TEST_F(TalkTest, AQuestionThatWasLeftOpenIsNotAnsweredWithTheNextOne) {
  Add(R"(First: talks/Example_Question
  PlayingDialogEvent lockMovement=false answer1=(answerDialog=Old) answer2=(answerDialog=Old)
  + Old: talks/Example_Noted
Second: talks/Example_Question
  PlayingDialogEvent answer1=(answerDialog=New) answer2=(answerDialog=New)
  + New: talks/Example_Noted
)");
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

TEST_F(TalkTest, ALineInPassingTakesNoQuestionAway) {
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
  Frames(30);
  EXPECT_TRUE(IsAsked() && !IsLocked());
  Choose(Answer::Left);
  ASSERT_TRUE(Until([] { return The("Remark").playing; }));
  EXPECT_EQ(ends, 1);
}

TEST_F(TalkTest, AConversationEndsWhereNoNodeCanFollow) {
  const struct {
    const char* next;
    bool isSwitchedOff;
  } rows[] = {{"oneShot=true", false}, {"startAfter=0.1", true}};
  for (const auto& row : rows) {
    SCOPED_TRACE(row.next);
    Add(std::string("Talk: talks/Example_Pass\n  PlayingDialogEvent activateWhenCompleted=Next\n"
                    "  + Next: talks/Example_Pass\n    PlayingDialogEvent ") +
        row.next + "\n");
    int ends = 0;
    The("Talk").ConversationCompleted.Add(&The("Talk"), [&](GameAction&) { ++ends; });
    for (int times = 1; times <= 3; ++times) {
      The("Talk").Activate();
      ASSERT_TRUE(Until([&] { return ends == times; }));
      Frames(25);
      EXPECT_EQ(ends, times);
      ExpectAllGivenBack();
      if (row.isSwitchedOff) The("Talk/Next").object->SetActive(false);
    }
    Unload();
  }
}

TEST_F(TalkTest, StoppingAnotherTalkLeavesTheQuestionOpen) {
  Add(std::string(question) + "Other: talks/Example_No\n");
  The("Talk").Activate();
  ASSERT_TRUE(Until(IsAsked));
  The("Other").StopDialogRecursively();
  EXPECT_TRUE(IsAsked() && IsLocked());
  The("Talk").StopDialogRecursively();
  ExpectAllGivenBack();
}

TEST_F(TalkTest, TheLastOfThoseWhoHoldHerGivesHerBack) {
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
    const auto isOver = [](const Ref<PlayingEvent>& event) {
      const Ref<PlayingDialogEvent> talk = event.As<PlayingDialogEvent>();
      return talk ? !talk->playing : !event->objectIsActive;
    };
    first->Activate();
    ASSERT_TRUE(Until([&] { return !isOver(second); }));
    const Ref<PlayingEvent> shorter = row.firstEndsFirst ? first : second;
    const Ref<PlayingEvent> longer = row.firstEndsFirst ? second : first;
    ASSERT_TRUE(Until([&] { return isOver(shorter); }));
    Frames(2);
    ASSERT_FALSE(isOver(longer));
    EXPECT_TRUE(IsLocked());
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

TEST_F(TalkTest, TheEndOfAConversationReleasesWhatAnyOfItsNodesHeld) {
  Add(R"(Talk: talks/Example_Pass
  PlayingDialogEvent activateWhenCompleted=Last
  + Last: talks/Example_Pass
    PlayingDialogEvent lockMovement=false
)");
  The("Talk").Activate();
  ASSERT_TRUE(Until([] { return The("Talk/Last").playing; }));
  EXPECT_TRUE(IsLocked());
  ASSERT_TRUE(Until([] { return !The("Talk/Last").playing; }));
  Frames(25);
  ExpectAllGivenBack();
}

TEST_F(TalkTest, InTheWindATalkDoesNotWaitForHerToStandAsElsewhere) {
  Add("Talk: talks/Example_Pass\n  PlayingDialogEvent waitForYsraPlayingIdleAnimation=true\n");
  PlayerBehaviour::Instance->characterAnimator->SetBool("WindMovement", true);
  Frames(30);
  The("Talk").Activate();
  EXPECT_TRUE(Until([] { return The("Talk").playing; }));
}

TEST_F(TalkTest, TheGestureTipGoesWithTheConversation) {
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
  ASSERT_TRUE(Until([] { return The("Pass").playing; }));
  ASSERT_TRUE(Until([] { return !The("Pass").playing; }));
  EXPECT_EQ(tip, "");
}

TEST_F(TalkTest, InDisguiseTheTipWaitsForHerToComeBack) {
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

TEST_F(TalkTest, InDisguiseSheIsNotHeldByATalkThatIsCutOff) {
  const std::function<void()> cuts[] = {
      [] { The("Other").Activate(); },
      [] { The("Says").object->SetActive(false); },
      [] { Destroy(Ref<SceneObject>(The("Says").object)); },
  };
  for (const auto& cut : cuts) {
    for (const bool isLast : {false, true}) {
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

TEST_F(TalkTest, TheTipForTheAnswersGoesWithTheQuestion) {
  Add(std::string(question) +
      "Tip: Tutorial_ChooseReply dialog=/Talk tutorialObjectName=TutorialUI_Gesture\nOther: "
      "talks/Example_Pass\n");
  The("Talk").Activate();
  ASSERT_TRUE(Until(IsAsked));
  The<Tutorial_Tip>("Tip").Show();
  Frames(2);
  EXPECT_TRUE(The<Tutorial_Tip>("Tip").IsCurrent());
  The("Other").Activate();
  Frames(2);
  EXPECT_FALSE(The<Tutorial_Tip>("Tip").IsCurrent());
}

TEST_F(TalkTest, TheZuviStaysOutOfSightUntilTheLastOfWhatFollows) {
  Add(R"(Talk: talks/Example_Pass
  PlayingDialogEvent activateWhenCompleted=/Thought
Thought: PlayingThoughtEvent activateWhenCompleted=/Last
Last: talks/Example_Pass
)");
  PlayerBehaviour::Instance->zuvi->active = true;
  const bool& isThere = Overlay().zuviView->isEnabled;
  The("Talk").Activate();
  ASSERT_TRUE(Until([] { return Overlay().thoughtText->ShowingText; }));
  Frames(2);
  EXPECT_FALSE(isThere);
  ASSERT_TRUE(Until([] { return The("Last").playing; }));
  EXPECT_FALSE(isThere);
  EXPECT_TRUE(Until([&] { return isThere; }));
}

TEST_F(TalkTest, AThoughtInTheMiddleOfATalkLeavesHerToTheTalk) {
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
  EXPECT_TRUE(IsLocked());
  Choose(Answer::Left);
  ASSERT_TRUE(Until([] { return !DialogManager::Instance->DialogPlaying(); }));
  Frames(25);
  ExpectAllGivenBack();
}

TEST_F(TalkTest, AThoughtGoesOnInTheLanguageThatIsChosenMeanwhile) {
  Add("Example_Window: props/talks/thought\n");
  The<PlayingEvent>("Example_Window").Activate();
  const ThoughtText& box = *Overlay().thoughtText;
  ASSERT_TRUE(Until([&] { return box.currentLine == 1 && !box.changingText; }));
  GameManager::Instance->InPauseMenu = true;
  Frames();
  LocalizationManager::Instance->ChooseLanguage("German");
  Frames();
  GameManager::Instance->InPauseMenu = false;
  EXPECT_TRUE(box.currentTextObject->text.starts_with("Die Lampen")) << box.currentTextObject->text;
}

TEST_F(TalkTest, AThoughtThatBeginsWhileTheLastOneClosesKeepsItsLock) {
  Add(R"(Empty: PlayingThoughtEvent
Example_Window: props/talks/thought
Picture: EventAction_ShowFullScreenImage image=ui/note thought=/Example_Window
)");
  const ThoughtText& box = *Overlay().thoughtText;
  The<PlayingEvent>("Empty").Activate();
  ASSERT_TRUE(Until([&] { return !box.ShowingText; }));
  The<EventAction>("Picture").Activate();
  EXPECT_FALSE(The<PlayingEvent>("Empty").objectIsActive);
  Frames(90);
  EXPECT_TRUE(IsLocked() && box.ShowingText && Overlay().fullScreenImage->IsActiveAndEnabled());
  Unload();
  EXPECT_FALSE(box.displayingThought || Overlay().fullScreenImage->IsActiveAndEnabled());
  EXPECT_TRUE(Overlay().subtitles->IsActiveAndEnabled());
  ExpectAllGivenBack();
}

TEST_F(TalkTest, AFilmGivesHerBackAtItsEndAndWithItsLevel) {
  for (const bool loops : {false, true}) {
    Add(std::string(
            "Film: PlayingMovieEvent movieName=Intro_final_Part2 lockMovement=true lockCamera=true loop=") +
        (loops ? "true\n" : "false\n"));
    The<PlayingEvent>("Film").Activate();
    Frames(10);
    EXPECT_TRUE(IsLocked());
    loops ? Unload() : Overlay().StopMovie();
    Frames(2);
    ExpectAllGivenBack();
    if (!loops) Unload();
  }
}

TEST_F(TalkTest, AFilmPlaysOnAnImageThatMayGoAwayUnderIt) {
  ExpectError("Cannot play movie!");
  Add(R"(Screen:
  RectTransform
  RawImage off
Film: PlayingMovieEvent movieName=Intro_final_Part2 lockMovement=true targetImageObject=/Screen
Wrong: PlayingMovieEvent movieName=Intro_final_Part2 lockMovement=true targetImageObject=/Film
)");
  The<PlayingEvent>("Wrong").Activate();
  ExpectAllGivenBack();

  MoviePlayer& films = *Overlay().moviePlayer;
  for (const bool goesAway : {false, true}) {
    The<PlayingEvent>("Film").Activate();
    ASSERT_TRUE(Until([] { return The<RawImage>("Screen").IsEnabled(); }));
    EXPECT_TRUE(IsLocked() && The<RawImage>("Screen").texture && !films.isPlayingFullScreen());
    if (goesAway) Unload();
    ASSERT_TRUE(Until([&] { return !films.isPlaying; }));
    Frames(2);
    ExpectAllGivenBack();
    EXPECT_TRUE(goesAway || !The<RawImage>("Screen").IsEnabled());
  }
}

TEST_F(TalkTest, TheCourtCountsLiesInEachPlayThrough) {
  AllowError("NoSuchFilm");
  File("deeds.records", R"(key: KeyVariable
deed: CommittedAction
  key = deeds/key
  goodValue = false
  goodMovieName = NoSuchFilm
  badMovieName = NoSuchFilm
)");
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

TEST_F(TalkTest, TheCourtBelievesHonestAnswersWhoeverWasEmptied) {
  struct Person {
    const char *name, *deed;
    int bit;
  };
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
      const Person& shown = film.find(first.name) != film.npos ? first : second;
      EXPECT_EQ(film, std::string("Deed_") + shown.name + (emptied & shown.bit ? "_Took" : "_Gave"));
    }
    EXPECT_LE(record.hypocriticalAmount, record.maxAllowedHypocritical);
    GameManager::Instance->PerformHardLoadReset();
    Unload();
  }
}

TEST_F(TalkTest, TheCourtGoesOnWhenItsCommentIsCutOff) {
  AllowError("NoSuchFilm");
  File("deeds.records", R"(key: KeyVariable
deed: CommittedAction
  key = deeds/key
  goodValue = false
  badMovieName = NoSuchFilm
)");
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

TEST_F(TalkTest, EachVerdictFollowsFromItsTotals) {
  using enum GameManager::JudgementResult;
  Add("Judgement: props/talks/judgement\n");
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

TEST_F(TalkTest, ACloseupTakesItsCardAndCanLoseItsColours) {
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

TEST_F(TalkTest, ACategoryWeighsTheKeysThatHaveTheirValue) {
  GameFlow::KeyVariable set, negative, missing;
  set.variableName = "set";
  negative.variableName = "negative";
  missing.variableName = "missing";
  SaveManager::Instance->SetKeyValue("set", 2, provisional);
  SaveManager::Instance->SetKeyValue("negative", -1, provisional);
  GameFlow::GlobalVariableCategory category;
  category.variables = {{set, true, 1}, {set, false, 2}, {negative, true, 4}, {missing, false, 8}};
  EXPECT_EQ(category.CalculateTotalValue(), 9);
}

TEST_F(TalkTest, OfEqualKeysTheFirstIsSelected) {
  File("three.records", "a: KeyVariable\nb: KeyVariable\nc: KeyVariable\n");
  for (const auto& [key, value] : {std::pair{"a", 3}, {"b", 7}, {"c", 7}})
    SaveManager::Instance->SetKeyValue(key, value, provisional);
  for (const auto& [criteria, chosen] : {std::pair{"Maximum", "b"}, {"Minimum", "a"}}) {
    std::string text = std::string("Select:\n  EventAction_SelectKeyValue selectionCriteria=") + criteria +
                       "\n    keyValues =\n";
    for (const std::string key : {"a", "b", "c"})
      text +=
          "      - keyValue=(globalKey=three/" + key + ") resolution=(gameActionsOnComplete=/" + key + ")\n";
    Add(text + "a: talks/Example_Pass\nb: talks/Example_Pass\nc: talks/Example_Pass\n");
    The<EventAction>("Select").Activate();
    EXPECT_EQ(Current(), chosen);
    Unload();
  }
}

TEST(AnimationGraphTest, NoWayLeadsThroughALoop) {
  AnimationGraphState start, loop, step, longer, end;
  loop.isLooping = true;
  start.connections = {loop, step};
  loop.connections = longer.connections = {end};
  step.connections = {longer};
  using Path = std::vector<Ref<AnimationGraphState>>;
  EXPECT_EQ(AnimationGraph::FindPath(start, end), (Path{step, longer, end}));
  EXPECT_EQ(AnimationGraph::FindPath(start, loop), Path{loop});
  EXPECT_EQ(AnimationGraph::FindPath(start, start), Path{});
  EXPECT_EQ(AnimationGraph::FindPath(end, start), Path{});
}

using TalkCheckTest = ContentWorld;

TEST_F(TalkCheckTest, NamesWhatATalkLacks) {
  File("AssetBundles/languages/german/Dialogs_German.xml",
       "<Dialogs><Row><GroupID>Example_Pass</GroupID><LineID>Example_Pass_1</LineID><Text/></Row></Dialogs>");
  File("scenes/Faults.scene", R"(Asks: talks/Example_Question
Mute: talks/Example_Pass
  PlayingDialogEvent clones=/Copy
    dialogs = (id=Example_Pass_1 audioFilename=Nothing subtitles=[(durationOnScreen=1)])
Copy: props/talks/by-script
Nameless: props/talks/thought
)");
  std::string all;
  for (const std::string& mistake : ContentCheck::Run({"scenes/Faults.scene"})) all += mistake + "\n";
  for (const char* named : {"\"Example_Pass_1\" lacks text in German", "Nothing.ogg is missing",
                            "left answer leads nowhere", "fewer lines", "no thought in English"}) {
    EXPECT_NE(all.find(named), std::string::npos) << named << " in\n" << all;
  }
}

TEST_F(TalkTest, AListThatWasSwitchedOffDuringATalkGoesOnWithTheNext) {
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
    EXPECT_EQ(Current(), plays ? "B" : "");
    EXPECT_TRUE(The("B").IsActiveAndEnabled());
    Unload();
  }
}

}  // namespace
