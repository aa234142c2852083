/*
 * Stores what the user set and passes it on to the window, sound, input, texts and camera. The
 * setters here, apart from SetFullscreen, store the value and raise IsDirty, then reach whichever
 * services exist; a service that is missing is skipped. Full screen is the exception, as the
 * window itself holds that state. After a load, AfterRead limits the numbers and Apply sends the
 * stored values out without raising IsDirty.
 */
#include "game/core/saves/GameSettings.h"

#include <algorithm>

#include "engine/app/Window.h"
#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/render/effects/Bloom.h"
#include "game/core/GameManager.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/frontend/touch/TouchControls.h"
#include "game/rendering/light/GammaCamera.h"
#include "game/services/input/InputManager.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/SoundManager.h"

namespace VesperinYsra {

RECORD(GameSettings) {
  FIELD(m_masterVolume);
  FIELD(m_dialogueVolume);
  FIELD(m_musicVolume);
  FIELD(m_gamma);
  FIELD(m_displaySubtitles);
  FIELD(m_Language);
  FIELD(m_keyboardMapId);
  FIELD(m_vibration);
  FIELD(m_HasOverwrittenDefaultLanguage);
  FIELD(m_qualityLevel);
  FIELD(m_vSync);
  FIELD(m_skipDialog);
  FIELD(m_disableBloom);
  FIELD(m_lowQuality);
  FIELD(m_joystickMode);
}

constexpr int highestQuality = 2;
/// What the desktop runs at. A phone stays at the highest level, whatever its save says.
static Global<int> platformQualityLevel{highestQuality};

// Only values from a file are limited here; the setters store what they are given. A volume of 3
// becomes 1, a gamma of -2 becomes -1, and a quality level of 7 becomes 2.
void GameSettings::AfterRead() {
  for (float* volume : {&m_masterVolume, &m_dialogueVolume, &m_musicVolume})
    *volume = std::clamp(*volume, 0.0f, 1.0f);
  m_gamma = std::clamp(m_gamma, -1.0f, 1.0f);
  m_qualityLevel = std::clamp(m_qualityLevel, 0, highestQuality);
}

bool GameSettings::Fullscreen() const { return Window::IsFullScreen(); }

void GameSettings::SetFullscreen(bool on) {
  Window::SetFullScreen(on);
  // The mouse is confined whichever way the switch goes, so also on return to a window.
  Input::ConfineMouse(true);
}

void GameSettings::SetDisplaySubtitles(bool on) {
  m_displaySubtitles = on;
  IsDirty = true;
}

void GameSettings::SetMasterVolume(float volume) {
  m_masterVolume = volume;
  IsDirty = true;
  if (SoundManager* sound = SoundManager::Instance.Get()) sound->SetMasterVolume(volume);
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  // The movie player takes its volume directly from here, and follows the master volume alone.
  if (overlay && overlay->moviePlayer) overlay->moviePlayer->SetVolume(volume);
}

void GameSettings::SetDialogueVolume(float volume) {
  m_dialogueVolume = volume;
  IsDirty = true;
  if (SoundManager* sound = SoundManager::Instance.Get()) sound->SetDialogueVolume(volume);
}

void GameSettings::SetMusicVolume(float volume) {
  m_musicVolume = volume;
  IsDirty = true;
  if (SoundManager* sound = SoundManager::Instance.Get()) sound->SetMusicVolume(volume);
}

void GameSettings::SetGamma(float gamma) {
  m_gamma = gamma;
  IsDirty = true;
  if (GammaCamera* camera = GammaCamera::Instance.Get()) camera->SetGamma(gamma);
}

void GameSettings::SetLanguage(int language) {
  m_Language = language;
  // Apply loads the stored language only when this is set. Without it, the choice would be saved
  // but passed over after the next load.
  m_HasOverwrittenDefaultLanguage = true;
  IsDirty = true;
  if (LocalizationManager* texts = LocalizationManager::Instance.Get()) texts->LoadLanguage(language, false);
}

void GameSettings::SetKeyboardMapId(int map) {
  m_keyboardMapId = map;
  IsDirty = true;
  if (InputManager* input = InputManager::Instance.Get())
    input->SwitchKeyboardMap(map, KeyboardMapTags::Localization);
}

void GameSettings::SetVibration(bool on) {
  m_vibration = on;
  IsDirty = true;
}

Vector2 GameSettings::Resolution() const {
  return Window::IsOpen() ? Vector2(float(Window::Width()), float(Window::Height())) : Vector2();
}

// The order matters: ResetVSync reads platformQualityLevel, not m_qualityLevel, and the event
// comes last so that listeners find both the level and the vertical sync settled. A change of
// level also replaces the user's own choice of vertical sync.
void GameSettings::SetQualityLevel(int level) {
  m_qualityLevel = level;
  IsDirty = true;
  platformQualityLevel = level;
  ResetVSync();
  QualitySettingsChanged();
}

void GameSettings::ResetVSync() {
  // Level 2 turns vertical sync on, 0 and 1 turn it off, and a level outside that range leaves it
  // as it was. Going through SetVSync stores the result and marks the settings as changed.
  if (platformQualityLevel >= 0 && platformQualityLevel <= highestQuality) {
    SetVSync(platformQualityLevel == highestQuality);
  }
}

void GameSettings::SetVSync(bool on) {
  m_vSync = on;
  IsDirty = true;
  if (Window::IsOpen()) Window::SetVerticalSync(on);
}

void GameSettings::SetSkipDialog(bool on) {
  m_skipDialog = on;
  IsDirty = true;
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  // Switching the setting on needs no clean-up. Switching it off may happen while the skip button
  // is showing, so the button is hidden and its activated flag cleared.
  if (on || !overlay) return;
  overlay->HideSkipButton();
  overlay->skipButtonActivated = false;
}

// Low quality asks for a width of 1280; otherwise the game manager's own maximum is restored. Does
// nothing while there is no game manager.
static void FitResolution(bool lowQuality) {
  constexpr int lowQualityWidth = 1280;
  if (GameManager* game = GameManager::Instance.Get()) {
    game->SetMobileResolution(lowQuality ? lowQualityWidth : game->maxMobileScreenWidth);
  }
}

void GameSettings::SetLowQuality(bool on) {
  m_lowQuality = on;
  IsDirty = true;
  FitResolution(on);
}

static void ApplyJoystickMode(TouchJoystickMode mode) {
  const InputManager* input = InputManager::Instance.Get();
  if (input && input->touchControls)
    input->touchControls->SetJoystickMode(TouchControls::JoystickMode(int(mode)));
}

void GameSettings::SetJoystickMode(TouchJoystickMode mode) {
  m_joystickMode = mode;
  IsDirty = true;
  ApplyJoystickMode(mode);
}

// Talks to the services directly instead of through the setters. Those would raise IsDirty, and
// SetQualityLevel would overwrite the loaded m_vSync with the default of its level.
void GameSettings::Apply() {
  if (SoundManager* sound = SoundManager::Instance.Get()) {
    sound->SetMasterVolume(m_masterVolume);
    sound->SetDialogueVolume(m_dialogueVolume);
    sound->SetMusicVolume(m_musicVolume);
  }
  LocalizationManager* texts = LocalizationManager::Instance.Get();
  if (m_HasOverwrittenDefaultLanguage && texts) texts->LoadLanguage(m_Language, false);
  // On other platforms the keyboard map and vertical sync are not touched, and
  // platformQualityLevel keeps its initial highest level.
  if (GamePlatform::IsWindowsLinuxOrMac()) {
    if (InputManager* input = InputManager::Instance.Get()) {
      input->SwitchKeyboardMap(m_keyboardMapId, KeyboardMapTags::Localization);
    }
    platformQualityLevel = m_qualityLevel;
    if (Window::IsOpen()) Window::SetVerticalSync(m_vSync);
  }
  if (GammaCamera* camera = GammaCamera::Instance.Get()) {
    camera->SetGamma(m_gamma);
    if (Bloom* bloom = camera->BloomComponent().Get()) bloom->SetEnabled(true);
  }
  FitResolution(m_lowQuality);
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) overlay->SetBloomComponent();
  ApplyJoystickMode(m_joystickMode);
}

}  // namespace VesperinYsra
