/*
 * Fills the save data with a long game, then saves it 20 times while frames go on running. Each
 * save gives two figures: the time spent inside frames, and the time that passes until the manager
 * no longer reports saving. The middle of each is printed.
 */
#include <filesystem>
#include <thread>

#include "bench/Bench.h"
#include "engine/base/Log.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/Platform.h"
#include "engine/time/FrameLoop.h"
#include "game/core/saves/AndroidAdapter.h"
#include "game/core/saves/SaveManager.h"

using namespace VesperinYsra;

namespace {

/// Five profiles with 40 scenes and 5,000 saved objects in all, 30 steps of the story in each scene.
void FillWithLongGame(MasterSaveData& data) {
  // 5 profiles of 8 scenes with 125 objects each give the 5,000 objects.
  for (int profile = 0; profile < 5; ++profile) {
    SaveSlot& slot = data.CreateNewSaveSlot();
    for (int scene = 0; scene < 8; ++scene) {
      SceneData& stored =
          slot.GetOrCreateSceneData("Level_" + std::to_string(scene) + "_1_SomewhereInTheCity");
      for (int i = 0; i < 30; ++i)
        stored.GetOrCreateProgressionEventData("A step of the story " + std::to_string(i));
      for (int i = 0; i < 125; ++i) {
        // The number keeps 12 digits for every i, so all keys are equally long. They repeat from
        // scene to scene, but each scene has a dictionary of its own.
        const std::string guid = "5a0e2f64-6f1b-4c0e-9d55-" + std::to_string(100000000000 + i);
        stored.savedSceneData.objectDataDictionary.GetOrAdd(guid).content = "AQAAAAA=";
      }
    }
    for (int i = 0; i < 300; ++i)
      slot.provisionalKeyValues().SetKeyValue("Ego/1_4_Choice" + std::to_string(i), i);
  }
}

}  // namespace

// A save of a long game: what it costs the main thread, and when it is on disk.
BENCH(save) {
  using Clock = std::chrono::steady_clock;
  const auto seconds = [](Clock::duration time) { return std::chrono::duration<double>(time).count(); };
  const engine::TemporaryFolder temporary;
  const std::filesystem::path folder = temporary.path;
  // Set before the manager is created, so that the saves go to the temporary folder.
  engine::Folders::SetData(folder);
  engine::Log::SetOutput(false);
  SaveManager& saves = engine::SceneObject::Create("Saves").AddComponent<SaveManager>();
  saves.Initialize(false);
  FillWithLongGame(saves.masterSaveData);

  constexpr int rounds = 20;
  std::vector<double> onMainThread, untilOnDisk;
  for (int round = 0; round < rounds; ++round) {
    saves.SaveGameData();
    const auto begin = Clock::now();
    double busy = 0;
    // At least one frame runs before the manager is asked whether it is still saving.
    do {
      const auto frame = Clock::now();
      engine::FrameLoop::Run(1 / 60.0);
      // Counts the frame alone; the sleep after it enters only the time until the save is on disk.
      busy += seconds(Clock::now() - frame);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    } while (SaveManager::IsSaving());
    onMainThread.push_back(busy);
    untilOnDisk.push_back(seconds(Clock::now() - begin));
  }
  // Sorted, index 10 of 20 is the upper of the two middle values.
  std::ranges::sort(onMainThread);
  std::ranges::sort(untilOnDisk);
  Require(std::filesystem::file_size(AndroidAdapter::SaveFilePath()) > 500'000, "the long game is on disk");
  engine::Log::SetOutput(true);
  Print({.name = "save",
         .value = onMainThread[rounds / 2] * 1e3,
         .unit = "ms of the main thread",
         .atMost = 4});
  Print({.name = "save",
         .value = untilOnDisk[rounds / 2] * 1e3,
         .unit = "ms until it is on disk",
         .atMost = 100});
}
