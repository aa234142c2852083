#include "bench/Bench.h"
#include "engine/input/TestDevices.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "engine/time/FrameLoop.h"
#include "game/player/PlayerBehaviour.h"

using namespace VesperinYsra;

// Ysra runs over the course of her own play, up its hill and down from it: one frame, without drawing.
BENCH(player) {
  Content::LayOver("tests/content");
  Scenes::LoadNow("Course");
  TestDevices input;
  input.Use(TestDevices::Kind::Keyboard);
  input.Push("Horizontal", 1);
  const double seconds = MedianSeconds(1200, [] { FrameLoop::Run(1 / 60.0); });
  Require(PlayerBehaviour::Instance->transform->Position().x > 30, "she runs");
  Print({.name = "player", .value = seconds * 1000, .unit = "ms", .atMost = 0.2});
}
