#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

/// A picture in memory: RGBA multiplied with opacity, top row first.
struct Bitmap {
  using Texel = std::array<uint8_t, 4>;

  int width = 0, height = 0;
  std::vector<Texel> texels;
  /// Left, bottom, right, top: the bleed on that side holds a shadow, and is to be drawn.
  std::array<bool, 4> isOpen{};

  Bitmap() = default;
  Bitmap(int width, int height) : width(width), height(height), texels(size_t(width) * size_t(height)) {}
  Texel& At(int x, int y) { return texels[size_t(y) * size_t(width) + size_t(x)]; }
  /// Outside, the border goes on.
  const Texel& Nearest(int x, int y) const {
    x = x < 0 ? 0 : x < width ? x : width - 1;
    y = y < 0 ? 0 : y < height ? y : height - 1;
    return texels[size_t(y) * size_t(width) + size_t(x)];
  }
};

/// How much of the paper look a drawing gets; `data-paper` names it.
enum class Paper {
  None,   ///< "none": as it is drawn
  Grain,  ///< "grain": no edge moves, and nothing is added outside the shapes
  Cut,    ///< "cut": grain, uneven edges, and each shape casts a shadow
};

/// One .svg file. What it says about itself stands on its first element.
struct Drawing {
  std::string name;  ///< path below the art folder without ending: "street/lamp"
  std::string source;
  std::string key;  ///< a hash of everything that its texels depend on
  double unitsWide = 0, unitsHigh = 0;
  double pivotX = 0, pivotY = 0;  ///< in units, from the lower left corner
  double border[4] = {};          ///< in units: left, bottom, right, top
  double detail = 1;              ///< texels for one of the drawing's own numbers
  int width = 0, height = 0;      ///< of its frame, in texels
  Paper paper = Paper::Cut;
  int bleed = 0;  ///< texels on each side of the frame that can hold its shadow

  static Drawing Read(const std::filesystem::path& art, const std::filesystem::path& path,
                      const std::string& style);
  /// The frame with the bleed around it.
  Bitmap Render(const std::string& style) const;
};

std::string ReadFile(const std::filesystem::path& path);
std::string Hash(const std::string& text);
