// Walks the scenes and their objects in the debug menu, and switches objects off and on.

#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "game/camera/CameraInGame.h"
#include "game/core/Manager.h"
#include "game/debug/DebugText.h"
#include "game/debug/menu/DebugViewItemSubmenu.h"
#include "game/debug/menu/DebugViewList.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/sound/SoundManager.h"

namespace VesperinYsra {

// A row for one object and, once expanded, for its children. Their rows are made from the same
// template, which Show hands on, so the tree can be followed level by level.
class DebugViewItemToggleGameObject : public DebugViewItemSubmenu {
 public:
  bool destroyGameObject = false;
  Ref<SceneObject> gameObjectRef;
  Ref<DebugViewItemToggleGameObject> toggleGameObjectItem;  ///< the template that this one was made from

  void Show(SceneObject& shown, Ref<DebugViewItemToggleGameObject> madeFrom) {
    gameObjectRef = shown;
    toggleGameObjectItem = madeFrom;
    UpdateText();
  }

  void OnInitialized() override { UpdateText(); }
  // The reference is tested first, so a row without an object reports no submenu instead of
  // reading a transform.
  bool HasSubmenu() const override { return gameObjectRef && gameObjectRef->GetTransform().ChildCount() > 0; }
  void Expand() override {
    if (!gameObjectRef) return ClearSubmenu();
    ExpandWith([this] {
      // A copy: the menu's own objects can be walked too, and get children meanwhile.
      for (const Transform* child : std::vector(gameObjectRef->GetTransform().Children()))
        Add(toggleGameObjectItem).Show(*child->object, toggleGameObjectItem);
    });
  }
  void Activate() override {
    DebugViewItem::Activate();
    if (!gameObjectRef) return;
    if (destroyGameObject) {
      Destroy(gameObjectRef);
    } else {
      gameObjectRef->SetActive(!gameObjectRef->IsActiveSelf());
    }
    // UpdateText tests the reference again, so the label keeps its last text if Destroy has
    // already emptied it.
    UpdateText();
  }

 private:
  void UpdateText() {
    // OnInitialized can run before Show has given the row an object. Then the label and the base's
    // set-up both wait for the call that Show makes.
    if (!gameObjectRef) return;
    SetLabel(gameObjectRef->name + ": " + TrueOrFalse(gameObjectRef->IsActiveSelf()));
    // The base is named on purpose: a plain OnInitialized() would reach this class's override,
    // which calls UpdateText again, without end.
    DebugViewItemSubmenu::OnInitialized();
  }
};
COMPONENT(DebugViewItemToggleGameObject, DebugViewItemSubmenu) {
  FIELD(destroyGameObject);
  FIELD(gameObjectRef);
  FIELD(toggleGameObjectItem);
}

/// The root objects of one scene.
class DebugViewItemToggleSceneObjectsList : public DebugViewItemSubmenu {
 public:
  // Not a registered field: DebugViewItemToggleSceneObjects sets it on the rows that it makes.
  std::string sceneName;
  Ref<DebugViewItemToggleGameObject> itemTemplate;

  // The name keptObjects is accepted whatever Find returns; another name needs a scene that is
  // found and loaded. Expand counts on this, because it uses Find's result directly.
  bool HasSubmenu() const override {
    const Ref<Scene> scene = Scenes::Find(sceneName);
    return sceneName == keptObjects || (scene && scene->isLoaded);
  }
  void Expand() override {
    ExpandWith([this] {
      if (sceneName == keptObjects) return AddKeptObjects();
      for (SceneObject* root : Scenes::Find(sceneName)->Roots()) AddGameObject(*root);
    });
  }
  void AddGameObject(SceneObject& shown) { Add(itemTemplate).Show(shown, itemTemplate); }

 private:
  void AddKeptObjects() {
    if (Manager::Instance) AddGameObject(*Manager::Instance->object);
    // The camera is listed by the root of its hierarchy, so what it hangs from can be browsed too.
    // The other three are listed by their own objects.
    if (CameraInGame::Instance) AddGameObject(*CameraInGame::Instance->transform->Root().object);
    if (PlayerBehaviour::Instance) AddGameObject(*PlayerBehaviour::Instance->object);
    if (SoundManager::Instance) AddGameObject(*SoundManager::Instance->object);
  }
};
COMPONENT(DebugViewItemToggleSceneObjectsList, DebugViewItemSubmenu) { FIELD(itemTemplate); }

class DebugViewItemToggleSceneObjects : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemToggleSceneObjectsList> itemTemplate;

  bool HasSubmenu() const override { return !Scenes::All().empty(); }
  void Expand() override {
    ExpandWith([this] {
      for (const std::string& name : SceneNames()) Add(itemTemplate, name).sceneName = name;
    });
  }
};
COMPONENT(DebugViewItemToggleSceneObjects, DebugViewItemSubmenu) { FIELD(itemTemplate); }

}  // namespace VesperinYsra
