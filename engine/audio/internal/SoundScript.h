#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/audio/SoundId.h"
#include "engine/audio/internal/SoundDevice.h"
#include "engine/math/Vector.h"

namespace engine {

// What content/sound/sounds says. docs/sound.md shows how it is written.

/// A value that follows parameters: points joined by straight lines, several curves multiplied or added.
struct ParameterCurve {
  SoundId parameter;
  std::vector<Vector2> points;
  float At(float value) const;
};

struct SoundInfo {
  enum Target { Volume, Pitch, Pan, LowCut, HighCut, TargetCount };

  std::string name;
  std::vector<std::string> files;  ///< one of them plays each time, never the same twice in a row
  int lineOfFiles = 0;             ///< or of the sound, without any
  int bus = -1;
  std::string bank;
  bool isReadWhenPlayed = false;
  float values[TargetCount] = {1, 1, 0, 0, 0};
  std::vector<ParameterCurve> curves[TargetCount];
  float varyVolume = 0, varyPitch = 0;  ///< up to this part more or less each time
  bool loop = false;
  float releaseSeconds = 0.3f;
};

struct BusInfo {
  std::string name;
  int into = -1;
  float volume = 1;
  std::vector<ParameterCurve> curves;
};

struct EventStep {
  enum class Kind { Play, Act, SetParameter, SetSwitch, SetState };
  Kind kind = Kind::Play;

  // Play
  std::vector<int> sounds;                       ///< all of them
  SoundId switchGroup;                           ///< or the one that a switch (or state) chooses
  std::vector<std::pair<SoundId, int>> choices;  ///< -1 plays nothing
  bool follows = false;  ///< all choices run side by side, and the one that the switch names is heard
  float delaySeconds = 0;

  // Act
  int action = 0;
  SoundId event;  ///< none: everything that plays, but for what goes through these buses
  std::vector<int> exceptBuses;
  bool everywhere = false;  ///< not only on the object of the event

  float seconds = 0;  ///< of the fade, of a glide, of the change from choice to choice

  SoundId name, value;  ///< of a parameter, a switch, a state
  float number = 0;
};

struct ParameterInfo {
  float value = 0;
  float glideSeconds = 0;  ///< that each change takes, unless it says otherwise
};

struct StateInfo {
  float seconds = 1;
  std::unordered_map<SoundId, std::vector<std::pair<int, float>>> busVolumes;  ///< by state
};

struct SoundScript {
  std::vector<SoundInfo> sounds;
  std::vector<BusInfo> buses;
  std::unordered_map<SoundId, std::vector<EventStep>> events;
  std::unordered_map<SoundId, ParameterInfo> parameters;
  std::unordered_map<SoundId, SoundId> switches;  ///< with their first values
  std::unordered_map<SoundId, StateInfo> states;
  std::unordered_map<SoundId, SoundDevice::Reverb> reverbs;
  std::unordered_map<SoundId, std::string> names;

  /// Throws a ContentError for the first mistake.
  static SoundScript Read(const std::string& path);
};

}  // namespace engine
