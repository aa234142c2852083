#include "engine/physics/Physics2D.h"
#include "engine/scene/ContentCheck.h"
#include "game/circuits/elements/CircuitElement_Power.h"
#include "game/core/levels/LevelArea.h"
#include "game/scripting/EventAction.h"
#include "game/scripting/progression/ProgressionEvent.h"
#include "game/scripting/progression/ProgressionEventManager.h"
#include "game/world/areas/CheckPoint.h"
#include "game/world/switches/Lever.h"
#include "tests/support/LevelWorld.h"

// A level is played, saved, perhaps changed by an update, and loaded again.

using namespace VesperinYsra;

namespace {

constexpr const char* story = R"(
Done: EventAction_SelfComplete oneShot=true
Story:
  ProgressionEventManager
  First: ProgressionEvent isRoot=true needsToBeCompletedGA=/Done nextProgressionEvent=../Second
  Second: ProgressionEvent
)";

/// The levers' record stands before that of their source, which begins empty.
constexpr const char* circuit = R"(
Levers: SavedObject_Lever levers=/Lever
Sources: SavedObject_Power powerElements=/Source
Circuit: CircuitManager circuitElements=/Source, /Lever
Source: props/anima-source
  Out: AnimaCircuitElementPort powered=false
Lever: props/lever
  Lever poweredOnActions=(actionsOnPullRight=/WithPower) poweredOffActions=(actionsOnPullRight=/WithoutPower)
  In: AnimaCircuitElementPort connectedPort=/Source/Out
  Out: AnimaCircuitElementPort actionsOnPowerOn=/Done
WithPower: EventAction_SelfComplete oneShot=true
WithoutPower: EventAction_SelfComplete oneShot=true
)";

constexpr const char* areas = R"(
Ysra: people/Ysra at 0 0.01
Areas: LevelAreaManager areas=/Street, /Cellar
Street:
  LevelArea
  Colliders: layer EnvironmentLayer
    Ground: at 0 -1 BoxCollider2D size=40 2
Cellar: LevelArea
Outside: at 5 0.01 CheckPoint
)";

std::string Replaced(std::string text, const std::string& old, const std::string& fresh) {
  return text.replace(text.find(old), old.size(), fresh);
}

}  // namespace

class RestoreTest : public LevelWorld {
 public:
  /// The levels of the game, in order, by name and text. The game starts anew, with its save.
  void Install(const std::vector<std::pair<std::string, std::string>>& scenes) {
    Frames(3);
    Restart();
    std::filesystem::create_directories(folder / "level/scenes");
    std::ofstream(folder / "level/scenes/StartScreen.scene") << "City:\n";
    std::ofstream(folder / "level/scenes/Sky.scene") << "Moon:\n";
    for (const auto& [name, text] : scenes) {
      std::ofstream(folder / "level/scenes" / (name + ".scene")) << text;
      auto& level = levels->levelInfoList.emplace_back();
      level.sceneAsset.sceneAssets = {{SceneConfiguration::Default, name}};
    }
    Content::Refresh();
    Content::LayOver(folder / "level");
    Loader().defaultFadeHoldDuration = 0.1f;
  }
  void FinishLoading() {
    for (int frame = 0; SceneLoadingManager::IsLoadingOrFading && frame < 600; ++frame) Frames();
    Frames(3);
  }
  void Load(const std::string& name) {
    Loader().LoadScene(name, 0);
    FinishLoading();
  }
  void Continue() {
    Scenes::LoadNow("StartScreen");
    Loader().postSceneLoadActions.push_back(PostSceneLoadAction::LoadPlayerPositionAndZuvi);
    Loader().LoadSceneFromMainMenu(Saves().GetStartScene());
    FinishLoading();
  }
  static bool IsLoaded(const char* name) { return Scenes::Find(name) && Scenes::Find(name)->isLoaded; }
  SavedSceneHandler& Records(const char* scene) {
    return Saves().ActiveSaveSlot()->GetOrCreateSceneData(scene).savedSceneData;
  }
};

TEST_F(RestoreTest, MachinesActWhenAllOfThemAndTheStoryAreRestored) {
  Install({{"Yard", std::string(circuit) + story}});
  Load("Yard");
  // Saved with the lever on and the source full, before any of their actions ran.
  The<Lever>("Lever").leverIsRight = true;
  The<CircuitElement_Power>("Source").port->powered = true;
  Saves().SaveProgression("Yard", true);

  Install({{"Yard", std::string(circuit) + story}});
  Load("Yard");
  EXPECT_TRUE(The<EventAction>("WithPower").used);
  EXPECT_FALSE(The<EventAction>("WithoutPower").used);
  EXPECT_TRUE(The<ProgressionEvent>("Story/First").completed);
  EXPECT_TRUE(The<ProgressionEvent>("Story/Second").active);
  const SceneData& stored = Saves().ActiveSaveSlot()->GetOrCreateSceneData("Yard");
  EXPECT_TRUE(stored.progressionEventDataDictionary.Find("First")->completed);
}

