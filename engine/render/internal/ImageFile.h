#pragma once

#include <string>
#include <vector>

#include "engine/render/Texture.h"

namespace engine {

/// A picture in a file. Lowest row first, as textures have it. Safe from every thread.
struct ImageFile {
  int width = 0, height = 0;
  std::vector<Color32> texels;

  /// Of .png, .jpg and .qoi files, below the content folder or from anywhere. Empty when there is none.
  static ImageFile Read(const std::string& path);
  /// Width and height, from its header alone; 0 where it cannot be read.
  static std::pair<int, int> SizeOf(const std::string& path);
  /// As .png.
  bool Write(const std::string& path) const;
};

}  // namespace engine
