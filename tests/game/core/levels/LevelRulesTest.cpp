#include "engine/scene/ContentCheck.h"
#include "game/scripting/progression/ProgressionEvent.h"
#include "tests/support/ContentWorld.h"

using namespace VesperinYsra;

namespace {

/// The game's own content, with a level "Test" in its lists.
class LevelRules : public ContentWorld {
 public:
  void SetUp() override {
    ContentWorld::SetUp();
    File("scenes/build-list", "Test\n");
    File("levels.LevelInfoResources", Catalogue("Test"));
  }
  static std::string Level(const std::string& scene) {
    return "  - sceneAsset=(sceneAssets=[(sceneAssetPath=scenes/" + scene + ".scene)])\n";
  }
  static std::string Catalogue(const std::string& scene) { return "levelInfoList =\n" + Level(scene); }
  /// One a line, without the test's folder.
  std::string Mistakes(const std::string& path, const std::string& text) {
    File(path, text);
    std::string all;
    for (const std::string& mistake : ContentCheck::Run({path})) all += mistake + "\n";
    const std::string prefix = folder.string() + "/";
    for (size_t at; (at = all.find(prefix)) != all.npos;) all.erase(at, prefix.size());
    return all;
  }
  /// Of a level with what each one needs.
  std::string MistakesOfLevel(std::string text) {
    text += "\nStory: ProgressionEventManager\nArea: LevelArea\n";
    if (text.find("people/Ysra") == text.npos) text += "Ysra: people/Ysra\n";
    if (text.find("camera/CameraRig") == text.npos) text += "CameraRig: camera/CameraRig\n";
    return Mistakes("scenes/Test.scene", text);
  }
};

}  // namespace