TEST_F(RestoreTest, AStepThatCompletesInTheFirstFrameWaitsForTheStory) {
  Install({{"Yard", std::string("Start: EventAction_OnSceneLoad activateWhenCompleted=/Done") + story}});
  Load("Yard");
  EXPECT_TRUE(The<ProgressionEvent>("Story/Second").active);
  EXPECT_TRUE(Saves().HasStoredProgression("Yard"));
}

TEST_F(RestoreTest, AStoryWithARenamedStepBeginsAnewWithItsOneShots) {
  ExpectError("was never saved");
  Install({{"Yard", story}, {"House", story}});
  Loader().MarkStartedByName("House");
  Load("House");
  The<EventAction>("Done").Activate();

  Install({{"Yard", story}, {"House", Replaced(story, "First", "Renamed")}});
  Load("House");
  EXPECT_TRUE(The<ProgressionEvent>("Story/Renamed").active);
  The<EventAction>("Done").Activate();
  EXPECT_TRUE(The<ProgressionEvent>("Story/Renamed").completed);
}

TEST_F(RestoreTest, GuidsAreDerivedOldRecordsFoundAndEqualOnesNamed) {
  ExpectError("The guid \"twice\" is also that of One");
  const std::string level = std::string(R"(
One: EventAction_SelfComplete oneShot=true guid=twice
Two: EventAction_SelfComplete oneShot=true guid=twice
Pair:
  EventAction_SelfComplete oneShot=true
  EventAction_SelfComplete oneShot=true
Boat: EventAction_MoveObjectToPosition oneShot=true otherObject=/Boat
)") + story;
  Install({{"Yard", level}});
  Records("Yard").objectDataDictionary.GetOrAdd("").content = "AQ==";
  Records("Yard").objectDataDictionary.GetOrAdd("Boat:EventAction_MoveObjectToPosition").content = "AQ==";
  Load("Yard");
  EXPECT_TRUE(The<EventAction>("Done").used);
  EXPECT_TRUE(The<EventAction>("Boat").used);
  EXPECT_FALSE(The<EventAction>("Pair").used);
  EXPECT_TRUE(Records("Yard").objectDataDictionary.Find("Pair:EventAction_SelfComplete"));
  EXPECT_TRUE(Records("Yard").objectDataDictionary.Find("Pair:EventAction_SelfComplete:2"));
}

TEST_F(RestoreTest, LevelsThatComeInOneFrameAreEachRestored) {
  Install({{"Yard", story}, {"House", story}, {"Roof", story}});
  for (const char* name : {"House", "Roof"}) {
    Records(name).objectDataDictionary.GetOrAdd("Done:EventAction_SelfComplete").content = "AQ==";
  }
  Load("Yard");
  Loader().LoadSceneAdditive("House", "", false);
  Loader().LoadSceneAdditive("Roof", "", false);
  Frames(10);
  int used = 0;
  for (const Ref<EventAction>& action : SceneObject::FindAll<EventAction>()) used += action->used;
  EXPECT_EQ(used, 2);
}

TEST_F(RestoreTest, WhatIsNeededAgainWhileItUnloadsComesBack) {
  for (const char* next : {"House", "Yard"}) {
    Install({{"Yard", story}, {"House", "Story: ProgressionEventManager"}});
    for (auto& level : levels->levelInfoList) {
      level.dependencySceneAssets.emplace_back().sceneAssets = {{SceneConfiguration::Default, "Sky"}};
    }
    Load("Yard");
    Loader().UnloadScene("Yard", false);
    Loader().LoadSceneAdditive(next, "", false);
    Frames(20);
    EXPECT_TRUE(IsLoaded(next)) << next;
    EXPECT_TRUE(IsLoaded("Sky")) << next;
  }
}

TEST_F(RestoreTest, ASceneThatIsDestroyedStartsNothing) {
  Install({{"Yard", std::string("Relay: EDAction actionsOnDisable=/Done") + story}});
  Load("Yard");
  bool hasRun = false;
  The<EventAction>("Done").ActionIsActivated.Add(&Game(), [&](GameAction&) { hasRun = true; });
  Game().ReturnToStartScreen();
  FinishLoading();
  EXPECT_FALSE(hasRun);
  EXPECT_FALSE(Saves().HasStoredProgression("Yard"));
}

TEST_F(RestoreTest, WhatStillHappensInALevelThatIsGivenUpIsNoProgress) {
  ExpectError("Saving progression while loading");
  Install({{"Yard", story}, {"House", std::string("Doorstep: CheckPoint") + story}});
  Loader().MarkStartedByName("House");
  Load("House");
  Game().SetCheckPoint(The<CheckPoint>("Doorstep"), "", true, "");
  const std::filesystem::path file = folder / "house.json";
  WriteFileSafely(file, Saves().masterSaveData.ToJson());

  Load("Yard");
  Saves().LoadSaveFile(file, true);
  The<EventAction>("Done").Activate();  // while the picture fades
  FinishLoading();
  EXPECT_EQ(Saves().GetStartScene(), "House");
  EXPECT_EQ(Saves().GetProgressionScene(), "House");
}

