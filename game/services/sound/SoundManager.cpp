#include "game/services/sound/SoundManager.h"

#include <algorithm>

#include "engine/audio/SoundListener.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Physics2D.h"
#include "engine/scene/Scene.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/saves/GameSettings.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/sound/AudioProperties.h"

namespace VesperinYsra {

RECORD(SoundManager::VolumeMixing) {
  FIELD(ambiance);
  FIELD(foley);
  FIELD(sfx);
  FIELD(voiceOver);
  FIELD(environment);
  FIELD(music);
  FIELD(reverb);
  FIELD(dialogue);
  FIELD(ui);
}
COMPONENT(SoundManager, Component) {
  FIELD(maxVolume);
  FIELD(volumeMixing);
  OPERATION(PlayGlobalEvent);
  OPERATION(PlayPlayerEvent);
}

namespace {

// What the sound calls the volumes.
constexpr const char* k_masterVolumeRtpc = "rtpc_main_volume";
constexpr const char* k_musicVolumeRtpc = "rtpc_mixer_music_volume";
struct MixerVolume {
  const char* name;
  float SoundManager::VolumeMixing::*level;
};
using Mixing = SoundManager::VolumeMixing;
constexpr MixerVolume dialogueVolumes[] = {{"rtpc_mixer_dialog_volume", &Mixing::dialogue},
                                           {"rtpc_mixer_reverb_volume", &Mixing::reverb},
                                           {"rtpc_mixer_sfx_volume", &Mixing::sfx},
                                           {"rtpc_mixer_ambience_volume", &Mixing::ambiance},
                                           {"rtpc_mixer_foley_volume", &Mixing::foley},
                                           {"rtpc_mixer_voiceOver_volume", &Mixing::voiceOver},
                                           {"rtpc_mixer_environment_volume", &Mixing::environment},
                                           {"rtpc_mixer_ui_volume", &Mixing::ui}};

}  // namespace

void SoundManager::OnCreated() {
  Instance = this;
  MusicIsPlaying = false;
  audioProperties = GetComponent<AudioProperties>();
  if (GameManager* game = GameManager::Instance.Get()) {
    game->OnHardLoadReset.Add(this, &SoundManager::ResetAudioState);
  }
  volumeMixing.SetDefaultRTPCs();
}

void SoundManager::OnFirstFrame() { PlayMusicEvent(); }

void SoundManager::ResetAudioState() {
  Sound::Post("sound_stop_all", *object);
  MusicIsPlaying = false;
  for (const char* chapter : {"Chapter1", "Chapter2", "Chapter3", "Chapter4", "Chapter5"}) {
    Sound::SetSwitch(chapter, "Music_stop", *object);
  }
  Sound::SetSwitch("Streetmaze", "Streetmaze_stop_music", *object);
  volumeMixing.SetDefaultRTPCs();
}

// --- Sounds without a place, and those of the player

void SoundManager::PlayGlobalEvent(const std::string& eventName) {
  if (audioProperties) audioProperties->SendEvent(eventName);
}

void SoundManager::SendActionOnGlobalEvent(const std::string& eventName, Sound::Action action) {
  if (audioProperties) audioProperties->SendActionEvent(eventName, action);
}

static AudioProperties* PlayersEmitter() {
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  return player ? player->GetAudioProperties() : nullptr;
}

void SoundManager::PlayPlayerEvent(const std::string& eventName) {
  if (AudioProperties* emitter = PlayersEmitter()) emitter->SendEvent(eventName);
}

void SoundManager::SendActionOnPlayerEvent(const std::string& eventName, Sound::Action action) {
  if (AudioProperties* emitter = PlayersEmitter()) emitter->SendActionEvent(eventName, action);
}

void SoundManager::PlayMusicEvent() {
  if (MusicIsPlaying) return;
  Sound::Post("Music_start_ALL", *object);
  MusicIsPlaying = true;
}

void SoundManager::PauseAll() { Sound::Post("sound_pause_all", *object); }
void SoundManager::ResumeAll() { Sound::Post("sound_resume_all", *object); }
void SoundManager::PauseAllExceptDialogue() { Sound::Post("sound_pause_all_exceptDialog", *object); }
void SoundManager::ResumeAllExceptDialogue() { Sound::Post("sound_resume_all_exceptDialog", *object); }

// --- Volumes

void SoundManager::VolumeMixing::SetDefaultRTPCs() const {
  const GameSettings& settings = GameManager::GameSettings();
  const float effects = GameManager::Instance ? settings.DialogueVolume() : 1;
  const float tunes = GameManager::Instance ? settings.MusicVolume() : 1;
  for (const MixerVolume& volume : dialogueVolumes)
    Sound::SetParameter(volume.name, this->*volume.level * effects);
  Sound::SetParameter(k_musicVolumeRtpc, music * tunes);
}

void SoundManager::SetMasterVolume(float volume) {
  Sound::SetParameter(k_masterVolumeRtpc, maxVolume * volume);
}

void SoundManager::SetDialogueVolume(float volume) {
  for (const MixerVolume& each : dialogueVolumes) Sound::SetParameter(each.name, maxVolume * volume);
}

void SoundManager::SetMusicVolume(float volume) {
  Sound::SetParameter(k_musicVolumeRtpc, maxVolume * volume);
}

float SoundManager::MixRTPCValueWithSettings(SoundId parameter, float value) const {
  const GameSettings& settings = GameManager::GameSettings();
  for (const MixerVolume& volume : dialogueVolumes) {
    if (parameter == SoundId(volume.name)) return value * settings.DialogueVolume();
  }
  return parameter == SoundId(k_musicVolumeRtpc) ? value * settings.MusicVolume() : value;
}

void SoundManager::FadeInMasterVolume(float duration) { StartFades(true, duration); }
void SoundManager::FadeOutMasterVolume(float duration) { StartFades(false, duration); }

void SoundManager::StartFades(bool in, float duration) {
  // An older fade that lasts longer would set the last value, and could leave the game silent.
  for (RoutineHandle& fade : volumeFades) fade.Stop();
  const GameSettings& settings = GameManager::GameSettings();
  const auto start = [&](Routine (SoundManager::*fade)(float, float, float), float volume) {
    return StartRoutine((this->*fade)(in ? 0 : volume, in ? volume : 0, duration));
  };
  volumeFades = {start(&SoundManager::FadeMasterVolume, settings.MasterVolume()),
                 start(&SoundManager::FadeDialogueVolume, settings.DialogueVolume()),
                 start(&SoundManager::FadeMusicVolume, settings.MusicVolume())};
}

Routine SoundManager::FadeMasterVolume(float from, float to, float duration) {
  return Fade(&SoundManager::SetMasterVolume, from, to, duration);
}
Routine SoundManager::FadeDialogueVolume(float from, float to, float duration) {
  return Fade(&SoundManager::SetDialogueVolume, from, to, duration);
}
Routine SoundManager::FadeMusicVolume(float from, float to, float duration) {
  return Fade(&SoundManager::SetMusicVolume, from, to, duration);
}

Routine SoundManager::Fade(void (SoundManager::*set)(float), float from, float to, float duration) {
  co_await Tween(duration, Time::RealClock(),
                 [&](float progress) { (this->*set)(Lerp(from, to, progress)); });
}

// --- Rooms

void SoundManager::AddReverbZone(const std::string& scene, Ref<SoundReverbZone> zone) {
  reverbZones[scene].push_back(zone);
}

void SoundManager::RemoveReverbZone(const std::string& scene, const Ref<SoundReverbZone>& zone) {
  std::erase(reverbZones[scene], zone);
}

void SoundManager::UpdateInteractionWithReverbZones(const std::vector<Ref<Collider2D>>& colliders,
                                                    const Ref<LevelArea>& area) {
  if (!area) return;
  for (const Ref<SoundReverbZone>& zone : reverbZones[area->object->GetScene()->name]) {
    if (!zone) continue;
    const auto& areas = zone->levelAreaSubscription.levelAreas;
    const bool isHeard = areas.empty() || std::find(areas.begin(), areas.end(), area) != areas.end();
    for (const Ref<Collider2D>& collider : colliders) {
      if (collider) Physics2D::IgnoreCollision(collider, zone->Collider, !isHeard);
    }
  }
}

// --- Scenes

void SoundManager::ActivateSoundSuppressionOnLoad(const std::string& scene) {
  StartRoutine(SuppressSounds(scene));
}

Routine SoundManager::SuppressSounds(std::string scene) {
  soundSuppression.SuppressedScenes.insert(scene);
  co_await Seconds(k_soundSuppressionDuration);
  soundSuppression.SuppressedScenes.erase(scene);
}

Ref<SoundListener> SoundManager::AudioListener() {
  if (!m_AudioListener && PlayerBehaviour::Instance) {
    m_AudioListener = PlayerBehaviour::Instance->GetComponentInChildren<SoundListener>();
  }
  return m_AudioListener;
}

}  // namespace VesperinYsra
