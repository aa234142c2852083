// Counters that show what is loaded, and how it is drawn.

#include "engine/object/TypeTable.h"
#include "engine/render/Screen.h"
#include "engine/render/effects/DepthOfField.h"
#include "engine/scene/Scene.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/debug/DebugText.h"
#include "game/debug/ShownCamera.h"
#include "game/debug/hud/DebugHUDText.h"

namespace VesperinYsra {

class ScreenResolutionHUD : public DebugHUDText {
  void Count() override {
    Show("Res:" + std::to_string(Screen::Width()) + "x" + std::to_string(Screen::Height()));
  }
};
COMPONENT(ScreenResolutionHUD, DebugHUDText) {}

/// The scene loader's timing lines.
class SceneLoadingInfoHUD : public DebugHUDText {
  void StartedRunning() override {
    SceneLoadingManager& loader = *SceneLoadingManager::Instance;
    loader.SetGatherDebugInfo(true);
    loader.DebugInfoUpdate.Add(this, [this, &loader] { Show(loader.DebugInfoStringBuilder); });
  }
  void StoppedRunning() override {
    Show("");
    SceneLoadingManager::Instance->SetGatherDebugInfo(false);
    SceneLoadingManager::Instance->DebugInfoUpdate.RemoveAll(this);
  }
};
COMPONENT(SceneLoadingInfoHUD, DebugHUDText) {}

class SceneSetupHUD : public DebugHUDText {
  void StartedRunning() override {
    SceneLoadingManager& loader = *SceneLoadingManager::Instance;
    loader.SceneSetupChanged.Add(this, &SceneSetupHUD::Refresh);
    loader.DebugInfoUpdate.Add(this, &SceneSetupHUD::Refresh);
    loader.SetGatherDebugInfo(true);
    Refresh();
  }
  void StoppedRunning() override {
    StopAllRoutines();
    Show("");
    SceneLoadingManager& loader = *SceneLoadingManager::Instance;
    loader.SceneSetupChanged.RemoveAll(this);
    loader.DebugInfoUpdate.RemoveAll(this);
    loader.SetGatherDebugInfo(false);
  }

  void Refresh() { StartRoutine(ListScenes()); }
  Routine ListScenes() {
    co_await NextFrame();
    std::string lines;
    for (const Ref<Scene>& scene : Scenes::All()) {
      lines += scene->name + " -isFullyLoaded: " + TrueOrFalse(scene->isLoaded) +
               (scene.Get() == &Scenes::Active() ? " (ACTIVE)\n" : "\n");
    }
    Show(lines);
  }
};
COMPONENT(SceneSetupHUD, DebugHUDText) {}

/// Cameras draw no depth textures. Depth of field is the one effect that reads depth at all.
class DepthTextureModeHUD : public DebugHUDText {
  void StartedRunning() override { Count(); }
  void Count() override {
    const Ref<SceneObject> camera = ShownCamera();
    if (!camera) return;
    const Ref<DepthOfField> effect = camera->GetComponent<DepthOfField>();
    Show(effect && effect->IsEnabled() ? "Depth Mode: Depth" : "Depth Mode: None");
  }
};
COMPONENT(DepthTextureModeHUD, DebugHUDText) {}

}  // namespace VesperinYsra
