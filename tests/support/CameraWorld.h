#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/zones/CameraZone.h"
#include "game/camera/zones/CameraZoneTrigger.h"
#include "tests/support/PlayerWorld.h"

/// Ysra with the camera that every level uses.
class CameraWorld : public PlayerWorld {
 public:
  VesperinYsra::CameraInGame* camera = nullptr;

  void SetUp() override {
    engine::Content::LayOver("tests/content");
    PlayerWorld::SetUp();
  }
  void TearDown() override {
    PlayerWorld::TearDown();
    engine::Content::Refresh();
  }

  /// A level of tests/content, in which both of them are.
  void Enter(const char* scene) {
    engine::Scenes::LoadNow(scene);
    ysra = VesperinYsra::PlayerBehaviour::Instance.Get();
    camera = VesperinYsra::CameraInGame::Instance.Get();
    input.Use(engine::TestDevices::Kind::Keyboard);
    Frames(40);
  }
  /// On a ground without end.
  void Stand(float x) {
    Block(-500, 0, 1000, 1);
    PlayerWorld::Stand(x);
    AddRig(x);
    Frames(2);
  }
  void AddRig(float x) {
    engine::Copy(engine::Template::Named("camera/CameraRig"), engine::Vector3{x, 0, 0});
    camera = VesperinYsra::CameraInGame::Instance.Get();
  }

  engine::Vector3 Eye() const { return camera->transform->Position(); }

  /// A zone with a trigger of its own size.
  VesperinYsra::CameraZone_Bounds& Zone(float x, float width, float height = 20) {
    auto& zone = Make<VesperinYsra::CameraZone_Bounds>("Zone");
    zone.transform->SetPosition({x, height / 2 - 2, 0});
    zone.sizeX = width;
    zone.sizeY = height;
    return zone;
  }
};
