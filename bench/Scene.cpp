#include <algorithm>
#include <filesystem>
#include <fstream>
#include <thread>

#include "bench/Bench.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "engine/time/FrameLoop.h"

using namespace engine;

namespace {

class Resident : public Component {
 public:
  int number = 0;
  float fraction = 0;
  std::string text;
  static inline int created = 0;
  void OnCreated() override { ++created; }
};
COMPONENT(Resident, Component) {
  FIELD(number);
  FIELD(fraction);
  FIELD(text);
}

constexpr int objects = 10000, childrenEach = 10;

/// A tree, each object with up to ten below it.
void Write(std::ofstream& file, int index, int depth) {
  const std::string indent(size_t(depth) * 2, ' ');
  file << indent << "Object" << index << ": at " << index % 10 << " 1\n";
  file << indent << "  Resident number=" << index << " fraction=" << index / 4.0 << " text=resident" << index
       << "\n";
  for (int child = index * childrenEach + 1; child <= index * childrenEach + childrenEach && child < objects;
       ++child) {
    Write(file, child, depth + 1);
  }
}

double Milliseconds(const std::function<void()>& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

double Middle(std::vector<double> values) {
  std::sort(values.begin(), values.end());
  return values[values.size() / 2];
}

}  // namespace

BENCH(scene) {
  const auto folder = std::filesystem::temp_directory_path() / "ysra-bench-scene";
  std::filesystem::create_directories(folder);
  {
    std::ofstream file(folder / "Residents.scene");
    Write(file, 0, 0);
  }
  Content::LayOver(folder);

  std::vector<double> activations, longest;
  for (int round = 0; round < 21; ++round) {
    Scenes::Create("Empty");
    Resident::created = 0;
    Ref<SceneOperation> load = Scenes::Load("Residents.scene", LoadMode::Add);
    double frame = 0, longestBefore = 0;
    while (!load->isDone) {
      longestBefore = std::max(longestBefore, frame);
      frame = Milliseconds([] { FrameLoop::Run(1.0 / 60); });
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    Require(!load->failed && Resident::created == objects, "every object of the scene comes to life");
    activations.push_back(frame);
    longest.push_back(longestBefore);
    FrameLoop::Reset();
  }
  Content::Refresh();
  std::filesystem::remove_all(folder);
  Print({.name = "scene", .value = Middle(activations), .unit = "ms", .atMost = 16});
  Print({.name = "scene loading", .value = Middle(longest), .unit = "ms", .atMost = 8});
}
