#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/object/Event.h"
#include "engine/object/SceneObject.h"

namespace engine {

class Asset;

/// A loaded level: a name and its root objects.
class Scene : public Referable {
 public:
  explicit Scene(std::string name, std::string path = "") : name(std::move(name)), path(std::move(path)) {}
  ~Scene() override;

  const std::string name;
  const std::string path;
  bool isLoaded = false;
  bool isUnloading = false;  ///< its objects get their last callbacks
  Vector3 origin;            ///< where the coordinates of its file begin in the world

  const std::vector<SceneObject*>& Roots() const { return roots; }
  /// All components of a type in it, active or not, in stored order.
  template <class T>
  std::vector<Ref<T>> FindAll() const {
    std::vector<Ref<T>> found;
    for (const SceneObject* root : roots) {
      for (const Ref<T>& one : root->GetComponentsInChildren<T>(true)) found.push_back(one);
    }
    return found;
  }
  /// The assets that its file named, and those that the fields of its components refer to now.
  std::vector<Asset*> AssetsInUse() const;

 private:
  friend class SceneObject;
  friend class Transform;
  friend struct Lifecycle;
  friend struct Scenes;
  std::vector<SceneObject*> roots;
  std::vector<Asset*> uses;  ///< shared records, files and templates that its fields refer to
};

/// A load or unload that goes on in the background.
/// Those that are not held finish in the order in which they began.
class SceneOperation : public Referable {
 public:
  std::string sceneName;
  Ref<Scene> scene;  ///< of a load, from its beginning
  /// 0 to 1; it stands at 0.9 while a complete scene is held.
  float progress = 0;
  bool isDone = false;
  bool failed = false;
  /// While false, a complete scene waits and blocks no other.
  bool mayActivate = true;
};

enum class LoadMode { Replace, Add };

/// All scenes, and the one that takes new objects. Loads read and parse in the background; a missing or
/// broken scene fails its operation, with file and line in the log.
struct Scenes {
  /// By name or path. The operation lives until the frame after the one in which it is done:
  ///     Ref<SceneOperation> load = Scenes::Load("Level_1_2_Rooftops", LoadMode::Add);
  ///     co_await Until([=] { return !load || load->isDone; });
  static Ref<SceneOperation> Load(std::string_view name, LoadMode mode, bool hold = false);
  static Ref<SceneOperation> Unload(std::string_view name);
  /// At once, for tests and tools. Throws a ContentError when there is no such scene, or a mistake in it.
  static Scene& LoadNow(std::string_view name, LoadMode mode = LoadMode::Replace);
  /// Shows a scene's objects without starting them. Throws as LoadNow does.
  static void Inspect(std::string_view name, const std::function<void(const Scene&)>& look);

  /// Loaded scenes and those that are loading, in order.
  static std::vector<Ref<Scene>> All();
  static Ref<Scene> Find(std::string_view nameOrPath);
  static Scene& Active();
  static void SetActive(Scene& scene);
  /// An empty scene for objects made by code.
  static Scene& Create(std::string_view name);
  /// The place of a scene in content/scenes/build-list; -1 for one that is not in it.
  static int BuildIndex(std::string_view name);

  /// Lets go of the files that no scene and no object refers to. Loads and unloads do it by themselves.
  static void ReleaseUnusedAssets();

  static Event<Scene&> Built;      ///< before its first OnCreated; the scenes that it replaces are gone
  static Event<Scene&> Loaded;     ///< after its last OnEnabled, before whoever waits goes on
  static Event<Scene&> Unloaded;   ///< after its last OnDestroyed
  static Event<Scene&> Activated;  ///< became the active one

  struct Steps;  ///< what loading consists of
};

}  // namespace engine
