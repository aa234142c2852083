/*
 * Gives the start menu its entries that lead into a game, a scene, a demo or a film. On their
 * first frame several of them check the active save slot or the platform and leave the menu if
 * they do not apply. Select then hands over to a manager, or starts a routine on the entry itself
 * that does the work over several frames. MainMenuContinue and MainMenuCreateNewProfile can go on
 * through MainMenuNewGame::Instance, so that entry must exist before they are selected.
 */
#include "game/frontend/start/MainMenuCommands.h"

#include <filesystem>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/core/GameManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/scripting/EventAction.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(MainMenuContinue, MainMenuItem) {}
COMPONENT(MainMenuNewGame, MainMenuItem) {}
COMPONENT(MainMenuChapterSelect, MainMenuItem) { FIELD(chapterSelectScene); }
COMPONENT(MainMenuCreateNewProfile, MainMenuItem) {}
COMPONENT(MainMenuExitGame, MainMenuItem) {}
COMPONENT(MainMenuLoadCustomSave, MainMenuItem) { FIELD(fullPath); }
COMPONENT(MainMenuLoadCustomSaveChapter, MainMenuView) {
  FIELD(loadCustomSaveMenuItem);
  FIELD(folderName);
}
COMPONENT(MainMenuPlayScene, MainMenuItem) { FIELD(sceneName); }
COMPONENT(MainMenuPlayDemo, MainMenuItem) {
  FIELD(sceneToLoad);
  FIELD(extraScene);
  FIELD(fadeToBlackDuration);
  FIELD(loadingIndicatorFadeIn);
  FIELD(loadingIndicatorFadeOut);
  FIELD(blackBackground);
  FIELD(loadingIndicator);
  FIELD(startAmbianceEvent);
  FIELD(stopAmbianceEvent);
}
COMPONENT(MainMenuPlayMovie, MainMenuItem) { FIELD(movieNames); }

static StartScreenManager& Screen() { return *StartScreenManager::Instance; }

static void TakeOutOfMenu(MainMenuItem& item) { Screen().startMenuRootView->RemoveOption(item); }

// A failed or missing operation ends the wait too, so callers also go on after a load that did not
// succeed. The handle is taken by value, as the routine outlives the call that made it.
static Routine Finished(Ref<SceneOperation> operation) {
  co_await Until([operation] { return !operation || operation->isDone || operation->failed; });
}

// --- For players

void MainMenuContinue::OnFirstFrame() {
  MainMenuItem::OnFirstFrame();
  const SaveSlot* slot = SaveManager::Instance->ActiveSaveSlot();
  // MainMenuNewGame tests the exact opposite, so for a given slot one of the two stays in the menu
  // and not both.
  if (!slot || !slot->HasCheckpoint()) TakeOutOfMenu(*this);
}

void MainMenuContinue::Select() {
  SaveManager& saves = *SaveManager::Instance;
  const SaveSlot* slot = saves.ActiveSaveSlot();
  // A finished story starts a new game instead, as does an empty start scene below. In both cases
  // the provisional data is cleared before the new flow begins.
  if (slot && saves.FinishedPlaythroughOnSaveSlot(*slot)) {
    saves.ClearProvisionalData();
    MainMenuNewGame::Instance->Select();
    return;
  }
  const std::string scene = saves.GetStartScene();
  if (scene.empty()) {
    saves.ClearProvisionalData();
    MainMenuNewGame::Instance->Select();
    return;
  }
  Screen().FadeOutMenu();
  SceneLoadingManager& loader = *SceneLoadingManager::Instance;
  // Queued before the load is asked for, so that the action is already in the list when the scene
  // has loaded.
  loader.postSceneLoadActions.push_back(PostSceneLoadAction::LoadPlayerPositionAndZuvi);
  loader.LoadSceneFromMainMenu(scene);
}

void MainMenuNewGame::OnFirstFrame() {
  MainMenuItem::OnFirstFrame();
  const SaveSlot* slot = SaveManager::Instance->ActiveSaveSlot();
  if (slot && slot->HasCheckpoint()) TakeOutOfMenu(*this);
}

void MainMenuNewGame::Select() { Screen().StartNewGameFlow(); }

void MainMenuChapterSelect::OnFirstFrame() {
  MainMenuItem::OnFirstFrame();
  const SaveSlot* slot = SaveManager::Instance->ActiveSaveSlot();
  if (!slot || !slot->isCompleted) TakeOutOfMenu(*this);
}

void MainMenuChapterSelect::Select() {
  Screen().FadeOutMenu();
  SceneLoadingManager::Instance->LoadScene(chapterSelectScene);
}

void MainMenuCreateNewProfile::Select() {
  SaveManager::Instance->masterSaveData.CreateNewSaveSlot();
  MainMenuNewGame::Instance->Select();
}

void MainMenuExitGame::OnFirstFrame() {
  MainMenuItem::OnFirstFrame();
  if (!GamePlatform::IsWindowsLinuxOrMac()) TakeOutOfMenu(*this);
}

void MainMenuExitGame::Select() { GameManager::Instance->QuitGame(); }

// --- Custom saves

void MainMenuLoadCustomSave::Select() {
  Screen().StopMenuMusicAndAmbiance();
  SaveManager::Instance->LoadSaveFile(fullPath, true);
}

void MainMenuLoadCustomSaveChapter::OnFirstFrame() {
  MainMenuView::OnFirstFrame();
  // Show and ScrollToSelection use this without a check, so the first frame must come before them,
  // and the object needs a ScrollView.
  scrollArea = GetComponent<ScrollView>();
}

