#include "tools/check-content/DocumentExamples.h"

#include <algorithm>
#include <fstream>
#include <map>

#include "engine/base/TemporaryFolder.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"
#include "engine/time/FrameLoop.h"

namespace fs = std::filesystem;
using namespace engine;

/// By path below content/. Each line of a file has the number that it has on the page.
static std::map<std::string, std::string> ExamplesOf(const fs::path& page) {
  constexpr std::string_view fence = "```", namedFence = "```content/";
  std::map<std::string, std::string> files;
  std::ifstream in(page);
  std::string line, open;
  for (long number = 1; std::getline(in, line); ++number) {
    if (line.starts_with(fence)) {
      open = line == "```scene"             ? "scenes/Example" + std::to_string(number) + ".scene"
             : line.starts_with(namedFence) ? line.substr(namedFence.size())
                                            : "";
      if (open.starts_with('/') || open.find("..") != open.npos)
        throw std::runtime_error(page.string() + ": the path " + open + " leads out of the content");
    } else if (!open.empty()) {
      std::string& text = files[open];
      text += std::string(size_t(number - 1 - std::ranges::count(text, '\n')), '\n') + line + "\n";
    }
  }
  return files;
}

static void CheckPage(const fs::path& page, std::vector<std::string>& mistakes) {
  const std::map<std::string, std::string> files = ExamplesOf(page);
  if (files.empty()) return;
  const TemporaryFolder folder;
  std::vector<std::string> paths;
  for (const auto& [path, text] : files) {
    fs::create_directories((folder.path / path).parent_path());
    std::ofstream(folder.path / path) << text;
    paths.push_back(path);
  }
  Content::LayOver(folder.path);
  for (std::string mistake : ContentCheck::Run(paths)) {
    for (const std::string& path : paths) {
      const std::string shown = Content::ShownPath(path);
      for (size_t at; (at = mistake.find(shown)) != mistake.npos;)
        mistake.replace(at, shown.size(), page.string());
    }
    mistakes.push_back(mistake);
  }
  FrameLoop::Reset();
  Content::Refresh();
}

std::vector<std::string> CheckDocumentExamples(const fs::path& folder) {
  std::vector<fs::path> pages(fs::directory_iterator(folder), {});
  std::ranges::sort(pages);
  std::vector<std::string> mistakes;
  for (const fs::path& page : pages) {
    if (page.extension() == ".md") CheckPage(page, mistakes);
  }
  return mistakes;
}
