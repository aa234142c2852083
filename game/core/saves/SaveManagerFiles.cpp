#include <algorithm>
#include <charconv>
#include <filesystem>

#include "engine/base/Log.h"
#include "engine/platform/NativeDialog.h"
#include "engine/platform/Platform.h"
#include "game/common/Logger.h"
#include "game/common/PathExtensions.h"
#include "game/core/GameManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/core/saves/PlatformAdapter.h"
#include "game/core/saves/SaveManager.h"
#include "game/services/localization/LocalizationManager.h"

// Plain save files, which developers write and chapters begin with, and the alerts.

namespace VesperinYsra {

std::string SaveManager::CustomSaveDirectory() { return Folders::Content().string() + "/CustomSaveFiles"; }

std::string SaveManager::ChapterSaveDirectory() { return Folders::Content().string() + "/ChapterSaveFiles"; }

void SaveManager::SaveCurrentSaveAs(const std::string& customSaveName,
                                    const std::string& progressionSceneName) {
  if (progressionSceneName.empty()) {
    Log::Error("Progression scene name is empty!", this);
    return;
  }
  const size_t first = progressionSceneName.find('_');
  int chapter = 0;
  std::from_chars(progressionSceneName.data() + std::min(first, progressionSceneName.size() - 1) + 1,
                  progressionSceneName.data() + progressionSceneName.size(), chapter);
  if (!platformAdapter || !platformAdapter->SavedGameDataExists()) return;

  // What ships with the game is only read. A file of one's own is found in its stead.
  const std::string folder = MultiPlatformIO::OwnPath(CustomSaveDirectory());
  const std::string path =
      PathExtensions::CombineMany({folder, "Chapter" + std::to_string(chapter), customSaveName});
  std::string freePath = path;
  for (int number = 1; std::filesystem::exists(freePath); ++number) {
    freePath = PathExtensions::AddSuffixToFileNameInPath(path, "(" + std::to_string(number) + ")");
  }
  std::filesystem::create_directories(std::filesystem::path(freePath).parent_path());
  WriteFileSafely(freePath, masterSaveData.ToJson());
}

bool SaveManager::ReadCustomSaveFromDisk(const std::string& path) {
  if (!MultiPlatformIO::File::Exists(path)) {
    Logger::LogError("Custom Save does not exist at path: " + path, LogCategory::Save);
    return false;
  }
  try {
    MasterSaveData read = masterSaveData;
    read.ReadJson(MultiPlatformIO::File::ReadAllText(path));
    if (!read.ActiveSaveSlot()) throw std::runtime_error("it has no active profile");
    masterSaveData = std::move(read);
    return true;
  } catch (const std::exception& error) {
    Logger::LogError("The save file " + path + " cannot be used: " + error.what(), LogCategory::Save);
    return false;
  }
}

void SaveManager::LoadSaveFile(const std::string& path, bool alsoLoadScene) {
  if (!MultiPlatformIO::File::Exists(path)) return;
  Log::Info("Loading custom SaveFile from path: " + path);
  if (!ReadCustomSaveFromDisk(path)) return;
  if (GameManager* game = GameManager::Instance.Get()) game->PerformHardLoadReset();
  SaveGameData();
  if (alsoLoadScene) LoadCheckpointScene();
}

void SaveManager::LoadChapter(const std::string& chapterSavePath) {
  if (!MultiPlatformIO::File::Exists(chapterSavePath)) {
    Log::Error("Could not find Chapter Save File at path: " + chapterSavePath, this);
    return;
  }
  Log::Info("Loading chapter SaveFile from path: " + chapterSavePath);
  MasterSaveData chapter;
  try {
    chapter.ReadJson(MultiPlatformIO::File::ReadAllText(chapterSavePath));
    if (!chapter.ActiveSaveSlot()) throw std::runtime_error("it has no active profile");
  } catch (const std::exception& error) {
    Logger::LogError("The chapter " + chapterSavePath + " cannot be used: " + error.what(),
                     LogCategory::Save);
    return;
  }
  if (!masterSaveData.OverwriteActiveSaveSlot(*chapter.ActiveSaveSlot())) return;
  if (GameManager* game = GameManager::Instance.Get()) game->PerformHardLoadReset();
  SaveGameData();
  LoadCheckpointScene();
}

void SaveManager::LoadCheckpointScene() {
  SceneLoadingManager* loader = SceneLoadingManager::Instance.Get();
  if (!loader) return;
  loader->postSceneLoadActions.push_back(PostSceneLoadAction::LoadPlayerPositionAndZuvi);
  loader->LoadScene(GetStartScene(), 1, Color::Black(), true, true);
}

void SaveManager::TellOnce(Problem problem) {
  if (toldProblems.insert(problem).second) StartRoutine(ShowProblemAlert(problem));
}

Routine SaveManager::ShowProblemAlert(Problem problem) {
  co_await NextFrame();  // at the start, the language is loaded by then
  const auto text = [](const std::string& id, const char* withoutLanguage) {
    const std::string translated = LocalizationManager::GetInGameText("InGameText", id);
    return translated.empty() ? withoutLanguage : translated;
  };
  const bool isWrite = problem == Problem::CannotWrite;
  const std::string id = isWrite ? "save_cannot_write" : "save_unreadable";
  NativeDialog::Ask(
      text(id + "_title", isWrite ? "The game cannot be saved" : "A saved game could not be read"),
      text(id, ""), {text("save_ok", "OK")}, {});
}

}  // namespace VesperinYsra