TEST_F(RestoreTest, WithoutAUsableCheckpointTheGroundStartsTheAreas) {
  ExpectError("Could not find Level Area called Missing Level Area");
  ExpectError("Yard_Outside could not be found");
  ExpectError("An entry of areas is empty");
  const std::string level = std::string(areas) + story;
  Install({{"Yard", level}});
  Load("Yard");
  Game().SetCheckPoint(The<CheckPoint>("Outside"), "", true, "");

  struct Case {
    const char* what;
    std::string level;
    bool isByName;
  };
  const Case cases[] = {{"outside every area", level, false},
                        {"renamed", Replaced(level, "Outside", "Renamed"), false},
                        {"an empty area", Replaced(level, "/Cellar", "none"), false},
                        {"not asked for", level, true}};
  for (const Case& checkpoint : cases) {
    SCOPED_TRACE(checkpoint.what);
    Install({{"Yard", checkpoint.level}});
    checkpoint.isByName ? Load("Yard") : Continue();
    Frames(30);
    EXPECT_GT(PlayerBehaviour::Instance->transform->Position().y, -0.1f);
    EXPECT_EQ(PlayerBehaviour::Instance->ActiveLevelArea.Get(), &The<LevelArea>("Street"));
  }
}

TEST_F(RestoreTest, WhoComesThroughACutIsInTheAreaOfItsGround) {
  AllowError("We should never end up here");
  const std::string level = std::string(areas) + story;
  Install({{"Yard", level}, {"House", level}});
  Load("Yard");
  Frames(30);
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  ASSERT_EQ(player->ActiveLevelArea.Get(), &The<LevelArea>("Street"));
  Load("House");
  Frames(30);
  ASSERT_EQ(PlayerBehaviour::Instance, player);
  EXPECT_EQ(player->ActiveLevelArea.Get(), &The<LevelArea>("Street"));
  EXPECT_TRUE(The<LevelArea>("Cellar").IsIgnored());
}

TEST_F(RestoreTest, ContinueFindsACheckpointInAPartThatTheStorySwitchedOn) {
  const std::string level = std::string(R"(
Ysra: people/Ysra at 0 0.01
Areas: LevelAreaManager areas=/Street
Street:
  LevelArea
  Colliders: layer EnvironmentLayer
    Ground: at 0 -1 BoxCollider2D size=40 2
  Market: off
    Gate: at 9 0.01 CheckPoint
)") + Replaced(story, "isRoot=true", "isRoot=true enableObjectsWhenCompleted=/Street/Market");
  Install({{"Yard", level}});
  Load("Yard");
  The<EventAction>("Done").Activate();
  CheckPoint& gate = The<CheckPoint>("Street/Market/Gate");
  Game().SetCheckPoint(&gate, gate.levelArea(), true, "");

  Install({{"Yard", level}});
  Continue();
  EXPECT_NEAR(PlayerBehaviour::Instance->transform->Position().x, 9, 0.1f);
  EXPECT_EQ(PlayerBehaviour::Instance->ActiveLevelArea.Get(), &The<LevelArea>("Street"));
  EXPECT_TRUE(IsOn("Street/Market"));
}