TEST_F(LevelRules, EachMistakeIsNamedOnceWithItsLine) {
  const struct {
    const char *scene, *place, *mistake;
  } cases[] = {
      // Names
      {"Door: BoxCollider2D isTrigger=true\n SceneChangeLevel isTrigger=true sceneName=Tset",
       "Test.scene:2: ", "no scene \"Tset\""},
      {"Seam:\n BoxCollider2D isTrigger=true\n SceneLoadUnload\n  actions =\n   - sceneName=Test\n   - "
       "sceneName=Gone",
       "Test.scene:6: ", "no scene \"Gone\""},
      {"A: RectTransform\n Canvas\n Text\n LocalizedText id=menu_00x1",
       "Test.scene:4: ", "no text \"menu_00x1\""},
      {"Ysra: people/Ysra\n States:\n  PlayerStateGrounded allowedLookAroundStates=Ysra_idel",
       "Test.scene:3: ", "no animator state \"Ysra_idel\""},
      // Settings of templates
      {"A: props/traversal/ladder at 3 rungs=15", "Test.scene:1: ", "stands behind with"},
      {"A: at 3 props/crate", "Test.scene:1: ", "its template first"},
      {"A: props/hum with sound=Play_Watr_Loop", "used at scenes/Test.scene:1",
       "\"Play_Watr_Loop\"; did you mean"},
      {"A:\n B: props/music with mood=Music_tens", "used at scenes/Test.scene:2", "\"Music_tens\""},
      {"A: props/fog with look=17", "used at scenes/Test.scene:1", "no look 17"},
      {"A: props/hum with far=wide", "used at scenes/Test.scene:1", "wide"},
      {"A: props/dust with count=2000000000", "used at scenes/Test.scene:1", "2000000000 particles"},
      {"A: props/diary/goal with name=1_1_Drk", "used at scenes/Test.scene:1",
       "no diary page \"1_1_Drk\"; did you mean 1_1_Dark?"},
      {"A: props/tips/place with words=Stirs", "used at scenes/Test.scene:1",
       "no tip \"TutorialUI_Stirs\"; did you mean TutorialUI_Stairs?"},
      {"Story:\n 1_1_Drk: StoryPage", "Test.scene:2: ", "no sound event \"Play_1_1_Drk\""},
      {"A: BoxCollider2D isTrigger=true\n PlayingMovieEvent isTrigger=true movieName=Trailr",
       "Test.scene:2: ", "no film \"Trailr\"; did you mean Trailer?"},
      {"A: EventAction_PlayAnimation usePlayer=true animationName=Wavee",
       "Test.scene:1: ", "did you mean Wave?"},
      {"A: Animator machine=SideDor", "Test.scene:1: ", "did you mean SideDoor?"},
      {"A: people/Vadod\n Body: VoiceSource character=Womn", "Test.scene:2: ", "no text \"Womn-LocID\""},
      {"A: props/traversal/ladder with rung=15", "Test.scene:1: ", "did you mean rungs?"},
      // What templates leave open
      {"D: props/doors/front-door", "Test.scene:1: ", "write \"Door_Front connectedDoor=…\" below this line"},
      {"D: props/doors/tunnel", "Test.scene:1: ", "Door_Port_Front connectedDoor=…"},
      {"D: props/doors/side-door Door_Side doorType=Left", "Test.scene:1: ", "Door_Side connectedDoor=…"},
      {"A:\n B: props/lifts/call-button\n  LiftMover lift=/E/Cabin\nE: props/lifts/elevator",
       "Test.scene:2: ", "\"Send: EventAction_MoveElevator elevator=…\""},
      {"P: props/zuvi/platform-target", "Test.scene:1: ", "ZuviTargetPlatform platform=…"},
      {"T: props/tips/area with kind=Stairs", "Test.scene:1: ", "Tutorial_Stairs climbTrigger=…"},
      {"T: props/tips/scripted with kind=ChooseReply", "Test.scene:1: ", "Tutorial_ChooseReply dialog=…"},
      {"T: talks/Example_Pass at 3", "used at scenes/Test.scene:1", "with by=use"},
      {"R: people/Rozerer with base=Walker\n + Round: NPCStatePatrol grid=/W checkpoints=(point=/W/A)\nW:\n "
       "GridNetwork "
       "lines=(through=[A, B])\n A: GridPoint\n B: at 3 GridPoint",
       "used at scenes/Test.scene:1", "GridNPC: it needs its grid"},
      {"H: props/traps/belt-hole", "Test.scene:1: ", "TrapHole conveyorBelt=…"},
      {"H:\n TrapHole", "Test.scene:2: ", "TrapHole: it needs its conveyorBelt"},
      {"A: EventAction_ResetAnimatorTriggers usePlayer=true\nB: EventAction_ResetAnimatorTriggers",
       "Test.scene:2: ", "it needs its animator"},
      {"A: EventAction_NPCStateChange npc=/V\nV: people/Vadod with base=Walker\n GridNPC grid=/W\n"
       "W: GridNetwork lines=(through=[A, B])\n A: GridPoint\n B: at 3 GridPoint",
       "Test.scene:1: ", "it needs its probabilityStates"},
      {"A: EventAction_SceneLoadUnload", "Test.scene:1: ", "it needs its sceneName"},
      {"R: people/Rozerer with base=Walker\n GridNPC grid=/W\n"
       " + Round: NPCStatePatrol grid=/W checkpoints=(point=/W/A), (trigger=true)\n"
       "W: GridNetwork lines=(through=[A, B])\n A: GridPoint\n B: at 3 GridPoint",
       "Test.scene:3: ", "each checkpoint needs its point"},
      {"W: props/traps/watcher", "Test.scene:1: ", "Head/Cone: Trigger_CloneHit actionsOnTrigger=…"},
      {"C: layer InteractableArea BoxCollider2D\n Interactable_PlatformPanel",
       "Test.scene:2: ", "it needs its platform"},
      {"Z: CameraZoneManager\n CameraZoneTriggers:\n  A: BoxCollider2D isTrigger=true\n"
       "   CameraZoneTrigger_Bounds",
       "Test.scene:4: ", "it needs its cameraZone"},
      {"R: BoxCollider2D isTrigger=true\n SoundReverbZone", "Test.scene:2: ", "only on the layer Audio"},
      {"A: EventAction_CameraWaypointSystem waypoints=(name=Roof cameraActions=Move|Zoom "
       "eventData=(zoomAmount=-9 moveSmoothing=true zoomSmoothing=true zoomSmoothCurve=0:0 1:1))",
       "Test.scene:1: ", "\"Roof\" needs a moveSmoothCurve"},
      {"A: props/staging/arrival", "used at scenes/Test.scene:1", "she arrives in no LevelArea"},
      // Values
      {"let roof = 4,5\nA: at 0 {roof}\nB: at 3 {roof}", "Test.scene:1: ", "\"4,5\" is no number"},
      {"A: props/street-lmp", "Test.scene:1: ", "did you mean props/street-lamp?"},
      {"A: at 1 BoxColider2D", "Test.scene:1: ", "did you mean BoxCollider2D?"},
      {"A: SpriteRenderer sprite=street/crat", "Test.scene:1: ", "did you mean street/crate?"},
      {"A: EventAction_Sound_CallEvent w_event=(eventID=Play_Impact) targetObjectType=Player",
       "Test.scene:1: ", "write w_event=(targetObjectType=…)"},
      {"A: SpriteRenderer color=nigth", "Test.scene:1: ", "did you mean night?"},
      {"A: EventAction_SetKeyValue keyValueSetter=(globalKey=keys/brandin)",
       "Test.scene:1: ", "did you mean keys/branding?"},
      {"A: EventAction_CheckKeyValue keyValueChecker=(globalKey=keys/verdict value=2)",
       "Test.scene:1: ", "without condition=IsEqualToValue"},
      {"A: EventAction_ZoomCamera targetZoom=-200", "Test.scene:1: ", "playerYOffset"},
      {"A: CameraZone_DynamicZoom_Target", "Test.scene:1: ", "xScreenOffset"},
      {"A: CameraZone_DynamicZoom_Target xScreenOffset=0 yScreenOffset=-0.6",
       "Test.scene:1: ", "yScreenOffset"},
      // References
      {"Ysra: people/Ysra\nA: EventAction_EnableDisableObjects objects=/Ysra", "Test.scene:2: ", "is gone"},
      {"Ysra: people/Ysra\nRig: camera/CameraRig\nA: AudioSource\n"
       " EventAction_EnableDisableObjects objects=/Rig/Camera",
       "Test.scene:4: ", "is gone"},
      {"A:\nA:\nB: EventAction_EnableDisableObjects objects=/A",
       "Test.scene:3: ", "two objects there are named"},
      {"A: EventAction_InvokeEventList eventToActivate=(target=/Gone operation=Play)",
       "Test.scene:1: ", "leads nowhere"},
      {"A: EventAction_InvokeEventList eventToActivate=(target=. operation=Play)",
       "Test.scene:1: ", "no component of /A has an operation \"Play\""},
      // Circuits
      {"S: props/anima-source\nL: props/lever\n In: AnimaCircuitElementPort connectedPort=/S/Out\n"
       "C: CircuitManager circuitElements=/S",
       "used at scenes/Test.scene:2", "no CircuitManager lists /L"},
      {"S: props/anima-source", "used at scenes/Test.scene:1", "no CircuitManager lists /S"},
      {"L: props/lever\nC: CircuitManager circuitElements=/L", "used at scenes/Test.scene:1",
       "nothing feeds /L/In"},
      // Boxes
      {"A: BoxCollider2D\n CheckPoint isTrigger=true", "Test.scene:2: ", "is a wall"},
      {"A:\n B: BoxCollider2D isTrigger=true\n CheckPoint isTrigger=true",
       "Test.scene:3: ", "has no collider"},
      {"A: BoxCollider2D isTrigger=true\n SceneChangeLevel sceneName=Test",
       "Test.scene:2: ", "isTrigger=true"},
      {"A: Rigidbody2D\n BoxCollider2D size=1e30 1e30", "Test.scene:2: ", "reaches further"},
      {"A: Interactable", "Test.scene:1: ", "it needs a trigger box and the layer InteractableArea"},
      {"A: BoxCollider2D isTrigger=true\n Interactable", "Test.scene:2: ", "it needs the layer Interactable"},
      {"G: BoxCollider2D size=9 1\nA: at 0 9 BoxCollider2D isTrigger=true\n CheckPoint isTrigger=true",
       "Test.scene:3: ", "it hangs in the air"},
      // Behind the first box a second one brings the neighbour; behind that, nothing does.
      {"G: BoxCollider2D size=99 1\nrepeat 2 by 7\n S{n}: at 5 BoxCollider2D isTrigger=true\n"
       "  SceneLoadUnload actions=(triggerType=EnterFromLeft sceneName=StartScreen)\n"
       "A: at 7 0.5 BoxCollider2D isTrigger=true\n CheckPoint\n"
       "B: at 14 0.5 BoxCollider2D isTrigger=true\n CheckPoint",
       "Test.scene:8: ", "it lies in the seam"},
      // Stories and chains
      {"T: ProgressionEventManager\n A: ProgressionEvent", "Test.scene:2: ", "it needs isRoot=true"},
      {"T: ProgressionEventManager\n A: ProgressionEvent isRoot=true\n B: ProgressionEvent",
       "Test.scene:2: ", "no step leads to \"B\""},
      {"T: ProgressionEventManager\n A: ProgressionEvent isRoot=true nextProgressionEvent=../C\n"
       " B: ProgressionEvent",
       "Test.scene:2: ", "leads nowhere"},
      {"T: ProgressionEventManager\n A: ProgressionEvent isRoot=true needsToBeCompletedGA=/E "
       "nextProgressionEvent=../B\n B: ProgressionEvent isRoot=true\nE: EventAction_SelfComplete",
       "Test.scene:3: ", "\"A\" leads to it"},
      {"A: ProgressionEvent needsToBeCompletedGA=/E nextProgressionEvent=/B\n"
       "B: ProgressionEvent needsToBeCompletedGA=/E nextProgressionEvent=/A\nE: EventAction_SelfComplete",
       "Test.scene:2: ", "leads back to \"A\""},
      {"A: ProgressionEvent needsToBeCompletedBranches=(startPoint=/B)\n"
       "B: ProgressionEvent needsToBeCompletedGA=/E nextProgressionEvent=/A\nE: EventAction_SelfComplete",
       "Test.scene:2: ", "leads back to \"A\""},
      {"T: ProgressionEventManager\n A: ProgressionEvent isRoot=true nextProgressionEvent=../B\n"
       " B: ProgressionEvent",
       "Test.scene:2: ", "the next step never begins"},
      {"A: Interactable\nB: ProgressionEvent needsToBeCompletedGA=/A", "Test.scene:2: ", "never completes"},
      {"S: props/anima-source\nC: CircuitManager circuitElements=/S\nB: ProgressionEvent "
       "needsToBeCompletedGA=/S",
       "Test.scene:3: ", "never completes"},
      {"V: people/Vadod\nB: ProgressionEvent needsToBeCompletedGA=/V", "Test.scene:2: ", "never completes"},
      {"A: BoxCollider2D isTrigger=true\n Interactable_OnEnterExit activateWhenCompleted=/B\n"
       "B: EventAction_SelfComplete",
       "Test.scene:2: ", "never starts"},
      {"A: EventAction_Sound_Bank activateWhenCompleted=/B\nB: EventAction_SelfComplete",
       "Test.scene:1: ", "never starts"},
      {"A: layer InteractableArea BoxCollider2D\n EventActionChainTrigger lastEventActionInChain=/B\n"
       "B: EventAction_Sound_Bank",
       "Test.scene:2: ", "never completes"},
      {"A: layer InteractableArea BoxCollider2D\n"
       " EventActionChainTrigger triggerThisObject=/B lastEventActionInChain=/B\n"
       "B: EventAction_SelfComplete oneShot=true",
       "Test.scene:2: ", "from its second use"},
      {"A: EventAction_Sound_Bank\nB: EventAction_ActionOrderListener actionsToActivateInOrder=/A",
       "Test.scene:2: ", "never completes"},
      {"A: EventAction_AnimateCanvasGroup activateWhenCompleted=/B\nB: EventAction_SelfComplete",
       "Test.scene:1: ", "never starts"},
      // What has to stand beside a component
      {"A: EnvironmentLayerEnabler", "Test.scene:1: ", "target"},
      {"A: MultiPlatformInputImage inputActionId=Jump", "Test.scene:1: ", "actionImageMapping"},
      {"A: MultiLanguageImage", "Test.scene:1: ", "no Image beside it"},
      {"A: MultiLanguageSprite", "Test.scene:1: ", "no SpriteRenderer beside it"},
      {"A: AssignCameraToCanvas", "Test.scene:1: ", "no Canvas beside it"},
      // What the save knows
      {"A: EventAction_SelfComplete oneShot=true guid=x\nB: EventAction_SelfComplete oneShot=true guid=x",
       "Test.scene:2: ", "the guid \"x\""},
      {"repeat 2\n A: EventAction_SelfComplete oneShot=true",
       "Test.scene:2: ", "the guid \"A:EventAction_Self"},
      {"A: ProgressionEvent\nB:\n A: ProgressionEvent", "Test.scene:3: ", "the name \"A\""},
      // Lines that belong to nothing
      {"A:\norigin 5 0", "Test.scene:2: ", "above the first object"},
      {"origin 5 0\n A:", "Test.scene:2: ", "this belongs to nothing"},
      {"House: at 2\nlet storey = 4.5\n Roof: at 0 {storey}", "Test.scene:3: ", "this belongs to nothing"},
      {"A: props/street-lamp\n - Shine:\n  Light range=2", "Test.scene:3: ", "this belongs to nothing"},
  };
  for (const auto& [scene, place, mistake] : cases) {
    const std::string found = MistakesOfLevel(scene);
    EXPECT_TRUE(std::ranges::count(found, '\n') == 1 && found.find(place) != found.npos &&
                found.find(mistake) != found.npos)
        << scene << "\ngives\n"
        << found;
  }
}

