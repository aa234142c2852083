#include "bench/Bench.h"
#include "engine/physics/Collider2D.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/time/FrameLoop.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/CameraZone.h"
#include "game/camera/CameraZoneTrigger.h"
#include "game/player/PlayerBehaviour.h"

using namespace VesperinYsra;

namespace {

/// Walks by itself: what is measured is who looks at it.
class BenchPlayer : public PlayerBehaviour {
 public:
  void OnCreated() override { Instance = this; }
  void OnFirstFrame() override {}
  void OnPhysicsStep() override {}
  void OnFrame() override {}
  void OnLateFrame() override {
    transform->SetPosition(Vector2{100 * std::sin(float(Time::Now()) / 20), 0});
    movementState = std::sin(float(Time::Now())) > 0 ? CharacterMovementState::Running : CharacterMovementState::Walking;
  }
  void OnCollisionStay(const Collision2D&) override {}
};
COMPONENT(BenchPlayer, PlayerBehaviour) {}

double FrameSeconds() {
  return MedianSeconds(2000, [] { FrameLoop::Run(1 / 60.0); });
}

}  // namespace

// The camera follows a player through 40 zones; what an empty frame costs is taken off.
BENCH(view) {
  SceneObject& ysra = SceneObject::Create("Ysra");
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
}
