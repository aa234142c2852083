#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/input/TestDevices.h"
#include "tools/play/Script.h"

/// What carries over from one run of the game to the next. Plain data: it lies in memory that the sessions
/// share.
struct PlayState {
  int width = 1280, height = 720;
  engine::TestDevices::Kind device = engine::TestDevices::Kind::Keyboard;
  size_t nextLine = 0;
  double seconds = 0;  ///< played in all sessions
};

/// One run of the game in a play: from its start to the end, a kill or a restart.
class Session {
 public:
  Session(const std::vector<Line>& script, PlayState& now, const std::string& shotFolder, bool showsWindow)
      : script(script), now(now), shotFolder(shotFolder), showsWindow(showsWindow) {}

  /// Plays on from the next line. What fails throws a PlayError, after a picture was taken.
  enum class End { Finished, Killed, Restarted };
  End Run();

 private:
  void Do(const Line& line);
  /// Starts the game, with its own first scene or another, unless it runs already.
  void NeedGame(const std::string& scene = "");
  void Frame();
  void Frames(double seconds);
  void Act(const Line& line, const std::string& action, float value, double seconds);
  void Tap(const Line& line, const std::string& path);
  void Expect(const Line& line, double seconds);
  void Shoot(const std::string& name);

  const std::vector<Line>& script;
  PlayState& now;
  const std::string shotFolder;
  const bool showsWindow;
  bool isRunning = false;
  std::string broken;  ///< the first callback that an error ended
  engine::TestDevices input;
  std::map<std::string, int> framesToHold;  ///< by action, beside the lines that follow
};
