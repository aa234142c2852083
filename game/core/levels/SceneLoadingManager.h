#pragma once

#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/math/Color.h"
#include "engine/scene/Scene.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

class LevelInfoResources;

/// What else the next load does once its level is there.
enum class PostSceneLoadAction { LoadPlayerPositionAndZuvi = 0 };

/// Every change of scene. Single loads replace the world behind a faded screen; additive loads bring
/// neighbouring levels without one, at once or held in a queue that is activated in one go; and two loads
/// lead to the start screen and out of it. A load that cannot be done ends with the old world and a line in
/// the log.
class SceneLoadingManager : public Component {
 public:
  static inline Ref<SceneLoadingManager> Instance;
  static constexpr const char* mainMenuSceneName = "StartScreen";
  static constexpr const char* chapterSelectSceneName = "ChapterSelect01";

  /// The start screen is the active scene, and no new game begins on it.
  static bool IsInMainMenu();
  /// A load behind a faded screen runs, from its first step to the end of its fade-in.
  static inline Global<bool> IsLoadingOrFading;
  static inline Global<bool> IsReturningToTheMainMenu;
  static inline Global<bool> IsProcessingQueuedSceneOperations;

  /// Replaces the world. Fades in as long as it faded out.
  RoutineHandle LoadScene(const std::string& sceneName, float fadeOutTime = 1,
                          Color fadeColor = Color::Black(), bool showLoadingIndicator = true,
                          bool destroyPlayerAndCamera = false);
  /// Adds a level, with the area in which it begins (or ""). A queued one waits for ProcessQueuedOperations.
  RoutineHandle LoadSceneAdditive(const std::string& sceneName, const std::string& startingLevelAreaName,
                                  bool queued);
  void UnloadScene(const std::string& sceneName, bool queued);
  /// Activates the held levels in order, then unloads what waits for it, while gameplay is paused.
  RoutineHandle ProcessQueuedOperations();

  void LoadMainMenu();
  void LoadMainMenu(float fadeOutTime, Color fadeColor, bool showLoadingIndicator);
  /// From the start screen into the level of a saved profile.
  void LoadSceneFromMainMenu(const std::string& sceneName);

  /// A developer starts this scene by itself. It is restored like a level of the catalogue, and its story
  /// begins without the level before it.
  void MarkStartedByName(const std::string& sceneName) { scenesStartedByName.insert(sceneName); }
  /// The same for the next scene that comes, whose story begins anew if it is over.
  void Start(const std::string& sceneName) {
    MarkStartedByName(sceneName);
    sceneToStart = sceneName;
  }
  bool IsStartedByName(const std::string& sceneName) const { return scenesStartedByName.contains(sceneName); }
  /// For such a scene that is loaded past the loader. Called before its objects are enabled.
  void RestoreStartedScene(Scene& scene);

  /// The catalogue has it.
  bool IsGameplayScene(const std::string& sceneName) const;
  static bool IsMainMenuOrChapterSelect(const std::string& sceneName);

  // Steps that loads share, for scripted loads of their own.
  Routine BeginLoadingScreen(float duration, Color color, bool showIndicator);
  Routine EndLoadingScreen(float duration);
  void LoadDependencySoundBanks(const std::string& sceneName);
  Routine LoadSceneDependencies(std::string sceneName);
  /// Restores diary, saved objects and progression of a level, after its first frames.
  void PerformPostLoadAction(const std::string& sceneName);
  void DestroyPlayerAndInGameCamera();

  /// Steps requested for the next load; the next restored gameplay scene takes them.
  std::vector<PostSceneLoadAction> postSceneLoadActions;
  bool IsCheckpointRequested() const;
  /// While a world is being replaced, its neighbours may still come to their end: only the scene that was asked for
  /// takes the requested steps.
  bool TakesRequests(const std::string& sceneName) const;
  /// Names of scenes whose load began and has not ended.
  std::set<std::string> scenesLoadingInProgress;

  Event<const std::string&> SceneLoadedAndFaded;  ///< each scene by name, once no faded screen hides it
  Event<> SceneSetupChanged;                      ///< a scene was loaded, unloaded or made the active one
  Event<> LoadFailed;                             ///< a load behind a faded screen; the old world stays

