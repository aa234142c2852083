/*
 * Puts triggers of different kinds into a flat world and moves the player in and out of them. The
 * fixture's Trigger makes the box, GoTo sets her down at a position and lets a few frames pass so
 * that the contact is noticed, and the tests then look at where she is, which scenes are loaded or
 * which actions were played. As many triggers judge by the side on which she enters or leaves, the
 * order of the positions is the real input of a test.
 */
#include "game/world/areas/AreaTriggers.h"

#include "engine/scene/Scene.h"
#include "engine/ui/Graphic.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/rendering/shading/LocalSpriteShadeManager.h"
#include "game/scripting/actions/effects/EventAction_MaterialVfx.h"
#include "game/scripting/actions/objects/ObjectActions.h"
#include "game/scripting/actions/scenes/LevelAreaActions.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/world/areas/SceneTriggers.h"
#include "tests/support/PlayerWorld.h"

using namespace VesperinYsra;

class AreaTriggersTest : public PlayerWorld {
 public:
  void SetUp() override {
    // The extra content is laid over before the world is set up, so that it can already be found
    // then; TearDown refreshes the content after the world is gone.
    Content::LayOver("tests/game/core/levels");
    PlayerWorld::SetUp();
    Block(-200, 0, 400, 1);
    Stand(0);
  }
  void TearDown() override {
    PlayerWorld::TearDown();
    Content::Refresh();
  }

  /// A box from the ground up, 4 wide, with the component that the test is about.
  template <class T>
  T& Trigger(float x, const std::function<void(T&)>& prepare = {}) {
    SceneObject& object = SceneObject::Create("Trigger");
    // Switched on again only after prepare has run, so that the component starts with its fields
    // filled in.
    object.SetActive(false);
    object.SetLayer(Layers::Number("InteractableTrigger"));
    // The centre is at height 2 and the box is 4 high, so it stands on the ground. With x = 20 she
    // is inside from 18 to 22.
    object.GetTransform().SetPosition(Vector2{x, 2});
    BoxCollider2D& box = object.AddComponent<BoxCollider2D>();
    box.isTrigger = true;
    box.size = {4, 4};
    T& trigger = object.AddComponent<T>();
    if (prepare) prepare(trigger);
    object.SetActive(true);
    return trigger;
  }
  // Sets her down without walking, so she passes nothing on the way; the side of an entry or exit
  // follows from the two positions alone.
  void GoTo(float x, int frames = 3) {
    ysra->transform->SetPosition(Vector2{x, 0.01f});
    Frames(frames);
  }
  bool IsLoaded(const char* name) {
    const Ref<Scene> scene = Scenes::Find(name);
    // A scene can be found and not yet be loaded, so both are asked.
    return scene && scene->isLoaded;
  }
};

