#include "game/scripting/actions/animation/EventAction_LoadUnloadAnimationResources.h"

#include <algorithm>
#include <stdexcept>

#include "engine/animation/Animator.h"
#include "engine/animation/ClipBook.h"
#include "engine/base/Log.h"
#include "game/core/bundles/AnimationBundleManager.h"
#include "game/core/bundles/AnimationResources.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

COMPONENT(EventAction_LoadUnloadAnimationResources, EventAction) {
  FIELD(operation);
  FIELD(usePlayer);
  FIELD(overridesEmptyClips);
  FIELD(animator);
  FIELD(animationBundleName);
  FIELD(animationClipNames);
  FIELD(nameSuffix);
}

void EventAction_LoadUnloadAnimationResources::ActivationTime() {
  switch (operation) {
    case Operation::Load:
      StartRoutine(Load());
      return;
    case Operation::Unload:
      return Unload();
    case Operation::UnloadAll:
      return UnloadAll();
  }
  throw std::out_of_range("operation");
}

Animator& EventAction_LoadUnloadAnimationResources::Target() const {
  return usePlayer ? *PlayerBehaviour::Instance->characterAnimator : *animator;
}

bool EventAction_LoadUnloadAnimationResources::IsOverridden() const {
  return overriddenAnimators.contains(Target().Number()) || !Target().ReplacedClips().empty();
}

std::string EventAction_LoadUnloadAnimationResources::ReplacedBy(const std::string& clipName) const {
  if (overridesEmptyClips) return clipName + AnimationResources::emptyClipSuffix;
  return clipName.substr(0, clipName.find_last_not_of(nameSuffix) + 1);
}

Routine EventAction_LoadUnloadAnimationResources::Load() {
  const double start = Time::RealNow();
  if (!co_await AnimationBundleManager::LoadAnimationBundle(animationBundleName)) co_return;
  if (!AnimationBundleManager::GetLoadedBundle(animationBundleName)) co_return;
  Animator::ClipSet clips;
  for (const std::string& name : animationClipNames) {
    const auto load = AnimationBundleManager::LoadAssetAsync(animationBundleName, name);
    co_await Until([&] { return load->IsDone(); });
    if (load->GetAsset() && Target().HasClip(ReplacedBy(name))) clips[ReplacedBy(name)] = load->GetAsset();
  }
  Log::Info(animationBundleName + " was loaded successfully in " + std::to_string(Time::RealNow() - start) +
            " seconds");
  // The earlier ones are taken only now: another load may have ended meanwhile.
  clips.insert(Target().ReplacedClips().begin(), Target().ReplacedClips().end());
  Target().ReplaceClips(std::move(clips));
  overriddenAnimators.insert(Target().Number());
}

void EventAction_LoadUnloadAnimationResources::Unload() {
  if (!IsOverridden()) return;
  Animator::ClipSet clips = Target().ReplacedClips();
  std::erase_if(clips, [this](const auto& pair) {
    return std::ranges::count(animationClipNames, ClipBook::NameOf(*pair.second)) > 0;
  });
  Target().ReplaceClips(std::move(clips));
  AnimationBundleManager::UnloadBundle(animationBundleName);
}

void EventAction_LoadUnloadAnimationResources::UnloadAll() {
  if (!IsOverridden()) return;
  Target().ReplaceClips({});
  AnimationBundleManager::UnloadAllBundles();
}

}  // namespace VesperinYsra
