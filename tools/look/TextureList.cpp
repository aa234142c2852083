#include "tools/look/TextureList.h"

#include <algorithm>
#include <cstdio>
#include <map>

using engine::HeldTexture;

/// A page is named "atlases/FOLDER-HASH.qoi".
static std::string FolderOf(const std::string& path) {
  constexpr std::string_view atlases = "atlases/";
  if (path.empty()) return "render targets";
  if (!path.starts_with(atlases)) return path.substr(0, path.find('/'));
  return path.substr(atlases.size(), path.rfind('-') - atlases.size());
}

void TextureList::Remove(const TextureList& other) {
  std::erase_if(textures, [&](const HeldTexture& each) {
    return std::ranges::count(other.textures, each.path, &HeldTexture::path) > 0;
  });
}

double TextureList::Megabytes() const {
  double bytes = 0;
  for (const HeldTexture& each : textures) bytes += double(each.bytes);
  return bytes / 1e6;
}

std::string TextureList::ByFolder() const {
  constexpr double leastNamed = 0.3;  // megabytes
  std::map<std::string, double> byFolder;
  for (const HeldTexture& each : textures) byFolder[FolderOf(each.path)] += double(each.bytes) / 1e6;
  std::multimap<double, std::string, std::greater<>> bySize;
  for (const auto& [folder, megabytes] : byFolder) bySize.emplace(megabytes, folder);
  std::string text;
  for (const auto& [megabytes, folder] : bySize) {
    if (megabytes < leastNamed) break;
    char number[16];
    std::snprintf(number, sizeof number, " %.1f", megabytes);
    text += (text.empty() ? "" : ", ") + folder + number;
  }
  return text;
}
