/*
 * Keeps the list of scenes and carries out loads and unloads over several frames. Load and Unload
 * queue a Work; BuildLoading moves loads on, from background reading through building to waiting
 * for assets, and FinishOperations activates or removes scenes in queue order, passing over those
 * on hold. LoadNow does it all in one call, past the queue. A scene is listed from the start of
 * its load, with `isLoaded` telling whether it is in use. Callbacks run between the steps and may
 * remove scenes, so these are held by Ref and checked again.
 */
#include "engine/scene/Scene.h"

#include <algorithm>
#include <chrono>
#include <memory>
#include <utility>

#include "engine/base/Background.h"
#include "engine/base/Log.h"
#include "engine/object/internal/Lifecycle.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/scene/WhenSceneIsReady.h"
#include "engine/scene/internal/AreScenesLoading.h"
#include "engine/time/FrameLoop.h"

namespace engine {

namespace {

/// What building objects may take of a frame.
constexpr std::chrono::microseconds buildingTime(2000);

std::vector<std::unique_ptr<Scene>> scenes;  ///< also those that are loading
std::unique_ptr<Scene> keptScene;            ///< the objects that outlive scene loads
Ref<Scene> activeScene;

// This scene is not in `scenes`, so a replacing load, All and Find do not reach it.
Scene& Kept() {
  if (!keptScene) {
    keptScene = std::make_unique<Scene>("Kept");
    keptScene->isLoaded = true;
  }
  return *keptScene;
}

/// A load or unload on its way.
struct Work {
  SceneOperation operation;
  bool isLoad = false;
  LoadMode mode = LoadMode::Add;
  std::shared_ptr<BackgroundTask> reading;
  // Shared with the background task, which can still be running when the reset has dropped the
  // Work.
  std::shared_ptr<std::shared_ptr<ObjectPlan>> plan = std::make_shared<std::shared_ptr<ObjectPlan>>();
  std::shared_ptr<std::string> mistake = std::make_shared<std::string>();
  std::unique_ptr<ObjectBuilder> builder;
  bool isBuilt = false;
  bool isComplete = false;  ///< only its turn and its release are missing
  uint64_t completeInFrame = 0, doneInFrame = 0;
};
std::vector<std::shared_ptr<Work>> works;
bool isReleaseDue = false;

// A static inside a function exists from its first use, so a WhenSceneIsReady can register during
// static initialisation, before this file's own variables are set up.
std::vector<void (*)(Scene&)>& CallsWhenReady() {
  static std::vector<void (*)(Scene&)> calls;
  return calls;
}

// "Yard" becomes "scenes/Yard.scene" if that exists, or else the first path that Content::List
// gives for "/Yard.scene". With neither, the first guess is returned and the reading that follows
// has to fail.
std::string FileOf(std::string_view nameOrPath) {
  if (nameOrPath.ends_with(".scene") && !Content::Find(nameOrPath).empty()) return std::string(nameOrPath);
  std::string file = "scenes/" + std::string(nameOrPath) + ".scene";
  if (!Content::Find(file).empty()) return file;
  for (const std::string& path : Content::List("/" + std::string(nameOrPath) + ".scene")) return path;
  return file;
}

// "scenes/Yard.scene" gives "Yard". Without a slash, npos + 1 wraps to 0 and the search starts at
// the front.
std::string NameOf(std::string_view file) {
  std::string_view name = file.substr(file.rfind('/') + 1);
  return std::string(name.substr(0, name.rfind('.')));
}

void Remove(Scene* scene) {
  std::erase_if(scenes, [scene](auto& known) { return known.get() == scene; });
}

}  // namespace

bool AreScenesLoading() {
  return std::ranges::any_of(works, [](const auto& work) { return work->isLoad && !work->isComplete; });
}

WhenSceneIsReady::WhenSceneIsReady(void (*call)(Scene&)) { CallsWhenReady().push_back(call); }

Event<Scene&> Scenes::Built;
Event<Scene&> Scenes::Loaded;
Event<Scene&> Scenes::Unloaded;
Event<Scene&> Scenes::Activated;

// Relies on each deleted object taking itself out of `roots`; otherwise the loop would not end.
Scene::~Scene() {
  while (!roots.empty()) delete roots.back();
}

std::vector<Asset*> Scene::AssetsInUse() const {
  std::vector<Asset*> assets = uses;
  for (const Ref<Component>& component : FindAll<Component>()) {
    component->type->EachReference(component.Get(), [&](void* reference, const ValueType& type) {
      if (auto* asset = dynamic_cast<Asset*>(type.GetReference(reference))) assets.push_back(asset);
    });
  }
  return assets;
}

/// The steps that loads and unloads have in common.
struct Scenes::Steps {
  static Scene& AddLoading(const std::string& file) {
    scenes.push_back(std::make_unique<Scene>(NameOf(file), file));
    return *scenes.back();
  }

