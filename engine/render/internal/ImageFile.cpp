/*
 * Loads pictures into memory with the bottom row first and saves them as .png, leaving the coding
 * to qoi.h and stb_image. Paths to be read go through OnDisk; a name ending in .qoi takes the
 * qoi.h branch, and the rest go to stb_image. Both libraries are compiled right here, which also
 * makes qoi_read_32 available to SizeOf.
 */
#include "engine/render/internal/ImageFile.h"

#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>

#include "engine/scene/Content.h"

#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Weverything"
#define QOI_IMPLEMENTATION
#include <qoi.h>
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#include <stb_image.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#include <stb_image_write.h>
#pragma clang diagnostic pop

namespace engine {

// A path that Content::Find does not know is used as it stands, which lets files outside the
// content folder be read.
static std::string OnDisk(const std::string& path) {
  const std::filesystem::path below = Content::Find(path);
  return below.empty() ? path : below.string();
}

std::pair<int, int> ImageFile::SizeOf(const std::string& path) {
  const std::string found = OnDisk(path);
  int width = 0, height = 0;
  if (!found.ends_with(".qoi")) {
    stbi_info(found.c_str(), &width, &height, nullptr);
  } else if (unsigned char header[QOI_HEADER_SIZE];
             std::ifstream(found, std::ios::binary).read(reinterpret_cast<char*>(header), sizeof header)) {
    // Each read moves the position on by four bytes, so the order must stay: magic number, width,
    // height.
    int at = 0;
    if (qoi_read_32(header, &at) == QOI_MAGIC)
      width = int(qoi_read_32(header, &at)), height = int(qoi_read_32(header, &at));
  }
  return {width, height};
}

ImageFile ImageFile::Read(const std::string& path) {
  const std::string found = OnDisk(path);
  ImageFile image;
  void* texels = nullptr;
  if (found.ends_with(".qoi")) {
    qoi_desc description;
    texels = qoi_read(found.c_str(), &description, 4);
    if (texels) image.width = int(description.width), image.height = int(description.height);
  } else {
    texels = stbi_load(found.c_str(), &image.width, &image.height, nullptr, 4);
  }
  if (!texels) return {};
  size_t row = size_t(image.width);
  image.texels.resize(row * size_t(image.height));
  // Both decoders give the top row first, so the rows are turned over: of three rows, row 0 lands
  // in row 2.
  for (size_t y = 0; y < size_t(image.height); ++y)
    std::memcpy(&image.texels[(size_t(image.height) - 1 - y) * row], static_cast<Color32*>(texels) + y * row,
                row * sizeof(Color32));
  // Both libraries allocate with malloc unless told otherwise, hence free.
  std::free(texels);
  return image;
}

bool ImageFile::Write(const std::string& path) const {
  int stride = width * int(sizeof(Color32));
  // The last row first: the writer goes up from there.
  return stbi_write_png(path.c_str(), width, height, 4, texels.data() + size_t(height - 1) * size_t(width),
                        -stride);
}

}  // namespace engine
