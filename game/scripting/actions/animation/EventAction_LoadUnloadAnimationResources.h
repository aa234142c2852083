#pragma once

#include <set>
#include <string>
#include <vector>

#include "game/scripting/EventAction.h"

namespace engine {
class Animator;
}

namespace VesperinYsra {

/// Swaps clips of an animator for those of a bundle, or back. It runs once, and is never done. On a platform
/// without bundles, loading fails and the animator keeps its clips.
class EventAction_LoadUnloadAnimationResources : public EventAction {
 public:
  enum class Operation { Load = 0, Unload = 1, UnloadAll = 2 };

  Operation operation = Operation::Load;
  bool usePlayer = true;
  bool overridesEmptyClips = false;  ///< each clip replaces the one of its name with "_Empty" …
  Ref<Animator> animator;
  std::string animationBundleName;
  std::vector<std::string> animationClipNames;
  std::string nameSuffix;  ///< … or without any of these letters at its end

  Routine Load();
  /// These two do nothing to an animator into which nothing was ever loaded, and then leave the bundles, too.
  void Unload();
  void UnloadAll();

  bool EverCompletes() const override { return false; }
  void OnFirstFrame() override { oneShot = true; }

 private:
  void ActivationTime() override;
  Animator& Target() const;
  bool IsOverridden() const;
  std::string ReplacedBy(const std::string& clipName) const;

  static inline Global<std::set<uint64_t>> overriddenAnimators;  ///< by their numbers
};

}  // namespace VesperinYsra
