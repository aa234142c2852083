// The fogs of a level, and the points that they are measured from.
#include "engine/render/PropertyBlock.h"
#include "engine/render/Texture.h"
#include "game/player/PlayerBehaviour.h"
#include "game/rendering/shading/GlobalFog.h"
#include "game/rendering/shading/GlobalShadeManager.h"
#include "game/rendering/shading/GlobalShadeTracker.h"
#include "game/scripting/actions/effects/EventAction_AnimateGlobalShade.h"
#include "tests/support/World.h"

using namespace VesperinYsra;
using GLFog::GlobalFog;

namespace {

// Builds managers with one fog each over a shared set of looks. The fogs keep a pointer to that
// set, so it belongs to the fixture and must outlive them.
class FogTest : public World {
 public:
  GlobalFogDataSet looks;

  void SetUp() override {
    World::SetUp();
    SceneObject& ysra = SceneObject::Create("Ysra");
    // The object is never switched on, so the player does not run; the tracker only reads her
    // position.
    ysra.SetActive(false);
    PlayerBehaviour::Instance = ysra.AddComponent<Player>();
    ysra.GetTransform().SetPosition({3, 1, 5});
    // The fogs pick a look by its id, not by its place in the list. Only dusk has settings of its
    // own, and their third number comes out as w in Params(): 0.5 against 1 for the others.
    looks.luts = {
        {.id = 10, .name = "noon", .gradient = {.colors = {{0, Color::Black()}, {1, Color::White()}}}},
        {.id = 20, .name = "dusk", .gradient = {.colors = {{0, Color(1, 0, 0)}}}, .settings = {0, 20, 0.5f}},
        {.id = 30, .name = "night", .gradient = {.colors = {{0, Color(0, 0, 1)}}}}};
  }

  /// Asleep: only her place matters.
  class Player : public PlayerBehaviour {
    void FlipCharacter() override {}
  };

