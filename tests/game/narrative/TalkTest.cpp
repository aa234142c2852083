/*
 * Plays small talks in a test world and checks which node follows, who speaks, what is shown and
 * when the conversation counts as ended. Most tests write a scene as text, change a node or two by
 * hand, activate the first node and step frames until a condition holds. Many finish with
 * ExpectAllGivenBack, often 25 frames after the end, so that a lock still held by some node shows
 * up. The last two tests need no talk to run: one reads the mistakes found by the content checker,
 * the other searches a graph of animation states.
 */
#include "engine/animation/Animator.h"
#include "engine/input/TestDevices.h"
#include "engine/scene/ContentCheck.h"
#include "game/narrative/dialogue/AnimationGraph.h"
#include "game/narrative/dialogue/VoiceSource.h"
#include "game/narrative/tutorial/Tutorial_Tip.h"
#include "game/scripting/actions/input/InputActions.h"
#include "game/services/localization/LocalizationManager.h"
#include "tests/support/TalkWorld.h"

using namespace VesperinYsra;

namespace {

using TalkTest = TalkWorld;

TEST_F(TalkTest, ItEndsWhereItsWayHasNoNode) {
  // The error is announced before the scene is loaded, since the talks below are meant to run into
  // it.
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
  // The first round keeps the outcomes as loaded. The second points both the right answer and the
  // false outcome of Branch to Off, a node that exists but is switched off. Two rounds with two
  // answers each make the 4 ends expected below.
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

  // The same question now ends with a follower. The lock must be held while Next plays, although
  // the end of the first conversation gives its own lock back.
  The("Talk").activateWhenConversationCompleted = {The("Next")};
  The("Talk").Activate();
  Choose(Answer::Left);
  ASSERT_TRUE(Until([] { return The("Next").playing; }));
  EXPECT_EQ(Current(), "Next");
  EXPECT_TRUE(IsLocked() && DialogManager::Instance->DialogPlaying());
}

TEST_F(TalkTest, AConversationEndsWhereNoNodeCanFollow) {
  // Three ways to make the following node unusable. Each is tried on a node below Talk and on one
  // at the root, as the two may be tied to the conversation differently.
  const std::pair<const char*, std::function<void(PlayingDialogEvent&)>> mishaps[] = {
      {"used up", [](PlayingDialogEvent& next) { next.Deactivate(); }},
      {"switched off", [](PlayingDialogEvent& next) { next.object->SetActive(false); }},
      {"destroyed", [](PlayingDialogEvent& next) { Destroy(Ref<SceneObject>(next.object)); }},
  };
  for (const auto& [name, happen] : mishaps) {
    for (const char* next : {"Talk/Next", "Next"}) {
      SCOPED_TRACE(testing::Message() << next << " is " << name);
      // The indented "+ " makes Next a child of Talk; without it Next is a root object of its own.
      const bool isBelow = std::string_view(next) != "Next";
      Add(std::string("Talk: talks/Example_Pass\n  PlayingDialogEvent activateWhenCompleted=/") + next +
          (isBelow ? "\n  + " : "\n") + "Next: talks/Example_Pass\n");
      int ends = 0;
      The("Talk").ConversationCompleted.Add(&The("Talk"), [&](GameAction&) { ++ends; });
      for (int times = 1; times <= 3; ++times) {
        The("Talk").Activate();
        // The first run shows the normal course. In the second the node is lost while Talk is
        // already under way, and in the third it is missing from the start. It is looked up in the
        // second run alone, because a destroyed node could not be found again in the third.
        if (times == 2) happen(The(next));
        ASSERT_TRUE(Until([&] { return ends == times && !IsLocked(); }));
        // Leaves time for a second ending, which the count after it would reveal.
        Frames(25);
        EXPECT_EQ(ends, times);
        ExpectAllGivenBack();
      }
      Unload();
    }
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
  // Last asks for no lock itself, so the one still in force comes from Talk, whose own line is
  // over.
  EXPECT_TRUE(IsLocked());
  ASSERT_TRUE(Until([] { return !The("Talk/Last").playing; }));
  Frames(25);
  ExpectAllGivenBack();
}

TEST_F(TalkTest, InTheWindATalkDoesNotWaitForHerToStandAsElsewhere) {
  Add("Talk: talks/Example_Pass\n  PlayingDialogEvent waitForYsraPlayingIdleAnimation=true\n");
  // Set on the animator directly, so no wind is needed in the scene. The frames after it let the
  // animator take up the change before the talk asks about her stance.
  PlayerBehaviour::Instance->characterAnimator->SetBool("WindMovement", true);
  Frames(30);
  The("Talk").Activate();
  EXPECT_TRUE(Until([] { return The("Talk").playing; }));
}

TEST_F(TalkTest, ATalkThatWaitsForHerToStandBeginsWhenSheHasStoppedOrWhereSheCannotStand) {
  TestDevices input;
  input.Use(TestDevices::Kind::Keyboard);
  Add("Talk: talks/Example_Pass\n  PlayingDialogEvent waitForYsraPlayingIdleAnimation=true\n"
      "Ladder: props/traversal/ladder at 6 0\nWall: at -8 2 BoxCollider2D size=1 4\n");
  PlayerBehaviour& ysra = *PlayerBehaviour::Instance;
  // The rows share one world and build on each other: she walks right, runs left, and then keeps
  // running left until she meets the wall at -8, which is why the last row takes 300 frames.
  const struct {
    const char* what;
    bool walks;
    float way;
    int frames;
  } rows[] = {{"walking", true, 1, 80}, {"running", false, -1, 80}, {"pushing a wall", false, -1, 300}};
  for (const auto& row : rows) {
    SCOPED_TRACE(row.what);
    input.Push("Horizontal", row.way);
    if (row.walks) input.Hold("Walk");
    Frames(row.frames);
    // The direction is still held down here. The talk has to bring her to a stand by itself, as
    // the input is let go only after it has begun.
    The("Talk").Activate();
    ASSERT_TRUE(Until([] { return The("Talk").playing; }));
    EXPECT_EQ(std::string(ysra.characterAnimator->StateName()), "Ysra_idle_alert");
    input.LetGoOfAll();
    ASSERT_TRUE(Until([] { return !IsLocked(); }));
  }
  ysra.transform->SetPosition({5.7f, 0, 0});
  Frames(20);
  input.Push("Vertical", 1);
  const auto isOnLadder = [&] { return ysra.movementState == Character::CharacterMovementState::Climbing; };
  // Waits until she is well off the ground, because the talk must begin in the middle of the
  // climb, where no standing pose can be reached.
  ASSERT_TRUE(Until([&] { return isOnLadder() && ysra.transform->Position().y > 1; }));
  input.LetGoOfAll();
  The("Talk").Activate();
  EXPECT_TRUE(Until([] { return The("Talk").playing; }));
  EXPECT_TRUE(isOnLadder());
}

TEST_F(TalkTest, APressThatAnswersDoesNotGoOnWithTheCutscene) {
  TestDevices input;
  input.Use(TestDevices::Kind::Keyboard);
  // Question and Button listen to the same Interact press, which is the conflict being tested.
  Add(std::string(question) + "Button: EventAction_InputReceiver input=Interact\n");
  const auto& button = The<EventAction_InputReceiver>("Button");
  The("Talk").Activate();
  The<GameAction>("Button").Activate();
  ASSERT_TRUE(Until(IsAsked));
  // Leans to the left answer, and the 30 frames give the choice time to settle before it is
  // confirmed.
  input.Push("Horizontal", -1);
  Frames(30);
  input.Press("Interact");
  ASSERT_TRUE(Until([] { return The("Talk/Left").playing; }));
  // The first press was spent on the answer, so the receiver is still waiting. The second press,
  // with no question open, is the one that completes it.
  EXPECT_TRUE(button.activated);
  input.Press("Interact");
  Frames(5);
  EXPECT_FALSE(button.activated);
  EXPECT_TRUE(IsLocked());
}

TEST_F(TalkTest, AnActivatorTakesANodeOutOfItsHiddenTreeAndWritesItsPresets) {
  // Own stands between two other entries for the same variable. Reading 4 shows that the entry was
  // found by its root, since taking the first would give 9 and taking the last 7.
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
  // Calls the start-up step by name, so that the value and the subtitle can be checked without a
  // frame in between.
  SceneObject::FindByPath("Start")->Call("Initialize");
  EXPECT_EQ(SaveManager::Instance->GetValue("key", provisional), 4);
  EXPECT_EQ(Overlay().subtitles->text, "I see.");
  bool hasEnded = false;
  // Inner is now found at the root and no longer under Hidden. Had it stayed below its
  // switched-off parent, it could not be active.
  The("Inner").ConversationCompleted.Add(&The("Inner"), [&](GameAction&) { hasEnded = true; });
  ASSERT_TRUE(Until([&] { return hasEnded; }));
  Frames(25);
  ExpectAllGivenBack();
}

TEST_F(TalkTest, ACloneSpeaksAndAsksWithTheWordsOfItsSource) {
  // The two nodes name each other, Source through clones and Clone through dialogueCopySource.
  Add(R"(Source: talks/Example_Question
  PlayingDialogEvent clones=/Clone
Clone: talks/Example_Question
  PlayingDialogEvent dialogueCopySource=/Source
)");
  The("Clone").Activate();
  EXPECT_EQ(Overlay().subtitles->text, "Did you?");
  // Changed while the line is on screen, so the subtitle already shown has to be replaced and the
  // answers that come later must be in German too.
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
  // Far takes over although Near is still there and was first. When Far is destroyed, the lines
  // fall back to Near.
  The<VoiceSource>("Far").Activate(true);
  EXPECT_EQ(speaker(), "Far");
  Destroy(Ref<SceneObject>(The<VoiceSource>("Far").object));
  Frames();
  EXPECT_EQ(speaker(), "Near");
}

TEST_F(TalkTest, ALineWaitsForNoPartOfACutsceneThatCannotRun) {
  // Four reasons why Bell does not complete. Those with an equals sign are written into the scene
  // as fields of Bell; the other two are brought about by calls after loading.
  for (const char* ring : {"oneShot=true", "inUse=false", "used up", "off"}) {
    SCOPED_TRACE(ring);
    const std::string_view way = ring;
    const bool isField = way.find('=') != way.npos;
    // GoOn waits for Bell and then starts the second line of the talk. If the wait were kept up
    // for a Bell that cannot ring, the talk would never reach its end and the lock would stay.
    Add(R"(Talk: talks/Example_Again
  PlayingDialogEvent eventActionTracks=/Cutscene
Cutscene: EventActionTrack timeChunks=Ring, GoOn
  Ring: EventActionTimeChunk eventActions=/Bell
  GoOn:
    EventActionTimeChunk incomingConnections=[(completingEventActions=/Bell)]
      dialogueLineActivator = (dialogueEvent=/Talk lineID=Example_Again_2)
Bell: EventAction_SelfComplete startAfter=0.1 )" +
        std::string(isField ? ring : "") + "\n");
    if (way == "used up") The<EventAction>("Bell").Deactivate();
    if (way == "off") The<EventAction>("Bell").object->SetActive(false);
    // Twice, because a Bell with oneShot=true may still ring in the first run.
    for (int times = 0; times < 2; ++times) {
      The("Talk").Activate();
      ASSERT_TRUE(Until([] { return !IsLocked(); })) << times;
      Frames(25);
      ExpectAllGivenBack();
    }
    Unload();
  }
}

TEST_F(TalkTest, ASecondBodyOfHersDoesNotSpeakHerLines) {
  Add("Double: people/Ysra at 4 0\n  PlayerBehaviour isClone=true\n");
  Frames(2);
  EXPECT_EQ(DialogManager::Instance->GetSpeaker(VoiceSource::k_ysraName)->object,
            PlayerBehaviour::Instance->object);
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
  // No answer is chosen here. Another talk pushes the question aside, and the tip has to go with
  // it.
  The("Other").Activate();
  Frames(2);
  EXPECT_FALSE(The<Tutorial_Tip>("Tip").IsCurrent());
}

using TalkCheckTest = ContentWorld;

TEST_F(TalkCheckTest, NamesWhatATalkLacks) {
  // An empty Text stands for a line that was never translated.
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
  // Joins the messages into one string, so that neither their order nor further mistakes matter to
  // the search below.
  for (const std::string& mistake : ContentCheck::Run({"scenes/Faults.scene"})) all += mistake + "\n";
  for (const char* named : {"\"Example_Pass_1\" lacks text in German", "Nothing.ogg is missing",
                            "left answer leads nowhere", "fewer lines", "no thought in English"}) {
    EXPECT_NE(all.find(named), std::string::npos) << named << " in\n" << all;
  }
}

TEST(AnimationGraphTest, NoWayLeadsThroughALoop) {
  // The way through loop would be the shorter one, with two steps against three, but a looping
  // state may not be passed through.
  AnimationGraphState start, loop, step, longer, end;
  loop.isLooping = true;
  start.connections = {loop, step};
  loop.connections = longer.connections = {end};
  step.connections = {longer};
  using Path = std::vector<Ref<AnimationGraphState>>;
  EXPECT_EQ(AnimationGraph::FindPath(start, end), (Path{step, longer, end}));
  // A loop may still be the goal. The path leaves out the start and includes the goal.
  EXPECT_EQ(AnimationGraph::FindPath(start, loop), Path{loop});
  // Being there already and having no way both give an empty path.
  EXPECT_EQ(AnimationGraph::FindPath(start, start), Path{});
  EXPECT_EQ(AnimationGraph::FindPath(end, start), Path{});
}

}  // namespace