  // A failed load counts as complete, so that FinishOperations can close it, even when on hold,
  // and go on to those behind it. The builder goes before the scene it points into.
  static void Fail(Work& work, const std::string& why) {
    Log::Error(why);
    work.builder.reset();
    work.operation.failed = true;
    if (work.operation.scene) Remove(work.operation.scene.Get());
    work.isComplete = true;
  }

  /// Objects go with their last callbacks, and so does whatever those and the listeners make in these scenes.
  static void Destroy(const std::vector<Ref<Scene>>& dying) {
    Lifecycle::DestroyScenes(dying);
    for (const Ref<Scene>& scene : dying) {
      if (!scene) continue;
      // Cleared before listeners hear of it, so that LoadedRoots leaves the scene out and Find
      // prefers a loaded one of the same name.
      scene->isLoaded = false;
      Unloaded(*scene);
    }
    Lifecycle::DestroyScenes(dying);
    for (const Ref<Scene>& scene : dying) Remove(scene.Get());
  }

  // Scenes that are still loading count too, which keeps the assets their builders have already
  // listed.
  static void ReleaseUnused() {
    std::vector<const std::vector<Asset*>*> used;
    for (auto& scene : scenes) used.push_back(&scene->uses);
    // Kept objects came from scenes that may be gone.
    const std::vector<Asset*> kept = keptScene ? keptScene->AssetsInUse() : std::vector<Asset*>();
    used.push_back(&kept);
    AssetUse::ReleaseAllBut(used);
  }

  /// The frame in which a scene goes has enough to do.
  static void ReleaseUnusedSoon() {
    // When work is spread, the release waits for ReleaseIfDue at the start of the next
    // FinishOperations; LoadNow calls that itself before it returns.
    isReleaseDue = Background::SpreadsWork();
    if (!isReleaseDue) ReleaseUnused();
  }

  static void ReleaseIfDue() {
    if (std::exchange(isReleaseDue, false)) ReleaseUnused();
  }

  static void Activate(Scene& scene, LoadMode mode) {
    // Tells whether the scene still exists: callbacks of the old scenes, of SetActive, Built and
    // BringToLife may remove it, and then the remaining steps must not touch it.
    Ref<Scene> self = scene;
    if (mode == LoadMode::Replace) {
      std::vector<Ref<Scene>> old;
      for (auto& other : scenes) {
        // The new scene is not marked as loaded yet, so it is not among the old ones; nor are
        // others that are still loading.
        if (other->isLoaded) old.push_back(*other);
      }
      Destroy(old);
      if (!self) return;
    }
    scene.isLoaded = true;
    if (mode == LoadMode::Replace || !activeScene) SetActive(scene);
    if (!self) return;
    Built(scene);
    if (!self) return;
    std::vector<SceneObject*> roots = scene.Roots();
    Lifecycle::BringToLife(roots);
    if (!self) return;
    Loaded(scene);
    if (mode == LoadMode::Replace) ReleaseUnusedSoon();
    FrameLoop::ForgetLostTime();
  }

  static void Unload(Scene& scene) {
    // Asked first, because the reference no longer leads to the scene once that is destroyed.
    const bool wasActive = activeScene.Get() == &scene;
    Destroy({scene});
    if (wasActive) {
      for (auto& other : scenes) {
        if (!other->isLoaded) continue;
        SetActive(*other);
        // Listeners of Activated may have changed `scenes`, so the loop must not go on.
        break;
      }
    }
    ReleaseUnusedSoon();
  }

