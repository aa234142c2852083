#pragma once

#include <bitset>
#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "tools/play/FrameLengths.h"
#include "tools/play/Script.h"

namespace play {

/// What the command line says.
struct Options {
  std::filesystem::path shots = "build/shots";
  std::filesystem::path keptSaves = "build/saves";
  std::string shotSuffix;          ///< tells the devices of one play apart
  double secondsBetweenShots = 0;  ///< without: only where the play says so
  int width = 1280, height = 720;
  bool showsWindow = false;
  bool takesFilms = false;
  bool drawsEveryFrame = false;  ///< also without a window
  bool isVerbose = false;        ///< prints the log's info lines too
  bool thumbRests = false;       ///< from the start of the play on
  int seed = 0;                  ///< added to every seed of the play
};

/// What outlives a restart of the game. Plain data: it lies in memory that the processes of a play share.
struct Progress {
  static constexpr size_t mostAnnouncedErrors = 256;

  int width = 0, height = 0;
  Device device = Device::Keyboard;
  bool thumbRests = false;
  size_t nextLine = 0;
  double seconds = 0;  ///< as the game counts them: a very long frame is a tenth
  FrameLengths frameLengths;
  double nextShotSeconds = 0;
  std::bitset<mostAnnouncedErrors> errorCame;  ///< for each line that announces one, in order
};

/// One process of the game in a play, from its start to the end, a kill or a restart: what commands work with.
/// Whatever fails throws.
class Play {
 public:
  static constexpr double frameSeconds = 1 / 60.0;  ///< of an ordinary frame, which holds one physics step
  static constexpr double untilLetGo = 1e6;         ///< seconds

  Play(const Script& script, Progress& progress, const Options& options);
  ~Play();

  enum class End { Passed, Failed, Restarted };
  /// Plays on from the next line. A failure is printed, with a picture and with what Ysra does.
  End Run();

  // --- The game
  bool IsRunning() const { return isRunning; }
  /// Starts the game with the start screen, unless it runs already.
  void NeedGame();
  /// Starts the engine, unless it runs already; the caller brings a scene.
  void NeedEngine();
  /// Ends this process after the line, and goes on in a new one.
  void Restart();

  // --- Time
  /// Whether the play's clock is there, up to half a frame early.
  bool HasReached(double seconds) const;
  /// Throws when the log got an error that no line announced.
  void Frame();
  void Wait(double seconds, int leastFrames = 1);
  /// Runs frames until something holds; throws `otherwise` when the time is up.
  void Until(const std::function<bool()>& holds, double seconds, const std::string& otherwise);
  /// For the rest of this process.
  void AfterEachFrame(std::function<void()> watch) { watches.push_back(std::move(watch)); }

  // --- Input, through the play's device
  play::Device Device() const { return progress.device; }
  void UseDevice(play::Device device);
  /// Goes on beside the frames that follow. False when nothing on the device does this now.
  bool TryPush(const std::string& action, float value, double seconds = untilLetGo);
  void Push(const std::string& action, float value, double seconds = untilLetGo);
  /// Down and up again, as long as a finger takes.
  void Press(const std::string& action, float value = 1);
  void LetGo(const std::string& action);
  void LetGoOfAll();
  /// A finger or a click on an object that is seen.
  void Tap(const std::string& path);
  /// The middle of an object that is seen, in pixels.
  static engine::Vector2 FindOnScreen(const engine::SceneObject& object);
  /// From the first push of the stick on, the left thumb stays on the screen.
  void RestThumb();

  void Shoot(const std::string& name);
  /// The same without running that frame.
  void CaptureNextFrame(const std::string& name);

  Progress& progress;
  const Options& options;
  engine::TestDevices input;
  /// Runs each frame of the game, for whoever measures it without the play's own work.
  std::function<void(const std::function<void()>& runFrame)> aroundFrame = [](auto& runFrame) { runFrame(); };

 private:
  void HearError(const std::string& message);
  void ThrowLoggedError();
  void NeedAnnouncedErrors() const;
  void ReportFailure(const std::string& why);

  const Script& script;
  bool isRunning = false, restarts = false, isCapturing = false;
  std::map<std::string, double> heldUntil;  ///< the play's clock, by action
  std::vector<std::function<void()>> watches;
  std::mutex logMutex;
  std::string loggedError;  ///< the first that was not announced
};

/// Looks at the game after each frame of every play, and throws for what no play may show.
struct FrameWatch {
  explicit FrameWatch(void (*watch)(Play& play));
};

}  // namespace play