/// A way over the pit from 5 to 25, which a step of the story makes.
struct Bridge {
  const char* name;
  const char* lines;
  const char* move;
  const char* end = "/Move";  ///< completes when it has arrived
};
const Bridge bridges[] = {
    {"InTime", "Bridge: at -60 -1 BoxCollider2D size=20 2",
     "EventAction_MoveObjectToPosition otherObject=/Bridge targetPos=15 -1 0"},
    {"Late", "Bridge: at -60 -1 BoxCollider2D size=20 2",
     "EventAction_MoveObjectToPosition startAfter=1 otherObject=/Bridge targetPos=15 -1 0 time=0.1"},
    {"AtSpeed", "Bridge: at -60 -1 BoxCollider2D size=20 2",
     "EventAction_MoveObjectToPosition otherObject=/Bridge targetPos=15 -1 0 movementType=Speed speed=90"},
    {"Platform",
     "Bridge: at -60 -1\n  Rigidbody2D bodyType=Kinematic\n  BoxCollider2D size=20 2\n  Platform_Moving",
     "EventAction_MoveObjectToPosition otherObject=/Bridge targetPos=15 -1 0"},
    {"Route", "Bridge: at -60 -1 BoxCollider2D size=20 2",
     "EventAction_WaypointSystem targetObject=/Bridge loop=false waypoints=(pos=0 -30 0 moveTime=0.5), "
     "(pos=15 -1 0 "
     "moveTime=0.5)"},
    {"Turn", "Bridge: at 5 0 turned 90\n  BoxCollider2D size=20 2 offset=10 -1\n  KinematicObject",
     "EventAction_RotateObject kinematicObject=/Bridge targetRotation=0 approachTargetClockwise=true"},
    {"Growth", "Bridge: at 5 -1 scaled 0.1 1 1 BoxCollider2D size=20 2 offset=10 0",
     "EventAction_ChangeTransform target=/Bridge smoothTransition=true"},
    {"Mover",
     "Row: ConnectedObject Object=Bridge translationGrid=(minPosition=-60 -1 0 maxPosition=15 -1 0 "
     "sharedMotionTime=1)\n  Bridge: at -60 -1\n    Rigidbody2D bodyType=Kinematic\n    BoxCollider2D "
     "size=20 2\n"
     "    Platform_Moving",
     "EventAction_ConnectedObjectController commands=[(connectedObject=/Row type=Forward)]"},
    {"Crane",
     "Crane:\n  CircuitElement_Receiver_Controllable portIn=In\n"
     "    mainConnectedObject = (obj=Bridge minPosition=-60 -1 0 maxPosition=15 -1 0 moveDistance=25 "
     "moveTime=0.3)\n"
     "  In: AnimaCircuitElementPort\n  Bridge: at -60 -1 BoxCollider2D size=20 2",
     "EventAction_ControllableMoveToPosition controllableObject=/Crane useMainObject=true "
     "targetPositionIndex=3"},
    {"PartOfACrane",
     "Crane:\n  CircuitElement_Receiver_Controllable portIn=In hasChildren=true\n"
     "    mainConnectedObject = (obj=Hook minPosition=0 9 0 maxPosition=3 9 0 moveTime=0.3)\n"
     "    childConnectedObjects = [(obj=Bridge minPosition=-60 -1 0 maxPosition=15 -1 0 moveDistance=25 "
     "moveTime=0.3)]\n"
     "  In: AnimaCircuitElementPort\n  Hook: at 0 9\n  Bridge: at -60 -1 BoxCollider2D size=20 2",
     "EventAction_ControllableMoveToPosition controllableObject=/Crane useMainObject=true "
     "targetPositionIndex=3"},
    {"GridPlatform",
     "Way: GridNetwork lines=(through=[A, B, C])\n  A: at -60 -1 GridPoint\n  B: at -30 -1 GridPoint\n"
     "  C: at 15 -1 GridPoint\nBridge: at -60 -1\n  Rigidbody2D\n  BoxCollider2D size=20 2\n"
     "  GridPlatform path=(checkpoints=(point=/Way/A), (point=/Way/B), (point=/Way/C)) acceleration=9",
     "EventAction_MoveGridPlatform gridPlatform=/Bridge checkPoints=/Way/C"},
    {"Elevator",
     "There: EventAction_SelfComplete\nBridge: at -60 -1\n  Elevator targetPosition=15 -1 0 speed=60 "
     "actionsOnStopMoving=/There\n  Floor: BoxCollider2D size=20 2",
     "EventAction_MoveElevator elevator=/Bridge", "/There"},
};

class MovedBridgeTest : public RestoreTest, public testing::WithParamInterface<Bridge> {
 public:
  /// She reaches a checkpoint so many frames after the bridge has set out, and continues there. It is sent by the end of a
  /// step, or once by the beginning of the next one.
  void ContinueAt(const char* place, int frames, bool isSentOnce) {
    const std::string first = isSentOnce ? "isRoot=true" : "isRoot=true activateObjectsWhenCompleted=/Move",
                      second = isSentOnce ? " activateObjectsWhenActiveEvent=/Move" : "";
    const std::string level =
        std::string(R"(
Ysra: people/Ysra at 0 0.01
Areas: LevelAreaManager areas=/Street
Street:
  LevelArea
  Colliders: layer EnvironmentLayer
    Ground: at 0 -1 BoxCollider2D size=10 2
  OnIt: at 15 0.01 CheckPoint
  BeforeIt: at 0 0.01 CheckPoint
)") + GetParam().lines +
        "\nMove: " + Replaced(GetParam().move, " ", isSentOnce ? " oneShot=true " : " ") +
        Replaced(Replaced(story, "isRoot=true", first), "Second: ProgressionEvent",
                 "Second: ProgressionEvent needsToBeCompletedGA=" + std::string(GetParam().end) + second);
    const std::string name = isSentOnce ? "House" : "Yard";
    Install({{name, level}});
    Load(name);
    The<EventAction>("Done").Activate();
    Frames(frames);
    CheckPoint& checkpoint = The<CheckPoint>(place);
    Game().SetCheckPoint(&checkpoint, checkpoint.levelArea(), true, "");
    Install({{name, level}});
    Continue();
  }
  static bool IsThere() { return bool(Physics2D::OverlapPoint({15, -0.5f})); }
};

TEST_P(MovedBridgeTest, IsThereWhenSheContinuesOnIt) {
  for (const bool isSentOnce : {false, true}) {
    SCOPED_TRACE(isSentOnce);
    ContinueAt("Street/OnIt", 180, isSentOnce);
    Frames(60);
    EXPECT_NEAR(PlayerBehaviour::Instance->transform->Position().x, 15, 0.1f);
    EXPECT_NEAR(PlayerBehaviour::Instance->transform->Position().y, 0, 0.1f);
  }
}