  /// Brings a load as far as it comes before `isTimeUp`.
  static void Advance(Work& work, const std::function<bool()>& isTimeUp) {
    // Called again each frame, this resumes where the load stopped: `reading` is reset once its
    // result is taken, and `isBuilt` keeps Continue from running again while assets are awaited.
    SceneOperation& operation = work.operation;
    if (!work.isLoad || work.isComplete) return;
    if (!operation.scene)
      return Fail(work, "scene " + operation.sceneName + " was taken away while it was loading");
    if (work.reading) {
      if (!work.reading->IsDone()) return;
      work.reading.reset();
      if (!work.mistake->empty()) return Fail(work, *work.mistake);
      work.builder =
          std::make_unique<ObjectBuilder>(*work.plan, *operation.scene, operation.scene->uses, true);
    }
    try {
      if (!work.isBuilt) work.isBuilt = work.builder->Continue(isTimeUp);
    } catch (const std::exception& error) {
      return Fail(work, error.what());
    }
    // Half built gives 0.1 + 0.6 * 0.5 = 0.4. A load that waits for its turn stands at 0.9, and
    // FinishOperations sets 1.
    operation.progress = 0.1f + 0.6f * work.builder->Progress();
    if (!work.isBuilt) return;
    std::vector<Asset*>& uses = operation.scene->uses;
    // A template is listed once for each reference to it, so doubles are removed.
    std::sort(uses.begin(), uses.end());
    uses.erase(std::unique(uses.begin(), uses.end()), uses.end());
    if (!AssetUse::AreReady(uses)) return;
    // The builder holds the plan too, so it goes first; otherwise Discard would not get the last
    // reference.
    work.builder.reset();
    Background::Discard(std::move(*work.plan));
    operation.progress = 0.9f;
    work.isComplete = true;
    work.completeInFrame = Time::FrameCount();
    for (const auto call : CallsWhenReady()) call(*operation.scene);
  }

  static void BuildLoading() {
    const auto end = std::chrono::steady_clock::now() + buildingTime;
    // Without spread work the time is never up, and a plan is built in one call. The loads of a
    // frame share one limit, earlier ones first.
    const std::function<bool()> isTimeUp = [end] {
      return Background::SpreadsWork() && std::chrono::steady_clock::now() >= end;
    };
    for (size_t i = 0; i < works.size(); ++i) {
      // The copy keeps the Work alive if a callback clears `works` meanwhile.
      Advance(*std::shared_ptr<Work>(works[i]), isTimeUp);
      if (isTimeUp()) break;
    }
  }