TEST_F(LevelRules, WhereACheckpointMayLie) {
  const std::string ground = "G: BoxCollider2D size=40 1\n",
                    checkPoint = " 0.5 BoxCollider2D isTrigger=true\n CheckPoint\n",
                    seam = " BoxCollider2D isTrigger=true\n SceneLoadUnload actions=(sceneName=StartScreen ";
  const std::string cases[] = {
      // before either seam of a neighbour in the middle of the level
      ground + "L: at -5" + seam + "triggerType=EnterFromLeft)\nR: at 5" + seam +
          "triggerType=EnterFromRight)\nA: at -9" + checkPoint + "B: at 9" + checkPoint,
      // in a room elsewhere on the map
      ground + "L: at 5" + seam + "triggerType=EnterFromLeft)\nRoom: at 99 BoxCollider2D size=9 1\nA: at 99" +
          checkPoint,
      // on a bridge that slides in
      ground + "Bridge: props/lifts/bridge at 18 0.5\nA: at 24" + checkPoint,
      ground +
          "Raft: at 50 -9 BoxCollider2D size=9 1\nShore: at 30\nLand: EventAction_MoveObjectToPosition "
          "otherObject=/Raft targetPosition=/Shore\nA: at 30" +
          checkPoint,
  };
  for (const std::string& scene : cases) EXPECT_EQ(MistakesOfLevel(scene), "") << scene;
}