  // Timing lines for the debug overlay.
  bool GatherDebugInfo() const { return m_GatherDebugInfo; }
  void SetGatherDebugInfo(bool on);
  std::string DebugInfoStringBuilder;
  Event<> DebugInfoUpdate;

  Ref<LevelInfoResources> levelInfoResources;
  float defaultFadeOutDuration = 1;   ///< seconds
  float defaultFadeInDuration = 1;    ///< seconds
  float defaultFadeHoldDuration = 2;  ///< real seconds on the loading screen after a load

  void OnCreated() override;
  void OnFrame() override;

 private:
  /// A level that is complete but for its activation.
  struct AdditiveLoadActivation {
    std::string sceneName;
    std::string startingLevelArea;
    Ref<SceneOperation> asyncOperation;
  };

  void OnSceneBuilt(Scene& scene);
  void OnSceneLoaded(Scene& scene);
  void OnSceneUnloaded(Scene& scene);
  void OnActiveSceneChanged(Scene& scene);
  Routine AnnounceLoadedScene(std::string sceneName);
  bool HasSavedState(const std::string& sceneName) const;
  void BeginAnewIfStoryIsOver(const Scene& scene);
  Routine RestoreAfterFirstFrames(std::string sceneName);
  /// A routine, so that an error in it does not keep the level from being restored.
  Routine PlacePlayerAtCheckpoint(std::string sceneName);

  // A world change begins when the one before has ended. Its outer part always ends with a visible picture
  // and clear flags; whatever can fail lies in the parts that it awaits.
  Routine LoadSceneRoutine(RoutineHandle before, std::string sceneName, float fadeOutTime, Color fadeColor,
                           bool showLoadingIndicator, bool destroyPlayerAndCamera);
  Routine ReplaceWorld(std::string sceneName, bool destroyPlayerAndCamera);
  Routine LoadMainMenuRoutine(RoutineHandle before, float fadeOutTime, Color fadeColor,
                              bool showLoadingIndicator);
  Routine ReplaceWorldByMainMenu();
  Routine LoadSceneFromMainMenuRoutine(RoutineHandle before, std::string sceneName);
  Routine ShowLoadingImage(std::string sceneName);
  Routine HideLoadingImage();
  /// Brings loads that are under way to their end, so that nothing of the old world appears in the new one.
  Routine FinishRunningLoads();
  Routine HoldLoadingScreen();
  void CancelLoad();

  Routine LoadSceneAdditiveRoutine(std::string sceneName, std::string startingLevelAreaName, bool queued);
  Routine PostprocessAdditiveSceneLoad(std::string sceneName, std::string startingLevelAreaName);
  void EndAdditiveLoad(const std::string& sceneName);
  Routine ProcessQueuedOperationsRoutine();
  Routine RunQueuedOperations();
  Routine UnloadAsync(std::string sceneName);
  Routine UnloadWithDependencies(std::string sceneName);
  Routine UnloadSceneDependencies(std::string sceneName);
  void UnloadDependencySoundBanks(const std::string& sceneName);
  Routine FinishAdditiveLoad(std::string sceneName, std::string startingLevelAreaName);
  Routine StartAreas(std::string sceneName, std::string startingLevelAreaName);
  void KeepPlayerOutOf(const Scene& scene);
  void GiveActiveSceneToPlayersGround(const std::string& unloadedScene);

  void AddDebugInfo(const std::string& line);
  static std::string SecondsSince(double realTime);

  bool m_GatherDebugInfo = false;
  /// How many loaded levels need a scene, by its path.
  std::map<std::string, int> dependencyScenesReferences;
  std::deque<std::string> queuedUnloads;
  std::deque<AdditiveLoadActivation> queuedAdditiveLoadsActivations;
  std::set<std::string> additiveLoads;    ///< those of scenesLoadingInProgress that add a level
  std::set<std::string> scenesUnloading;  ///< levels by name, their dependencies by path
  std::set<std::string> scenesStartedByName;
  std::string sceneToStart;  ///< or ""
  /// The scene that is about to replace all others, or "". Meanwhile nothing is added or unloaded.
  std::string nextWorld;
  std::string requestedWorld;  ///< from the call that asks for it until it is there, or ""
  RoutineHandle worldChange;
  RoutineHandle queueRun;
};

}  // namespace VesperinYsra
