// What the game holds on to while the story goes on.

#include <malloc.h>

#include <cstdio>
#include <set>

#include "engine/render/DrawCost.h"
#include "engine/scene/Scene.h"
#include "game/core/GameManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "tools/play/Command.h"

namespace play {
namespace {

using namespace VesperinYsra;

/// Looks at each scene when it has been the only one for a while.
class MemoryWatch {
 public:
  explicit MemoryWatch(const Options& options) : isVerbose(options.isVerbose) {}

  void operator()() {
    const std::vector<Ref<Scene>> scenes = Scenes::All();
    if (scenes.size() > mostScenes)
      throw std::runtime_error(scenes[0]->name + " is still loaded, and two more");
    // Pictures come onto the card one after the other.
    const bool isSettled = std::exchange(textureBytes, DrawCost::TextureBytes()) == DrawCost::TextureBytes();
    framesAlone = isSettled && scenes.size() == 1 && scenes[0]->isLoaded ? framesAlone + 1 : 0;
    if (framesAlone != settlingFrames) return;
    NeedNoPicturesLeftBehind(*scenes[0]);
    if (std::exchange(lastScene, scenes[0]->name) != scenes[0]->name) NeedNoGrowth(lastScene);
  }

 private:
  static constexpr size_t mostScenes = 2;
  static constexpr int settlingFrames = 30;
  static constexpr double mostGrowth = 25;  ///< megabytes; levels differ in size, and glyphs gather

  void NeedNoPicturesLeftBehind(const Scene& scene) {
    const Scene* kept = GameManager::Instance->object->GetScene();
    std::set<std::string> needed;
    for (const Scene* each : {&scene, kept}) {
      for (const HeldTexture& texture : DrawCost::TexturesOf(*each)) needed.insert(texture.path);
    }
    for (const HeldTexture& texture : DrawCost::Textures()) {
      const auto owner = lastOwners.find(texture.path);
      if (!texture.path.starts_with("atlases/")) continue;  // the few others are small, and held by shaders
      if (!needed.contains(texture.path) && owner != lastOwners.end() && owner->second != scene.name)
        throw std::runtime_error(texture.path + " of " + owner->second + " is still held in " + scene.name);
    }
    for (const std::string& path : needed) lastOwners[path] = scene.name;
  }

  /// Beyond what it was in the first level, by when fonts, sounds and the driver have what they keep for good.
  void NeedNoGrowth(const std::string& scene) {
    // Otherwise they come in later levels, one with each picture that a play takes.
    DrawCost::MakePrograms();
    const struct mallinfo2 heap = mallinfo2();
    const double textures = double(DrawCost::TextureBytes()) / 1e6;
    const double inHeap = double(heap.uordblks + heap.hblkhd) / 1e6;  // sanitizers have a heap of their own
    const double allocated = std::max(0.0, inHeap - (DrawCost::IsDrawnByProcessor() ? textures : 0));
    if (isVerbose)
      std::printf("memory in %s: %.1f MB, and %.1f MB of textures\n", scene.c_str(), allocated, textures);
    if (!inFirstLevel && !SceneLoadingManager::IsInMainMenu()) inFirstLevel = allocated;
    const double growth = allocated - inFirstLevel.value_or(allocated);
    if (growth > mostGrowth)
      throw std::runtime_error(scene + " takes " + std::to_string(int(growth)) +
                               " MB more than the first level");
  }

  bool isVerbose;
  int framesAlone = 0;
  size_t textureBytes = 0;
  std::string lastScene;
  std::map<std::string, std::string> lastOwners;  ///< scenes, by the path of a picture
  std::optional<double> inFirstLevel;             ///< megabytes
};

const Command watch("watch the memory",
                    [](Play& play, const Line&) { play.AfterEachFrame(MemoryWatch(play.options)); });

}  // namespace
}  // namespace play
