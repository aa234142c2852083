#include "tools/pack-art/PaperLook.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace {

// Lengths are in the numbers of a drawing: 100 are a unit of the world.
constexpr float innerDrop = 2.4f, innerRadius = 4.2f, innerDarkness = 0.42f;
constexpr float edgeLight = 0.13f;
constexpr double leastDetailOfEdges = 0.6;  // below it, a lit edge would show its texels
constexpr float outerDrop = 5, outerRadius = 5, outerOpacity = 0.55f;
constexpr float edgeWander = 0.8f, edgeWavelength = 17;
constexpr float grainShare = 0.042f;  // of a colour's brightness
constexpr float grainFloor = 26;      // of 255: dark paper has a grain too
constexpr float shadowColor[3] = {6, 8, 20};
constexpr float joiningShare = 0.5f;  // a side of the frame that is covered this much joins a neighbour

/// Smooth random numbers of about -1 to 1, which repeat after `size`.
class Noise {
 public:
  static constexpr int size = 256;

  /// A sum of waves: wavelength in texels (a power of two), and strength.
  Noise(uint32_t seed, std::initializer_list<std::pair<int, float>> waves) : values(size * size) {
    std::mt19937 random(seed);
    for (const auto& [length, strength] : waves) {
      const int count = size / length;
      std::vector<float> knots(size_t(count * count));
      for (float& knot : knots) knot = (float(random() % 2001) / 1000 - 1) * strength;
      const auto knot = [&](int x, int y) { return knots[size_t(y % count * count + x % count)]; };
      const auto eased = [&](int at) {
        const float t = float(at % length) / float(length);
        return t * t * (3 - 2 * t);
      };
      for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
          const int i = x / length, j = y / length;
          At(x, y) += std::lerp(std::lerp(knot(i, j), knot(i + 1, j), eased(x)),
                                std::lerp(knot(i, j + 1), knot(i + 1, j + 1), eased(x)), eased(y));
        }
      }
    }
  }

  /// Short, slightly bent strokes.
  void AddFibres(uint32_t seed, int count, float strength) {
    std::mt19937 random(seed);
    const auto between = [&](float from, float to) {
      return from + (to - from) * float(random() % 1000) / 1000;
    };
    for (int fibre = 0; fibre < count; ++fibre) {
      float x = between(size, 2 * size), y = between(size, 2 * size),
            angle = between(0, 2 * std::numbers::pi);
      const float bend = between(-0.08f, 0.08f), tone = between(-strength / 2, strength);
      for (int left = int(between(5, 16)); left > 0; --left, angle += bend) {
        At(int(x += std::cos(angle)), int(y += std::sin(angle))) += tone;
      }
    }
  }

  float& At(int x, int y) { return values[size_t((y & (size - 1)) * size + (x & (size - 1)))]; }
  float At(int x, int y) const { return const_cast<Noise*>(this)->At(x, y); }

 private:
  std::vector<float> values;
};

uint8_t Byte(float value, float most = 255) { return uint8_t(std::clamp(value, 0.0f, most) + 0.5f); }

/// What is drawn with few texels is far away and large: its paper is as fine on the screen as any other.
float Texels(float length, double detail) { return length * float(std::max(detail, 0.6)); }

/// The mean of a row of values around each, in place; the ends go on.
void BoxBlur(float* values, int count, int stride, int radius, std::vector<float>& copy) {
  copy.resize(size_t(count));
  for (int i = 0; i < count; ++i) copy[size_t(i)] = values[i * stride];
  const auto at = [&](int i) { return copy[size_t(std::clamp(i, 0, count - 1))]; };
  float sum = 0;
  for (int i = -radius; i <= radius; ++i) sum += at(i);
  for (int i = 0; i < count; ++i) {
    values[i * stride] = sum / float(2 * radius + 1);
    sum += at(i + radius + 1) - at(i - radius);
  }
}

bool IsCovered(const Bitmap& picture, int x, int y, int stepX, int stepY, float share) {
  int all = 0, covered = 0;
  for (; x < picture.width && y < picture.height; x += stepX, y += stepY, ++all) {
    covered += picture.Nearest(x, y)[3] > 200;
  }
  return float(covered) >= float(all) * share;
}

}  // namespace

