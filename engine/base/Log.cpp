/*
 * Turns a message into one line, led by the path of the object it is about, and hands it to stderr
 * and to a listener. Info, Warning and Error all end in Write, which reads the switches and the
 * listener under logMutex; the setters change them under the same mutex.
 */
#include "engine/base/Log.h"

#include <cstdio>
#include <cstdlib>
#include <mutex>
#include "engine/base/LogFilter.h"

namespace engine {

namespace {

std::mutex logMutex;
std::function<void(LogLevel, const std::string&)> listener;
bool output = true;

// Call with logMutex held, as the reference leads to shared state. GAME_LOG is looked up on the
// first call only; after that PrintInfo overwrites the result.
bool& PrintsInfo() {
  static const char* const wanted = std::getenv("GAME_LOG");
  static bool prints = wanted && std::string_view(wanted) == "info";
  return prints;
}

void Write(LogLevel level, std::string_view message, const Referable* about) {
  std::string line;
  if (about) {
    const std::string path = PathForLog(*about);
    if (!path.empty()) line = path + ": ";
  }
  line += message;
  std::function<void(LogLevel, const std::string&)> heard;
  {
    std::lock_guard lock(logMutex);
    static const char* const names[] = {"info", "warning", "error"};
    if (output && (level != LogLevel::Info || PrintsInfo()))
      std::fprintf(stderr, "%s: %s\n", names[int(level)], line.c_str());
    heard = listener;
  }
  // Runs on a copy and outside the lock, so a listener that logs or calls SetListener does not
  // deadlock.
  if (heard) heard(level, line);
}

}  // namespace

void Log::Info(std::string_view message, const Referable* about) { Write(LogLevel::Info, message, about); }
void Log::Warning(std::string_view message, const Referable* about) {
  Write(LogLevel::Warning, message, about);
}
void Log::Error(std::string_view message, const Referable* about) { Write(LogLevel::Error, message, about); }

void Log::SetListener(std::function<void(LogLevel, const std::string&)> newListener) {
  std::lock_guard lock(logMutex);
  listener = std::move(newListener);
}

void LogFilter::PrintInfo(bool on) {
  std::lock_guard lock(logMutex);
  PrintsInfo() = on;
}

bool LogFilter::IsInfoPrinted() {
  std::lock_guard lock(logMutex);
  return PrintsInfo();
}

void Log::SetOutput(bool on) {
  std::lock_guard lock(logMutex);
  output = on;
}

}  // namespace engine
