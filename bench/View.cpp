/*
 * Times frames in three stages and reports the differences: with a self-moving player alone, with
 * a camera rig and a row of zones added, and with a street of fading, depth-sorted sprites added
 * to that. The stages build on one another in one scene, so their order matters: the first timing
 * is the baseline that both results subtract.
 */
#include "bench/Bench.h"
#include "engine/physics/Collider2D.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/time/FrameLoop.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/zones/CameraZone.h"
#include "game/camera/zones/CameraZoneTrigger.h"
#include "game/player/PlayerBehaviour.h"
#include "game/rendering/shading/LocalSpriteShadeManager.h"
#include "game/rendering/sorting/RuntimeSpriteSorter.h"
#include "game/rendering/sprites/SpriteBase.h"

using namespace VesperinYsra;

namespace {

/// Walks by itself: what is measured is who looks at it.
class BenchPlayer : public PlayerBehaviour {
 public:
  // The base's callbacks are replaced by empty ones, so the shared Instance has to be set here.
  void OnCreated() override { Instance = this; }
  void OnFirstFrame() override {}
  void OnPhysicsStep() override {}
  void OnFrame() override {}
  void OnLateFrame() override {
    // Swings between -100 and 100, which stays inside the row of zones from -120 to 120.
    transform->SetPosition(Vector2{100 * std::sin(float(Time::Now()) / 20), 0});
    movementState =
        std::sin(float(Time::Now())) > 0 ? CharacterMovementState::Running : CharacterMovementState::Walking;
  }
  void OnCollisionStay(const Collision2D&) override {}
};
COMPONENT(BenchPlayer, PlayerBehaviour) {}

double FrameSeconds() {
  return MedianSeconds(2000, [] { FrameLoop::Run(1 / 60.0); });
}

/// Somebody made of ten pictures, who walks to and fro in depth.
class BenchMover : public Component {
 public:
  void OnFrame() override {
    const Vector3 place = transform->Position();
    // Depth runs from 2 to 18 and so crosses 10, where one range of the street's depth settings
    // ends and the other begins.
    transform->SetPosition({place.x, place.y, 10 + 8 * std::sin(float(Time::Now()))});
  }
};
COMPONENT(BenchMover, Component) {}

/// 1,000 shaded sprites around a place: 100 belong to ten movers, and 100 others fade all the time.
class BenchStreet {
 public:
  // The sorters keep a pointer to this, and the repeated call captures `this`, so a street must
  // stay where it was built.
  SpriteDepthSettings depths;
  LocalSpriteShadeManager& shades = SceneObject::Create("Shades").AddComponent<LocalSpriteShadeManager>();

  explicit BenchStreet(float x) {
    depths.ranges = {{"Middleground", 0, 10, 100}, {"Background", 10, 20, 100}};
    SpriteAnimatableGroup& group = shades.shadeEvents.emplace_back().groups.emplace_back();
    group.properties = {{.type = SpriteProps::Opacity, .targetValue = 0.2f},
                        {.type = SpriteProps::Brightness}};
    Transform* person = nullptr;
    for (int i = 0; i < 1000; ++i) {
      // Starts a new person at 0, 10, and so on up to 90; the ten sprites from there on become its
      // children.
      if (i < 100 && i % 10 == 0) {
        person = &SceneObject::Create("Person").GetTransform();
        person->object->AddComponent<RuntimeSpriteSorter>().depthSettings = &depths;
        person->object->AddComponent<BenchMover>();
      }
      SceneObject& object = SceneObject::Create("Sprite", i < 100 ? person : nullptr);
      object.AddComponent<SpriteRenderer>().sprite = Sprite::Named("street/crate");
      auto& look = object.AddComponent<SpriteColorCorrected>();
      // Rows of 40, from x - 8 to x + 7.6. Sprite 999 stands in column 39 and row 24, at height
      // 7.2 and depth 13.
      object.GetTransform().SetPosition({x + float(i % 40) * 0.4f - 8, float(i / 40) * 0.3f, float(i % 17)});
      if (i >= 900) group.subscribers.push_back(&look);
    }
    // Each call asks for the direction opposite to the present effect, so the fade goes to and fro
    // instead of ending after one run.
    shades.CallRepeatedly(0, 1, "Fade", [this] {
      const std::string& event = shades.shadeEvents[0].eventName;
      shades.TriggerEvent(
          event, shades.IsInEffect(event) ? AnimationDirection::Backward : AnimationDirection::Forward, true,
          false, false);
    });
  }
};

}  // namespace

// The camera follows a player through 40 zones, and then looks at a street whose sprites fade and are sorted;
// what an empty frame costs is taken off. Nothing is drawn.
BENCH(view) {
  SceneObject& ysra = SceneObject::Create("Ysra");
  // Switched off until its collider and body are in their fields, so that nothing starts on a
  // half-built player.
  ysra.SetActive(false);
  ysra.SetTag("Player");
  auto& player = ysra.AddComponent<BenchPlayer>();
  player.legsCollider = ysra.AddComponent<CircleCollider2D>();
  player.rigidBody2D = ysra.AddComponent<Rigidbody2D>();
  player.rigidBody2D->bodyType = BodyType::Kinematic;
  player.touchedGroundAfterAwake = true;
  ysra.SetActive(true);
  const double before = FrameSeconds();

  Copy(Template::Named("camera/CameraRig"), Vector3{});
  SceneObject& area = SceneObject::Create("CameraZoneManager");
  area.SetActive(false);
  area.AddComponent<CameraZoneManager>();
  SceneObject& triggers = SceneObject::Create("CameraZoneTriggers", &area.GetTransform());
  for (int i = -20; i < 20; ++i) {
    SceneObject& object = SceneObject::Create("Zone", &triggers.GetTransform());
    object.GetTransform().SetPosition(Vector2{float(i) * 6 + 3, 0});
    auto& zone = object.AddComponent<CameraZone_Bounds>();
    // Neighbours differ in zoom, so crossing a border gives the camera something to do. For odd
    // negative numbers the remainder is -1, which also counts as true.
    zone.zoomZ = i % 2 ? -300 : -400;
    auto& box = object.AddComponent<BoxCollider2D>();
    box.isTrigger = true;
    box.size = {6, 20};
    object.AddComponent<CameraZoneTrigger_Bounds>().cameraZone = zone;
  }
  area.SetActive(true);
  const double after = FrameSeconds();
  Require(bool(CameraInGame::Instance->currentCameraZone), "the player is in a zone");
  Print({.name = "view: camera and zones", .value = (after - before) * 1e3, .unit = "ms", .atMost = 0.1});

  // The player stands still from here on, so the view stays at the place around which the street
  // is built.
  player.SetEnabled(false);
  const BenchStreet street(player.transform->Position().x);
  const double all = FrameSeconds();
  const Ref<RenderBase> faded = street.shades.shadeEvents[0].groups[0].subscribers[0];
  Require(faded->GetComponent<SpriteRenderer>()->IsVisible(), "the sprites are seen");
  Require(faded->FindFloat(SpriteProps::Opacity)->value < 1, "they fade");
  // Measured against the first baseline, so this value contains the camera and zones as well as
  // the sprites.
  Print({.name = "view: and 1,000 sprites", .value = (all - before) * 1e3, .unit = "ms", .atMost = 0.3});
}
