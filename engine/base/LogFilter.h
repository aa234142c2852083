#pragma once

namespace engine {

/// Which lines of the log are printed. Warnings and errors always are; a listener hears everything.
struct LogFilter {
  /// Off, unless the environment has GAME_LOG=info.
  static void PrintInfo(bool on);
  static bool IsInfoPrinted();
};

}  // namespace engine