TEST_P(MovedBridgeTest, SetsOutAgainWhenSheWasSavedMeanwhile) {
  for (const bool isSentOnce : {false, true}) {
    SCOPED_TRACE(isSentOnce);
    ContinueAt("Street/BeforeIt", 2, isSentOnce);
    EXPECT_FALSE(IsThere());
    EXPECT_FALSE(The<ProgressionEvent>("Story/Second").completed);
    Frames(180);
    EXPECT_TRUE(IsThere());
    EXPECT_TRUE(The<ProgressionEvent>("Story/Second").completed);
  }
}

INSTANTIATE_TEST_SUITE_P(All, MovedBridgeTest, testing::ValuesIn(bridges),
                         [](const auto& row) { return row.param.name; });

TEST_F(RestoreTest, WhatHasMovedIsInItsPlaceWhenSheComesBackToALevel) {
  const std::string level =
      "Pier: CheckPoint\nBoat:\nMove: EventAction_MoveObjectToPosition otherObject=/Boat targetPos=6 0 0\n" +
      Replaced(story, "isRoot=true", "isRoot=true activateObjectsWhenCompleted=/Move");
  Install({{"Yard", level}, {"House", "Story: ProgressionEventManager"}});
  Load("Yard");
  The<EventAction>("Done").Activate();
  Frames(90);
  Loader().LoadSceneAdditive("House", "", false);
  Frames(20);
  Loader().UnloadScene("Yard", false);
  Frames(20);
  ASSERT_FALSE(IsLoaded("Yard"));
  Loader().LoadSceneAdditive("Yard", "", false);
  for (int frame = 0; frame < 60 && !IsLoaded("Yard"); ++frame) Frames();
  Frames(5);
  EXPECT_NEAR(The<Transform>("Boat").Position().x, 6, 0.01f);

  Game().SetCheckPoint(The<CheckPoint>("Pier"), "", true, "");
  Install({{"Yard", level}});
  Continue();
  EXPECT_NEAR(The<Transform>("Boat").Position().x, 6, 0.01f);
}

TEST_F(RestoreTest, ABridgeSlidesWhenItsLevelBeginsAndIsThereAfterALoad) {
  const std::string level =
      "Far: at 6 0\nBridge: MovingBridge endPos=/Far moveDuration=2\n"
      "Out: EventAction_InvokeEventList eventToActivate=[(target=/Bridge operation=Activate)]\n" +
      Replaced(story, "isRoot=true", "isRoot=true activateObjectsWhenActiveEvent=/Out");
  Install({{"Yard", level}});
  Load("Yard");
  EXPECT_LT(The<Transform>("Bridge").Position().x, 3);
  Saves().SaveProgression("Yard", true);
  Install({{"Yard", level}});
  Load("Yard");
  EXPECT_EQ(The<Transform>("Bridge").Position().x, 6);
}

TEST_F(RestoreTest, AOneShotThatWasStillDelayedStartsAgain) {
  const std::string level = Replaced(Replaced(story, "oneShot=true", "oneShot=true startAfter=1"),
                                     "isRoot=true", "isRoot=true activateObjectsWhenActiveEvent=/Done");
  for (const bool isReloaded : {false, true}) {
    if (!isReloaded) Install({{"Yard", level}});
    if (isReloaded) Saves().SaveProgression("Yard", true);
    if (isReloaded) Install({{"Yard", level}});
    Load("Yard");
    EXPECT_FALSE(The<ProgressionEvent>("Story/First").completed);
  }
  Frames(90);
  EXPECT_TRUE(The<ProgressionEvent>("Story/First").completed);
}