TEST_F(LevelRules, OtherFilesNameTheirMistakesOnce) {
  const std::string english = "AssetBundles/languages/english/InGameTexts_English.xml";
  const struct {
    std::string path, text, mistake;
  } cases[] = {
      {"own.records", "a: KeyVariable\nb: KeyVariable\na: KeyVariable\n",
       ":3: \"a\" stands here a second time"},
      {"sound/sounds", "event Play_A stop everything\nevent play_a stop everything\n",
       ":2: \"event play_a\" stands here a second time"},
      {"sound/sounds", "event Play_A\n", ":1: \"Play_A\" does nothing: it needs a step, such as play"},
      {"sound/sounds", "sound thing\nsound bell like thing\nevent Play_A play bell\n",
       ":2: \"bell\" is played, and needs its file"},
      {"sound/sounds", "sound a\n  files house/bell.ogg no.ogg\nsound b like a\n",
       ":2: there is no file content/sound/no.ogg"},
      {"animators/A.clips", "use peple\nclip A 1\n", ":1: there is no file content/animators/peple.clips"},
      {"animators/A.animator", "clips Aa\nstate A\n", ":1: there is no file content/animators/Aa.clips"},
      {"animators/A.animator", "trigger Go\n  trigger Stop\n",
       ":2: this belongs to nothing: the line above is complete"},
      {"animators/A.clips", "clip A 1\n  set Lid.rotation 2\n    on 0.5 Play\n",
       ":3: this belongs to nothing: the line above is complete"},
      {english, "<T>\n<Row><ID>a</ID></Row>\n<Row><ID>a</ID></Row>\n</T>",
       ":3: \"a\" stands here a second time"},
      {english, "<T>\n<Row><ID>a</ID>\n<Row><ID>b</ID></Row>\n<Row><ID>c</ID></Row>\n</T>",
       ":2: a tag of this row is not closed"},
      {"art/box.svg", "<svg>\n<path class=\"night-line\"/>\n<path class=\"nigth\"/></svg>",
       ":3: the palette has no class \"nigth\"; did you mean night?"},
      {"texts/own.talks", "talk Own\n",
       ": this has changed since the talks were made: run content/texts/make-talks"},
  };
  for (const auto& [path, text, mistake] : cases) EXPECT_EQ(Mistakes(path, text), path + mistake + "\n");
}

