#pragma once

#include <set>
#include <string>

#include "game/core/Engine.h"

namespace VesperinYsra {

/// Volumes, music and everything that stops or resumes all sound.
class SoundManager : public Component {
 public:
  /// The banks of one scene that are still loading.
  struct SceneBankLoader {
    std::set<std::string> banksToLoad;
    bool IsDoneLoading() const { return banksToLoad.empty(); }
  };

  static inline Ref<SoundManager> Instance;
  static SceneBankLoader& GetSceneBankLoader(const std::string&) {
    static SceneBankLoader none;
    return none;
  }

  void PlayGlobalEvent(const std::string&) {}
  void PauseAll() {}
  void ResumeAll() {}
  void PauseAllExceptDialogue() {}
  void ResumeAllExceptDialogue() {}
  void PlayMusicEvent() {}
  void ActivateSoundSuppressionOnLoad(const std::string&) {}
  void FadeOutMasterVolume(float) {}
  void FadeInMasterVolume(float) {}
  void SetMasterVolume(float) {}
  void SetDialogueVolume(float) {}
  void SetMusicVolume(float) {}
};

}  // namespace VesperinYsra
