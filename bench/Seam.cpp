/*
 * Walks a player back and forth between two neighbouring levels and keeps the longest frame of
 * each change. One round loads the next level, lets it come to life, moves the player over and
 * unloads the old one. Then the two swap roles, so every round starts from the same situation.
 */
#include <filesystem>
#include <thread>

#include "bench/Bench.h"
#include "engine/app/Window.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "engine/time/FrameLoop.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/player/PlayerBehaviour.h"

using namespace VesperinYsra;

// The player stands at the seam of two levels: the next one loads and is held, comes to life, and the one
// that she came from goes. The longest frame on the way counts, with all that is drawn in it.
BENCH(seam) {
  const engine::TemporaryFolder temporary;
  const auto folder = temporary.path;
  Folders::SetData(folder);
  Content::LayOver("tests/content");
  Window::Open("bench", 1280, 720, Window::Mode::Hidden);
  Window::SetVerticalSync(false);
  Scenes::LoadNow("SeamWest");
  double longest = 0;
  // Runs frames and raises longest, which the caller sets back to 0 for each round. The sleep
  // between them is not timed.
  const auto frames = [&](int count) {
    while (count-- > 0) {
      const auto start = std::chrono::steady_clock::now();
      FrameLoop::Run(1 / 60.0);
      const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
      longest = std::max(longest, took.count());
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
  };
  // Lets the first level settle; the longest of these frames is dropped when the first round
  // begins.
  frames(120);

  SceneLoadingManager& loader = *SceneLoadingManager::Instance;
  const Ref<PlayerBehaviour> ysra = PlayerBehaviour::Instance;
  std::vector<double> changes;
  std::string here = "SeamWest", next = "SeamEast";
  for (int round = 0; round < 21; ++round) {
    longest = 0;
    loader.LoadSceneAdditive(next, "Street", true);
    frames(60);
    Require(!Scenes::Find(next)->isLoaded, "the next scene waits");
    // Ends the wait of the loaded scene; frames have to run until this routine is through.
    const RoutineHandle queue = loader.ProcessQueuedOperations();
    while (queue.IsRunning()) frames(1);
    Require(Scenes::Find(next)->isLoaded, "the next scene came to life");
    // Puts her on the next level before the old one is unloaded, at x 3 in the east or -3 in the
    // west.
    ysra->transform->SetPosition(Vector2{next == "SeamEast" ? 3.f : -3.f, 0.01f});
    frames(30);
    loader.UnloadScene(here, false);
    frames(30);
    Require(!Scenes::Find(here) && ysra && ysra->grounded, "the player stands on, and the old scene is gone");
    changes.push_back(longest);
    std::swap(here, next);
  }
  // Of 21 rounds, index 10 is the middle one.
  std::nth_element(changes.begin(), changes.begin() + 10, changes.end());
  Print({.name = "seam", .value = changes[10], .unit = "ms in the longest frame", .atMost = 8});
  FrameLoop::Reset();
  Window::Close();
  Content::Refresh();
}
