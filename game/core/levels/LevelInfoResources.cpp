#include "game/core/levels/LevelInfoResources.h"

#include <filesystem>

#include "engine/base/Log.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Scene.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/services/localization/LocalizationManager.h"

namespace VesperinYsra {

RECORD(SceneAssetConfigurationPair) {
  FIELD(configuration);
  FIELD(sceneAssetPath);
}

RECORD(SceneAssetField) { FIELD(sceneAssets); }

RECORD(LevelInfoResources::LevelInfo) {
  FIELD(sceneAsset);
  FIELD(dependencySceneAssets);
  FIELD(referenceImage);
  FIELD(localizationId);
  FIELD(soundBanks);
  FIELD(loadingImageNames);
}

RECORD(LevelInfoResources, Asset) {
  FIELD(sceneConfiguration);
  FIELD(deviceCompatibilitySceneAsset);
  FIELD(mainMenuSceneAsset);
  FIELD(chapterSelectSceneAsset);
  FIELD(introScene1Asset);
  FIELD(introScene2Asset);
  FIELD(dezBonusSceneAsset);
  FIELD(zoradEndingTransitionSceneAsset);
  FIELD(dezBonusSceneTransitionSceneAsset);
  FIELD(chapterSelectLoadingImage);
  FIELD(levelInfoList);
}

/// "levels/Level_1_1.scene" is the scene "Level_1_1".
static std::string SceneNameOf(const std::string& path) {
  return std::filesystem::path(path).stem().string();
}

std::string SceneAssetField::AssetPath() const {
  const Ref<LevelInfoResources> catalogue = LevelInfoResources::GetLevelInfoResources();
  const SceneConfiguration wanted = catalogue ? catalogue->sceneConfiguration : SceneConfiguration::Default;
  for (SceneConfiguration configuration : {wanted, SceneConfiguration::Default}) {
    for (const SceneAssetConfigurationPair& pair : sceneAssets) {
      if (pair.configuration == configuration && !pair.sceneAssetPath.empty()) return pair.sceneAssetPath;
    }
  }
  Log::Error("Failed to find matching SceneConfiguration SceneAssetPath!");
  return "";
}

Ref<LevelInfoResources> LevelInfoResources::GetLevelInfoResources() {
  const SceneLoadingManager* loader = SceneLoadingManager::Instance.Get();
  return loader ? loader->levelInfoResources : nullptr;
}

const LevelInfoResources::LevelInfo* LevelInfoResources::GetLevelInfo(const std::string& sceneName) const {
  for (const LevelInfo& level : levelInfoList) {
    if (level.sceneAsset.AssetPath().find(sceneName) != std::string::npos) return &level;
  }
  return nullptr;
}

const LevelInfoResources::LevelInfo* LevelInfoResources::FindLevel(const std::string& sceneName) const {
  for (const LevelInfo& level : levelInfoList) {
    if (SceneNameOf(level.sceneAsset.AssetPath()) == sceneName) return &level;
  }
  return nullptr;
}

int LevelInfoResources::IndexOfLevel(const Scene& scene) const {
  const LevelInfo* level = FindLevel(scene.name);
  return level ? int(level - levelInfoList.data()) : -1;
}

std::string LevelInfoResources::GetNextLevelName(const Scene& scene) const { return NeighbourName(scene, 1); }

std::string LevelInfoResources::GetPreviousLevelName(const Scene& scene) const {
  return NeighbourName(scene, -1);
}

std::string LevelInfoResources::NeighbourName(const Scene& scene, int step) const {
  const int index = IndexOfLevel(scene);
  if (index < 0) {
    Log::Error("Could not find scene " + scene.path + " in the LevelInfoResources asset!");
    return "";
  }
  const int neighbour = index + step;
  if (neighbour < 0 || neighbour >= int(levelInfoList.size())) return "";
  return SceneNameOf(levelInfoList[size_t(neighbour)].sceneAsset.AssetPath());
}

Ref<Sprite> LevelInfoResources::GetRandomLoadingImage(const std::string& sceneName) const {
  std::string name = "Bridge_LoadImage";
  if (sceneName != SceneLoadingManager::chapterSelectSceneName) {
    const LevelInfo* level = GetLevelInfo(sceneName);
    if (!level || level->loadingImageNames.empty()) return nullptr;
    name = level->loadingImageNames.front();
  }
  return Assets::Find<Sprite>("LoadImages/" + name);
}

Routine LevelInfoResources::LoadLoadingImageAssetBundle() {
  const double begin = Time::Now();
  for (size_t level = 0; level < levelInfoList.size(); ++level) {
    for (const std::string& name : std::vector(levelInfoList[level].loadingImageNames)) {
      const Ref<Sprite> picture = Assets::Load<Sprite>("LoadImages/" + name);
      if (!picture) continue;
      co_await Until([picture] { return !picture || Assets::IsReady(*picture); });
      levelInfoList[level].loadingImagePool.push_back(picture);
    }
  }
  Log::Info("Loaded LoadingImages from AssetBundle in " + Value(Time::Now() - begin).ToText() + " seconds");
}

std::string LevelInfoResources::LevelInfo::GetFancyName() const {
  const LocalizationManager* texts = LocalizationManager::Instance.Get();
  const std::string name = texts ? texts->GetInGameText("InGameText", localizationId) : "";
  return name.empty() ? localizationId : name;
}

}  // namespace VesperinYsra