TEST_F(RestoreTest, WhatHasMovedTwiceEndsWhereItEnded) {
  struct Case {
    const char *name, *lines, *first, *second;
    float atCheckpoint, atEnd;
    bool isBetween = false;  ///< she reaches her checkpoint between the two moves, else before them
  };
  const char* row =
      "Row: ConnectedObject Object=Boat translationGrid=(minPosition=0 0 0 maxPosition=9 0 0 "
      "sharedMotionTime=0.5 "
      "positions=[(interpolatedPosition=0.333333), (interpolatedPosition=0.666667)])\n  Boat:\n"
      "Out: EventAction_ConnectedObjectController commands=[(connectedObject=/Row type=Forward)]\n"
      "On: EventAction_ConnectedObjectController commands=[(connectedObject=/Row type=Forward)]\n"
      "Far: EventAction_ConnectedObjectController commands=[(connectedObject=/Row type=Forward)] "
      "activateWhenCompleted=/On\n"
      "Home: EventAction_ConnectedObjectController commands=[(connectedObject=/Row)]\n";
  const char* boat =
      "Row:\n  Boat:\n"
      "Out: EventAction_MoveObjectToPosition startAfter=0.5 otherObject=/Row/Boat targetPos=6 0 0\n"
      "Back: EventAction_MoveObjectToPosition otherObject=/Row/Boat\n";
  const char* ferry =
      "Row:\n  Boat:\n"
      "Out: EventAction_MoveObjectToPosition time=0.8 otherObject=/Row/Boat targetPos=6 0 0\n"
      "Back: EventAction_MoveObjectToPosition time=0.8 otherObject=/Row/Boat\n"
      "Away: EventAction_MoveObjectToPosition time=0.8 otherObject=/Row/Boat targetPos=9 0 0\n";
  const Case cases[] = {
      {"Tram", row, "activateObjectsWhenCompleted=/Out", "activateObjectsWhenCompleted=/Out", 3, 6, true},
      {"Row", row, "activateObjectsWhenCompleted=/Out", "activateObjectsWhenCompleted=/On", 0, 6},
      {"Return", boat, "activateObjectsWhenCompleted=/Out", "activateObjectsWhenCompleted=/Back", 0, 0},
      {"TwoLegs", row, "activateObjectsWhenCompleted=/Far", "activateObjectsWhenCompleted=/Home", 0, 0},
      {"Ferry", ferry, "activateObjectsWhenCompleted=/Out",
       "activateObjectsWhenCompleted=/Back nextProgressionEvent=../Third\n"
       "  Third: ProgressionEvent needsToBeCompletedGA=/Back activateObjectsWhenCompleted=/Away",
       0, 9},
      {"Ride", boat, "checkPoint=/Street/Here activateObjectsWhenCompleted=/Out activateObjectsOnLoad=/Out",
       "", 0, 6},
      {"Off", boat, "activateObjectsWhenCompleted=/Out", "disableObjectsWhenCompleted=/Out", 6, 6},
  };
  for (const Case& boatCase : cases) {
    SCOPED_TRACE(boatCase.name);
    const std::string level =
        Replaced(areas, "Cellar: LevelArea\nOutside: at",
                 "  Here: at 5 0.01 CheckPoint\nCellar: LevelArea\nOutside: at") +
        boatCase.lines + "Next: EventAction_SelfComplete oneShot=true\n" +
        Replaced(Replaced(story, "isRoot=true", std::string("isRoot=true ") + boatCase.first),
                 "Second: ProgressionEvent",
                 std::string("Second: ProgressionEvent needsToBeCompletedGA=/Next ") + boatCase.second);
    const auto place = [] { return The<Transform>("Row/Boat").Position().x; };
    const auto reachCheckpoint = [&] {
      CheckPoint& checkpoint = The<CheckPoint>("Street/Here");
      Game().SetCheckPoint(&checkpoint, checkpoint.levelArea(), true, "");
    };
    Install({{boatCase.name, level}});
    Load(boatCase.name);
    if (!boatCase.isBetween) reachCheckpoint();
    The<EventAction>("Done").Activate();
    Frames(120);
    if (boatCase.isBetween) reachCheckpoint();
    The<EventAction>("Next").Activate();
    Frames(120);
    EXPECT_NEAR(place(), boatCase.atEnd, 0.01f);
    Saves().SaveProgression(boatCase.name, true);

    Install({{boatCase.name, level}});
    Continue();
    EXPECT_NEAR(place(), boatCase.atCheckpoint, 0.5f);
    Frames(300);
    EXPECT_NEAR(place(), boatCase.atEnd, 0.01f);
  }
}

TEST_F(RestoreTest, WhatAStepMovedWhenItBeganIsRepeatedWithoutWhatFollowed) {
  const std::string level =
      "Pier: CheckPoint\nBoat:\nLamp:\n"
      "Out: EventAction_MoveObjectToPosition otherObject=/Boat targetPos=3 0 0 activateWhenCompleted=/On, "
      "/Dim\n"
      "On: EventAction_MoveObjectToPosition otherObject=/Boat targetPos=6 0 0\n"
      "Dim: EventAction_EnableDisableObjects objects=/Lamp\n" +
      Replaced(story, "isRoot=true", "isRoot=true activateObjectsWhenActiveEvent=/Out");
  for (const bool isBefore : {false, true}) {
    const std::string name = isBefore ? "Yard" : "House";
    Install({{name, level}});
    Load(name);
    if (!isBefore) Game().SetCheckPoint(The<CheckPoint>("Pier"), "", true, "");
    Frames(180);
    The<EventAction>("Done").Activate();
    if (isBefore) Game().SetCheckPoint(The<CheckPoint>("Pier"), "", true, "");
    Install({{name, level}});
    Continue();
    Frames(180);
    EXPECT_NEAR(The<Transform>("Boat").Position().x, 6, 0.01f);
    EXPECT_TRUE(IsOn("Lamp"));
  }
}