  // Everything is linked while the object is off, so the manager wakes with its fog, and the fog
  // with its tracker and data. Each fog begins with noon.
  GlobalShadeManager& MakeManager(std::string_view name) {
    SceneObject& object = SceneObject::Create(name);
    object.SetActive(false);
    auto& manager = object.AddComponent<GlobalShadeManager>();
    SceneObject& place = SceneObject::Create("Fog", &object.GetTransform());
    auto& fog = place.AddComponent<GlobalFog>();
    fog.tracker = place.AddComponent<GlobalShadeTracker>();
    fog.fogdata = &looks;
    fog.activeLookupIndex = 10;
    fog.lookupShaderProperty = GlobalShadeManager::GF_PROPERTY_GRADIENT_NORMAL;
    fog.parametersShaderProperty = GlobalShadeManager::GF_PROPERTY_PARAMS_NORMAL;
    manager.normalWorld = &fog;
    object.SetActive(true);
    return manager;
  }
  // Reads the gradient that was last published for all shaders, not the fog's own state, so a
  // manager must have published before; the tests call UpdateGlobals first. Column 0 is the start
  // of the gradient and 511 its end.
  static Color Texel(int x) {
    return GlobalShading::Values()
        .GetTexture(GlobalShadeManager::GF_PROPERTY_GRADIENT_NORMAL)
        ->GetTexel(x, 0);
  }
  static Vector4 Params() {
    return GlobalShading::Values().GetVector(GlobalShadeManager::GF_PROPERTY_PARAMS_NORMAL);
  }
};
COMPONENT(FogTest::Player, Component) {}

TEST_F(FogTest, ItIsMeasuredFromThePlayer) {
  GlobalShadeManager& manager = MakeManager("Shade");
  EXPECT_TRUE(GlobalShading::HasKeyword("GF"));
  manager.UpdateGlobals();
  EXPECT_EQ(Params(), (Vector4{5, 15, 5, 1}));
  EXPECT_EQ(Texel(0), Color::Black());
  EXPECT_EQ(Texel(511), Color::White());
  manager.ToggleGlobalFog();
  EXPECT_FALSE(GlobalShading::HasKeyword("GF"));
}

TEST_F(FogTest, AFadeEndsInTheColoursOfItsTarget) {
  GlobalShadeManager& manager = MakeManager("Shade");
  GlobalFog& fog = *manager.normalWorld;
  struct Case {
    int look;
    float seconds;
    bool instant;
    int frames;
  };
  // The second is shorter than a frame.
  for (const Case& fade : {Case{20, 0.5f, false, 33}, Case{30, 0.001f, false, 2}, Case{20, 0, true, 0}}) {
    // Each fade starts from the look that the one before left, so the third goes from night back
    // to dusk.
    fog.StartLerping(fade.look, fade.seconds, fade.instant);
    EXPECT_EQ(fog.IsLerping(), !fade.instant);
    // The instant case runs no frames at all, so its fade has to be over when StartLerping
    // returns.
    Frames(fade.frames);
    EXPECT_FALSE(fog.IsLerping());
    EXPECT_EQ(fog.activeLookupIndex, fade.look);
    manager.UpdateGlobals();
    // Dusk and night have a single colour each, so any column would do.
    EXPECT_EQ(Texel(200), fade.look == 20 ? Color(1, 0, 0) : Color(0, 0, 1));
    EXPECT_EQ(Params().w, fade.look == 20 ? 0.5f : 1.0f);
  }
}

TEST_F(FogTest, AFadeBegunDuringAnotherGoesOnFromTheColoursShown) {
  GlobalShadeManager& manager = MakeManager("Shade");
  GlobalFog& fog = *manager.normalWorld;
  fog.StartLerping(20, 1, false);
  Frames(30);
  manager.UpdateGlobals();
  const Color halfway = Texel(511);
  // The last column goes from white to red, so its green falls from 1 to 0 and is near 0.5 after
  // 30 of about 60 frames.
  EXPECT_NEAR(halfway.g, 0.5f, 0.05f);
  fog.StartLerping(30, 1, false);
  manager.UpdateGlobals();
  // No frame has passed since the new fade began: the mix on show must be its start, or the
  // colours would jump to dusk or noon.
  EXPECT_EQ(Texel(511), halfway);
  Frames(62);
  manager.UpdateGlobals();
  EXPECT_EQ(Texel(511), Color(0, 0, 1));
}

TEST_F(FogTest, AFadeFollowsTheGamesTimeAndIsNotBegunTwice) {
  GlobalFog& fog = *MakeManager("Shade").normalWorld;
  fog.StartLerping(20, 0.5f, false);
  Time::SetScale(0);
  // These frames would finish the fade twice over if it ran in real time.
  Frames(60);
  EXPECT_TRUE(fog.IsLerping());
  Time::SetScale(1);
  Frames(20);
  // The fog is already on its way to this look, so the call must change nothing. The first fade
  // needs about 30 frames and ends within 20 + 12; a new one of five seconds would still be
  // running.
  fog.StartLerping(20, 5, false);
  Frames(12);
  EXPECT_FALSE(fog.IsLerping());
  // One that lost its object is not stuck half way.
  fog.StartLerping(30, 5, false);
  // Without its object the fade gets no more frames, so it has to jump to its end: not lerping,
  // and with the new look active.
  fog.object->SetActive(false);
  EXPECT_FALSE(fog.IsLerping());
  EXPECT_EQ(fog.activeLookupIndex, 30);
}

TEST_F(FogTest, ANeighbouringLevelTakesOverWhenTheFirstOneGoes) {
  GlobalShadeManager& first = MakeManager("First");
  GlobalShadeManager& second = MakeManager("Second");
  // Set on the second manager while the first still rules, so it shows only after the change.
  second.useGlobalFog = false;
  EXPECT_EQ(GlobalShadeManager::Instance.Get(), &first);
  Destroy(Ref<SceneObject>(first.object));
  Frames();
  // The second one was awake all along; it takes the place when the first goes, and its own
  // setting then switches the fog off.
  EXPECT_EQ(GlobalShadeManager::Instance.Get(), &second);
  EXPECT_FALSE(GlobalShading::HasKeyword("GF"));
}

TEST_F(FogTest, TheNeighboursFogFadesIn) {
  GlobalShadeManager& first = MakeManager("First");
  GlobalShadeManager& second = MakeManager("Second");
  first.normalWorld->StartLerping(20, 0, true);
  second.normalWorld->StartLerping(30, 0, true);
  // Publishes the red of the first level, the colours from which the second has to begin.
  first.UpdateGlobals();
  Destroy(Ref<SceneObject>(first.object));
  // The frames add up to 1, 60 and 125, and the change takes about 120. Red falls from 1 over 0.5
  // to 0, while w rises from dusk's 0.5 over 0.75 to night's 1, which is 1 - red / 2.
  for (const auto& [frames, red] : {std::pair{1, 1.0f}, {59, 0.5f}, {65, 0.0f}}) {
    Frames(frames);
    second.UpdateGlobals();
    EXPECT_NEAR(Texel(200).r, red, 0.03f);
    EXPECT_NEAR(Params().w, 1 - red / 2, 0.03f);
  }
}

TEST_F(FogTest, ScriptsSendTheTrackerToSomebodyElse) {
  GlobalShadeManager& manager = MakeManager("Shade");
  GlobalShadeTracker& tracker = *manager.normalWorld->tracker;
  SceneObject& balcony = SceneObject::Create("Balcony");
  balcony.GetTransform().SetPosition({3, 1, 15});
  auto& action = Make<EventAction_AnimateGlobalShade>("Look up");
  using Thread = EventAction_AnimateGlobalShade::AnimationThread;
  // The threads are flags, so one action can move the tracker and change the look together.
  action.animationThread = Thread(int(Thread::NormalTracker) | int(Thread::NormalLUT));
  action.normalLutIndex = 20;
  action.normalTrackerAnimation = {.newTarget = &balcony.GetTransform(), .time = 1};
  action.Activate();
  EXPECT_EQ(manager.normalWorld->activeLookupIndex, 20) << "without a time, at once";
  Frames(30);
  // The way leads from her depth of 5 to the balcony's 15, so half a second of one brings it to
  // 10.
  EXPECT_NEAR(tracker.transform->Position().z, 10, 0.4f);
  Frames(32);
  EXPECT_EQ(tracker.target, &balcony.GetTransform());
  // After the move the tracker stays with its target and follows it when it goes elsewhere.
  balcony.GetTransform().SetPosition({7, 1, 15});
  Frames();
  EXPECT_EQ(tracker.transform->Position().x, 7);

  balcony.GetTransform().SetPosition({7, 1, 20});
  tracker.ChangeTarget({.newTarget = &balcony.GetTransform(), .time = 0});
  EXPECT_EQ(tracker.transform->Position().z, 20) << "a move without a time arrives";

  SceneObject& tower = SceneObject::Create("Tower");
  tracker.ChangeTarget({.newTarget = &tower.GetTransform(), .time = 1});
  Frames();
  // Switching off cuts the move short one frame after it began; the tracker must still take the
  // tower as its target.
  tracker.object->SetActive(false);
  tracker.object->SetActive(true);
  tower.GetTransform().SetPosition(Vector2{5, 1});
  Frames();
  EXPECT_EQ(tracker.transform->Position().x, 5) << "it follows, although its move was cut short";

  GlobalShadeTracker::SnapNormalWorldTo({1, 2, 3});
  EXPECT_EQ(tracker.transform->Position(), Vector3(1, 2, 3));
}

TEST_F(FogTest, WithoutAPlayerTheTrackerSleeps) {
  // The player has to be gone before the manager is made, as the tracker looks for her when it
  // wakes.
  Destroy(Ref<SceneObject>(PlayerBehaviour::Instance->object));
  Frames();
  GlobalShadeManager& manager = MakeManager("Shade");
  EXPECT_FALSE(manager.normalWorld->tracker->object->IsActiveSelf());
  // No result is checked: with the tracker asleep the call only has to return.
  GlobalShadeTracker::SnapNormalWorldTo({1, 2, 3});
}

}  // namespace
