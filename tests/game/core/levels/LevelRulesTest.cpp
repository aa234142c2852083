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
  static std::string Catalogue(const std::string& scene) {
    return "levelInfoList =\n  - sceneAsset=(sceneAssets=[(sceneAssetPath=scenes/" + scene + ".scene)])\n";
  }
  /// One a line, without the test's folder.
  std::string Mistakes(const std::string& path, const std::string& text) {
    File(path, text);
    std::string all;
    for (const std::string& mistake : ContentCheck::Run({path})) all += mistake + "\n";
    const std::string prefix = folder.string() + "/";
    for (size_t at; (at = all.find(prefix)) != all.npos;) all.erase(at, prefix.size());
    return all;
  }
  std::string MistakesOfLevel(const std::string& text) {
    return Mistakes("scenes/Test.scene", text + "\nStory: ProgressionEventManager\nArea: LevelArea\n");
  }
};

}  // namespace

TEST_F(LevelRules, EachMistakeIsNamedOnceWithItsLine) {
  const struct {
    const char *scene, *place, *mistake;
  } cases[] = {
      // Names
      {"Door: SceneChangeLevel sceneName=Tset", "Test.scene:1: ", "no scene \"Tset\""},
      {"Seam:\n BoxCollider2D isTrigger=true\n SceneLoadUnload\n  actions =\n   - sceneName=Test\n   - "
       "sceneName=Gone",
       "Test.scene:6: ", "no scene \"Gone\""},
      {"A: RectTransform\n Canvas\n Text\n LocalizedText id=menu_00x1",
       "Test.scene:4: ", "no text \"menu_00x1\""},
      {"Ysra: people/Ysra\n States:\n  PlayerStateGrounded allowedLookAroundStates=Ysra_idel",
       "Test.scene:3: ", "no animator state \"Ysra_idel\""},
      // Settings of templates
      {"A: props/hum with sound=Play_Watr_Loop", "used at scenes/Test.scene:1",
       "\"Play_Watr_Loop\"; did you mean"},
      {"A:\n B: props/music with mood=Music_tens", "used at scenes/Test.scene:2", "\"Music_tens\""},
      {"A: props/fog with look=17", "used at scenes/Test.scene:1", "no look 17"},
      {"A: props/hum with far=wide", "used at scenes/Test.scene:1", "wide"},
      {"A: props/dust with count=2000000000", "used at scenes/Test.scene:1", "2000000000 particles"},
      // References
      {"Ysra: people/Ysra\nA: EventAction_EnableDisableObjects objects=/Ysra", "Test.scene:2: ", "is gone"},
      {"Rig: camera/CameraRig\nA: AudioSource\n EventAction_EnableDisableObjects objects=/Rig/Camera",
       "Test.scene:3: ", "is gone"},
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
      // Stories and chains
      {"A: ProgressionEvent nextProgressionEvent=/B\nB: ProgressionEvent nextProgressionEvent=/A",
       "Test.scene:2: ", "leads back to \"A\""},
      {"A: ProgressionEvent needsToBeCompletedBranches=(startPoint=/B)\nB: ProgressionEvent "
       "nextProgressionEvent=/A",
       "Test.scene:2: ", "leads back to \"A\""},
      {"A: Interactable\nB: ProgressionEvent needsToBeCompletedGA=/A", "Test.scene:2: ", "never completes"},
      {"A: EventAction_Sound_Bank activateWhenCompleted=/B\nB: EventAction_SelfComplete",
       "Test.scene:1: ", "never starts"},
      {"A: EventActionChainTrigger lastEventActionInChain=/B\nB: EventAction_Sound_Bank",
       "Test.scene:1: ", "never completes"},
      {"A: EventActionChainTrigger triggerThisObject=/B lastEventActionInChain=/B\n"
       "B: EventAction_SelfComplete oneShot=true",
       "Test.scene:1: ", "from its second use"},
      {"A: EventAction_Sound_Bank\nB: EventAction_ActionOrderListener actionsToActivateInOrder=/A",
       "Test.scene:2: ", "never completes"},
      {"A: EventAction_AnimateCanvasGroup activateWhenCompleted=/B\nB: EventAction_SelfComplete",
       "Test.scene:1: ", "never starts"},
      // What the save knows
      {"A: EventAction_SelfComplete oneShot=true guid=x\nB: EventAction_SelfComplete oneShot=true guid=x",
       "Test.scene:2: ", "the guid \"x\""},
      {"repeat 2\n A: EventAction_SelfComplete oneShot=true",
       "Test.scene:2: ", "the guid \"A:EventAction_Self"},
      {"A: ProgressionEvent\nB:\n A: ProgressionEvent", "Test.scene:3: ", "the name \"A\""},
      {"A:\norigin 5 0", "Test.scene:2: ", "above the first object"},
  };
  for (const auto& [scene, place, mistake] : cases) {
    const std::string found = MistakesOfLevel(scene);
    EXPECT_TRUE(std::ranges::count(found, '\n') == 1 && found.find(place) != found.npos &&
                found.find(mistake) != found.npos)
        << scene << "\ngives\n"
        << found;
  }
}

TEST_F(LevelRules, ALevelThatIsMisspelledInTheCatalogueIsNamedOnBothSides) {
  EXPECT_EQ(Mistakes("levels.LevelInfoResources", Catalogue("Tset")),
            "levels.LevelInfoResources:2: there is no scene file \"scenes/Tset.scene\"\n");
  EXPECT_EQ(
      MistakesOfLevel("A: BoxCollider2D isTrigger=true\n CheckPoint"),
      "scenes/Test.scene:2: CheckPoint: Continue cannot lead here: content/levels.LevelInfoResources does "
      "not list scenes/Test.scene\n");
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
