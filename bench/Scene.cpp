/*
 * Writes a large scene as text, then loads it again and again. The frame in which a load is done
 * counts as activation, and the longest of those before it as loading, so the two have limits of
 * their own. Unloading happens between the rounds and is not timed.
 */
#include <filesystem>
#include <fstream>

#include "bench/Bench.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/object/SceneObject.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "engine/time/FrameLoop.h"

using namespace engine;

namespace {

constexpr int count = 10'000;
// Odd, so that one value lies exactly in the middle.
constexpr int rounds = 21;

class BenchThing : public Component {
 public:
  int number = 0;
  float fraction = 0;
  std::string text;
};
COMPONENT(BenchThing, Component) {
  FIELD(number);
  FIELD(fraction);
  FIELD(text);
}

// Thing n has the children 10n + 1 to 10n + 10, so each number below count is written exactly
// once: 999 gets 9991 to 9999, and 10000 is cut off.
void WriteTree(std::ostream& out, int number, int depth) {
  if (number >= count) return;
  const std::string indent(size_t(depth) * 2, ' ');
  out << indent << "Thing" << number << ": at " << number % 10 << " 1\n"
      << indent << "  BenchThing number=" << number + 1 << " fraction=0.25 text=\"thing " << number << "\"\n";
  for (int child = 1; child <= 10; ++child) WriteTree(out, number * 10 + child, depth + 1);
}

// Takes a copy, as nth_element reorders it, and needs exactly as many values as there are rounds.
double Median(std::vector<double> values) {
  std::nth_element(values.begin(), values.begin() + rounds / 2, values.end());
  return values[rounds / 2];
}

}  // namespace

// 10,000 objects in all, a tree with ten children each, load in the background and come to life.
BENCH(scene) {
  const engine::TemporaryFolder temporary;
  const std::filesystem::path folder = temporary.path;
  std::filesystem::create_directories(folder / "scenes");
  {
    // The block closes the file, so that all of it is written before it is loaded.
    std::ofstream file(folder / "scenes/Bench.scene");
    WriteTree(file, 0, 0);
  }
  Content::LayOver(folder);

  std::vector<double> activating, loading;
  for (int round = 0; round < rounds; ++round) {
    const Ref<SceneOperation> load = Scenes::Load("Bench", LoadMode::Replace);
    double longest = 0;
    for (;;) {
      const auto start = std::chrono::steady_clock::now();
      FrameLoop::Run(1 / 60.0);
      const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
      if (load->isDone) {
        activating.push_back(seconds);
        break;
      }
      longest = std::max(longest, seconds);
    }
    loading.push_back(longest);
    const auto things = SceneObject::FindAll<BenchThing>();
    // The text is empty by default, so this also shows that fields were read from the file.
    Require(things.size() == count && things.back()->text.starts_with("thing"), "all objects are there");
    // The next round does not pay for the end of this one.
    Scenes::Create("Empty");
    Scenes::Unload("Bench");
    FrameLoop::Run(1 / 60.0);
    FrameLoop::Run(1 / 60.0);
  }

  Print({.name = "scene", .value = Median(activating) * 1e3, .unit = "ms to activate", .atMost = 16});
  Print({.name = "scene loading",
         .value = Median(loading) * 1e3,
         .unit = "ms in the longest frame",
         .atMost = 8});
}