TEST_F(RestoreTest, AnOnLoadListPutsAFloorUnderHer) {
  const std::string level =
      Replaced(areas, "Cellar: LevelArea\nOutside: at 5 0.01",
               "  High: at 5 6.01 CheckPoint\nCellar: LevelArea\nOutside: at 5 0.01") +
      "Floor: at 60 5 BoxCollider2D size=9 2\n"
      "Put: EventAction_MoveObjectToPosition otherObject=/Floor targetPos=5 5 0\n" +
      Replaced(story, "isRoot=true", "isRoot=true checkPoint=/Street/High activateObjectsOnLoad=/Put");
  Install({{"Yard", level}});
  Load("Yard");
  The<EventAction>("Done").Activate();
  Install({{"Yard", level}});
  Continue();
  Frames(60);
  EXPECT_NEAR(PlayerBehaviour::Instance->transform->Position().y, 6, 0.1f);
}

TEST_F(RestoreTest, WhatTheGameMovesMeanwhileIsNotMovedBackByTheStory) {
  const std::string level =
      "Pier: CheckPoint\nBoat:\n"
      "Out: EventAction_MoveObjectToPosition startAfter=0.5 otherObject=/Boat targetPos=6 0 0\n"
      "Slip: EventAction_MoveObjectToPosition oneShot=true otherObject=/Boat targetPos=3 0 0 "
      "activateWhenCompleted=/Crash\n"
      "Crash: EventAction_SelfComplete oneShot=true\n" +
      Replaced(story, "isRoot=true", "isRoot=true activateObjectsWhenCompleted=/Out");
  Install({{"Yard", level}});
  Load("Yard");
  The<EventAction>("Done").Activate();
  Game().SetCheckPoint(The<CheckPoint>("Pier"), "", true, "");
  Install({{"Yard", level}});
  Continue();
  The<EventAction>("Slip").Activate();
  Frames(120);
  EXPECT_NEAR(The<Transform>("Boat").Position().x, 3, 0.01f);
  EXPECT_TRUE(The<EventAction>("Crash").used);
}

TEST_F(RestoreTest, AStopThatSendsItsCarOnKeepsNoStepWaiting) {
  const std::string level =
      R"(
Pier: CheckPoint
Row:
  ConnectedObject Object=Car
    translationGrid = (minPosition=0 0 0 maxPosition=6 0 0 sharedMotionTime=0.5 positions=[(interpolatedPosition=0.5)] max=(actionOnReach=/On))
  Car:
Out: EventAction_ConnectedObjectController commands=[(connectedObject=/Row index=2)]
On: EventAction_ConnectedObjectController commands=[(connectedObject=/Row index=1)]
Home: EventAction_ConnectedObjectController commands=[(connectedObject=/Row index=0)]
Next: EventAction_SelfComplete oneShot=true
)" + Replaced(Replaced(story, "isRoot=true", "isRoot=true activateObjectsWhenCompleted=/Out"),
              "Second: ProgressionEvent",
              "Second: ProgressionEvent needsToBeCompletedGA=/Next activateObjectsWhenCompleted=/Home "
              "nextProgressionEvent=../Third\n  Third: ProgressionEvent needsToBeCompletedGA=/Home");
  Install({{"Yard", level}});
  Load("Yard");
  Game().SetCheckPoint(The<CheckPoint>("Pier"), "", true, "");
  The<EventAction>("Done").Activate();
  Frames(120);
  The<EventAction>("Next").Activate();
  Install({{"Yard", level}});
  Continue();
  Frames(240);
  EXPECT_TRUE(The<ProgressionEvent>("Story/Third").completed);
}

TEST_F(RestoreTest, WhatGoesToAndFroGoesOnAfterALoad) {
  const std::pair<const char*, const char*> cars[] = {{"Car", R"(
Car:
Out: EventAction_MoveObjectToPosition otherObject=/Car targetPos=6 0 0 activateWhenCompleted=/Back
Back: EventAction_MoveObjectToPosition otherObject=/Car activateWhenCompleted=/Out
)"},
                                                      {"Row/Car", R"(
Row:
  ConnectedObject Object=Car
    translationGrid = (minPosition=0 0 0 maxPosition=6 0 0 sharedMotionTime=1 min=(actionOnReach=/Out) max=(actionOnReach=/Back))
  Car:
Out: EventAction_ConnectedObjectController commands=[(connectedObject=/Row type=Forward)]
Back: EventAction_ConnectedObjectController commands=[(connectedObject=/Row type=Backward)]
)"}};
  for (const auto& [car, lines] : cars) {
    SCOPED_TRACE(car);
    const std::string level =
        lines + Replaced(story, "isRoot=true", "isRoot=true activateObjectsWhenActiveEvent=/Out");
    const std::string name = car == cars[0].first ? "Yard" : "House";
    Install({{name, level}});
    Load(name);
    EXPECT_LT(The<Transform>(car).Position().x, 3);  // the first time, its start is seen
    Saves().SaveProgression(name, true);

    Install({{name, level}});
    Load(name);
    float least = 6, most = 0;
    for (int frame = 0; frame < 150; ++frame) {
      Frames();
      least = std::min(least, The<Transform>(car).Position().x);
      most = std::max(most, The<Transform>(car).Position().x);
    }
    EXPECT_LT(least, 0.5f);
    EXPECT_GT(most, 5.5f);
  }
}

TEST_F(RestoreTest, WhatALaterStepHasHaltedStandsStillAfterALoad) {
  const std::string level =
      R"(
Row:
  ConnectedObject Object=Car
    translationGrid = (minPosition=0 0 0 maxPosition=6 0 0 sharedMotionTime=1 min=(actionOnReach=/Out) max=(actionOnReach=/Back))
  Car:
Out: EventAction_ConnectedObjectController commands=[(connectedObject=/Row type=Forward)]
Back: EventAction_ConnectedObjectController commands=[(connectedObject=/Row type=Backward)]
Halt:
  EventAction_EnableDisableObjects objects=/Out, /Back
  EventAction_ConnectedObjectController commands=[(connectedObject=/Row index=0)]
)" + Replaced(Replaced(story, "isRoot=true", "isRoot=true activateObjectsWhenCompleted=/Out"),
              "Second: ProgressionEvent", "Second: ProgressionEvent activateObjectsWhenActiveEvent=/Halt");
  Install({{"Yard", level}});
  Load("Yard");
  The<EventAction>("Done").Activate();
  Saves().SaveProgression("Yard", true);

  Install({{"Yard", level}});
  Load("Yard");
  Frames(90);
  EXPECT_NEAR(The<Transform>("Row/Car").Position().x, 0, 0.01f);
}