void MainMenuLoadCustomSaveChapter::Show() {
  namespace fs = std::filesystem;
  MainMenuView::Show();
  Transform& content = *scrollArea->content->transform;
  // The children are copied first, because destroying them could change the list that is being
  // walked.
  for (Transform* child : std::vector(content.Children())) Destroy(Ref<SceneObject>(child->object));
  // The old options refer to the entries just destroyed, so they must go before new ones are
  // added.
  options.clear();
  const std::string folder = (fs::path(SaveManager::CustomSaveDirectory()) / folderName).string();
  for (const std::string& path :
       MultiPlatformIO::Directory::GetFiles(folder, "*", MultiPlatformIO::SearchOption::AllDirectories)) {
    if (path.ends_with(".meta")) continue;
    MainMenuLoadCustomSave& item = CopyOf(*loadCustomSaveMenuItem, &content);
    item.fullPath = path;
    std::string label = fs::path(path).filename().string();
    // Takes out each ".json", wherever it stands: "a.json" becomes "a", and "a.json.bak" becomes
    // "a.bak".
    for (size_t at; (at = label.find(".json")) != std::string::npos;) label.erase(at, 5);
    item.textComponent->text = label;
    options.push_back(item);
  }
  UpdateStyles();
}

void MainMenuLoadCustomSaveChapter::IncrementIndex() {
  // The base class moves the selection first, so that the scrolling goes by the new index.
  MainMenuView::IncrementIndex();
  ScrollToSelection();
}

void MainMenuLoadCustomSaveChapter::DecrementIndex() {
  MainMenuView::DecrementIndex();
  ScrollToSelection();
}

void MainMenuLoadCustomSaveChapter::ScrollToSelection() {
  const int last = int(options.size()) - 1;
  // The first entry gives 1 and the last gives 0: with five entries, index 1 gives 1 - 1/4 = 0.75.
  // A single entry is treated apart, as it would divide by zero, and an empty list does not
  // scroll.
  if (last >= 0)
    scrollArea->SetScrollPosition({0, last == 0 ? 1 : 1 - Clamp01(float(selectedItemIndex) / float(last))});
}

// --- Scenes, demos and films

void MainMenuPlayScene::Select() {
  if (startLoading) return;
  // The flag is not set back, since the entry destroys itself at the end of Play.
  startLoading = true;
  // It outlives the start screen.
  transform->SetParent(nullptr);
  object->KeepAcrossScenes();
  StartRoutine(Play());
}

Routine MainMenuPlayScene::Play() {
  GameManager::Instance->InIntroFlow = true;
  co_await GraphicsManager::Instance->FadeOut(0.5f, Color::Black(), nullptr);
  GraphicsManager::Instance->ShowLoadingIndicator();
  // The new scene is added before the menu scene is unloaded, so that there is a scene at every
  // moment. The screen is black by then, which hides the change.
  co_await Finished(Scenes::Load(sceneName, LoadMode::Add));
  co_await Finished(Scenes::Unload(SceneLoadingManager::mainMenuSceneName));
  GameManager::Instance->InIntroFlow = false;
  GraphicsManager::Instance->HideLoadingIndicator();
  co_await GraphicsManager::Instance->FadeIn(0.5f);
  Destroy(Ref<SceneObject>(object));
}

void MainMenuPlayDemo::OnFirstFrame() {
  MainMenuItem::OnFirstFrame();
  if (startAmbianceEvent) GameAction::ActivateAllGameActions(startAmbianceEvent);
}

void MainMenuPlayDemo::Select() {
  StartRoutine(Play());
  if (stopAmbianceEvent) GameAction::ActivateAllGameActions(stopAmbianceEvent);
}

Routine MainMenuPlayDemo::Play() {
  // The routine lives on this entry, which the first load would take away.
  Ref<SceneObject> root = transform->Root().object;
  root->KeepAcrossScenes();
  co_await FadeGUIElement(Ref<Graphic>(blackBackground), 1, fadeToBlackDuration);
  co_await FadeGUIElement(loadingIndicator, 1, loadingIndicatorFadeIn);
  // Replacing comes first, so that it does not take the extra scene away again. Both loads are
  // asked for before either is waited for.
  const Ref<SceneOperation> level = Scenes::Load(sceneToLoad, LoadMode::Replace);
  const Ref<SceneOperation> beside = Scenes::Load(extraScene, LoadMode::Add);
  co_await Finished(level);
  co_await Finished(beside);
  co_await FadeGUIElement(loadingIndicator, 0, loadingIndicatorFadeOut);
  // Without an object of this tag the level simply starts with no first action.
  if (const Ref<SceneObject> first = SceneObject::FindByTag("FirstEventAction")) {
    GameAction::ActivateAllGameActions(first->GetComponent<GameAction>());
  }
  // The root was kept through the loads, so it has to be removed by hand.
  Destroy(root, loadingIndicatorFadeOut);
}

Routine MainMenuPlayMovie::Play() {
  // The routine walks a copy of the names, so a change to the list while a film plays does not
  // upset the loop.
  for (const std::string& name : std::vector(movieNames)) {
    // The callback only writes to the log; the loop learns of the end by watching isPlaying.
    GraphicsManager::Instance->PlayMovie(name, [] { Log::Info("Finished playing movie"); });
    co_await Until([] { return !GraphicsManager::Instance->moviePlayer->isPlaying; });
    co_await NextFrame();
  }
  // The page that it stands on may have gone for it.
  const Ref<MainMenuView> page = GetComponentInParent<MainMenuView>();
  if (page && !page->IsActive()) page->Show();
}

}  // namespace VesperinYsra
