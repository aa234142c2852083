// Entries of the debug menu that write, load, copy and delete saves.

#include "game/debug/items/SaveItems.h"

#include <filesystem>

#include "engine/object/Json.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Text.h"
#include "game/common/PathExtensions.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/core/saves/SaveManager.h"
#include "game/debug/menu/DebugManager.h"
#include "game/debug/menu/DebugViewItemSubmenu.h"
#include "game/debug/menu/DebugViewList.h"
#include "game/scripting/progression/ProgressionEvent.h"

namespace VesperinYsra {

COMPONENT(DebugViewItemCreateCustomSave, DebugViewItem) {
  FIELD(fileNameText);
  STATE(filename);
}

static void ReplaceAll(std::string& text, std::string_view part, std::string_view by) {
  for (size_t at = 0; (at = text.find(part, at)) != text.npos; at += by.size())
    text.replace(at, part.size(), by);
}

void DebugViewItemCreateCustomSave::OnInitialized() {
  const std::string scene = SaveManager::Instance->GetProgressionScene();
  filename = (scene.empty() ? Scenes::Active().name : scene) + "_" +
             *ProgressionEvent::s_latestCompletedPEName + ".json";
  ReplaceAll(filename, "Level", "L");
  ReplaceAll(filename, "progressionevent_", "");
  ReplaceAll(filename, "/", "-");  // the name must not lead out of its folder
  fileNameText->text = filename;
}

void DebugViewItemCreateCustomSave::Activate() {
  DebugViewItem::Activate();
  SaveManager::Instance->SaveCurrentSaveAs(filename, SaveManager::Instance->GetProgressionScene());
}

class DebugViewItemLoadSaveFile : public DebugViewItem {
 public:
  std::string fullPath;

  void Activate() override {
    DebugViewItem::Activate();
    SaveManager::Instance->LoadSaveFile(fullPath, true);
    // Nothing loads when the file turns out to be gone, or no save.
    DebugManager::Instance->CloseMenu(SceneLoadingManager::IsLoadingOrFading);
  }
};
COMPONENT(DebugViewItemLoadSaveFile, DebugViewItem) {}

class DebugViewItemSubmenuSaveFiles : public DebugViewItemSubmenu {
 public:
  enum class Folders { Chapter1, Chapter2, Chapter3, Chapter4, Chapter5 };

  Ref<DebugViewItemLoadSaveFile> itemTemplate;
  std::vector<std::string> customSaveFiles;
  Folders folder = Folders::Chapter1;

  bool HasSubmenu() const override { return !SavesBelow(SaveManager::CustomSaveDirectory()).empty(); }
  void Expand() override {
    ExpandWith([this] {
      const std::string chapter = "Chapter" + std::to_string(int(folder) + 1);
      customSaveFiles =
          SavesBelow(PathExtensions::CombineMany({SaveManager::CustomSaveDirectory(), chapter}));
      for (const std::string& path : customSaveFiles)
        Add(itemTemplate, std::filesystem::path(path).filename()).fullPath = path;
    });
  }

 private:
  static std::vector<std::string> SavesBelow(const std::string& directory) {
    auto files =
        MultiPlatformIO::Directory::GetFiles(directory, "*", MultiPlatformIO::SearchOption::AllDirectories);
    std::erase_if(files, [](const std::string& file) { return file.ends_with(".meta"); });
    return files;
  }
};
COMPONENT(DebugViewItemSubmenuSaveFiles, DebugViewItemSubmenu) {
  FIELD(itemTemplate);
  FIELD(folder);
}

class DebugViewItemDeleteSave : public DebugViewItem {
 public:
  void Activate() override {
    DebugViewItem::Activate();
    SaveManager::Instance->DeleteGameData();
  }
};
COMPONENT(DebugViewItemDeleteSave, DebugViewItem) {}

/// The copy becomes the active profile.
class DebugViewItemDuplicateSaveSlot : public DebugViewItem {
 public:
  void Activate() override {
    DebugViewItem::Activate();
    SaveManager& saves = *SaveManager::Instance;
    if (!saves.ActiveSaveSlot()) return;
    const std::string original = Json::Write(*saves.ActiveSaveSlot());
    SaveSlot& copy = saves.masterSaveData.CreateNewSaveSlot();
    const int index = copy.index;
    Json::Read(original, copy);
    copy.index = index;
    saves.SaveGameData();
  }
};
COMPONENT(DebugViewItemDuplicateSaveSlot, DebugViewItem) {}

}  // namespace VesperinYsra