TEST_F(LevelRules, ALevelThatIsMisspelledInTheCatalogueIsNamedOnBothSides) {
  EXPECT_EQ(Mistakes("levels.LevelInfoResources", Catalogue("Tset")),
            "levels.LevelInfoResources:2: there is no scene file \"scenes/Tset.scene\"\n");
  EXPECT_EQ(
      MistakesOfLevel("A: BoxCollider2D isTrigger=true\n CheckPoint"),
      "scenes/Test.scene:2: CheckPoint: Continue cannot lead here: content/levels.LevelInfoResources does "
      "not list scenes/Test.scene\n");
}

TEST_F(LevelRules, ALevelCanBeginWithHerAndACamera) {
  const std::string level = "Story: ProgressionEventManager\nArea: LevelArea\n", her = "Ysra: people/Ysra\n",
                    camera = "CameraRig: camera/CameraRig\n";
  for (const std::string& text : {level, level + her, level + camera}) {
    EXPECT_EQ(Mistakes("scenes/Test.scene", text),
              "scenes/Test.scene: Continue can begin here: it needs Ysra and a CameraRig\n");
  }
}

TEST_F(LevelRules, ALevelLoadsAndUnloadsOnlyThoseBesideIt) {
  const std::string first = "Level_1_1_YsrasHouse", second = "Level_1_2_Rooftops", third = "Level_2_1_Works";
  File("levels.LevelInfoResources", Catalogue(first) + Level(second) + Level("Test") + Level(third));
  const std::string arrival =
      "Area: LevelArea\n G: BoxCollider2D size=9 1\n A: props/story/arrival with from=";
  const std::string next = "\nNext: EventAction_SceneLoadUnload sceneName=";
  EXPECT_EQ(MistakesOfLevel(arrival + second + next + third), "");
  const std::string mistakes = MistakesOfLevel(arrival + first + next + first);
  EXPECT_EQ(std::ranges::count(mistakes, '\n'), 2) << mistakes;
  EXPECT_NE(
      mistakes.find("has " + second + " before it and " + third + " behind it; used at scenes/Test.scene:3"),
      mistakes.npos)
      << mistakes;
}

