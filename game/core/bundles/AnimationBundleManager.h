#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/platform/Platform.h"
#include "game/common/Engine.h"

namespace engine {
struct Clip;
class ClipBook;
}  // namespace engine

namespace VesperinYsra {

/// Where the bundles of animations lie. Only desktop editions and consoles have any.
struct BundleUtility {
  static constexpr const char* BundlesOutputFolder = "AssetBundles";

  /// These throw on a platform without bundles.
  static std::string GetPlatformFolderName(PlatformKind platform);
  static std::string GetPlatformName() { return GetPlatformFolderName(Platform::Kind()); }
  static std::string GetBundleFolderPath();
};

class BundleLoadOperation {
 public:
  virtual ~BundleLoadOperation() = default;
  /// True while it must be advanced again.
  virtual bool Advance() = 0;
  virtual bool IsDone() const = 0;
};

class BundleAssetLoadOperation : public BundleLoadOperation {
 public:
  /// Null until it is done, and where the bundle has no such clip.
  virtual std::shared_ptr<const Clip> GetAsset() const = 0;
};

/// Takes a clip out of a bundle, as soon as that is loaded.
class BundleAssetLoadOperationFull : public BundleAssetLoadOperation {
 public:
  BundleAssetLoadOperationFull(std::string bundleName, std::string assetName)
      : m_AssetBundleName(std::move(bundleName)), m_AssetName(std::move(assetName)) {}

  bool Advance() override;
  bool IsDone() const override { return m_Request.has_value(); }
  std::shared_ptr<const Clip> GetAsset() const override { return m_Request.value_or(nullptr); }

 private:
  std::string m_AssetBundleName, m_AssetName;
  std::optional<std::shared_ptr<const Clip>> m_Request;
};

/// Has its clip from the start.
class BundleAssetLoadOperationSimulation : public BundleAssetLoadOperation {
 public:
  std::shared_ptr<const Clip> m_SimulatedObject;

  bool Advance() override { return false; }
  bool IsDone() const override { return true; }
  std::shared_ptr<const Clip> GetAsset() const override { return m_SimulatedObject; }
};

/// The bundles of animations that are loaded, and the loads of clips out of them. A bundle is a file in the
/// format of content/animators/NAME.clips, named like the bundle.
class AnimationBundleManager {
 public:
  /// Fails on a platform without bundles. Without the file it finishes, and nothing is loaded.
  static Routine LoadAnimationBundle(std::string bundleName);
  static std::shared_ptr<const ClipBook> GetLoadedBundle(const std::string& bundleName);
  static bool HasFailed(const std::string& bundleName) { return failedBundles.contains(bundleName); }
  static void UnloadBundle(const std::string& bundleName) { animationBundles.erase(bundleName); }
  static void UnloadAllBundles() { animationBundles.clear(); }

  /// Waits for its bundle, and ends without a clip when that failed to load.
  static std::shared_ptr<BundleAssetLoadOperation> LoadAssetAsync(const std::string& bundleName,
                                                                  const std::string& assetName);
  /// Once a frame, by the scene loader.
  static void AdvanceOperations();

 private:
  static inline Global<std::map<std::string, std::shared_ptr<const ClipBook>>> animationBundles;
  static inline Global<std::set<std::string>> failedBundles;
  static inline Global<std::vector<std::shared_ptr<BundleLoadOperation>>> m_InProgressOperations;
};

}  // namespace VesperinYsra
