#include <sys/mman.h>

#include <sys/wait.h>

#include <atomic>
#include <csignal>
#include <random>
#include <thread>

#include "game/core/saves/SaveCipher.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

// The game is killed again and again while it saves. Whatever it had saved is there at the next start.
// YSRA_KILLS says how often; a few times find most mistakes.

namespace {

constexpr auto key = KeyValueData::KeyType::Provisional;

struct Counts {
  std::atomic<int> saved = 0;  ///< the last count that was on disk
  std::atomic<int> found = 0;  ///< by the current run
};

/// One run of the game in a process of its own.
struct GameRun : GameWorld {
  void TestBody() override {}

  [[noreturn]] void CountAndSave(const std::filesystem::path& saves, Counts& counts) {
    World::SetUp();
    folder = saves;
    Folders::SetData(folder);
    Restart();
    Background::SetExact(false);
    int count = Saves().GetValue("count", key);
    counts.saved = count;  // the run before may have been killed between writing and counting it
    counts.found = count;
    for (;;) {
      Saves().SetKeyValue("count", ++count, key);
      Saves().SaveGameData();
      do {
        Frames();
      } while (SaveManager::IsSaving());
      counts.saved = count;
    }
  }
};

}  // namespace

// Runs in a process that has no threads yet, because only such a one can make others.
TEST(KilledWhileSaving, DISABLED_ChildProcess) {
  const engine::TemporaryFolder temporary;
  const std::filesystem::path saves = temporary.path;
  auto& counts =
      *new (mmap(nullptr, sizeof(Counts), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) Counts;
  const char* wanted = std::getenv("YSRA_KILLS");
  const int kills = wanted ? std::atoi(wanted) : 12;
  std::minstd_rand chance(7);
  for (int round = 0; round < kills; ++round) {
    const int saved = counts.saved;
    counts.found = -1;
    const pid_t child = fork();
    if (child == 0) GameRun().CountAndSave(saves, counts);
    while (counts.found < 0 && waitpid(child, nullptr, WNOHANG) == 0) std::this_thread::yield();
    const int found = counts.found;
    // Some are killed in their first save, the others after some that succeeded.
    while (found >= 0 && round % 4 != 0 && counts.saved <= found + 1) std::this_thread::yield();
    std::this_thread::sleep_for(std::chrono::microseconds(chance() % 20000));
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    ASSERT_GE(found, saved) << "in run " << round;
    ASSERT_LE(found, saved + 1) << "in run " << round;
    // After the first saves there is an earlier copy, and it can be read.
    if (counts.saved < 3) continue;
    MasterSaveData earlier;
    const std::filesystem::path file = saves / "VesperinYsra-Save.earlier.json";
    ASSERT_NO_THROW(earlier.ReadJson(SaveCipher::DecryptString(ReadWholeFile(file)))) << "in run " << round;
    ASSERT_TRUE(earlier.ActiveSaveSlot()) << "in run " << round;
  }
  EXPECT_GT(counts.saved, kills);
}

TEST(KilledWhileSaving, NothingIsLostButTheSaveInProgress) {
  const pid_t kills = fork();
  if (kills == 0) {
    execl("/proc/self/exe", "game-tests", "--gtest_filter=KilledWhileSaving.DISABLED_ChildProcess",
          "--gtest_also_run_disabled_tests", "--gtest_brief=1", nullptr);
    _exit(127);
  }
  int status = 0;
  waitpid(kills, &status, 0);
  EXPECT_EQ(status, 0);
}