TEST_F(AreaTriggersTest, SheLeavesABoxAndFindsHerselfInTheOther) {
  auto& here = Trigger<AreaTeleport_Trigger>(20);
  auto& there = Trigger<AreaTeleport_Trigger>(100);
  here.oppositeTrigger = there;
  here.exitDirection = AreaTeleport_Trigger::ExitDirection::Right;
  GoTo(20);
  // Leaves on the left although the exit is on the right, and so must stay where she is.
  GoTo(15);  // back where she came from
  EXPECT_NEAR(X(), 15, 0.1f);
  GoTo(20);
  // 23 is just past the right edge at 22, and this time she is taken to the other box.
  GoTo(23, 10);
  EXPECT_NEAR(X(), 100, 0.1f);
  EXPECT_NEAR(Y(), 0, 0.05f);
  EXPECT_FALSE(ysra->PlayerLocked());

  // The box of an area that she is not in.
  GoTo(0);
  // With her legs ignoring the box, the same steps as before must do nothing.
  Physics2D::IgnoreCollision(here.GetComponent<Collider2D>(), ysra->legsCollider);
  GoTo(20);
  GoTo(23, 10);
  EXPECT_NEAR(X(), 23, 0.1f);
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(AreaTriggersTest, AnotherFadeDoesNotKeepHerOnTheWay) {
  Copy(Template::Named("overlay/Overlay"), Vector3{});
  auto& here = Trigger<AreaTeleport_Trigger>(20);
  here.oppositeTrigger = Trigger<AreaTeleport_Trigger>(100);
  GoTo(20);
  GoTo(17, 20);
  // After twenty frames the screen is still fading: she is locked, but has not been moved yet.
  EXPECT_TRUE(ysra->PlayerLocked());
  EXPECT_NEAR(X(), 17, 0.1f);
  // The new fade takes the place of the one she was waiting for. She must arrive all the same
  // instead of staying locked for good.
  GraphicsManager::Instance->StartFadingOut(0.2f, Color::Black(), nullptr);
  Frames(5);
  EXPECT_NEAR(X(), 100, 0.1f);
  EXPECT_FALSE(ysra->PlayerLocked());
}

// Its room is switched off with it: on the way, or by what follows the arrival.
TEST_F(AreaTriggersTest, ABoxThatGoesMeanwhileGivesHerAndTheScreenBack) {
  Copy(Template::Named("overlay/Overlay"), Vector3{});
  const Image& black = *GraphicsManager::Instance->inGameFadeTexture;
  auto& there = Trigger<AreaTeleport_Trigger>(100);
  // In the first pass the test switches the box off during the fade; in the second the box's own
  // action does so after the arrival.
  for (const bool onTheWay : {true, false}) {
    SCOPED_TRACE(onTheWay);
    auto& here = Trigger<AreaTeleport_Trigger>(20);
    here.oppositeTrigger = there;
    // Half a second each way makes 60 frames in all. The 20 and 60 frames that are run below cover
    // them with some to spare.
    here.fadeOutTime = here.fadeInTime = 0.5f;
    auto& leave = Make<EventAction_EnableDisableObjects>("Leave");
    leave.objects = {here.object};
    if (!onTheWay) here.activateActionsAfterTeleport = leave;
    GoTo(20);
    GoTo(17, 20);
    EXPECT_TRUE(ysra->PlayerLocked());
    if (onTheWay) here.object->SetActive(false);
    Frames(60);
    // If the box goes before the jump she stays at 17; if it goes afterwards she is at 100.
    // Control and a clear screen must return in both cases.
    EXPECT_NEAR(X(), onTheWay ? 17 : 100, 0.1f);
    EXPECT_FALSE(ysra->PlayerLocked());
    EXPECT_FALSE(black.IsEnabled());
    EXPECT_FALSE(here.object->IsActiveSelf());
  }
}

TEST_F(AreaTriggersTest, TheSideOfTheExitChoosesTheWay) {
  std::vector<std::string> taken;
  // Makes an action that only notes its name when it is done. The name is captured by value, as
  // the listener outlives this call.
  const auto way = [&](const char* name) {
    auto& action = Make<EventAction_TriggerAreaTransition>(name);
    action.ActionIsDone.Add(&action, [&taken, name](GameAction&) { taken.push_back(name); });
    return Ref<EventAction_TriggerAreaTransition>(action);
  };
  auto& door = Trigger<AreaTransitionTrigger>(20);
  door.positiveAxisTransition = way("right");
  door.negativeAxisTransition = way("left");
  // In, out to the right, in again, out to the left. The entries add nothing to the list.
  for (const float x : {20.f, 30.f, 20.f, 10.f}) GoTo(x);
  EXPECT_EQ(taken, (std::vector<std::string>{"right", "left"}));
}

TEST_F(AreaTriggersTest, ASeamLoadsTheNextSceneAndLetsTheOldOneGo) {
  AllowError("does not belong to a Level Area");  // the yard has areas, the test's floor has none
  using Type = SceneLoadUnload::TriggerType;
  using What = SceneLoadUnload::LoadingAction;
  Trigger<SceneLoadUnload>(20, [](SceneLoadUnload& seam) {
    seam.actions = {{Type::EnterFromLeft, What::LoadAdditive, "TestYard"},
                    {Type::EnterFromLeft, What::LoadAdditive, ""},
                    {Type::EnterFromLeft, What::LoadAdditive, "TestSky"},
                    {Type::ExitToRight, What::Unload, "TestSky"},
                    {Type::ExitToLeft, What::Unload, "TestYard"}};
  });
  // Coming from 0 she enters on the left half of the box, and the frames leave time for loading.
  GoTo(18.5f, 30);
  EXPECT_TRUE(IsLoaded("TestYard") && IsLoaded("TestSky"));
  GoTo(30, 30);
  EXPECT_TRUE(IsLoaded("TestYard") && !IsLoaded("TestSky"));
  // Comes back in from the right, for which the seam lists no action, so the sky must stay
  // unloaded.
  GoTo(21.5f, 30);
  EXPECT_FALSE(IsLoaded("TestSky"));
  GoTo(10, 30);
  EXPECT_FALSE(IsLoaded("TestYard"));
}

TEST_F(AreaTriggersTest, ScenesComeAndGoAtOneTouch) {
  AllowError("does not belong to a Level Area");  // the yard has areas, the test's floor has none
  // Held by a Ref, because the trigger is gone after its use and the check below must be able to
  // see that.
  Ref<SceneMerge> merge = Trigger<SceneMerge>(20, [](SceneMerge& trigger) {
    trigger.isTrigger = true;
    trigger.sceneName = "TestYard";
  });
  SceneUnload& unload = Trigger<SceneUnload>(40, [](SceneUnload& trigger) {
    trigger.isTrigger = true;
    trigger.sceneName = "TestYard";
  });
  GoTo(20, 30);
  EXPECT_TRUE(IsLoaded("TestYard"));
  EXPECT_FALSE(merge);
  GoTo(40, 30);
  EXPECT_FALSE(IsLoaded("TestYard"));
  EXPECT_FALSE(unload.objectIsActive);  // it can be used again
}

TEST_F(AreaTriggersTest, PlanesChangeBySide) {
  Make<LocalSpriteShadeManager>("Shades");
  ExpectError("Could not find ShadeEvent");  // only the direction matters here
  auto& effect = Make<EventAction_MaterialVfx>("Effect");
  std::vector<AnimationDirection> played;
  // The direction is noted at the moment of activation, since both triggers set it on the same
  // effect.
  effect.ActionIsActivated.Add(&effect, [&](GameAction&) { played.push_back(effect.direction); });
  auto& shift = Trigger<PlaneShiftTransition>(20);
  shift.materialVfxEvent = effect;
  shift.playForwardAnimWhenHeading = PlaneShiftTransition::RelativeDirection::Right;
  auto& inside = Trigger<PlaneShiftTriggerArea>(60);
  inside.materialVfxEvent = effect;
  for (const float x : {20.f, 30.f, 20.f, 10.f, 60.f, 70.f}) GoTo(x);
  constexpr auto forward = AnimationDirection::Forward, backward = AnimationDirection::Backward;
  // Six moves give four entries: leaving the first box to the right plays forward and to the left
  // backward, while the second box plays forward on entering and backward on leaving.
  EXPECT_EQ(played, (std::vector{forward, backward, forward, backward}));
}

TEST_F(AreaTriggersTest, AColliderMakesRoomForWhatIsNear) {
  SceneObject& wall = SceneObject::Create("Wall");
  wall.SetLayer(Layers::Number("EnvironmentLayer"));
  // At a height of 20 the ground is far outside the radius of 2, so the guest alone can count as
  // near.
  wall.GetTransform().SetPosition(Vector2{50, 20});
  const Ref<BoxCollider2D> box = wall.AddComponent<BoxCollider2D>();
  auto& room = Make<EnvironmentLayerEnabler>("Room");
  room.transform->SetPosition(Vector2{50, 20});
  room.radius = 2;
  room.target = wall;
  Frames(2);
  EXPECT_TRUE(box->IsEnabled());
  // It fills 51 to 52 beside the room's centre at 50, which is within the radius.
  SceneObject& guest = Block(51, 20, 1, 1);
  Frames(2);
  EXPECT_FALSE(box->IsEnabled());
  guest.GetTransform().SetPosition(Vector2{60, 20});
  Frames(2);
  EXPECT_TRUE(box->IsEnabled());
}

TEST_F(AreaTriggersTest, ActionsTakeWaysBetweenAreas) {
  LevelArea& room = Make<LevelArea>("Room");
  LevelArea& street = Make<LevelArea>("Street");
  room.transitions = {{"out", street, false, {}}};
  LevelAreaManager& areas = Make<LevelAreaManager>("Areas");
  areas.areas = {room, street};

  auto& start = Make<EventAction_ActivateLevelAreaInScene>("Start");
  start.levelAreaName = "Room";
  start.sceneName = "NotLoaded";
  start.Activate();
  // The area exists, but the named scene does not match, so she must not be put into it.
  EXPECT_FALSE(ysra->ActiveLevelArea);
  start.sceneName = areas.sceneName;
  start.Activate();
  EXPECT_EQ(ysra->ActiveLevelArea.Get(), &room);

  auto& way = Make<EventAction_TriggerAreaTransition>("Way");
  int done = 0;
  way.ActionIsDone.Add(&way, [&](GameAction&) { ++done; });
  // With no area or transition set the action changes nothing, yet it still reports that it is
  // done; a chain waiting for it would otherwise stop.
  way.Activate();
  EXPECT_EQ(ysra->ActiveLevelArea.Get(), &room);
  way.levelArea = room;
  way.transitionName = "out";
  way.Activate();
  EXPECT_EQ(ysra->ActiveLevelArea.Get(), &street);
  EXPECT_EQ(done, 2);
}

TEST_F(AreaTriggersTest, SheStaysInHerAreaWhenSheIsSwitchedOffAndOn) {
  Ref<Collider2D> floors[2];
  LevelAreaManager& areas = Make<LevelAreaManager>("Areas");
  for (Ref<Collider2D>& floor : floors) {
    SceneObject& area = SceneObject::Create("Area");
    area.SetActive(false);
    // The collider is added while the area is still switched off, so that it is there when the
    // area starts.
    floor = SceneObject::Create("Colliders", &area.GetTransform()).AddComponent<BoxCollider2D>();
    areas.areas.push_back(area.AddComponent<LevelArea>());
    area.SetActive(true);
  }
  areas.Initialize(areas.areas[0]);
  // Switching her off and on must not lose which floors she ignores: she stands on that of her own
  // area and passes through the other.
  ysra->object->SetActive(false);
  ysra->object->SetActive(true);
  EXPECT_FALSE(Physics2D::IsCollisionIgnored(floors[0], ysra->legsCollider));
  EXPECT_TRUE(Physics2D::IsCollisionIgnored(floors[1], ysra->legsCollider));
}
