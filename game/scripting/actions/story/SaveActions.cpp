/*
 * Passes requests from scene scripts on to the SaveManager, which does the work. Each action makes
 * a single call and then reports completion, so what follows it starts after that call has
 * returned. Loading a chapter is the exception and reports nothing.
 */
#include "game/scripting/actions/story/SaveActions.h"

#include <algorithm>
#include <filesystem>

#include "engine/object/TypeTable.h"
#include "game/core/saves/SaveManager.h"

namespace VesperinYsra {

COMPONENT(EventAction_ClearSaveFile, EventAction) {}
COMPONENT(EventAction_FlushGameSettings, EventAction) {}
COMPONENT(EventAction_LoadChapter, EventAction) { FIELD(chapterSavefilePath); }
COMPONENT(EventAction_LoadDiaryAndCollectibles, EventAction) {}
COMPONENT(EventAction_SaveProfileCompletion, EventAction) {}

void EventAction_ClearSaveFile::ActivationTime() {
  SaveManager::Instance->ClearProvisionalData();
  ActionCompleted();
}

void EventAction_FlushGameSettings::ActivationTime() {
  SaveManager::Instance->FlushGameSettings();
  ActionCompleted();
}

void EventAction_LoadChapter::ActivationTime() {
  // Scenes may write paths the way Windows does.
  std::string path = chapterSavefilePath;
  // On Linux, Act1\Start becomes Act1/Start. The cast is for Windows, where the separator is a
  // wide character. The path must be relative, since joining an absolute one would drop the
  // chapter directory.
  std::ranges::replace(path, '\\', char(std::filesystem::path::preferred_separator));
  SaveManager::Instance->LoadChapter(
      (std::filesystem::path(SaveManager::ChapterSaveDirectory()) / path).string());
}

void EventAction_LoadDiaryAndCollectibles::ActivationTime() {
  SaveManager::Instance->LoadDiaryAndCollectibles();
  ActionCompleted();
}

void EventAction_SaveProfileCompletion::ActivationTime() {
  SaveManager::Instance->SaveProfileCompletionData();
  ActionCompleted();
}

}  // namespace VesperinYsra