  static void FinishOperations() {
    ReleaseIfDue();
    // A finished operation stays until a later frame, so that whoever holds its Ref can still see
    // `isDone`.
    std::erase_if(
        works, [](auto& work) { return work->operation.isDone && work->doneInFrame < Time::FrameCount(); });
    // Callbacks may start more, which wait for the next frame.
    const std::vector<std::shared_ptr<Work>> current = works;
    for (const std::shared_ptr<Work>& work : current) {
      SceneOperation& operation = work->operation;
      if (operation.isDone || (!operation.mayActivate && !operation.failed)) continue;
      // Keeps the order of requests: while a load of Yard is still being built, an unload queued
      // behind it waits as well. A load on hold was passed over above and blocks nothing.
      if (work->isLoad && !work->isComplete) break;
      // Bringing it to life takes a frame of its own.
      if (work->completeInFrame == Time::FrameCount() && Background::SpreadsWork()) break;
      if (!work->isLoad) {
        Ref<Scene> scene = Find(operation.sceneName);
        if (scene && scene->isLoaded) {
          Unload(*scene);
        } else {
          Log::Warning("scene " + operation.sceneName + " is not loaded and cannot be unloaded");
          operation.failed = true;
        }
      } else if (!operation.failed && operation.scene) {
        Activate(*operation.scene, work->mode);
      }
      if (works.empty()) return;  // everything was reset
      operation.progress = 1;
      operation.isDone = true;
      work->doneInFrame = Time::FrameCount();
    }
  }
};

namespace {
const AtStage building(Stage::Deliveries, &Scenes::Steps::BuildLoading, 10);
const AtStage finishing(Stage::ActivateScenes, &Scenes::Steps::FinishOperations);
const AtStage resetting(Stage::Reset, [] {
  works.clear();
  // Last callbacks may begin to load another.
  for (size_t known = 0; known < scenes.size();) {
    const std::vector<Ref<Scene>> all = Scenes::All();
    known = all.size();
    Lifecycle::DestroyScenes(all);
  }
  const Ref<Scene> kept = keptScene.get();
  Lifecycle::DestroyScenes({&kept, 1});
  works.clear();
  isReleaseDue = false;
  scenes.clear();
  keptScene.reset();
  Scenes::Built.Clear();
  Scenes::Loaded.Clear();
  Scenes::Unloaded.Clear();
  Scenes::Activated.Clear();
});
}  // namespace

// With `hold`, the load gets as far as 0.9 and waits there until `mayActivate` is set. The
// operation lives inside its Work, so the returned Ref does not keep it alive.
Ref<SceneOperation> Scenes::Load(std::string_view name, LoadMode mode, bool hold) {
  auto work = std::make_shared<Work>();
  const std::string file = FileOf(name);
  work->isLoad = true;
  work->mode = mode;
  work->operation.sceneName = NameOf(file);
  work->operation.mayActivate = !hold;
  work->operation.scene = Steps::AddLoading(file);
  Types::All();
  // An exception is caught inside the task and its text put into `mistake`, which Advance reads
  // once the task is done.
  work->reading = Background::Run([file, plan = work->plan, mistake = work->mistake] {
    try {
      *plan = ObjectPlan::ReadScene(file);
    } catch (const std::exception& error) {
      *mistake = error.what();
    }
  });
  works.push_back(work);
  return work->operation;
}

Ref<SceneOperation> Scenes::Unload(std::string_view name) {
  auto work = std::make_shared<Work>();
  work->operation.sceneName = name;
  works.push_back(work);
  return work->operation;
}

// The plan is read before the scene is listed, so a file that cannot be read leaves nothing
// behind; a mistake while building takes the scene out again. Both reach the caller as exceptions.
Scene& Scenes::LoadNow(std::string_view name, LoadMode mode) {
  const std::string file = FileOf(name);
  auto plan = ObjectPlan::ReadScene(file);
  Ref<Scene> scene = Steps::AddLoading(file);
  try {
    ObjectBuilder(plan, *scene, scene->uses, false).Finish();
  } catch (...) {
    Remove(scene.Get());
    throw;
  }
  Steps::Activate(*scene, mode);
  Steps::ReleaseIfDue();
  return *scene;
}

// The scene is neither listed nor brought to life, and it is gone after `look` returns, so nothing
// from it may be kept.
void Scenes::Inspect(std::string_view name, const std::function<void(const Scene&)>& look) {
  const std::string file = FileOf(name);
  Scene scene(NameOf(file), file);
  ObjectBuilder(ObjectPlan::ReadScene(file), scene, scene.uses, false).Finish();
  look(scene);
}

std::vector<Ref<Scene>> Scenes::All() {
  std::vector<Ref<Scene>> all;
  for (auto& scene : scenes) all.push_back(*scene);
  return all;
}

// A loaded scene wins over one that is still loading under the same name; without either, the
// result is empty.
Ref<Scene> Scenes::Find(std::string_view nameOrPath) {
  Ref<Scene> loading;
  for (auto& scene : scenes) {
    if (scene->name != nameOrPath && scene->path != nameOrPath) continue;
    if (scene->isLoaded) return *scene;
    if (!loading) loading = *scene;
  }
  return loading;
}

Scene& Scenes::Create(std::string_view name) {
  scenes.push_back(std::make_unique<Scene>(std::string(name)));
  scenes.back()->isLoaded = true;
  return *scenes.back();
}

// Falls back to the first loaded scene, then to a new one named "Main", so there is always a scene
// to return. Activated is not sent for either choice.
Scene& Scenes::Active() {
  if (activeScene) return *activeScene;
  for (auto& scene : scenes) {
    if (scene->isLoaded) return activeScene = *scene, *activeScene;
  }
  activeScene = Create("Main");
  return *activeScene;
}

void Scenes::SetActive(Scene& scene) {
  if (activeScene.Get() == &scene) return;
  activeScene = scene;
  Activated(scene);
}

void Scenes::ReleaseUnusedAssets() { Steps::ReleaseUnused(); }

// Counts from 0; -1 means that there is no list or that the name is not in it.
int Scenes::BuildIndex(std::string_view name) {
  if (Content::Find("scenes/build-list").empty()) return -1;
  const auto list = TextFile::Read("scenes/build-list");
  for (size_t i = 0; i < list->lines.size(); ++i) {
    if (list->lines[i].text == name) return int(i);
  }
  return -1;
}

void SceneObject::KeepAcrossScenes() { MoveToScene(Kept()); }

namespace detail {
// Scenes that are still loading are left out, as their objects have not been brought to life.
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
