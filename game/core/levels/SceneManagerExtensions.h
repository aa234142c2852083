/*
 * Hands out the engine's list of scenes, either whole or cut down, in a copy, to those whose
 * isLoaded flag is set.
 */
#pragma once

#include <vector>

#include "engine/scene/Scene.h"

namespace VesperinYsra {

struct SceneManagerExtensions {
  static std::vector<engine::Ref<engine::Scene>> GetAllScenes() { return engine::Scenes::All(); }
  static std::vector<engine::Ref<engine::Scene>> GetAllLoadedScenes() {
    auto scenes = engine::Scenes::All();
    std::erase_if(scenes, [](const auto& scene) { return !scene->isLoaded; });
    return scenes;
  }
};

}  // namespace VesperinYsra