void AddInnerShadows(Bitmap& picture, const Bitmap& numbers, double detail) {
  const Bitmap flat = picture;
  const auto number = [&](int x, int y) {
    const Bitmap::Texel& texel = numbers.Nearest(x, y);
    return texel[0] << 16 | texel[1] << 8 | texel[2];
  };
  // Shapes of one colour are one piece of paper: a shape's colour is that of a texel well inside it.
  std::vector<Bitmap::Texel> colors;
  for (int y = 0; y < flat.height; ++y) {
    for (int x = 0; x < flat.width; ++x) {
      const size_t own = size_t(number(x, y));
      if (own == 0 || own > 0xFFFF) continue;
      if (own >= colors.size()) colors.resize(own + 1);
      if (colors[own][3] == 0 && flat.Nearest(x, y) == flat.Nearest(x + 1, y) &&
          flat.Nearest(x, y) == flat.Nearest(x, y + 1))
        colors[own] = flat.Nearest(x, y);
    }
  }
  const auto liesOn = [&](int upper, int lower) {
    return upper > lower && size_t(upper) < colors.size() && colors[size_t(upper)] != colors[size_t(lower)];
  };

  // Points of a disk above the texel, on a spiral so that they lie evenly.
  constexpr int tapCount = 14;
  constexpr float goldenAngle = 2.39996f;
  std::array<std::pair<int, int>, tapCount> taps;
  for (int i = 0; i < tapCount; ++i) {
    const float radius = Texels(innerRadius, detail) * std::sqrt((float(i) + 0.5f) / tapCount);
    taps[size_t(i)] = {
        int(std::lround(radius * std::cos(goldenAngle * float(i)))),
        int(std::lround(radius * std::sin(goldenAngle * float(i)) - Texels(innerDrop, detail)))};
  }
  for (int y = 0; y < flat.height; ++y) {
    for (int x = 0; x < flat.width; ++x) {
      Bitmap::Texel& texel = picture.At(x, y);
      const int own = number(x, y);
      if (own == 0) continue;
      int covered = 0;
      for (const auto& [dx, dy] : taps) covered += liesOn(number(x + dx, y + dy), own);
      const float shade = innerDarkness * float(covered) / tapCount;
      const float light = detail >= leastDetailOfEdges && liesOn(own, number(x, y - 2)) ? edgeLight : 0;
      if (shade == 0 && light == 0) continue;
      for (size_t c = 0; c < 3; ++c) {
        const float lit = texel[c] + light * (texel[c] + grainFloor);
        texel[c] = Byte(std::lerp(lit, shadowColor[c] * texel[3] / 255, shade), texel[3]);
      }
    }
  }
}

Bitmap WithUnevenEdges(const Bitmap& picture, double detail, uint32_t seed) {
  static const Noise wander(1, {{16, 1.0f}, {4, 0.4f}});
  constexpr float calmBorder = 4;  // texels
  const float reach = edgeWander * float(detail), scale = 16 / Texels(edgeWavelength, detail);
  Bitmap uneven = picture;
  for (int y = 0; y < picture.height; ++y) {
    for (int x = 0; x < picture.width; ++x) {
      const int u = int(float(x) * scale) + int(seed & 255), v = int(float(y) * scale) + int(seed >> 8 & 255);
      const int inside = std::min({x, y, picture.width - 1 - x, picture.height - 1 - y});
      const float much = reach * std::min(1.0f, float(inside) / calmBorder);
      const float fromX = float(x) + wander.At(u, v) * much,
                  fromY = float(y) + wander.At(v + 97, u + 41) * much;
      const int left = int(fromX), top = int(fromY);
      const Bitmap::Texel &a = picture.Nearest(left, top), &b = picture.Nearest(left + 1, top),
                          &c = picture.Nearest(left, top + 1), &d = picture.Nearest(left + 1, top + 1);
      Bitmap::Texel& texel = uneven.At(x, y);
      if (a == b && a == c && a == d) {
        texel = a;
        continue;
      }
      // Eased, so that edges stay sharp.
      const auto eased = [](float t) { return t * t * (3 - 2 * t); };
      const float s = eased(fromX - float(left)), t = eased(fromY - float(top));
      for (size_t i = 0; i < 4; ++i) {
        texel[i] = Byte((a[i] * (1 - s) + b[i] * s) * (1 - t) + (c[i] * (1 - s) + d[i] * s) * t);
      }
    }
  }
  return uneven;
}

