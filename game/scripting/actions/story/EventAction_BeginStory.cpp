/*
 * Runs the opening of a new game as routines that start side by side and meet again. BeginIntro
 * sets off the loading of the level while the main routine goes on with the films. The two meet in
 * ActivateBeginStoryScenes, which waits for isLoadingScenes to clear and then lets ysrasHouseAsync
 * activate. EndIntro hands over to the level. A level that does not load, or an interruption,
 * leads to InterruptFlowAndReturnToMenu, which stops these routines and leaves the way back to one
 * that the scene loader runs.
 */
#include "game/scripting/actions/story/EventAction_BeginStory.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/core/GameManager.h"
#include "game/core/Manager.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SceneRestore.h"
#include "game/frontend/pause/PauseScreenEngagement.h"
#include "game/narrative/dialogue/PlayingDialogEvent.h"
#include "game/services/achievements/AnalyticsManager.h"
#include "game/services/input/InputManager.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/SoundManager.h"

namespace VesperinYsra {

RECORD(EventAction_BeginStory::TimedDialogue) {
  FIELD(dialogEvent);
  FIELD(startTime);
}

COMPONENT(EventAction_BeginStory, EventAction) {
  FIELD(part1NoSubtitles);
  FIELD(part2);
  FIELD(timedDialogues);
  OPERATION(InterruptFlowAndReturnToMenu);
}

namespace {

constexpr float fadeTime = 0.5f;  ///< seconds, into the first film and into the level

MoviePlayer& Films() { return *GraphicsManager::Instance->moviePlayer; }

// A missing operation and a failed one count as over too, so that a wait on them ends.
bool IsOver(const Ref<SceneOperation>& operation) {
  return !operation || operation->isDone || operation->failed;
}

bool IsLoaded(const std::string& sceneName) {
  const Ref<Scene> scene = Scenes::Find(sceneName);
  return scene && scene->isLoaded;
}

std::string SecondsSince(double begin) { return std::to_string(Time::RealNow() - begin) + " seconds"; }

}  // namespace

// An instance that has begun is left alone: after an interruption the new start screen brings its
// own, while the old one still has work to do and is destroyed at the end of InterruptFlow.
void EventAction_BeginStory::OnCreated() {
  // Each start screen brings one, and only a new game ends it.
  if (Instance && !Instance->hasBegun) Destroy(Ref<SceneObject>(Instance->object));
  Instance = this;
  // The start screen goes before the story has begun.
  if (Manager::Instance) transform->SetParent(Manager::Instance->transform);
}

void EventAction_BeginStory::ActivationTime() {
  hasBegun = true;
  for (const TimedDialogue& line : timedDialogues) line.dialogEvent->object->SetActive(true);
  StartRoutine(StartNewGameOnMobile());
}

void EventAction_BeginStory::PlayMovie(const std::string& movieName) {
  GraphicsManager::Instance->PlayMovie(movieName);
}

void EventAction_BeginStory::StopTimedDialogues() {
  for (const TimedDialogue& line : timedDialogues) line.dialogEvent->StopDialog();
}

// --- The way into the game

Routine EventAction_BeginStory::StartNewGameOnMobile() {
  const Ref<GraphicsManager> overlay = GraphicsManager::Instance;
  BeginIntro();
  co_await overlay->FadeOut(fadeTime, Color::Black(), nullptr);

  PlayMovie(part1NoSubtitles);
  co_await Seconds(fadeTime);
  overlay->StartFadingIn(fadeTime);
  co_await PlayTimedDialogues();
  // Black at once, to cover the gap until the second film fills the screen. PlaySecondMovie lifts
  // it.
  co_await overlay->LoadingFadeOut(0, Color::Black());

  co_await PlaySecondMovie();
  co_await overlay->LoadingFadeOut(0, Color::Black());

  if (!co_await ReplaceStartScreen()) co_return InterruptFlowAndReturnToMenu();
  StartRoutine(overlay->LoadingFadeIn(fadeTime));
  co_await NextFrame();
  EndIntro();
  co_await Until([overlay] { return !overlay->IsFadingScreen; });
  AnalyticsManager::SendEvent("SawIntro");
  // The fade into the level runs as a routine of this object, which therefore stays until the
  // screen is clear.
  Destroy(Ref<SceneObject>(object));
}

Routine EventAction_BeginStory::StartNewGame() {
  const Ref<GraphicsManager> overlay = GraphicsManager::Instance;
  BeginIntro();
  PlayMovie(part1NoSubtitles);
  co_await PlayTimedDialogues();
  co_await overlay->LoadingFadeOut(0, Color::Black());

  if (!co_await ReplaceStartScreen()) co_return InterruptFlowAndReturnToMenu();
  co_await PlaySecondMovie();
  co_await overlay->LoadingFadeIn(0);  // also after a film that cannot be played
  EndIntro();
  Destroy(Ref<SceneObject>(object));
}

void EventAction_BeginStory::BeginIntro() {
  GameManager::Instance->PlayingIntroMovies = true;
  GameManager::GameplayStopwatch.Start();
  StartRoutine(LoadBeginStoryScenes());
}

Routine EventAction_BeginStory::PlaySecondMovie() {
  PlayMovie(part2);
  // One that cannot be played is over before it fills the screen.
  co_await Until([] { return Films().isPlayingFullScreen() || !Films().isPlaying; });
  // After a film that did not play, the black stays and is left to the caller to lift.
  if (Films().isPlaying) co_await GraphicsManager::Instance->LoadingFadeIn(0);
  co_await Until([] { return !Films().isPlaying; });
}

Routine EventAction_BeginStory::ReplaceStartScreen() {
  // The throw makes the co_await of the caller yield false, which sends it back to the menu. The
  // start screen is unloaded only after the level is active.
  if (!co_await ActivateBeginStoryScenes()) throw Interrupted();
  const Ref<SceneOperation> unload = Scenes::Unload(SceneLoadingManager::mainMenuSceneName);
  co_await Until([unload] { return IsOver(unload); });
  Log::Info("Finished unloading StartScreen");
}

// The two flags are cleared last, so the activation action of the scene and whatever follows this
// action still start with them set.
void EventAction_BeginStory::EndIntro() {
  GameManager& game = *GameManager::Instance;
  game.CallSceneActivationAction(ysrasHouseScene);
  ActionCompleted();
  game.PlayingIntroMovies = false;
  game.InIntroFlow = false;
}

// Checks the clock of the film once a frame and starts each line that is due, so the lines need no
// order. With start times 1 and 2.5, a frame at 2.4 starts the first only, and one at 2.6 the
// second. hasPlayed keeps a line from starting again in the next frame, and is reset at the end
// for another run.
Routine EventAction_BeginStory::PlayTimedDialogues() {
  for (; Films().isPlaying; co_await NextFrame()) {
    const float time = Films().GetCurrentTime();
    for (TimedDialogue& line : timedDialogues) {
      if (line.hasPlayed || line.startTime > time) continue;
      line.dialogEvent->Activate();
      line.hasPlayed = true;
    }
  }
  for (TimedDialogue& line : timedDialogues) line.hasPlayed = false;
}

// --- The level behind the films

Routine EventAction_BeginStory::LoadBeginStoryScenes() {
  isLoadingScenes = true;
  const double begin = Time::RealNow();
  Log::Info("BeginStory: Started PreLoading Ysras House");
  const Ref<SceneLoadingManager> scenes = SceneLoadingManager::Instance;
  co_await scenes->LoadSceneDependencies(ysrasHouseScene);
  scenes->LoadDependencySoundBanks(ysrasHouseScene);
  const Ref<SceneOperation> load = ysrasHouseAsync = Scenes::Load(ysrasHouseScene, LoadMode::Add, true);
  // The load is held and cannot be done before mayActivate is set, so a progress of 0.9 counts as
  // loaded. A failed load ends the wait as well, and comes to light in ActivateBeginStoryScenes.
  co_await Until([load] { return IsOver(load) || load->progress >= 0.9f; });
  Log::Info("BeginStory: Finished PreLoading Ysras House in: " + SecondsSince(begin));
  isLoadingScenes = false;
}

Routine EventAction_BeginStory::ActivateBeginStoryScenes() {
  const Ref<GraphicsManager> overlay = GraphicsManager::Instance;
  // Remembered, because the flag has changed by the time the indicator must be hidden.
  const bool showsIndicator = isLoadingScenes;
  if (showsIndicator) overlay->ShowLoadingIndicator();
  co_await Until([this] { return !isLoadingScenes; });
  if (showsIndicator) overlay->HideLoadingIndicator();

  const double begin = Time::RealNow();
  Log::Info("BeginStory: Started Activating Ysras House");
  const Ref<SceneOperation> load = ysrasHouseAsync;
  // Announced before the level may activate, so that its restore is already expected when its
  // objects come to life.
  if (load && !load->failed) SceneRestore::Expect(ysrasHouseScene);
  if (load) load->mayActivate = true;
  co_await Until([load] { return IsOver(load); });
  // Asks for the scene itself, since the operation is also over when it is missing or has failed.
  if (!IsLoaded(ysrasHouseScene))
    throw std::runtime_error("A new game cannot begin: its first level does not load");
  Scenes::SetActive(*Scenes::Find(ysrasHouseScene));
  SceneLoadingManager::Instance->PerformPostLoadAction(ysrasHouseScene);
  SoundManager::Instance->PlayMusicEvent();
  Log::Info("BeginStory: Finished Activating Ysras House in: " + SecondsSince(begin));
}

// --- Back to the start screen

void EventAction_BeginStory::InterruptFlowAndReturnToMenu() {
  // Stopped first, so that none of them goes on with films or level during the way back. The rest
  // runs on the scene loader, because this object may be gone before it ends.
  StopAllRoutines();
  SceneLoadingManager::Instance->StartRoutine(InterruptFlow());
}

Routine EventAction_BeginStory::InterruptFlow() {
  // After the waits, only these references and static members are used, and self tells at the end
  // whether this object still exists.
  const Ref<EventAction_BeginStory> self = this;
  const Ref<SceneLoadingManager> scenes = SceneLoadingManager::Instance;
  const Ref<GameManager> game = GameManager::Instance;
  InputManager::Instance->InputBlocked = true;
  UserEngagement::BlockEngagement = true;
  co_await scenes->BeginLoadingScreen(1, Color::Black(), true);

  Films().StopMovie();
  const Ref<SceneOperation> load = ysrasHouseAsync;
  // A held load has to be let go before it can end, even though the level is not wanted any more.
  if (load) load->mayActivate = true;
  co_await Until([load] { return IsOver(load); });
  Log::Info("Begin Story Interrupt: Done loading Ysras House");
  game->InIntroFlow = false;
  game->PlayingIntroMovies = false;

  // The new start screen takes the place of everything, the old one too.
  const Ref<SceneOperation> menu = Scenes::Load(SceneLoadingManager::mainMenuSceneName, LoadMode::Replace);
  co_await Until([menu] { return IsOver(menu); });
  Log::Info("Begin Story Interrupt: Done loading main menu");
  scenes->DestroyPlayerAndInGameCamera();
  if (PauseScreenEngagement* engagement = PauseScreenEngagement::Instance.Get()) engagement->Hide();
  co_await scenes->EndLoadingScreen(1);

  InputManager::Instance->InputBlocked = false;
  UserEngagement::BlockEngagement = false;
  if (self) Destroy(Ref<SceneObject>(self->object));
}

}  // namespace VesperinYsra
