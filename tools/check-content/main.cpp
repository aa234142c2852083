#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <mutex>

#include "engine/base/Log.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"
#include "tools/check-content/ClassList.h"
#include "tools/check-content/DocumentExamples.h"

using namespace engine;

static constexpr const char* usage =
    R"(build/check-content [FOLDER]        names each mistake in content/, and in a folder laid over it
build/check-content --docs FOLDER   the same for the examples of the pages in a folder
build/check-content --class [NAME]  lists the classes, or what one of them has
)";

/// What the log says meanwhile. Most of it is among the mistakes as well.
struct LoggedErrors {
  std::mutex mutex;
  std::vector<std::string> lines;

  LoggedErrors() {
    Log::SetOutput(false);
    Log::SetListener([this](LogLevel level, const std::string& line) {
      const std::lock_guard lock(mutex);
      if (level == LogLevel::Error) lines.push_back(line);
    });
  }
  void AddTo(std::vector<std::string>& mistakes) {
    const std::lock_guard lock(mutex);
    for (const std::string& line : lines) {
      const auto saysIt = [&](const std::string& mistake) {
        return line.find(mistake) != line.npos || mistake.starts_with(line);
      };
      if (std::ranges::none_of(mistakes, saysIt)) mistakes.push_back(line);
    }
  }
};
static LoggedErrors logged;

static int Report(std::vector<std::string> mistakes) {
  logged.AddTo(mistakes);
  for (const std::string& mistake : mistakes) std::printf("%s\n", mistake.c_str());
  return mistakes.empty() ? 0 : 1;
}

static int Run(const std::vector<std::string>& words) {
  if (words.empty()) return Report(ContentCheck::Run());
  if (words[0] == "--class" && words.size() <= 2) {
    words.size() == 1 ? PrintClasses() : PrintClass(words[1]);
    return 0;
  }
  if (words[0] == "--docs" && words.size() == 2) return Report(CheckDocumentExamples(words[1]));
  if (words.size() == 1 && std::filesystem::is_directory(words[0])) {
    Content::LayOver(words[0]);
    return Report(ContentCheck::Run());
  }
  std::fputs(usage, stderr);
  return words[0] == "--help" ? 0 : 2;
}

int main(int argc, char** argv) {
  try {
    return Run({argv + 1, argv + argc});
  } catch (const std::exception& error) {
    return Report({error.what()});
  }
}
