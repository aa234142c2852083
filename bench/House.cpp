#include <time.h>
#include <filesystem>

#include "bench/Bench.h"
#include "engine/base/Log.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/input/TestDevices.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Scene.h"
#include "engine/time/FrameLoop.h"
#include "game/core/Manager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/world/switches/Lever.h"

using namespace VesperinYsra;

namespace {

/// Of this thread on its core: what else the machine does lasts longer than a frame.
double Milliseconds() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

/// Plays the first level from her bed: up to the attic, the lever there, the light that runs through the whole
/// house, and down to the kitchen's door. Answers how long each frame took.
std::vector<double> PlayYsrasHouse() {
  Manager::StartGame("Level_1_1_YsrasHouse");
  do {
    FrameLoop::Run(1 / 60.0);
  } while (!PlayerBehaviour::Instance || SceneLoadingManager::IsLoadingOrFading);
  TestDevices input;
  input.Use(TestDevices::Kind::Keyboard);
  const Ref<PlayerBehaviour> ysra = PlayerBehaviour::Instance;
  const auto place = [&] { return ysra->transform->Position(); };

  std::vector<double> frames;
  const auto until = [&](auto&& done, const char* what) {
    for (int left = 60 * 30; !done(); --left) {
      Require(left > 0, what);
      const double begin = Milliseconds();
      FrameLoop::Run(1 / 60.0);
      frames.push_back(Milliseconds() - begin);
    }
  };
  const auto pull = [&](const char* path) {
    const Ref<Lever> lever = SceneObject::FindByPath(path)->GetComponent<Lever>();
    input.LetGoOfAll();
    input.Hold("Interact");
    until([&] { return lever->atLever(); }, "she takes the handle");
    input.Push("Horizontal", 1);
    until([&] { return lever->IsOn(); }, "she pulls the lever over");
    input.LetGoOfAll();
    until([&] { return ysra->movementState == Character::CharacterMovementState::Idle; }, "she lets go");
  };

  const auto walkTo = [&](float x) {
    const float way = x > place().x ? 1 : -1;
    input.Push("Horizontal", way);
    until(
        [&] {
          // Her first thought waits for its pages to be turned.
          if (ysra->PlayerLocked() && frames.size() % 30 == 0) input.Press("Interact");
          return (place().x - x) * way > 0;
        },
        "she walks on");
    input.LetGoOfAll();
    until([&] { return ysra->movementState == Character::CharacterMovementState::Idle; }, "she stops");
  };
  const auto climbTo = [&](float y) {
    input.Push("Vertical", y > place().y ? 1 : -1);
    until([&] { return std::abs(place().y - y) < 0.1f && ysra->grounded; }, "she climbs the ladder");
    input.LetGoOfAll();
  };

  walkTo(2.2f);
  climbTo(7);
  walkTo(-1.5f);
  pull("Attic/Lever");
  const Ref<SceneObject> lastLight =
      SceneObject::FindByPath("Wiring")->GetTransform().Find("Outside")->object;
  until([&] { return lastLight->IsActiveInHierarchy(); }, "the light runs through the house");
  walkTo(2.2f);
  climbTo(2.5f);
  walkTo(9);
  while (SaveManager::IsSaving()) FrameLoop::Run(1 / 60.0);
  return frames;
}

}  // namespace

// The middle frame of the first level and its longest one, without drawing. Each play is the same to the
// frame, so that the middle one of several times is the frame's own.
BENCH(frame) {
  const engine::TemporaryFolder temporary;
  const auto saves = temporary.path;
  Folders::SetData(saves);
  Log::SetOutput(false);
  std::vector<std::vector<double>> plays;
  for (int play = 0; play < 5; ++play) {
    FrameLoop::Reset();
    std::filesystem::remove_all(saves);
    plays.push_back(PlayYsrasHouse());
  }
  std::vector<double> frames;
  for (size_t frame = 0; frame < plays[0].size(); ++frame) {
    std::vector<double> times;
    for (const auto& play : plays) times.push_back(frame < play.size() ? play[frame] : 0);
    std::ranges::sort(times);
    frames.push_back(times[times.size() / 2]);
  }
  std::ranges::sort(frames);
  Log::SetOutput(true);
  Print({.name = "frame", .value = frames[frames.size() / 2], .unit = "ms", .atMost = 1});
  Print({.name = "longest-frame", .value = frames.back(), .unit = "ms", .atMost = 4});
}
