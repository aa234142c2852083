#pragma once

#include <string>
#include <vector>

#include "engine/object/TypeTable.h"
#include "game/common/Engine.h"

namespace engine {
class Scene;
class Sprite;
}  // namespace engine

namespace VesperinYsra {

/// One catalogue can name other scenes for other editions of the game.
enum class SceneConfiguration { Default = 0, NintendoSwitch = 1, StandaloneChinese = 2 };

struct SceneAssetConfigurationPair {
  SceneConfiguration configuration = SceneConfiguration::Default;
  std::string sceneAssetPath;
};

/// A scene's path, one for each edition that has a scene of its own.
class SceneAssetField {
 public:
  std::vector<SceneAssetConfigurationPair> sceneAssets;

  /// For the edition of the catalogue, or else the default one; "" (with an error) when there is none.
  std::string AssetPath() const;
};

/// The catalogue of levels, in the order in which they are played.
class LevelInfoResources : public Asset {
 public:
  using SceneConfiguration = VesperinYsra::SceneConfiguration;

  struct LevelInfo {
    SceneAssetField sceneAsset;
    /// Loaded beside it, once for all levels that need them.
    std::vector<SceneAssetField> dependencySceneAssets;
    Ref<Sprite> referenceImage;
    TextId localizationId;
    std::vector<SoundBankName> soundBanks;
    std::vector<std::string> loadingImageNames;
    std::vector<Ref<Sprite>> loadingImagePool;  ///< filled by LoadLoadingImageAssetBundle

    std::string GetFancyName() const;
  };

  /// The scene loader's catalogue.
  static Ref<LevelInfoResources> GetLevelInfoResources();

  /// The first level whose scene path contains the name, or null.
  const LevelInfo* GetLevelInfo(const std::string& sceneName) const;
  /// The first level whose scene file has exactly this name, or null.
  const LevelInfo* FindLevel(const std::string& sceneName) const;
  int IndexOfLevel(const Scene& scene) const;  ///< -1 for a scene that is not listed
  std::string GetNextLevelName(const Scene& scene) const;
  std::string GetPreviousLevelName(const Scene& scene) const;
  /// The picture that is shown while a scene loads, or none.
  Ref<Sprite> GetRandomLoadingImage(const std::string& sceneName) const;
  /// Loads the pictures of all levels into their pools.
  Routine LoadLoadingImageAssetBundle();

  SceneConfiguration sceneConfiguration = SceneConfiguration::Default;
  SceneAssetField deviceCompatibilitySceneAsset, mainMenuSceneAsset, chapterSelectSceneAsset,
      introScene1Asset, introScene2Asset, dezBonusSceneAsset, zoradEndingTransitionSceneAsset,
      dezBonusSceneTransitionSceneAsset;
  Ref<Sprite> chapterSelectLoadingImage;
  std::vector<LevelInfo> levelInfoList;

 private:
  std::string NeighbourName(const Scene& scene, int step) const;
};

}  // namespace VesperinYsra
