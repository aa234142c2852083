// build/check-content [FOLDER]: names each mistake in content/, or in a folder laid over it, with file and
// line.

#include <cstdio>
#include <filesystem>

#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"

int main(int argc, char** argv) {
  if (argc > 2 || (argc == 2 && !std::filesystem::is_directory(argv[1]))) {
    std::fprintf(stderr, "build/check-content [FOLDER]\n");
    return 2;
  }
  if (argc == 2) engine::Content::LayOver(argv[1]);
  const std::vector<std::string> mistakes = engine::ContentCheck::Run();
  for (const std::string& mistake : mistakes) std::printf("%s\n", mistake.c_str());
  return mistakes.empty() ? 0 : 1;
}
