#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// How the stick on the screen behaves.
enum class TouchJoystickMode { Default = 0, Invisible = 1, Static = 2 };

/// What the user set, stored in the save. Writing a setting applies it at once
/// and marks the settings as changed.
class GameSettings {
 public:
  /// Some setting changed since the last flush into the backup copy.
  static inline Global<bool> IsDirty;
  static inline Global<Event<>> QualitySettingsChanged;

  bool Fullscreen() const;
  void SetFullscreen(bool on);
  bool DisplaySubtitles() const { return m_displaySubtitles; }
  void SetDisplaySubtitles(bool on);
  // Volumes go from 0 to 1.
  float MasterVolume() const { return m_masterVolume; }
  void SetMasterVolume(float volume);
  float DialogueVolume() const { return m_dialogueVolume; }
  void SetDialogueVolume(float volume);
  float MusicVolume() const { return m_musicVolume; }
  void SetMusicVolume(float volume);
  float Gamma() const { return m_gamma; }
  void SetGamma(float gamma);
  int Language() const { return m_Language; }
  void SetLanguage(int language);
  bool HasOverwrittenDefaultLanguage() const { return m_HasOverwrittenDefaultLanguage; }
  void SetHasOverwrittenDefaultLanguage(bool has) { m_HasOverwrittenDefaultLanguage = has; }
  int KeyboardMapId() const { return m_keyboardMapId; }
  void SetKeyboardMapId(int map);
  bool Vibration() const { return m_vibration; }
  void SetVibration(bool on);
  Vector2 Resolution() const;  ///< of the screen, in pixels
  int QualityLevel() const { return m_qualityLevel; }
  void SetQualityLevel(int level);
  bool VSync() const { return m_vSync; }
  void SetVSync(bool on);
  bool SkipDialog() const { return m_skipDialog; }
  void SetSkipDialog(bool on);
  bool LowQuality() const { return m_lowQuality; }
  void SetLowQuality(bool on);
  TouchJoystickMode JoystickMode() const { return m_joystickMode; }
  void SetJoystickMode(TouchJoystickMode mode);

  void ResetVSync();  ///< as the quality level wants it
  /// Applies everything, after a load. Does not mark the settings as changed.
  void Apply();
  /// Brings the numbers of a file into their ranges.
  void AfterRead();

  float m_masterVolume = 0.75f;
  float m_dialogueVolume = 0.75f;
  float m_musicVolume = 0.75f;
  float m_gamma = 0.2f;
  bool m_displaySubtitles = true;
  int m_Language = 0;
  int m_keyboardMapId = 1;
  bool m_vibration = true;
  bool m_HasOverwrittenDefaultLanguage = false;
  int m_qualityLevel = 2;
  bool m_vSync = true;
  bool m_skipDialog = false;
  bool m_disableBloom = false;
  bool m_lowQuality = false;
  TouchJoystickMode m_joystickMode = TouchJoystickMode::Default;
};

}  // namespace VesperinYsra