TEST_F(RestoreTest, TheStoryMayChangeWhatThePowerHasSwitched) {
  struct Case {
    const char *level, *source, *port, *step;
    bool isThere;  ///< the bridge, in the end
  };
  const Case cases[] = {{"Broken", "false", "enableObjectsOnPowerOn", "disableObjectsWhenCompleted", false},
                        {"Mended", "true", "disableObjectsOnPowerOff", "enableObjectsWhenCompleted", true}};
  for (const Case& bridge : cases) {
    SCOPED_TRACE(bridge.level);
    const std::string level =
        std::string(R"(
Circuit: CircuitManager circuitElements=/Source, /Lamp
Source: props/anima-source
  Out: AnimaCircuitElementPort powered=)") +
        bridge.source + R"(
Lamp: props/circuit-lamp
  In: AnimaCircuitElementPort connectedPort=/Source/Out )" +
        bridge.port + "=/Bridge\nBridge:" + (bridge.isThere ? "" : " off") +
        Replaced(story, "isRoot=true", std::string("isRoot=true ") + bridge.step + "=/Bridge");
    const auto load = [&] {
      Install({{bridge.level, level}});
      Load(bridge.level);
    };
    load();
    auto& source = The<CircuitElement_Power>("Source");
    bridge.isThere ? source.PowerOff() : source.PowerOn();
    source.UpdateCircuit();
    Saves().SaveProgression(bridge.level, true);
    load();
    EXPECT_EQ(IsOn("Bridge"), !bridge.isThere);
    The<EventAction>("Done").Activate();
    load();
    EXPECT_EQ(IsOn("Bridge"), bridge.isThere);
  }
}

TEST_F(RestoreTest, ABrokenRecordDoesNotKeepTheStoryFromBeingRestored) {
  Install({{"Yard", story}});
  Load("Yard");
  The<EventAction>("Done").Activate();
  Install({{"Yard", std::string("Levers: SavedObject_Lever levers=/Lever\nLever: props/lever") + story}});
  ExpectError("Error loading scene objects!");
  Records("Yard").objectDataDictionary.GetOrAdd("Levers:SavedObject_Lever").content = "no Base64!";
  Load("Yard");
  EXPECT_TRUE(The<ProgressionEvent>("Story/Second").active);
}

TEST_F(RestoreTest, ActionsThatCallEachOthersOperationsAreCut) {
  ExpectError("these actions start each other without end: Ping > Pong > Ping");
  Level(R"(
Ping: EventAction_InvokeEventList eventToActivate=[(target=/Pong operation=ActivateThroughAnimation)]
Pong: EventAction_InvokeEventList eventToActivate=[(target=/Ping operation=ActivateThroughAnimation)]
)");
  The<EventAction>("Ping").Activate();
}

TEST_F(RestoreTest, TheCheckerNamesWhatWouldStrandAStory) {
  Install(
      {{"Yard", std::string(areas) + story + "Door: SceneChangeLevel sceneName=House\n"}, {"House", story}});
  std::ofstream(folder / "level/levels.LevelInfoResources") << R"(levelInfoList =
  - sceneAsset=(sceneAssets=[(sceneAssetPath=scenes/Yard.scene)])
  - sceneAsset=(sceneAssets=[(sceneAssetPath=scenes/House.scene)])
)";
  Content::Refresh();
  Content::LayOver(folder / "level");
  std::string mistakes;
  for (const std::string& mistake : ContentCheck::Run()) mistakes += mistake + "\n";
  EXPECT_NE(mistakes.find("a door cannot begin the story of House"), mistakes.npos) << mistakes;
  EXPECT_NE(mistakes.find("Yard.scene:9: CheckPoint: it lies below no LevelArea"), mistakes.npos) << mistakes;
}
