// Components that the story does not use, each in the smallest scene that shows what it does.

#include "engine/animation/Animator.h"
#include "engine/app/Application.h"
#include "engine/base/Background.h"
#include "engine/input/Input.h"
#include "engine/input/TestDevices.h"
#include "engine/physics/Rigidbody2D.h"
#include "engine/platform/Platform.h"
#include "engine/render/Material.h"
#include "engine/render/effects/ColorCurves.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"
#include "game/camera/CameraInGame.h"
#include "game/core/GameManager.h"
#include "game/core/platforms/OtherPlatforms.h"
#include "game/frontend/framework/MenuWidgets.h"
#include "game/narrative/diary/bag/BagTab.h"
#include "game/npc/grid/GridPoint.h"
#include "game/npc/waypoints/Waypoint.h"
#include "game/npc/waypoints/WaypointSystem.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/edges/EdgeSnapper.h"
#include "game/scripting/EventAction.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/world/props/ActivationObject.h"
#include "game/world/props/KinematicObject.h"
#include "game/world/props/PlacementAids.h"
#include "game/world/props/PositionLocks.h"
#include "game/world/switches/SmallSwitches.h"
#include "tests/support/ContentWorld.h"

using namespace VesperinYsra;

namespace {

// The least that an automatic switch can drive: a component with the automation interface and
// nothing of its own.
class Conveyor : public Component, public ICanBeAutomated {};
COMPONENT(Conveyor, Component) {}

// The result is empty when no object has this path, which the checks use to see that something is
// gone.
Ref<SceneObject> Object(std::string_view path) { return SceneObject::FindByPath(path); }
// The object and its component must exist, since both are dereferenced unasked. A base class may
// be named to reach a derived component.
template <class T>
T& The(std::string_view path = "It") {
  return *Object(path)->GetComponent<T>();
}
Vector3 Place(std::string_view path = "It") { return Object(path)->GetTransform().Position(); }
// Asks for the object's own switch, not for those of its parents.
bool IsOn(std::string_view path) { return Object(path)->IsActiveSelf(); }
// The checks in the table are plain functions without a fixture, so they reach the frame loop
// through this.
void Frames(int count = 1) { World::Frames(count); }
// The frames afterwards give texts and images time to take up the new language.
void Speak(const char* language) {
  LocalizationManager::Instance->ChooseLanguage(language);
  Frames(5);
}

// One row of the table, and one test. The check is a plain function pointer, so its lambda cannot
// capture anything and has to find its objects by path.
struct Case {
  // Becomes part of the test's name, so it must be unique and made of letters, digits and
  // underscores.
  const char* name;
  // Added below the common scenery in the same text format, where indented lines belong to the
  // object above them. The object under test is mostly called It.
  const char* scene;
  void (*check)();  ///< after some frames
};

// Ten frames have passed before a check begins, so what a component does on its own at the start
// is already done. Checks that need an earlier moment start their object switched off.
const Case cases[] = {
    // --- Where things are
    {"AllignWithGround",
     "Floor: at 0 3 BoxCollider2D size=9 2\nIt: at 1 9 BoxCollider2D\n  AllignWithGround ground=/Floor",
     [] {
       The<AllignWithGround>().Allign();
       // Only the height is aligned: x stays 1 while y comes down from 9.
       EXPECT_EQ(Place(), Vector3(1, 3.5f, 0));
     }},
    {"EdgeSnapper",
     "Wall: at 10 3 BoxCollider2D size=4 2\nIt: at 8.9 1.8 layer Trigger\n  BoxCollider2D isTrigger=true\n  "
     "EdgeSnapper",
     [] {
       // The order counts: a collider has to be found before there is anything to snap to, and the
       // relative position is taken from the place after snapping.
       The<EdgeSnapper>().CheckForSnappedCollider();
       EXPECT_TRUE(The<EdgeSnapper>().SnapToCollider());
       The<EdgeSnapper>().AssignRelativePosition();
       // From the wall's centre at 10, 3 this offset leads to 8.5, 3.5, half a unit inside its
       // upper left corner at 8, 4.
       EXPECT_EQ(The<EdgeSnapper>().snappedColliderRelativePos, Vector3(-1.5f, 0.5f, 0));
     }},
    {"GameObjectLock", "It: at 1 2 GameObjectLock lockY=true",
     [] {
       // Remembers 1, 2 as the place to hold. After the move to 5, 6 the update brings back y
       // alone, because lockX is not set.
       The<GameObjectLock>().LockToPosition();
       Object("It")->GetTransform().SetPosition(Vector2{5, 6});
       The<GameObjectLock>().UpdateLock();
       EXPECT_EQ(Place(), Vector3(5, 2, 0));
     }},
    {"RelativeUIPosition",
     "Other: RectTransform\nIt: RelativeUIPosition targetRectTransform=/Other offset=1 2 0",
     [] { EXPECT_EQ(Place(), Place("Other") - Vector3(1, 2, 0)); }},
    {"MoveObjectToPositionOutsideOfMainMenu",
     "There: at 4 5\nIt: MoveObjectToPositionOutsideOfMainMenu Position=/There",
     [] { EXPECT_EQ(Place(), Place("There")); }},
    {"AspectRatioSpecificTransform",
     "It: AspectRatioSpecificTransform aspectSpecificTranformValues=(aspect=Aspect43 position=1 0 0), "
     "(aspect=Aspect169 position=2 0 0)",
     [] { EXPECT_EQ(Place().x, 2); }},
    {"MultiPlatformRectTransform",
     "It: RectTransform\n  MultiPlatformRectTransform transformOverrides=(platform=Linux overrideScale=true "
     "localScale=2 2 2), (platform=Android overridePosition=true anchoredPosition=7 8)",
     [] {
       // The entry for Android applies and the one for Linux does not, so the position changes
       // while the scale stays 1.
       EXPECT_EQ(The<RectTransform>().anchoredPosition, Vector2(7, 8));
       EXPECT_EQ(Object("It")->GetTransform().LocalScale().x, 1);
     }},

    // --- What turns
    {"osci", "It: osci",
     [] {
       // It has been turning since the scene was loaded, so only the difference counts: 4 degrees
       // a frame, 20 in five.
       const float before = Object("It")->GetTransform().Angles().z;
       Frames(5);
       EXPECT_NEAR(Object("It")->GetTransform().Angles().z - before, 20, 0.01f);
     }},
    {"KinematicObject", "It: KinematicObject",
     [] {
       // A speed of 60 degrees a second for one second, turning backwards from 0, reads as 300.
       // The second after the stop must add nothing.
       The<KinematicObject>().RotateContinuously(true, 60, 0, Curve::Linear(0, 0, 1, 1));
       Frames(60);
       The<KinematicObject>().StopRotation();
       Frames(60);
       EXPECT_NEAR(Object("It")->GetTransform().Angles().z, 300, 1.5f);
     }},
    {"ActivateMotor",
     "It: at 0 5 BoxCollider2D\n  Rigidbody2D\n  HingeJoint2D motorSpeed=90\n  ActivateMotor positiveKey=K "
     "negativeKey=L",
     [] {
       EXPECT_FALSE(The<HingeJoint2D>().useMotor);
       // L is the negative key, so the motor comes on with the speed of 90 turned round.
       Input::Player().FirstController(ControllerKind::Keyboard)->Feed(int(Key::L), 1);
       Frames(2);
       EXPECT_TRUE(The<HingeJoint2D>().useMotor);
       EXPECT_EQ(The<HingeJoint2D>().motorSpeed, -90);
     }},
    {"PlayAnimatorStateOnStart",
     "It: Animator machine=Waiting\n  PlayAnimatorStateOnStart normalizedTime=0.5\nTwin: Animator "
     "machine=Waiting",
     [] { EXPECT_NEAR(The<Animator>().StateTime() - The<Animator>("Twin").StateTime(), 0.5f, 0.05f); }},

    // --- What is there, and what is switched
    {"WhoStays",
     "Asleep: StartupSelfActiveSetter\nPhone: MobileOnlyGameobject\nDesk: MobileOnlyGameobject "
     "destoryIfMobile=true\n"
     "Menu: DisableObjectOutsideOfMainMenu\nChina: ChineseOnlyObject\nFirst: MusicPlayer\nSecond: "
     "MusicPlayer",
     [] {
       // An object that is switched off can still be found by its path, so the ones missing below
       // are really gone and not merely asleep.
       EXPECT_FALSE(IsOn("Asleep"));
       for (const char* kept : {"Phone", "First"}) EXPECT_TRUE(Object(kept)) << kept;
       // Desk goes because the platform counts as mobile, Menu because this is no main menu, China
       // because the language is another, and Second because there is a music player already.
       for (const char* gone : {"Desk", "Menu", "China", "Second"}) EXPECT_FALSE(Object(gone)) << gone;
     }},
    {"ActivationObject_EventActions",
     "It: ActivationObject_EventActions activationActions=On deactivationActions=Off\n"
     "  On: EventAction_EnableDisableObjects activationAction=Enable objects=/Lamp\n"
     "  Off: EventAction_EnableDisableObjects objects=/Lamp\nLamp: off",
     [] {
       // The lamp starts off, so each call has to change something. The second action names no
       // activationAction, which makes switching off its default.
       The<ActivationObject>().Activate();
       EXPECT_TRUE(IsOn("Lamp"));
       The<ActivationObject>().Deactivate();
       EXPECT_FALSE(IsOn("Lamp"));
     }},
    {"AutomaticMachineSwitch", "It: AutomaticMachineSwitch machines=/Belt, /It\nBelt: Conveyor",
     [] {
       // The list also names the switch's own object, and that entry must not keep the belt from
       // starting.
       The<AutomaticMachineSwitch>().StartActivation(PlayerBehaviour::Instance);
       EXPECT_TRUE(The<Conveyor>("Belt").IsRunningAutomatically);
     }},
    {"EventAction_StopDialogue",
     "Talk: talks/Example_Stairs\n  PlayingDialogEvent hasAnswerOptions=false\n"
     "It: EventAction_StopDialogue dialogObject=/Talk",
     [] {
       The<GameAction>("Talk").Activate();
       Frames(30);
       // Shows that the talk has really taken hold of the player; otherwise the unlocked state at
       // the end would prove nothing.
       EXPECT_TRUE(PlayerBehaviour::Instance->PlayerLocked());
       The<GameAction>().Activate();
       Frames(2);
       EXPECT_FALSE(PlayerBehaviour::Instance->PlayerLocked());
     }},
    {"UIItem", "It: UIItem",
     [] {
       UIItem& item = The<UIItem>();
       std::string heard;
       // Both listeners write to one string, so it shows the order as well as the calls. They
       // answer at once, with no frame in between.
       item.TransitionDoneAppeard.Add(&item, [&](UIItem&) { heard += "came "; });
       item.TransitionDoneDisappeard.Add(&item, [&](UIItem&) { heard += "went"; });
       item.TransitionDoneAppeardEvent();
       item.TransitionDoneDisappeardEvent();
       EXPECT_EQ(heard, "came went");
     }},
    {"XboxLiveStatsManager", "It: XboxLiveStatsManager",
     [] {
       // The lower count comes second and must not replace the higher one.
       for (const int count : {5, 3}) XboxLiveStatsManager::Instance->UpdateCollectableCount(count);
       EXPECT_EQ(The<XboxLiveStatsManager>().collectableCount, 5);
     }},

    // --- The interface
    {"LayoutGroupChangesForMenus",
     "It: RectTransform\n  RowLayout\n  LayoutGroupChangesForMenus applyChangesInPauseMenu=true spacing=7\n"
     "Other: RectTransform\n  RowLayout\n  LayoutGroupChangesForMenus applyChangesInMainMenu=true spacing=7",
     [] {
       // The two objects differ only in the menu they name: the pause menu's spacing applies in a
       // level, the main menu's does not and leaves 0.
       EXPECT_EQ(The<LineLayout>().spacing, 7);
       EXPECT_EQ(The<LineLayout>("Other").spacing, 0);
     }},
    {"AssignCameraToCanvas", "It: RectTransform\n  Canvas\n  AssignCameraToCanvas",
     [] { EXPECT_TRUE(The<Canvas>().camera == CameraInGame::Instance->cameraRef); }},
    {"CalibrationMenu", "It: off CalibrationMenu",
     [] {
       // The menu starts off so that the camera can be given its curves before the menu wakes.
       const ColorCurves& curves = CameraInGame::Instance->object->AddComponent<ColorCurves>();
       Object("It")->SetActive(true);
       Frames();
       The<CalibrationMenu>().SetGamma(2);
       The<CalibrationMenu>().SetContrast(3);
       The<CalibrationMenu>().SetBrightness(4);
       // Three different values show that no setter writes to another's field.
       EXPECT_EQ(Vector3(curves.gamma, curves.contrast, curves.brightness), Vector3(2, 3, 4));
     }},
    {"MaterialValue",
     "It: RectTransform\n  Image material=materials/unlit\n  MaterialValue property=_Angle value=3",
     [] { EXPECT_EQ(The<Image>().material->GetFloat("_Angle"), 3); }},
    {"Map",
     "It: Map mapOpen=Open mapClosed=Closed\n  Open: RectTransform\n    Image\n  Closed: RectTransform\n    "
     "Image",
     [] {
       BagTab& map = The<BagTab>();
       // With true the change is animated: after 30 frames the closed map is about half faded, and
       // after 70 it is fully clear.
       map.TransitionInSeparate(true);
       Frames(30);
       EXPECT_NEAR(The<Image>("It/Closed").color.a, 0.5f, 0.3f);
       Frames(40);
       EXPECT_EQ(The<Image>("It/Closed").color.a, 0);
       // With false the change is immediate, so the colours can be read without running a frame.
       map.TransitionOutSeparate(false);
       map.TransitionOutJoin(false);
       EXPECT_EQ(The<Image>("It/Open").color.a, 0);
       EXPECT_EQ(The<Image>("It/Closed").color.a, 1);
       map.TransitonInJoin(false);
       EXPECT_EQ(The<Image>("It/Open").color.a, 1);
     }},

    // --- Languages
    {"SetLinesInDiaryPage",
     "It: SetLinesInDiaryPage englishLines=Both germanLines=Both, Long\n  Both:\n  Long:",
     [] {
       EXPECT_TRUE(IsOn("It/Both") && !IsOn("It/Long"));
       Speak("German");
       // Both stands in the lists of both languages and has to stay on through the change; Long is
       // German only.
       EXPECT_TRUE(IsOn("It/Both") && IsOn("It/Long"));
     }},
    {"TextsTakeTheFontOfTheLanguage",
     "Font: RectTransform\n  Text\n  FontUpdater\nChina: RectTransform\n  Text text=Tea\n  ChineseText "
     "chineseText=Cha",
     [] {
       Speak("German");
       for (const char* name : {"Font", "China"})
         EXPECT_TRUE(The<Text>(name).font == Font::Named("Book")) << name;
       // The Chinese text is kept for Chinese, so another language changes the font and leaves the
       // words.
       EXPECT_EQ(The<Text>("China").text, "Tea");
     }},
    {"EmpatheticText", "It: off RectTransform\n  Text\n  EmpatheticText id=menu_0007",
     [] {
       Object("It")->SetActive(true);
       // No frame has run since it was switched on: the text is set while waking.
       EXPECT_EQ(The<Text>().text, "Back");
       GameManager::Instance->InPauseMenu = true;
       Frames();
       Speak("German");
       EXPECT_EQ(The<Text>().text, "Zurück");
     }},
    {"MultiLanguageImage", "It: RectTransform\n  Image\n  MultiLanguageImage imageId=bakery",
     [] {
       Speak("German");
       // The name of the language is appended to the image id to find the sprite.
       EXPECT_TRUE(The<Image>().sprite->path.ends_with("bakery_German"));
     }},

    // --- Ways
    {"WaypointGridManager", "It: WaypointGridManager",
     [] {
       Waypoint& first = The<WaypointGridManager>().AddWaypoint();
       The<WaypointGridManager>().AddWaypoint();
       // The second waypoint is linked to the one before it without being asked.
       EXPECT_EQ(first.connectedWaypoints.at(0)->object->name, "W_2");
       The<WaypointGridManager>().RemoveWaypoint(0);
       // The removed object is gone only after a frame. The reference to it is not used again.
       Frames();
       EXPECT_FALSE(Object("It/W_1"));
     }},
    {"WaypointSystem",
     "It: WaypointSystem grids=[(editGrid=true waypoints=[(name=A isSelected=true), (name=B), (name=C)])]",
     [] {
       EXPECT_TRUE(The<WaypointSystem>().IsInEditGridMode());
       WaypointSystem::Grid& grid = The<WaypointSystem>().grids.at(0);
       // B is linked to A once and to C twice, so a repeated link is tried as well. The pointers
       // lead into the grid's own list and are good only until something is removed from it.
       for (const size_t other : {0, 2, 2}) grid.ConnectWaypoints(&grid.waypoints[1], &grid.waypoints[other]);
       grid.RemoveSelectedWaypoints();
       grid.UpdateConnectedWaypoints();
       // A was selected and is removed, so B moves up to index 0. Its link to A is dropped, and C
       // is listed once.
       EXPECT_EQ(grid.waypoints[0].connectedWaypoints, std::vector<std::string>{"C"});
       grid.UpdateWaypointNames();
       // Names follow the index, and C now stands at 1; the links have to take on the new name
       // too.
       EXPECT_EQ(grid.waypoints[0].connectedWaypoints, std::vector<std::string>{"WP 1"});
     }},
    {"CharacterPathConnecter",
     "repeat 2 by 6\n  Node{n}: at 0 9 layer Node Waypoint\n    BoxCollider2D isTrigger=true\n"
     "It: at 2 9 Waypoint\n  CharacterPathConnecter",
     [] {
       PathConnecter& walker = The<PathConnecter>();
       int changes = 0;
       // Added after the first frames, so the connection made at the start is not counted.
       walker.NewConnectedNode.Add(&walker, [&](PathConnecter&) { ++changes; });
       // The nodes stand at 0 and 6. From 2 the first is nearer; from 4 the second is, 2 away
       // against 4.
       walker.transform->SetPosition(Vector2{4, 9});
       Frames(5);
       EXPECT_EQ(walker.connectedNode->object->name, "Node2");
       EXPECT_EQ(changes, 1);
     }},
    {"GridIntersection",
     "It: props/machines/grid-platform at 20 1\n  Way:\n    GridNetwork lines=(through=[A, B]), (through=[B, "
     "D])\n"
     "    B:\n      + GridIntersection\n    + D: at 4 -5 GridPoint\n"
     "ToB: EventAction_MoveGridPlatform gridPlatform=/It/Car checkPoints=[/It/Way/B]\n"
     "ToC: EventAction_MoveGridPlatform gridPlatform=/It/Car checkPoints=[/It/Way/C]",
     [] {
       // The order matters: the car has to reach B first, so that leaving for C can show the
       // crossing free again.
       for (const auto& [order, isOccupied] : {std::pair{"ToB", true}, {"ToC", false}}) {
         The<GameAction>(order).Activate();
         Frames(400);
         EXPECT_EQ(The<GridIntersection>("It/Way/B").IsOccupied(), isOccupied) << order;
       }
     }},
};

// Joins the world that loads content with the table, so that each row runs in a fixture of its
// own.
class SmallComponentsTest : public ContentWorld, public testing::WithParamInterface<Case> {};

TEST_P(SmallComponentsTest, DoesItsWork) {
  // Background work, the data folder and the keyboard are settled before the scene is loaded,
  // since its manager starts with them.
  Background::SetExact(true);
  Folders::SetData(folder / "data");
  TestDevices input;
  input.Use(TestDevices::Kind::Keyboard);
  // The player stands apart at -20 on her own ground, which reaches from -24.5 to -15.5 with its
  // top at 0, so she does not touch what a case places around the origin.
  Load(std::string("Manager: managers/Manager\nYsra: people/Ysra at -20 0.01\nCameraRig: camera/CameraRig\n"
                   "Ground: at -20 -0.5 layer EnvironmentLayer BoxCollider2D size=9 1\n") +
       GetParam().scene);
  Frames(10);
  GetParam().check();
}
// Names each test after its row, so a failure tells the component instead of a number.
INSTANTIATE_TEST_SUITE_P(Each, SmallComponentsTest, testing::ValuesIn(cases),
                         [](const auto& row) { return row.param.name; });

}  // namespace
