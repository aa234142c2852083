#pragma once

#include <functional>
#include <string>
#include <vector>

#include "game/debug/menu/DebugViewItem.h"

namespace VesperinYsra {

/// An entry with a list of its own, which is made from a template once there is something to show.
class DebugViewItemSubmenu : public DebugViewItem {
 public:
  /// Stands for the objects that are kept across scene loads, where scenes are listed.
  static constexpr const char* keptObjects = "Kept objects";

  virtual bool HasSubmenu() const { return true; }
  virtual void Expand();
  void ClearSubmenu();  ///< also of the entry that leads back
  void DestroyItems();  ///< and the sub list itself

  Ref<DebugViewList> subList;
  Ref<DebugViewList> subListTemplate;  ///< switched off, with a scroll view

  void OnInitialized() override;
  void OnFirstFrame() override;
  void OnDestroyed() override { DestroyItems(); }

 protected:
  /// Empties the sub list, lets it be filled, and shows it.
  void ExpandWith(const std::function<void()>& fill);
  void Append(DebugViewItem& item);
  /// Appends a copy of a template.
  template <class Item>
  Item& Add(const Ref<Item>& itemTemplate, std::string label = "") {
    Item& item = CopyOf(*itemTemplate, &Content());
    item.SetLabel(std::move(label));
    Append(item);
    return item;
  }
  /// The loaded scenes, then the kept objects.
  static std::vector<std::string> SceneNames();

 private:
  void MarkAsSubmenu();
  Transform& Content() const;
};

/// Its entries are set in the scene.
class DebugViewItemSubmenuGeneric : public DebugViewItemSubmenu {
 public:
  std::vector<Ref<DebugViewItem>> items;

  void OnFirstFrame() override;
};

}  // namespace VesperinYsra
