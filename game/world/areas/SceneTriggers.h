#pragma once

#include <string>
#include <vector>

#include "game/scripting/Interactable.h"

// Boxes in a level that bring other scenes, and let them go.

namespace VesperinYsra {

/// At the seam of two levels: loads and unloads, depending on the side to which the player comes or goes.
class SceneLoadUnload : public Interactable {
 public:
  enum class TriggerType { EnterFromLeft, EnterFromRight, ExitToLeft, ExitToRight };
  enum class LoadingAction { LoadAdditive, Unload };
  struct TriggerAction {
    TriggerType triggerType = TriggerType::EnterFromLeft;
    LoadingAction loadingAction = LoadingAction::LoadAdditive;
    SceneName sceneName;
    bool isQueued = false;  ///< until queued scene operations are processed
    std::string startingAreaName;
  };

  SceneLoadUnload() { isTrigger = true; }
  std::vector<TriggerAction> actions;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void StartActivationOnExit(Ref<PlayerBehaviour> caller) override;

 private:
  void Run(TriggerType type) const;
};

/// The end of a level: the next one takes its place.
class SceneChangeLevel : public Interactable {
 public:
  SceneName sceneName;
  float fadeOutTime = 3;  ///< seconds
  Color fadeColor{0, 0, 0, 0};

  void StartActivation(Ref<PlayerBehaviour> caller) override;
};

/// Adds a scene, once.
class SceneMerge : public Interactable {
 public:
  SceneName sceneName;
  std::string startingLevelAreaName;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  bool EverCompletes() const override { return true; }
};

/// Lets a scene go.
class SceneUnload : public Interactable {
 public:
  SceneName sceneName;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  bool EverCompletes() const override { return true; }
  void OnFrame() override;

 private:
  bool doUnload = false;
};

}  // namespace VesperinYsra
