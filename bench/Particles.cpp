/*
 * Fills a particle system once and times frames that update and draw it in a hidden window.
 * Vertical sync is off, so that no frame waits for the display.
 */
#include "bench/Bench.h"
#include "engine/app/Window.h"
#include "engine/object/SceneObject.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/time/FrameLoop.h"

using namespace engine;

// 20,000 living particles are moved, coloured over their life, and handed to the graphics card.
BENCH(particles) {
  constexpr int count = 20'000;
  Window::Open("bench", 1920, 1080, Window::Mode::Hidden);
  Window::SetVerticalSync(false);
  auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
  camera.transform->SetPosition({0, 0, -600});
  camera.fieldOfView = 1;

  auto& system = SceneObject::Create("Dust").AddComponent<ParticleSystem>();
  system.main.maxParticles = count;
  // 220 frames last under 4 s, so no particle dies and the number stays the same throughout.
  system.main.startLifetime = 1000;
  system.main.startSpeed = {0.001f, 0.01f};
  system.main.startSize = 0.1f;
  // Nothing is emitted over time; the single Emit below fills the system to its maximum.
  system.emission.enabled = false;
  system.shape = {.kind = ParticleShape::Kind::Box, .size = {8, 8, 8}};
  system.colorOverLifetime = {true, {{{0, Color::White()}, {1, {1, 0.5f, 0}}}, {{0, 0}, {0.5f, 1}, {1, 0}}}};
  system.Emit(count);

  const double seconds = MedianSeconds(200, [] { FrameLoop::Run(1 / 60.0); });
  Require(system.Particles().size() == count && system.IsVisible(), "all particles live and are seen");
  Print({.name = "particles", .value = seconds * 1e3, .unit = "ms", .atMost = 2});
  // Clears the scene while the window is still open.
  FrameLoop::Reset();
  Window::Close();
}
