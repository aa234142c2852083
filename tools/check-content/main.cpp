#include <cstdio>
#include <filesystem>

#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"
#include "tools/check-content/ClassList.h"
#include "tools/check-content/DocumentExamples.h"

static constexpr const char* usage =
    R"(build/check-content [FOLDER]        names each mistake in content/, and in a folder laid over it
build/check-content --docs FOLDER   the same for the examples of the pages in a folder
build/check-content --class [NAME]  lists the classes, or what one of them has
)";

static int Report(const std::vector<std::string>& mistakes) {
  for (const std::string& mistake : mistakes) std::printf("%s\n", mistake.c_str());
  return mistakes.empty() ? 0 : 1;
}

static int Run(const std::vector<std::string>& words) {
  if (words.empty()) return Report(engine::ContentCheck::Run());
  if (words[0] == "--class" && words.size() <= 2) {
    words.size() == 1 ? PrintClasses() : PrintClass(words[1]);
    return 0;
  }
  if (words[0] == "--docs" && words.size() == 2) return Report(CheckDocumentExamples(words[1]));
  if (words.size() == 1 && std::filesystem::is_directory(words[0])) {
    engine::Content::LayOver(words[0]);
    return Report(engine::ContentCheck::Run());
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
