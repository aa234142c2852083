/*
 * Times animation and drawing together: each round runs a frame, which moves the poses on, then
 * collects every figure in one draw list and draws that. A pose taken before the rounds shows
 * afterwards that the figures moved.
 */
#include "bench/Bench.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Figure.h"
#include "engine/render/Camera.h"
#include "engine/render/internal/DrawList.h"
#include "engine/time/FrameLoop.h"

using namespace engine;

// 200 people walk, each by a state machine of her own: one frame, from the animators to the last vertex.
BENCH(figures) {
  std::vector<Ref<Figure>> people;
  for (int i = 0; i < 200; ++i) {
    SceneObject& object = SceneObject::Create("person");
    // Stays inactive until the sprite and the machine are set, so that the components first become
    // active with both in place.
    object.SetActive(false);
    people.push_back(object.AddComponent<Figure>());
    people.back()->sprite = Sprite::Named("figures/ysra");
    auto& animator = object.AddComponent<Animator>();
    animator.machine = AnimatorMachine::Named("Ysra");
    object.SetActive(true);
    // Rows of 20, three units apart: person 45 stands at x 5, y 6.
    object.GetTransform().SetPosition(Vector2{float(i % 20), float(i / 20) * 3});
    animator.SetInt("MovementState", 18);
    // Each starts at another point of the walk, so that the poses differ.
    animator.Play("Ysra_walk", 0, float(i) / 200);
  }
  Camera& camera = SceneObject::Create("camera").AddComponent<Camera>();
  DrawList list;
  RenderTexture nowhere(1, 1);
  FrameLoop::Run(1 / 60.0);
  const float before = people[0]->CurrentPose()[Pose::FootRX];
  const double seconds = MedianSeconds(200, [&] {
    FrameLoop::Run(1 / 60.0);
    for (const Ref<Figure>& person : people) person->Draw(list, camera);
    list.Draw({}, nowhere, {});
  });
  Require(people[0]->CurrentPose()[Pose::FootRX] != before, "they walk");
  Print({.name = "figures", .value = seconds * 1000, .unit = "ms", .atMost = 2});
}
