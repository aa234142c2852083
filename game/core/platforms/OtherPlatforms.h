/*
 * Declares types for other platforms whose calls mostly do nothing here: film playback takes
 * orders without acting on them, and SwitchFileSystem reports no files. XboxLiveStatsManager does
 * keep state: it registers itself as Instance when created, then gathers time and counts in
 * memory, while its calls for sending them are empty.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/object/TypeTable.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

// What the editions for desktop stores and consoles fill in. On the phone they exist so that scenes and
// shared code can name them.

class GogGalaxyManager : public Component {};
class GogOverlay : public Component {};
class GogStatsAndAchievements : public Component {
 public:
  // The class does not set this itself, so code that reads it has to allow for an empty reference.
  static inline Ref<GogStatsAndAchievements> Instance;
};
class SteamManager : public Component {};
class SteamOverlay : public Component {};
class SteamStatsAndAchievements : public Component {};
class Win10Manager : public Component {};
class XboxOneManager : public Component {};
class NintendoSwitchManager : public Component {};
class PS4Manager : public Component {};
class DeviceCompatibilityChecker : public Component {};
class PS4RegionalButtonSprite : public Component {};

class SystemRequirementsManager : public Component {
 public:
  Ref<SceneObject> errorCamera;
  Ref<Component> errorHeadline, errorMessage, exitText, exitButton;
  bool baseGameCheck = false;
};

class PS4SwapPositionsInAsia : public Component {
 public:
  Ref<SceneObject> otherTransform;
};

class XboxOneUserDisplayInfo : public Component {
 public:
  static inline Ref<XboxOneUserDisplayInfo> Instance;
  Ref<Component> gamerPicRawImage, gameDisplayName, canvasGroup;
  bool InputIsBlocked = false;
};

class PluginVideoPlayer : public Component {
 public:
  Ref<Asset> displayMaterial;
};

class PS4TitleIds : public Asset {
 public:
  std::vector<std::string> asianTitleIds;
  bool IsTitleIdForAsianTerritory(const std::string& titleId) const;
};

/// Counts for a console's statistics.
class XboxLiveStatsManager : public Component {
 public:
  static inline Ref<XboxLiveStatsManager> Instance;
  static constexpr const char* k_debugLabel = "Stats";
  static constexpr const char* k_timePlayed = "TimePlayed";
  static constexpr const char* k_jumpCount = "JumpCount";
  static constexpr const char* k_hollowkinsMet = "HollowkinsMet";
  static constexpr const char* k_collectableCount = "CollectableCount";

  float timePlayed = 0;  ///< seconds
  int64_t jumpCount = 0, hollowkinCount = 0, collectableCount = 0;

  void TrackCurrentUser() {}
  void SetIntegerStatistic(const std::string&, int64_t) {}
  void RequestFlush() {}
  // Adds the length of the current frame, so it needs exactly one call per frame; a second call
  // would count the same time twice.
  void UpdateTimePlayed() { timePlayed += Time::UnscaledDelta(); }
  // Takes a total, not an increase, and keeps the larger one: with 5 held, 3 changes nothing and 8
  // gives 8. Repeating a call does no harm.
  void UpdateCollectableCount(int64_t n) { collectableCount = std::max(collectableCount, n); }
  void UpdateHollowkinsMetCount(int64_t n) { hollowkinCount = std::max(hollowkinCount, n); }
  // Unlike the two totals above, this adds one per call, so a repeated call counts the jump twice.
  void IncreaseJumpCount() { ++jumpCount; }

  // If a second one is created, it takes over Instance and the counts start again from its own
  // zeros.
  void OnCreated() override { Instance = this; }
};

/// A film player of another platform.
class OtherVideoPlayback {
 public:
  // The function passed in is neither called nor kept, so nothing may wait for it.
  void PlayMovie(const std::string&, Ref<Component>, std::function<void()>, float) {}
  void StopMovie() {}
  void PauseMovie() {}
  void ResumeMovie() {}
  void SetVolume(float) {}
  float GetCurrentTime() const { return 0; }
};
class DesktopVideoPlayback : public OtherVideoPlayback {
 public:
  static inline Global<bool> DisplayDebugGUI;
};
class PS4VideoPlayback : public OtherVideoPlayback {};
class SwitchVideoPlayback : public OtherVideoPlayback {};

// Exists is false for every path, so a caller that asks it first does not mistake the empty text
// from FileReadAllText for a file's content.
struct SwitchFileSystem {
  static bool Exists(const std::string&) { return false; }
  static std::string FileReadAllText(const std::string&) { return ""; }
};

}  // namespace VesperinYsra
