/*
 * Starts the game in its first level, runs frames until loading and fading are over, and only then
 * times the ordinary ones. The data folder is a temporary one and is set before the game starts.
 */
#include <filesystem>
#include <thread>

#include "bench/Bench.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Scene.h"
#include "engine/time/FrameLoop.h"
#include "game/core/Manager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/player/PlayerBehaviour.h"

using namespace VesperinYsra;

// An ordinary frame of the first level with all managers, without drawing.
BENCH(frame) {
  const engine::TemporaryFolder temporary;
  const auto folder = temporary.path;
  Folders::SetData(folder);
  const std::string level = "Level_1_1_YsrasHouse";
  Manager::StartGame(level);
  // Runs at least 60 frames, even if nothing seems to be loading yet, and gives up after 3,000;
  // the check below then fails.
  for (int frame = 0; frame < 3000 && (frame < 60 || SceneLoadingManager::IsLoadingOrFading); ++frame) {
    FrameLoop::Run(1 / 60.0);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  Require(Scenes::Active().name == level && PlayerBehaviour::Instance, "Ysra is in the first level");
  const double seconds = MedianSeconds(1200, [] { FrameLoop::Run(1 / 60.0); });
  FrameLoop::Reset();
  Print({.name = "frame", .value = seconds * 1e3, .unit = "ms", .atMost = 1});
}
