/*
 * Loads clip bundles from the platform's folder in the background and hands out single clips as
 * operations that can be polled. LoadAnimationBundle records each name as loaded or failed;
 * LoadAssetAsync queues an operation, and AdvanceOperations polls the queue until that record
 * settles it. A clip may be asked for before its bundle is loaded, but the operation waits until
 * someone loads that bundle.
 */
#include "game/core/bundles/AnimationBundleManager.h"

#include <stdexcept>

#include "engine/animation/ClipBook.h"
#include "engine/base/Background.h"
#include "engine/base/Log.h"
#include "engine/scene/Content.h"

namespace VesperinYsra {

std::string BundleUtility::GetPlatformFolderName(PlatformKind platform) {
  switch (platform) {
    case PlatformKind::MacOS:
      return "OSX";
    case PlatformKind::Windows:
      return "Windows";
    case PlatformKind::PS4:
      return "PS4";
    case PlatformKind::XboxOne:
      return "XboxOne";
    default:
      throw std::runtime_error("Platform not implemented");
  }
}

std::string BundleUtility::GetBundleFolderPath() {
  const std::filesystem::path folder = Folders::Content() / BundlesOutputFolder / GetPlatformName();
  // Takes the error instead of an exception, so a content folder that cannot be written to does
  // not stop the load.
  std::error_code readOnly;
  std::filesystem::create_directories(folder, readOnly);
  return folder.string();
}

bool BundleAssetLoadOperationFull::Advance() {
  if (m_Request) return false;
  const std::shared_ptr<const ClipBook> bundle = AnimationBundleManager::GetLoadedBundle(m_AssetBundleName);
  // Neither loaded nor failed means that the outcome is still open, so the operation stays in the
  // queue.
  if (!bundle && !AnimationBundleManager::HasFailed(m_AssetBundleName)) return true;
  const Clip* clip = bundle ? bundle->Find(m_AssetName) : nullptr;
  if (!clip) Log::Error("Could not find asset: " + m_AssetName + " in asset bundle: " + m_AssetBundleName);
  // The pointer shares ownership of the whole book, so the clip outlives UnloadBundle. A missing
  // clip stores a null pointer in the optional, which still counts as done.
  m_Request = clip ? std::shared_ptr<const Clip>(bundle, clip) : nullptr;
  return false;
}

/// Null without the file.
static std::shared_ptr<const ClipBook> ReadBundle(const std::string& path) {
  if (Content::Find(path).empty()) return nullptr;
  const auto bundle = std::make_shared<ClipBook>();
  std::vector<std::string> faults;
  bundle->Read(Content::ReadFile(path), Content::ShownPath(path), faults);
  for (const std::string& fault : faults) Log::Error(fault);
  return bundle;
}

Routine AnimationBundleManager::LoadAnimationBundle(std::string bundleName) {
  if (animationBundles.contains(bundleName)) co_return;
  const std::filesystem::path folder = BundleUtility::GetBundleFolderPath();
  const std::string path = (folder / bundleName).lexically_relative(Folders::Content()).string();
  // A new attempt forgets the old failure, so that operations wait for its result.
  failedBundles.erase(bundleName);
  // The task and this routine share the slot, which therefore lives as long as either needs it. It
  // is read only after IsDone.
  const auto bundle = std::make_shared<std::shared_ptr<const ClipBook>>();
  const std::shared_ptr<BackgroundTask> task = Background::Run([=] { *bundle = ReadBundle(path); });
  do {
    co_await NextFrame();
  } while (!task->IsDone());
  if (*bundle) {
    // If two loads of one name overlap, emplace keeps the bundle that came first.
    animationBundles.emplace(bundleName, *bundle);
  } else {
    Log::Info("Failed to load AssetBundle!");
    failedBundles.insert(bundleName);
  }
}

std::shared_ptr<const ClipBook> AnimationBundleManager::GetLoadedBundle(const std::string& bundleName) {
  const auto found = animationBundles.find(bundleName);
  return found == animationBundles.end() ? nullptr : found->second;
}

std::shared_ptr<BundleAssetLoadOperation> AnimationBundleManager::LoadAssetAsync(
    const std::string& bundleName, const std::string& assetName) {
  const auto operation = std::make_shared<BundleAssetLoadOperationFull>(bundleName, assetName);
  m_InProgressOperations.push_back(operation);
  return operation;
}

void AnimationBundleManager::AdvanceOperations() {
  // Advance returns false when finished, which removes the operation here; the caller's own
  // pointer keeps its result.
  std::erase_if(*m_InProgressOperations, [](const auto& operation) { return !operation->Advance(); });
}

}  // namespace VesperinYsra