int ShadowReach(double detail) { return int(std::ceil(Texels(outerDrop + 2 * outerRadius, detail) / 4)) * 4; }

Bitmap WithOuterShadow(const Bitmap& picture, double detail) {
  const int reach = ShadowReach(detail), right = picture.width - 1, bottom = picture.height - 1;
  const bool joinsLeft = IsCovered(picture, 0, 0, 0, 1, joiningShare);
  const bool joinsRight = IsCovered(picture, right, 0, 0, 1, joiningShare);
  const bool joinsAbove = IsCovered(picture, 0, 0, 1, 0, joiningShare);
  // A floor casts a shadow on the wall below it; a wall casts none on the next wall.
  const bool isUpright = picture.height * 2 > picture.width;
  const bool joinsBelow = joinsAbove && isUpright && IsCovered(picture, 0, bottom, 1, 0, joiningShare);
  // Beyond a joint the picture goes on; elsewhere it ends with its frame.
  const auto extended = [&](int x, int y) {
    const bool ends = (x < 0 && !joinsLeft) || (x > right && !joinsRight) || (y < 0 && !joinsAbove) ||
                      (y > bottom && !joinsBelow);
    return ends ? Bitmap::Texel{} : picture.Nearest(x, y);
  };

  Bitmap larger(picture.width + 2 * reach, picture.height + 2 * reach);
  const int drop = int(std::lround(Texels(outerDrop, detail)));
  const int radius = std::max(1, int(Texels(outerRadius, detail)));
  std::vector<float> shadow(larger.texels.size()), copy;
  for (int y = 0; y < larger.height; ++y) {
    for (int x = 0; x < larger.width; ++x)
      shadow[size_t(y * larger.width + x)] = extended(x - reach, y - reach - drop)[3];
  }
  for (int round = 0; round < 2; ++round) {
    for (int y = 0; y < larger.height; ++y)
      BoxBlur(&shadow[size_t(y * larger.width)], larger.width, 1, radius, copy);
    for (int x = 0; x < larger.width; ++x)
      BoxBlur(&shadow[size_t(x)], larger.height, larger.width, radius, copy);
  }
  for (int y = 0; y < larger.height; ++y) {
    for (int x = 0; x < larger.width; ++x) {
      Bitmap::Texel& texel = larger.At(x, y) = extended(x - reach, y - reach);
      if (texel[3] == 255) continue;
      const float seen =
          shadow[size_t(y * larger.width + x)] / 255 * outerOpacity * float(255 - texel[3]) / 255;
      for (size_t c = 0; c < 3; ++c) texel[c] = Byte(texel[c] + shadowColor[c] * seen);
      texel[3] = Byte(texel[3] + 255 * seen);
    }
  }
  larger.isOpen = {!joinsLeft, !joinsBelow, !joinsRight, !joinsAbove};
  return larger;
}

void AddGrain(Bitmap& picture, double detail, uint32_t seed) {
  static const Noise grain = [] {
    Noise noise(2, {{1, 0.7f}, {2, 0.7f}, {8, 0.3f}, {32, 0.35f}, {128, 0.4f}});
    noise.AddFibres(3, 260, 1.3f);
    return noise;
  }();
  const float share = grainShare * float(std::clamp(detail, 0.5, 1.0));
  for (int y = 0; y < picture.height; ++y) {
    for (int x = 0; x < picture.width; ++x) {
      Bitmap::Texel& texel = picture.At(x, y);
      if (texel[3] < 128) continue;
      const float change = share * grain.At(x + int(seed >> 16 & 255), y + int(seed >> 24));
      // Dark and bright paper differ less in their grain than in their brightness.
      for (size_t c = 0; c < 3; ++c)
        texel[c] = Byte(texel[c] + change * (texel[c] * 0.6f + grainFloor * 2), texel[3]);
    }
  }
}
