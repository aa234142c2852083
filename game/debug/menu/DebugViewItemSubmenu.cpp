/*
 * Lets an entry own a further list, and chains that list into the menu. OnFirstFrame makes the sub
 * list from its template, and Expand makes it currentList and shifts the previous list to the left
 * pane. Entries whose content varies override Expand and call ExpandWith, which empties and
 * refills the list before showing it.
 */
#include "game/debug/menu/DebugViewItemSubmenu.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Controls.h"
#include "game/debug/menu/DebugManager.h"
#include "game/debug/menu/DebugViewList.h"

namespace VesperinYsra {

COMPONENT(DebugViewItemSubmenu, DebugViewItem) { FIELD(subListTemplate); }
COMPONENT(DebugViewItemSubmenuGeneric, DebugViewItemSubmenu) { FIELD(items); }

void DebugViewItemSubmenu::OnFirstFrame() {
  DebugViewItem::OnFirstFrame();
  // ExpandWith calls this again, so an existing list must be kept.
  if (subList) return;
  MarkAsSubmenu();
  if (!HasSubmenu()) return;
  const DebugManager& debug = *DebugManager::Instance;
  // Placed beside mainList, not inside this entry, so that the panes' positions fit it as well.
  subList = CopyOf(*subListTemplate, debug.mainList->transform->Parent());
  subList->object->name = object->name + "List";
  subList->MoveTo(*debug.rightPane);
  Add(debug.returnItemTemplate, debug.returnItemTemplate->Label());
}

void DebugViewItemSubmenu::OnInitialized() {
  if (HasSubmenu()) MarkAsSubmenu();
}

void DebugViewItemSubmenu::MarkAsSubmenu() {
  // Runs at each showing, so the mark is looked for first: "Items" becomes "Items >>" once and
  // then stays.
  if (Label().find(">>") == std::string::npos) SetLabel(Label() + " >>");
}

void DebugViewItemSubmenu::Expand() {
  if (!subList || subList->object->IsActiveInHierarchy()) return;
  DebugManager& debug = *DebugManager::Instance;
  // ExpandNextMenu compares currentList before and after to learn whether this happened.
  const Ref<DebugViewList> previous = std::exchange(debug.currentList, subList);
  subList->previousList = previous;
  subList->transform->MoveToBack();  // over the lists that waited on the same pane
  subList->object->SetActive(true);
  subList->GetComponent<ScrollView>()->SetScrollPosition({1, 1});
  previous->MoveTo(*debug.leftPane);
  previous->ShowAsCurrent(false);
  subList->MoveTo(*debug.rightPane);
  subList->ShowAsCurrent(true);
}

void DebugViewItemSubmenu::ExpandWith(const std::function<void()>& fill) {
  // Makes the list if there was nothing to show on the first frame. The calls here are qualified
  // because overrides of Expand lead to this method, and a virtual call would recurse without end.
  DebugViewItemSubmenu::OnFirstFrame();
  if (!subList) return;
  ClearSubmenu();
  fill();
  DebugViewItemSubmenu::Expand();
}

Transform& DebugViewItemSubmenu::Content() const {
  return *subList->GetComponent<ScrollView>()->content->transform;
}

void DebugViewItemSubmenu::Append(DebugViewItem& item) {
  item.transform->SetParent(&Content(), false);
  subList->items.push_back(item);
}

void DebugViewItemSubmenu::ClearSubmenu() {
  if (!subList) return;
  for (Transform* entry : Content().Children()) Destroy(Ref<SceneObject>(entry->object));
  subList->items.clear();
}

void DebugViewItemSubmenu::DestroyItems() {
  // Cleared first, so a second call, such as the one from OnDestroyed, finds nothing to do.
  const Ref<DebugViewList> list = std::exchange(subList, nullptr);
  if (!list) return;
  for (const Ref<DebugViewItem>& item : std::exchange(list->items, {})) {
    // Nested sub lists are siblings of this one, not its children, so destroying this list's
    // object would leave them behind.
    if (auto* submenu = dynamic_cast<DebugViewItemSubmenu*>(item.Get())) submenu->DestroyItems();
  }
  Destroy(Ref<SceneObject>(list->object));
}

std::vector<std::string> DebugViewItemSubmenu::SceneNames() {
  std::vector<std::string> names;
  for (const Ref<Scene>& scene : Scenes::All()) {
    if (scene->isLoaded) names.push_back(scene->name);
  }
  names.push_back(keptObjects);
  return names;
}

void DebugViewItemSubmenuGeneric::OnFirstFrame() {
  // The base call must come first, since Append needs the sub list; it also puts the return entry
  // ahead of these.
  DebugViewItemSubmenu::OnFirstFrame();
  for (const Ref<DebugViewItem>& item : items) Append(*item);
}

/// Stands for one scene, and tells its entries which.
class DebugViewItemSceneSubmenu : public DebugViewItemSubmenuGeneric, public IDebugMenuSceneDependent {
 public:
  void OnInitialized() override { SetLabel(sceneName + " >>"); }
  void Expand() override {
    // The name is handed on before the list is shown, so the entries have it when they are
    // initialised.
    for (const Ref<DebugViewItem>& item : items) {
      if (auto* dependent = dynamic_cast<IDebugMenuSceneDependent*>(item.Get()))
        dependent->sceneName = sceneName;
    }
    DebugViewItemSubmenuGeneric::Expand();
  }
};
COMPONENT(DebugViewItemSceneSubmenu, DebugViewItemSubmenuGeneric) {}

/// Offers the same entries once for each loaded scene.
class DebugViewItemSceneSubmenuSpawner : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemSceneSubmenu> itemTemplate;

  bool HasSubmenu() const override { return !Scenes::All().empty(); }
  void Expand() override {
    ExpandWith([this] {
      // Setting the name after Add is early enough: the list initialises its entries only some
      // frames after it is shown.
      for (const std::string& name : SceneNames()) Add(itemTemplate, name).sceneName = name;
    });
  }
};
COMPONENT(DebugViewItemSceneSubmenuSpawner, DebugViewItemSubmenu) { FIELD(itemTemplate); }

}  // namespace VesperinYsra
