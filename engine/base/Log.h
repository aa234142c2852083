#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace engine {

class Referable;
/// Empty for what has no path. Defined beside the type table.
std::string PathForLog(const Referable& about);

enum class LogLevel { Info, Warning, Error };

/// The platform's log: a line each, with the path of the scene object it is about. Safe from every thread.
struct Log {
  static void Info(std::string_view message, const Referable* about = nullptr);
  static void Warning(std::string_view message, const Referable* about = nullptr);
  static void Error(std::string_view message, const Referable* about = nullptr);

  /// Called with every line, beside the output. Empty takes it away again.
  static void SetListener(std::function<void(LogLevel, const std::string&)> listener);
  static void SetOutput(bool on);
};

}  // namespace engine
