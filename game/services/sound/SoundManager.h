#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/audio/Sound.h"
#include "game/common/Engine.h"

namespace engine {
class Collider2D;
class SoundListener;
}  // namespace engine

namespace VesperinYsra {

class AudioProperties;
class LevelArea;
class SoundReverbZone;

/// Volumes, music, and whatever stops or resumes all sound. Its own object makes the sounds that belong to no
/// place in the world: menus, the diary, music.
class SoundManager : public Component {
 public:
  /// What the mixer's parameters are set to at first, before the user's settings; 150 is all there is.
  struct VolumeMixing {
    float ambiance = 150, foley = 150, sfx = 150, voiceOver = 150, environment = 150, music = 150,
          reverb = 150, dialogue = 150, ui = 150;
    void SetDefaultRTPCs() const;
  };
  /// The banks of one scene that are still loading, for who must wait for them.
  struct SceneBankLoader {
    std::set<std::string> banksToLoad;
    void Subscribe(const std::string& bank) { banksToLoad.insert(bank); }
    void Unsubscribe(const std::string& bank) { banksToLoad.erase(bank); }
    bool IsDoneLoading() const { return banksToLoad.empty(); }
  };
  /// Scenes that were just loaded: the sounds that their actions make
  /// while they set themselves up are not heard.
  struct SoundSuppression {
    std::set<std::string> SuppressedScenes;
  };

  static constexpr float k_soundSuppressionDuration = 4;  ///< seconds of play
  static inline Ref<SoundManager> Instance;
  static inline Global<bool> MusicIsPlaying;

  // --- Sounds without a place, and those of the player
  void PlayGlobalEvent(const std::string& eventName);
  void SendActionOnGlobalEvent(const std::string& eventName, Sound::Action action);
  void PlayPlayerEvent(const std::string& eventName);
  void SendActionOnPlayerEvent(const std::string& eventName, Sound::Action action);
  void PlayMusicEvent();  ///< once, until the next return to the main menu

  void PauseAll();
  void ResumeAll();
  void PauseAllExceptDialogue();
  void ResumeAllExceptDialogue();

  // --- The user's volumes, 0 to 1. That of the dialogue is for everything but music.
  void SetMasterVolume(float volume);
  void SetDialogueVolume(float volume);
  void SetMusicVolume(float volume);
  void MuteMasterVolume() { SetMasterVolume(0); }
  /// Around loads, in real time. A newer fade takes over.
  void FadeInMasterVolume(float duration);
  void FadeOutMasterVolume(float duration);
  Routine FadeMasterVolume(float from, float to, float duration);
  Routine FadeDialogueVolume(float from, float to, float duration);
  Routine FadeMusicVolume(float from, float to, float duration);
  /// What designers set, as far as the user's volumes let it through.
  float MixRTPCValueWithSettings(SoundId parameter, float value) const;

  // --- Rooms (SoundReverbZone)
  void AddReverbZone(const std::string& scene, Ref<SoundReverbZone> zone);
  void RemoveReverbZone(const std::string& scene, const Ref<SoundReverbZone>& zone);
  /// These colliders notice only the rooms of an area, and those that belong to all.
  void UpdateInteractionWithReverbZones(const std::vector<Ref<Collider2D>>& colliders,
                                        const Ref<LevelArea>& area);

  // --- Scenes
  void ActivateSoundSuppressionOnLoad(const std::string& scene);
  static SceneBankLoader& GetSceneBankLoader(const std::string& scene) { return sceneBanksLoaders[scene]; }

  /// The listener below the player; none without a player.
  Ref<SoundListener> AudioListener();

  float maxVolume = 150;  ///< what a volume of 1 sets
  VolumeMixing volumeMixing;
  SoundSuppression soundSuppression;

  void OnCreated() override;
  void OnFirstFrame() override;

 private:
  void ResetAudioState();
  void StartFades(bool in, float duration);
  Routine Fade(void (SoundManager::*set)(float), float from, float to, float duration);
  Routine SuppressSounds(std::string scene);

  static inline Global<std::map<std::string, SceneBankLoader>> sceneBanksLoaders;
  std::map<std::string, std::vector<Ref<SoundReverbZone>>> reverbZones;
  Ref<AudioProperties> audioProperties;
  Ref<SoundListener> m_AudioListener;
  std::vector<RoutineHandle> volumeFades;
};

}  // namespace VesperinYsra
