#include "bench/Bench.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/time/FrameLoop.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/CameraZone.h"
#include "game/rendering/LocalSpriteShadeManager.h"
#include "game/rendering/RuntimeSpriteSorter.h"
#include "game/rendering/SpriteBase.h"

using namespace VesperinYsra;

// 1,000 shaded sprites before the gameplay camera, which follows somebody from zone to zone. 100 of them fade all the
// time, and 10 people of 10 parts move in depth and are sorted anew. Whole frames, without drawing.
BENCH(view) {
  constexpr int count = 1000, fading = 100, people = 10, rounds = 400;
  Transform& walker = SceneObject::Create("Walker").GetTransform();
  walker.object->SetTag("TempCameraTarget");
  Copy(Template::Named("camera/CameraRig"));
  CameraInGame::Instance->SetTarget(&walker);
  CameraZone_Bounds* zones[2];
  for (int i = 0; i < 2; ++i) {
    zones[i] = &SceneObject::Create("Zone").AddComponent<CameraZone_Bounds>();
    zones[i]->zoomZ = i ? -450 : -300;
  }

  SpriteDepthSettings depths;
  depths.ranges = {{"Middleground", 0, 10, 100}, {"Background", 10, 20, 100}};
  auto& shades = SceneObject::Create("Shades").AddComponent<LocalSpriteShadeManager>();
  SpriteShadeEvent& event = shades.shadeEvents.emplace_back();
  SpriteAnimatableGroup& group = event.groups.emplace_back();
  group.properties = {{.type = SpriteProps::Opacity, .targetValue = 0.2f}, {.type = SpriteProps::Brightness}};

  std::vector<Transform*> movers;
  for (int i = 0; i < count; ++i) {
    const bool isPart = i < people * people;
    if (isPart && i % people == 0) {
      SceneObject& person = SceneObject::Create("Person");
      person.AddComponent<RuntimeSpriteSorter>().depthSettings = &depths;
      movers.push_back(&person.GetTransform());
    }
    SceneObject& object = SceneObject::Create("Sprite", isPart ? movers.back() : nullptr);
    object.AddComponent<SpriteRenderer>().sprite = Sprite::Named("street/crate");
    auto& look = object.AddComponent<SpriteColorCorrected>();
    object.GetTransform().SetPosition({float(i % 40) * 0.4f - 8, float(i / 40) * 0.3f, float(i % 17)});
    if (!isPart && int(group.subscribers.size()) < fading) group.subscribers.push_back(&look);
  }

  int frame = 0;
  const double seconds = MedianSeconds(rounds, [&] {
    if (frame % 60 == 0) {
      const auto direction = frame % 120 ? AnimationDirection::Backward : AnimationDirection::Forward;
      shades.TriggerEvent(event.eventName, direction, true, false, false);
      zones[frame % 120 ? 1 : 0]->ActivateZone();
    }
    const float way = std::sin(float(frame++) * 0.02f);
    walker.SetPosition({way * 4, 0, 0});
    for (Transform* mover : movers) mover->SetPosition({way, 0, 5 + way * 4});
    FrameLoop::Run(1 / 60.0);
  });
  const Ref<RenderBase> faded = group.subscribers[0];
  Require(faded->GetComponent<SpriteRenderer>()->IsVisible(), "the sprites are seen");
  Require(faded->FindFloat(SpriteProps::Opacity)->value < 1, "sprites fade");
  Require(std::abs(CameraInGame::Instance->transform->Position().x) > 0.1f, "the camera follows");
  Print({.name = "view", .value = seconds * 1000, .unit = "ms", .atMost = 0.3});
}
