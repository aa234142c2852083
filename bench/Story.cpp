// What the story costs while its plays run at 1920 by 1080: the whole one, or those of the chosen levels.

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cstdio>
#include <map>

#include "bench/Bench.h"
#include "engine/base/Background.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/platform/Platform.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "tools/look/TextureList.h"
#include "tools/look/Tour.h"
#include "tools/play/Play.h"

using namespace engine;

namespace {

constexpr int width = 1920, height = 1080;
constexpr double mostMegabytes = 160;

/// Of the frames in which one scene was the active one. Plain data: it comes from the process that played.
struct SceneCost {
  using Text = std::array<char, 400>;
  double middleFrame = 0, longestFrame = 0, megabytes = 0;
  Text longestAt{}, fullestWith{};
};
using Costs = std::map<std::string, SceneCost>;

void Set(SceneCost::Text& text, const std::string& value) {
  std::snprintf(text.data(), text.size(), "%s", value.c_str());
}

/// The driver draws nothing either way. Only what is handed to it brings its render targets into being.
enum class Drawing { LeftOut, HandedToDriver };

/// Fills in one cost for each scene of the story. False when the play fails.
bool Play(const std::filesystem::path& file, Drawing drawing, SceneCost* costs) {
  const TemporaryFolder saves;
  Folders::SetData(saves.path);
  Background::SpreadWorkInExactRuns();
  play::Script script = play::Script::Read(file, play::Device::Keyboard);
  if (drawing == Drawing::HandedToDriver) DrawCost::LeaveOutTriangles();
  // This driver's textures cannot be told from the game's own memory.
  std::erase_if(script.lines, [](const play::Line& line) { return line.Has("memory"); });
  play::Progress progress{.width = width, .height = height};
  const play::Options options{.drawsEveryFrame = drawing == Drawing::HandedToDriver};
  play::Play play(script, progress, options);

  const std::vector<std::string> scenes = Tour::Scenes();
  std::vector<std::vector<double>> frames(scenes.size());
  // The game makes its shader programs one in each frame behind the splash, but only where somebody looks.
  int launchFramesLeft = 70;
  play.aroundFrame = [&](const std::function<void()>& runFrame) {
    if (launchFramesLeft > 0) {
      Screen::SetWatched(--launchFramesLeft > 0 || options.drawsEveryFrame);
      return runFrame();
    }
    const double began = ThreadMilliseconds();
    runFrame();
    const double took = ThreadMilliseconds() - began;
    const play::Line& line = script.lines[progress.nextLine - 1];
    const size_t scene = size_t(std::ranges::find(scenes, Scenes::Active().name) - scenes.begin());
    // The launch is no frame of the story, and to write a picture is the play's own work.
    if (scene == scenes.size() || line.Has("SCENE") || line.Has("shot")) return;
    SceneCost& cost = costs[scene];
    frames[scene].push_back(took);
    if (took > cost.longestFrame) {
      cost.longestFrame = took;
      Set(cost.longestAt, line.place.substr(0, line.place.find(" (")) + ": " + line.text);
    }
    if (Tour::TextureMegabytes() > cost.megabytes) {
      cost.megabytes = Tour::TextureMegabytes();
      Set(cost.fullestWith, TextureList(DrawCost::Textures()).ByFolder());
    }
  };
  if (play.Run() != play::Play::End::Passed) return false;
  for (size_t scene = 0; scene < scenes.size(); ++scene) {
    std::ranges::sort(frames[scene]);
    if (!frames[scene].empty()) costs[scene].middleFrame = frames[scene][frames[scene].size() / 2];
  }
  return true;
}

/// Filled with zeros, and the same for the processes that are forked afterwards.
template <class T>
T* MapShared(size_t count) {
  return static_cast<T*>(
      mmap(nullptr, count * sizeof(T), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
}

/// From one cost for each scene of the story; those that were not played are left out.
Costs ByScene(const SceneCost* costs) {
  const std::vector<std::string> scenes = Tour::Scenes();
  Costs byScene;
  for (size_t i = 0; i < scenes.size(); ++i) {
    if (costs[i].middleFrame > 0) byScene[scenes[i]] = costs[i];
  }
  return byScene;
}

/// In a process of its own, so that each round pays for what the game does only once.
Costs PlayOnce(const std::string& name, Drawing drawing) {
  const std::vector<std::string> scenes = Tour::Scenes();
  SceneCost* costs = MapShared<SceneCost>(scenes.size());
  const pid_t child = fork();
  if (child == 0) {
    const bool passed =
        Play(std::filesystem::proximate(Folders::Content() / "../tests/play/story" / (name + ".play")),
             drawing, costs);
    std::fflush(nullptr);
    std::_Exit(passed ? 0 : 1);
  }
  int status = 0;
  waitpid(child, &status, 0);
  Require(status == 0, "the story's play passes");
  const Costs byScene = ByScene(costs);
  munmap(costs, scenes.size() * sizeof(SceneCost));
  return byScene;
}

/// A level's own play goes on until the next level has her, so it holds the seam at its end. The screens before
/// and after the levels have no such play.
Costs PlayChosen(Drawing drawing = Drawing::LeftOut) {
  const auto isLevel = [](const std::string& scene) { return scene.starts_with("Level_"); };
  if (ChosenScenes().empty() || !std::ranges::all_of(ChosenScenes(), isLevel))
    return PlayOnce("whole-gentle", drawing);
  Costs all;
  for (const std::string& level : ChosenScenes()) {
    const Costs costs = PlayOnce(level + "-gentle", drawing);
    SceneCost& own = all[level] = costs.at(level);
    for (const auto& [scene, cost] : costs) {
      if (Scenes::BuildIndex(scene) < Scenes::BuildIndex(level)) continue;
      if (cost.longestFrame > own.longestFrame)
        own.longestFrame = cost.longestFrame, own.longestAt = cost.longestAt;
      if (cost.megabytes > own.megabytes) own.megabytes = cost.megabytes, own.fullestWith = cost.fullestWith;
    }
  }
  return all;
}

constexpr size_t mostScenes = 64;
SceneCost* const firstRound = MapShared<SceneCost>(mostScenes);

/// One play for `frame` and `longest-frame`, although each row has a process of its own.
Costs PlayFirstRound() {
  const std::vector<std::string> scenes = Tour::Scenes();
  Require(scenes.size() <= mostScenes, "there is room for the costs of all scenes");
  Costs costs = ByScene(firstRound);
  if (!costs.empty()) return costs;
  costs = PlayChosen();
  for (size_t i = 0; i < scenes.size(); ++i) {
    if (costs.contains(scenes[i])) firstRound[i] = costs.at(scenes[i]);
  }
  return costs;
}

template <class Tell>
void ForEachChosen(const Costs& costs, Tell tell) {
  for (const std::string& scene : Tour::Scenes()) {
    if (IsChosen(scene) && costs.contains(scene)) tell(scene, costs.at(scene));
  }
}

/// Seams and saves included. A busy machine only ever makes a frame longer, so the best of a few rounds counts.
void MeasureLongestFrame() {
  constexpr int mostRounds = 3;
  constexpr double mostMilliseconds = 8;
  Costs best = PlayFirstRound();
  const auto isBeyond = [&](const auto& each) { return each.second.longestFrame > mostMilliseconds; };
  for (int round = 1; round < mostRounds && std::ranges::any_of(best, isBeyond); ++round) {
    for (const auto& [scene, cost] : PlayChosen()) {
      if (cost.longestFrame < best[scene].longestFrame) best[scene] = cost;
    }
  }
  ForEachChosen(best, [&](const std::string& scene, const SceneCost& cost) {
    Print({.name = "longest-frame: " + scene,
           .value = cost.longestFrame,
           .unit = "ms",
           .atMost = mostMilliseconds,
           .cause = cost.longestAt.data()});
  });
}
const BenchRow longestFrame("longest-frame", MeasureLongestFrame);

}  // namespace

// The middle frame of each scene. That of the start screen is one of a film, and has no limit.
BENCH(frame) {
  ForEachChosen(PlayFirstRound(), [](const std::string& scene, const SceneCost& cost) {
    Print({.name = "frame: " + scene,
           .value = cost.middleFrame,
           .unit = "ms",
           .atMost = scene == "StartScreen" ? 0 : 0.5});
  });
}

// Pictures and render targets at the fullest moment of each scene. Then what no play does and a player may: anima
// vision, while the next level is loaded.
BENCH(textures) {
  const auto tell = [](const std::string& name, double megabytes, const std::string& folders) {
    Print({.name = "textures: " + name,
           .value = megabytes,
           .unit = "MB",
           .atMost = mostMegabytes,
           .cause = folders});
  };
  ForEachChosen(PlayChosen(Drawing::HandedToDriver), [&](const std::string& scene, const SceneCost& cost) {
    tell(scene, cost.megabytes, cost.fullestWith.data());
  });
  const std::vector<std::string> scenes = Tour::Scenes();
  for (size_t i = 0; i + 1 < scenes.size(); ++i) {
    if (!IsChosen(scenes[i]) || !scenes[i].starts_with("Level_") || !scenes[i + 1].starts_with("Level_"))
      continue;
    Tour tour(width, height);
    tour.Begin(scenes[i], Tour::Checkpoints(scenes[i]).back());
    if (!Scenes::Find(scenes[i + 1])) tour.LoadAhead(scenes[i + 1]);
    for (int frame = 0; frame < 30; ++frame) tour.DrawFrame();  // room is made only while pictures are drawn
    if (tour.OpenAnimaVision()) tour.DrawFrame();
    tell(scenes[i] + ", anima vision at its end", Tour::TextureMegabytes(),
         TextureList(DrawCost::Textures()).ByFolder());
  }
}