TEST_F(LevelRules, KeysHaveTheNamesOfTheirRecordsAndNoNameTwice) {
  EXPECT_EQ(Mistakes("own.records", "a: KeyVariable\nb: KeyVariable\nc: KeyVariable\n  variableName = a\n"),
            "own.records:4: the key own/a has the name \"a\" too\n");
}

TEST_F(LevelRules, MistakesAreInTheOrderOfTheirLines) {
  const std::string found = MistakesOfLevel("\n\nA: Levr" + std::string(7, '\n') + "B: Levr");
  EXPECT_LT(found.find("Test.scene:3:"), found.find("Test.scene:10:"));
}

TEST_F(LevelRules, AStoryThatLeadsBackIsCutWhenItRuns) {
  ExpectError("the story leads back to \"A\", and ends here instead");
  Load(R"(Story: ProgressionEventManager
  A: ProgressionEvent nextProgressionEvent=../B
  B: ProgressionEvent nextProgressionEvent=../A
)");
  EXPECT_TRUE(SceneObject::FindByPath("Story/A")->GetComponent<ProgressionEvent>()->nextProgressionEvent);
  EXPECT_FALSE(SceneObject::FindByPath("Story/B")->GetComponent<ProgressionEvent>()->nextProgressionEvent);
}

TEST_F(LevelRules, TheOriginMovesEveryObjectOnce) {
  Load("origin 100 4\nA: at 1 1\n  B: at 1 0\nrepeat 2 by 10\n  C{n}: props/crate\n");
  const auto place = [](const char* path) {
    return SceneObject::FindByPath(path)->GetTransform().Position();
  };
  EXPECT_EQ(place("A/B"), Vector3(102, 5, 0));
  EXPECT_EQ(place("C2"), Vector3(110, 4, 0));
}
