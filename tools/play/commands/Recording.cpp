// Listening to a play.

#include <filesystem>
#include <stdexcept>

#include "engine/audio/SoundRecorder.h"
#include "tools/play/Command.h"

namespace play {
namespace {

using namespace engine;

constexpr double listeningSeconds = 0.25;

bool isRecording = false;

const SoundRecording& Recording() {
  if (!isRecording) throw std::runtime_error("the play has no line \"record sound\"");
  return SoundRecorder::Heard();
}

// Before the first scene, and again after a restart.
const Command record("record sound", [](Play& play, const Line&) {
  if (play.IsRunning()) throw std::runtime_error("the game runs already");
  SoundRecorder::Start();
  isRecording = true;
});

// Beside the pictures, for tools/measure-sound.
const Command keep("keep sound NAME", [](Play& play, const Line& line) {
  std::filesystem::create_directories(play.options.shots);
  Recording().Save(play.options.shots / (line["NAME"] + play.options.shotSuffix + ".wav"));
});

// Of the last quarter of a second, from 0 to 1.
const NamedFact loudness("loudness", [](const std::string&) -> Value {
  const double end = double(Recording().left.size()) / SoundRecording::rate;
  return Recording().Loudness(end - listeningSeconds, end);
});

}  // namespace
}  // namespace play
