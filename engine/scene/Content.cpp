/*
 * Answers questions about content files from one index of paths, colours and tags, which is built
 * at the first question and kept until LayOver or Refresh drops it. Each question fetches the
 * index through TheIndex, which takes the mutex, and then searches it without the lock. Folders
 * laid over are added after the content folder, and the palette and the tags are read last,
 * through the finished list of files, so a folder laid over can replace those two as well.
 */
#include "engine/scene/Content.h"

#include <algorithm>
#include <map>
#include <memory>
#include <mutex>
#include <sstream>

#include "engine/platform/Platform.h"
#include "engine/scene/TextFile.h"

namespace engine {

namespace {

namespace fs = std::filesystem;

struct Index {
  std::map<std::string, fs::path, std::less<>> files;  ///< by path below their folder
  std::map<std::string, Color, std::less<>> colors;
  std::vector<std::string> tags;

  // A path that is already known gets the new file, so the folder added last wins. A folder that
  // cannot be opened adds nothing.
  void Add(const fs::path& folder) {
    std::error_code error;
    // Joining with "" appends a separator, which is counted too: for "/game/content" this is 14,
    // and "/game/content/art/a.png" is kept as "art/a.png".
    const size_t ownPart = (folder / "").native().size();
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
      if (entry->is_regular_file(error)) files[entry->path().native().substr(ownPart)] = entry->path();
    }
  }

  void ReadTags() {
    auto list = files.find("tags");
    if (list == files.end()) return;
    std::istringstream file(ReadWholeFile(list->second));
    for (std::string line; std::getline(file, line);) {
      if (!line.empty() && line[0] != '#') tags.push_back(line.substr(0, line.find_last_not_of(" \r") + 1));
    }
  }

  /// The rows ".night { fill: #1c2433 }" of the drawings' style sheet.
  void ReadColors() {
    auto palette = files.find("art/palette.css");
    if (palette == files.end()) return;
    std::istringstream file(ReadWholeFile(palette->second));
    for (std::string line; std::getline(file, line);) {
      size_t name = line.find('.'), brace = line.find('{'), hash = line.find("fill: #");
      // "fill: #" has 7 characters and the value 6 digits, so a row must reach 13 beyond the start
      // of the match.
      if (name != 0 || brace == line.npos || hash == line.npos || line.size() < hash + 13) continue;
      unsigned value = unsigned(std::strtoul(line.substr(hash + 7, 6).c_str(), nullptr, 16));
      // For ".night { fill: #1c2433 }" the last letter before the brace is at 5, which is also the
      // length of "night" when counted from 1. Red is 0x1c, 28 of 255.
      colors[line.substr(1, line.find_last_not_of(' ', brace - 1))] =
          Color(float(value >> 16 & 255) / 255, float(value >> 8 & 255) / 255, float(value & 255) / 255);
    }
  }
};

// Guards both the index and the folders.
std::mutex mutex;
std::shared_ptr<const Index> index;
std::vector<fs::path> folders;  ///< laid over, the uppermost last

std::shared_ptr<const Index> TheIndex() {
  std::lock_guard lock(mutex);
  // Built under the lock, so threads that ask meanwhile wait for this one instead of reading the
  // folders again.
  if (!index) {
    auto fresh = std::make_shared<Index>();
    fresh->Add(Folders::Content());
    for (const fs::path& folder : folders) fresh->Add(folder);
    fresh->ReadColors();
    fresh->ReadTags();
    index = fresh;
  }
  return index;
}

}  // namespace

void Content::LayOver(const fs::path& folder) {
  std::lock_guard lock(mutex);
  // An absolute folder replaces the left side of the join and is taken as it is.
  folders.push_back(Folders::Content().parent_path() / folder);
  index.reset();
}

void Content::Refresh() {
  std::lock_guard lock(mutex);
  folders.clear();
  index.reset();
}

fs::path Content::Find(std::string_view path) {
  // Holding the pointer keeps this index alive even if another thread drops it during the search.
  auto all = TheIndex();
  auto found = all->files.find(path);
  return found == all->files.end() ? fs::path() : found->second;
}

std::string Content::ReadFile(std::string_view path) {
  fs::path file = Find(path);
  if (file.empty()) throw ContentError(ShownPath(path), 0, "there is no such file");
  try {
    return ReadWholeFile(file);
  } catch (const FileError& error) {
    throw ContentError(ShownPath(path), 0, "this file cannot be read: " + error.code().message());
  }
}

std::string Content::ShownPath(std::string_view path) {
  fs::path file = Find(path);
  // A missing file is shown where it would lie in the content folder.
  if (file.empty()) file = Folders::Content() / path;
  std::error_code error;
  // Every text file that is read asks, and following links takes a call to the system for each folder.
  fs::path near = fs::absolute(file, error).lexically_normal().lexically_relative(fs::current_path(error));
  // Comparing the text of the paths was not enough, so links are followed now. A file that still
  // lies outside the working directory is shown with its whole path.
  if (near.empty() || *near.begin() == "..") near = fs::proximate(file, error);
  return (error || *near.begin() == ".." ? file : near).generic_string();
}

std::vector<std::string> Content::List(std::string_view ending) {
  std::vector<std::string> found;
  for (auto& [path, file] : TheIndex()->files) {
    if (path.ends_with(ending)) found.push_back(path);
  }
  return found;
}

std::vector<std::string> Content::Names(std::string_view folder, std::string_view ending) {
  std::vector<std::string> names;
  // With "art/" and ".png", "art/ui/key.png" becomes "ui/key".
  for (const std::string& path : List(ending)) {
    if (path.starts_with(folder))
      names.push_back(path.substr(folder.size(), path.size() - folder.size() - ending.size()));
  }
  return names;
}

std::vector<std::string> Content::WithAnyEnding(std::string_view pathWithoutEnding) {
  std::vector<std::string> found;
  const std::string start = std::string(pathWithoutEnding) + ".";
  auto all = TheIndex();
  // The map is sorted, so the paths with this start lie side by side and the first other one ends
  // the search.
  for (auto file = all->files.lower_bound(start); file != all->files.end() && file->first.starts_with(start);
       ++file) {
    // A slash further on means a file within a folder such as "lamp.old/", not another ending.
    if (file->first.find('/', start.size()) == std::string::npos) found.push_back(file->first);
  }
  return found;
}

std::vector<std::string> Content::Tags() { return TheIndex()->tags; }

bool Content::FindColor(std::string_view name, Color& color) {
  auto all = TheIndex();
  auto found = all->colors.find(name);
  if (found == all->colors.end()) return false;
  color = found->second;
  return true;
}

std::vector<std::string> Content::ColorNames() {
  std::vector<std::string> names;
  for (const auto& [name, color] : TheIndex()->colors) names.push_back(name);
  return names;
}

std::string Content::NameOfColor(Color color) {
  // Where several names have an equal colour, the first in alphabetical order is given.
  for (auto& [name, known] : TheIndex()->colors) {
    if (known == color) return name;
  }
  return {};
}

}  // namespace engine
