#include "engine/scene/Scene.h"

#include <memory>

#include "engine/object/Lifecycle.h"
#include "engine/time/FrameLoop.h"

namespace engine {

namespace {

std::vector<std::unique_ptr<Scene>> scenes;
std::unique_ptr<Scene> keptScene;  ///< the objects that outlive scene loads
Ref<Scene> activeScene;

Scene& Kept() {
  if (!keptScene) {
    keptScene = std::make_unique<Scene>("Kept");
    keptScene->isLoaded = true;
  }
  return *keptScene;
}

const AtStage reset(Stage::Reset, [] {
  for (auto& scene : scenes) Lifecycle::DestroyScene(*scene);
  if (keptScene) Lifecycle::DestroyScene(*keptScene);
  scenes.clear();
  keptScene.reset();
  Scenes::Loaded.Clear();
  Scenes::Unloaded.Clear();
  Scenes::Activated.Clear();
});

}  // namespace

Event<Scene&> Scenes::Loaded;
Event<Scene&> Scenes::Unloaded;
Event<Scene&> Scenes::Activated;

Scene::~Scene() {
  while (!roots.empty()) delete roots.back();
}

Scene& Scenes::Create(std::string_view name) {
  scenes.push_back(std::make_unique<Scene>(std::string(name)));
  scenes.back()->isLoaded = true;
  return *scenes.back();
}

Scene& Scenes::Active() {
  if (!activeScene) activeScene = scenes.empty() ? Create("Main") : *scenes.front();
  return *activeScene;
}

void Scenes::SetActive(Scene& scene) {
  if (activeScene.Get() == &scene) return;
  activeScene = scene;
  Activated(scene);
}

void SceneObject::KeepAcrossScenes() { MoveToScene(Kept()); }

namespace detail {
std::vector<SceneObject*> LoadedRoots() {
  std::vector<SceneObject*> roots;
  if (keptScene) roots = keptScene->Roots();
  for (auto& scene : scenes) {
    if (scene->isLoaded) roots.insert(roots.end(), scene->Roots().begin(), scene->Roots().end());
  }
  return roots;
}
}  // namespace detail

}  // namespace engine
