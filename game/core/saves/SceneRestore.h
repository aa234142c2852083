#pragma once

#include <functional>
#include <string>

namespace engine {
class Component;
class Scene;
}  // namespace engine

namespace VesperinYsra {

/// Brings a loaded level back to its saved state, always in this order:
///   1. what is used up, before any callback of the scene;
///   2. after the first frames, in which circuits bind their elements: the machines, without their actions;
///   3. the story;
///   4. the actions that follow from the machines, and the story steps that were completed too early.
/// A step that fails is logged, and the next one follows.
class SceneRestore {
 public:
  /// Nothing of this scene is saved from now until its story is restored.
  static void Expect(const std::string& sceneName);
  static bool IsPending(const std::string& sceneName);
  static void StoryIsRestored(const std::string& sceneName);
  /// The scene is gone, or never came.
  static void Forget(const std::string& sceneName);

  /// Step 1.
  static void Begin(engine::Scene& scene);
  /// Steps 2 to 4. At a checkpoint, the story also runs the on-load actions of its event.
  static void Finish(engine::Scene& scene, bool atCheckpoint);
  static bool IsFinishing();
  /// The same, for a level whose story had begun when the game was saved.
  static bool IsResumingStory();
  /// She is put at her checkpoint there. Otherwise she comes back to a level that she has left.
  static bool IsAtCheckpoint();
  /// The on-load actions are started.
  static bool IsStartingOnLoad();

  /// Step 2 runs. Game actions that are started meanwhile are deferred without further ado.
  static bool IsSettingMachines();
  /// At the end of step 2, once for each owner: for what the final state of the machines switches.
  static void WhenMachinesAreSet(engine::Component& owner, std::function<void()> work);
  /// Keeps work for step 4. It is dropped with its owner.
  static void Defer(engine::Component& owner, std::function<void()> work);
  /// The same, unless the owner has deferred something already: for work that looks at the final state.
  static void DeferOnce(engine::Component& owner, std::function<void()> work);
};

}  // namespace VesperinYsra
