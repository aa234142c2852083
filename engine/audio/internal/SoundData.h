#pragma once

#include <atomic>
#include <memory>
#include <string>

namespace engine {

/// A decoded sound file. It is read in the background and shared by all who play it.
struct SoundData {
  enum class State { Reading, Ready, Missing };

  SoundData(std::string file, bool isHeard) : file(std::move(file)), isHeard(isHeard) {}
  ~SoundData();

  const std::string file;
  const bool isHeard;  ///< otherwise it is as long as its file, and silent
  std::atomic<State> state = State::Reading;
  unsigned buffer = 0;  ///< of the sound library
  float seconds = 0;
};

/// Files below content/, each read once and kept as long as somebody holds it.
struct SoundFiles {
  static std::shared_ptr<SoundData> Load(const std::string& file);
  /// Seconds, from the beginning of the file; 0 if it is missing.
  static float Length(const std::string& file);
  static bool AnyIsUnheard();
  static void Close();  ///< before the sound card goes
};

}  // namespace engine
