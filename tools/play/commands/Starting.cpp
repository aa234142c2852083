// Starting and ending the game, and what it starts with.

#include <unistd.h>

#include <csignal>
#include <cstdio>

#include "engine/app/Window.h"
#include "engine/base/Strings.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Scene.h"
#include "game/core/GameManager.h"
#include "game/core/Manager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/levels/StartAtCheckpoint.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/framework/MainMenuView.h"
#include "game/frontend/start/MainMenuCommands.h"
#include "game/scripting/progression/ProgressionEvent.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/world/areas/CheckPoint.h"
#include "tools/play/Command.h"

namespace play {

namespace {

namespace fs = std::filesystem;
using namespace VesperinYsra;

// Also the limit for the start menu to appear and for a save to be written.
constexpr double longestLoad = 60;           ///< seconds
constexpr double checkpointComesWithin = 5;  ///< seconds
constexpr double menuFadeSeconds = 0.3;  ///< a menu that listens already cannot be touched before it is seen

// Before the game runs, the size is only noted in the progress. With a running game the window
// changes at once as well. Fractions are cut off by the conversion to int.
void SetSize(Play& play, const Line& line) {
  play.progress.width = int(line.Number("WIDTH"));
  play.progress.height = int(line.Number("HEIGHT"));
  if (play.IsRunning()) Window::SetSize(play.progress.width, play.progress.height);
}

// A scene can be loaded while the loader still fades, so both must be settled before the next line
// of the play goes on.
void WaitForScene(Play& play, const std::string& name) {
  play.Until(
      [&] {
        const Ref<Scene> scene = Scenes::Find(name);
        return scene && scene->isLoaded && !SceneLoadingManager::IsLoadingOrFading;
      },
      longestLoad, "the scene " + name + " does not come");
}

void StartScene(Play& play, const Line& line) {
  play.NeedEngine();
  line.Has("at") ? StartAtCheckpoint(line["SCENE"], line["CHECKPOINT"]) : Manager::StartGame(line["SCENE"]);
  // Gives the request a frame to take effect. If a scene of that name were loaded already, the
  // wait below could otherwise be met by the state before the start.
  play.Frame();
  WaitForScene(play, line["SCENE"]);
}

void Continue(Play& play, const Line&) {
  play.NeedGame();
  // A reference to the static Instance and not a copy, so the wait below sees the menu item as
  // soon as it exists, even if there was none when this line began.
  const Ref<MainMenuContinue>& item = MainMenuContinue::Instance;
  play.Until(
      [&] {
        const Ref<MainMenuView> view = item ? item->GetComponentInParent<MainMenuView>() : nullptr;
        return view && view->IsInteractable() && !SceneLoadingManager::IsLoadingOrFading;
      },
      longestLoad, "the start screen shows no menu");
  // Asked only after the wait, because before it the item may not exist yet. A menu can take input
  // and still have this item switched off.
  if (!item->object->IsActiveInHierarchy()) throw std::runtime_error("the menu offers no Continue");
  // Read before the item is pressed, since the wait at the end needs the name of the level that
  // the press loads.
  const std::string level = SaveManager::Instance->GetStartScene();
  // A test scene is in no list of levels, and is restored all the same.
  SceneLoadingManager& loader = *SceneLoadingManager::Instance;
  // Has to come before the press, which starts the load.
  if (!loader.IsGameplayScene(level)) loader.MarkStartedByName(level);
  play.Wait(menuFadeSeconds);
  play.Device() == Device::Touch ? play.Tap(item->object->Path() + "/Touch") : play.Press("Interact");
  WaitForScene(play, level);
}

/// Before the game runs, the choice waits until the save was read, which has a language of its own.
void ChooseLanguage(Play& play, const Line& line) {
  // The name is copied into the watcher, which goes on after this line is done. Its own isChosen
  // makes it act once, so a language chosen later in the play is not overwritten by it.
  play.AfterEachFrame([name = line["LANGUAGE"], isChosen = false]() mutable {
    if (isChosen || !LocalizationManager::Instance || !LocalizationManager::Instance->HasLanguage()) return;
    if (!SaveManager::Instance || !SaveManager::Instance->ActiveSaveSlot()) return;
    LocalizationManager::Instance->ChooseLanguage(name);
    isChosen = true;
  });
  // In a running game one frame passes, so that the watcher gets a turn before the next line.
  // Before the start there is no frame to run, and the watcher waits.
  if (play.IsRunning()) play.Frame();
}

// Has only the line and no play to go by, so it loads the list of languages itself before it looks
// the name up.
void CheckLanguage(const Line& line) {
  LocalizationManager::LoadLanguageList();
  if (!LocalizationManager::GetLanguageFromName(line["LANGUAGE"]))
    throw std::runtime_error("there is no language " + Quote(line["LANGUAGE"]));
}

/// Right after a load she has passed none yet, and the save tells.
std::string LatestCheckpointName() {
  // Three sources in order: the checkpoint she passed in this scene, then the one that the saved
  // progression event points to, then the bare name in the save slot. The last serves when the
  // event or its checkpoint is not there.
  if (const Ref<CheckPoint> latest = GameManager::Instance->LatestCheckPoint) return latest->object->name;
  const SaveManager& saves = *SaveManager::Instance;
  // PassCheckpoint turns the empty name into "none" in its message.
  if (!saves.ActiveSaveSlot()) return "";
  const Ref<ProgressionEvent> step = saves.GetCheckpointProgressionEvent();
  return step && step->checkPoint ? step->checkPoint->object->name
                                  : saves.ActiveSaveSlot()->checkpointData().name;
}

// Compares names each time it is asked, for up to five seconds, so a checkpoint that she is just
// reaching still counts. One that she passed earlier does not count once another has become the
// latest.
void PassCheckpoint(Play& play, const Line& line) {
  play.NeedGame();
  std::string mistake;
  const auto isLatest = [&] {
    const std::string latest = LatestCheckpointName();
    mistake = "this is not the latest checkpoint: that is " + (latest.empty() ? "none" : latest);
    return latest == line["NAME"];
  };
  play.Until(isLatest, checkpointComesWithin, mistake);
}

void KeepSave(Play& play, const Line& line) {
  if (play.IsRunning()) {
    // A save that was asked for just now may begin only in the next frame. Without this frame the
    // wait could find nothing being saved and copy the files too early.
    play.Frame();
    play.Until([] { return !SaveManager::IsSaving(); }, longestLoad, "the save is not written");
  }
  const fs::path kept = play.options.keptSaves / line["NAME"];
  // Clears what an earlier run kept under this name. Copying over it would leave files in place
  // that the present save no longer has.
  fs::remove_all(kept);
  fs::create_directories(kept);
  fs::copy(Folders::Data(), kept, fs::copy_options::recursive);
}

void StartFromSave(Play& play, const Line& line) {
  if (play.IsRunning()) throw std::runtime_error("this stands before the game starts, or behind \"restart\"");
  const fs::path kept = play.options.keptSaves / line["NAME"];
  // Comes before the data folder is emptied, so that a missing kept save leaves the present data
  // as it was.
  if (!fs::is_directory(kept))
    throw std::runtime_error("run the play with the line \"keep save " + line["NAME"] + "\" first");
  // The folder is emptied first, so that the game starts with exactly the kept files and no
  // mixture of two saves.
  for (const fs::directory_entry& old : fs::directory_iterator(Folders::Data())) fs::remove_all(old);
  fs::copy(kept, Folders::Data(), fs::copy_options::recursive);
}

/// Only the records of the services are there, as after signing in on another device.
void MoveToNewDevice(Play& play, const Line&) {
  if (play.IsRunning()) throw std::runtime_error("this stands behind \"restart\", before the game starts");
  for (const fs::directory_entry& file : fs::directory_iterator(Folders::Data())) {
    // Compares only the names of entries directly in the data folder. Everything else there goes,
    // folders with all they hold.
    if (file.path().filename() != "services") fs::remove_all(file);
  }
}

// The name becomes a folder below the kept saves, and KeepSave deletes that folder with its
// contents. A slash or dots could lead elsewhere, and an empty name would mean the folder of all
// kept saves. The character is taken as unsigned because isalnum is undefined for negative values.
void CheckSaveName(const Line& line) {
  const auto isPlain = [](unsigned char c) { return std::isalnum(c) || c == '-' || c == '_'; };
  if (line["NAME"].empty() || !std::ranges::all_of(line["NAME"], isPlain))
    throw std::runtime_error("the name of a save has letters, digits, - and _");
}

void Kill(Play&, const Line&) {
  // SIGKILL cannot be caught and ends the process without any cleaning up, so output still in the
  // buffers of C streams would be lost. What the game itself had not finished writing stays
  // unfinished, as when a system kills it.
  std::fflush(nullptr);
  std::raise(SIGKILL);
}

const Command size("size WIDTH HEIGHT", SetSize);
const Command scene("scene SCENE [at CHECKPOINT]", StartScene,
                    [](const Line& line) { NeedName(SceneName::kind, line["SCENE"]); });
const Command continueGame("continue", Continue);
const Command language("language LANGUAGE", ChooseLanguage, CheckLanguage);
const Command checkpoint("checkpoint NAME", PassCheckpoint);
const Command keepSave("keep save NAME", KeepSave, CheckSaveName);
const Command fromSave("from save NAME", StartFromSave, CheckSaveName);
const Command newDevice("new device", MoveToNewDevice);
const Command kill("kill", Kill);
const Command restart("restart", [](Play& play, const Line&) { play.Restart(); });

}  // namespace

}  // namespace play
