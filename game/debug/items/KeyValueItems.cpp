// Entries of the debug menu that show and flip what the story remembers.

#include <charconv>
#include <stdexcept>

#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "game/core/saves/SaveManager.h"
#include "game/debug/menu/DebugManager.h"
#include "game/debug/menu/DebugViewItemSubmenu.h"
#include "game/debug/menu/DebugViewList.h"
#include "game/scripting/keys/KeyValues.h"
#include "game/scripting/keys/KeyVariable.h"
#include "game/scripting/progression/ProgressionEventManager.h"

namespace VesperinYsra {

using KeyType = KeyValueData::KeyType;
using KeyValuePairs = std::vector<KeyValueData::KeyValuePair>;

class DebugViewItemKeyValue : public DebugViewItem {
 public:
  void SetKeyValue(const std::string& key, int value) {
    SetLabel("Key: " + key + " Value: " + std::to_string(value));
  }
};
COMPONENT(DebugViewItemKeyValue, DebugViewItem) {}

/// Lists one table of key values.
class DebugKeyValueTable : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemKeyValue> itemTemplate;

  bool HasSubmenu() const override { return !Table().empty(); }
  void Expand() override {
    ExpandWith([this] {
      for (const auto& [key, value] : Table()) Add(itemTemplate).SetKeyValue(key, value);
    });
  }

 protected:
  virtual KeyValuePairs Table() const = 0;
};
COMPONENT(DebugKeyValueTable, DebugViewItemSubmenu) { FIELD(itemTemplate); }

class DebugViewItemSubmenuKeyValues : public DebugKeyValueTable {
 public:
  using VariableScope = GameFlow::VariableScope;
  VariableScope scope = VariableScope::Global;

 private:
  KeyValuePairs Table() const override {
    const SaveManager& saves = *SaveManager::Instance;
    switch (scope) {
      case VariableScope::Global:
        return saves.GetKeyValueDictionary(KeyType::Provisional).list;
      case VariableScope::Persistent:
        return saves.GetKeyValueDictionary(KeyType::Persistent).list;
      case VariableScope::Meta:
        return saves.GetKeyValueDictionary(KeyType::Meta).list;
      case VariableScope::Local:
        return LocalTable();
    }
    throw std::out_of_range("scope");
  }
  static KeyValuePairs LocalTable() {
    KeyValuePairs table;
    if (const auto manager = ProgressionEventManager::Of(Scenes::Active().name)) {
      for (const auto& [key, value] : manager->localVariableValues) table.push_back({key, value});
    }
    return table;
  }
};
COMPONENT(DebugViewItemSubmenuKeyValues, DebugKeyValueTable) { FIELD(scope); }

/// The choices of the profile's first completed play-through.
class DebugViewItemSubmenuOriginalKeyValues : public DebugKeyValueTable {
  KeyValuePairs Table() const override {
    const SaveSlot* slot = SaveManager::Instance->ActiveSaveSlot();
    return slot ? slot->originalGameplayKeyValues.keyValueDictionary.list : KeyValuePairs();
  }
};
COMPONENT(DebugViewItemSubmenuOriginalKeyValues, DebugKeyValueTable) {}

class DebugViewItemToggleKeyValue : public DebugToggle {
 public:
  Ref<GameFlow::KeyVariable> variable;

  void SetText(const std::string& label, int value) {
    SetLabel(label + " = " + (value > 0 ? "TRUE" : "FALSE"));
  }

 private:
  int Value() const { return SaveManager::Instance->GetValue(variable->variableName, KeyType::Provisional); }
  void Toggle() override {
    SaveManager::Instance->SetKeyValue(variable->variableName, Value() > 0 ? 0 : 1, KeyType::Provisional);
  }
  void ShowState() override { SetText(variable->variableName, Value()); }
};
COMPONENT(DebugViewItemToggleKeyValue, DebugToggle) {}

/// Offers the keys that are named after a level, such as "1_2_Door".
class DebugViewItemSubmenuToggleKeys : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemToggleKeyValue> itemTemplate;

  bool HasSubmenu() const override { return !DebugManager::Instance->keyVariables->variables.empty(); }
  void Expand() override {
    ExpandWith([this] {
      for (const Ref<GameFlow::KeyVariable>& variable : DebugManager::Instance->keyVariables->variables) {
        std::string_view name = variable->variableName;
        if (SkipNumber(name) && SkipNumber(name)) Add(itemTemplate).variable = variable;
      }
    });
  }

 private:
  /// Takes a whole number and its "_" from the front.
  static bool SkipNumber(std::string_view& name) {
    int number = 0;
    const auto [end, error] = std::from_chars(name.begin(), name.end(), number);
    if (error != std::errc() || end == name.end() || *end != '_') return false;
    name = {end + 1, name.end()};
    return true;
  }
};
COMPONENT(DebugViewItemSubmenuToggleKeys, DebugViewItemSubmenu) { FIELD(itemTemplate); }

}  // namespace VesperinYsra
