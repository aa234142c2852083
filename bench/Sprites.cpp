/*
 * Fills a hidden window's scene with sprites, runs one untimed frame, then times 200 frames before
 * each of which the sprites are moved, and reports the median frame and the count of draw calls.
 * The pictures belong to local vectors, which must stay alive as long as frames are run.
 */
#include <random>

#include "bench/Bench.h"
#include "engine/app/Window.h"
#include "engine/object/SceneObject.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/internal/DrawList.h"
#include "engine/time/FrameLoop.h"

using namespace engine;

// 10,000 sprites of 8 pictures, mixed, all moving; from their transforms to the last call to the graphics
// card.
BENCH(sprites) {
  constexpr int count = 10'000, pictures = 8;
  Window::Open("bench", 1920, 1080, Window::Mode::Hidden);
  Window::SetVerticalSync(false);
  auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
  camera.transform->SetPosition({0, 0, -600});
  camera.fieldOfView = 1;

  std::vector<std::unique_ptr<Texture>> textures;
  std::vector<std::unique_ptr<Sprite>> sprites;
  for (int i = 0; i < pictures; ++i) {
    textures.push_back(std::make_unique<Texture>(32, 32, Color32(uint8_t(i * 30), 90, 200)));
    sprites.push_back(Sprite::Of(*textures.back()));
  }
  // A fixed seed gives the same scene on each run.
  std::mt19937 random(1);
  std::uniform_real_distribution<float> across(-8, 8), high(-4, 4), deep(0, 20);
  std::vector<SpriteRenderer*> renderers;
  for (int i = 0; i < count; ++i) {
    auto& renderer = SceneObject::Create("Sprite").AddComponent<SpriteRenderer>();
    renderer.sprite = sprites[random() % pictures].get();
    renderer.transform->SetPosition({across(random), high(random), deep(random)});
    renderers.push_back(&renderer);
  }
  FrameLoop::Run(1 / 60.0);
  std::vector<double> seconds;
  float way = 0.01f;
  for (int round = 0; round < 200; ++round) {
    // The first step is -0.01 and the next +0.01, so the sprites swing between two places and do
    // not drift out of view.
    way = -way;
    for (SpriteRenderer* renderer : renderers)
      renderer->transform->SetPosition(renderer->transform->Position() + Vector3(way, way, way));
    // Each sample is a single frame, because the moves between two frames stay outside the timing.
    seconds.push_back(MedianSeconds(1, [] { FrameLoop::Run(1 / 60.0); }));
  }
  // Puts just the element at index 100 where a full sort would, which is enough for a median.
  std::ranges::nth_element(seconds, seconds.begin() + 100);
  Require(renderers[0]->IsVisible(), "the sprites are seen");
  Print({.name = "sprites", .value = seconds[100] * 1e3, .unit = "ms", .atMost = 1.5});
  Print({.name = "sprites: calls", .value = double(DrawList::Calls()), .unit = "", .atMost = 99});
  FrameLoop::Reset();
  Window::Close();
}
