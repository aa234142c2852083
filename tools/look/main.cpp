// build/look SCENE [CHECKPOINT | X,Y]… [--shots DIR] [--size WIDTH HEIGHT]: draws a level at each of its
// checkpoints, or at the named ones and at places after them, and says whether the pictures can be read and
// afforded. Ends with 1 when one is beyond a limit. docs/light.md explains the figures.

#include <cmath>
#include <cstdio>
#include <filesystem>

#include "engine/animation/Figure.h"
#include "engine/platform/Platform.h"
#include "engine/render/Screen.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"
#include "tools/look/TextureList.h"
#include "tools/look/Tour.h"

using namespace VesperinYsra;

namespace {

constexpr double leastContrast = 2.4, mostDarkShare = 0.2, mostOverdraw = 5, mostMegabytes = 160;
constexpr double mostOwnMegabytes = 65;  ///< two levels are held at a seam, beside all that they share
constexpr float darkLuminance = 0.02f;
constexpr float surroundingsWidth = 0.035f;  // around her, as a part of the picture's height

std::vector<float> Luminances() {
  const auto linear = [](uint8_t value) {
    const float share = float(value) / 255;
    return share <= 0.04045f ? share / 12.92f : std::pow((share + 0.055f) / 1.055f, 2.4f);
  };
  std::vector<float> all;
  for (const Color32 texel : Screen::Current().Texels())
    all.push_back(0.2126f * linear(texel.r) + 0.7152f * linear(texel.g) + 0.0722f * linear(texel.b));
  return all;
}

/// The pixels that change when a figure is painted black.
std::vector<bool> PixelsOf(Figure& figure, Tour& tour) {
  constexpr int leastChange = 60;  // of 765; her glow on the wall changes less
  const std::span<const Color32> texels = Screen::Current().Texels();
  const std::vector<Color32> before(texels.begin(), texels.end());
  const Color color = std::exchange(figure.color, Color::Black());
  tour.DrawFrame(0);
  figure.color = color;
  std::vector<bool> changed;
  for (const Color32 now : Screen::Current().Texels()) {
    const Color32 was = before[changed.size()];
    changed.push_back(was.r + was.g + was.b - now.r - now.g - now.b > leastChange);
  }
  return changed;
}

/// Of the mean luminance of some pixels and that of a band around them, as it is measured for texts. None without pixels.
double Contrast(const std::vector<float>& luminances, const std::vector<bool>& isOwn) {
  constexpr double flare = 0.05;
  const int width = Screen::Width(), height = Screen::Height(),
            reach = int(surroundingsWidth * float(height));
  std::vector<bool> isNear(isOwn.size());
  for (int at = 0; at < width * height; ++at) {
    if (!isOwn[size_t(at)] || (at % width % 2 == 0) || (at / width % 2 == 0)) continue;
    for (int y = std::max(0, at / width - reach); y < std::min(height, at / width + reach); ++y) {
      const auto row = isNear.begin() + y * width;
      std::fill(row + std::max(0, at % width - reach), row + std::min(width, at % width + reach), true);
    }
  }
  double sums[2] = {}, counts[2] = {};
  for (size_t at = 0; at < isOwn.size(); ++at) {
    if (!isNear[at]) continue;
    sums[isOwn[at]] += luminances[at];
    ++counts[isOwn[at]];
  }
  if (counts[0] == 0 || counts[1] == 0) return NAN;
  const double around = sums[0] / counts[0] + flare, own = sums[1] / counts[1] + flare;
  return std::max(own / around, around / own);
}

/// The player, or where there is none the first who has her rim.
Ref<Figure> FindYsra() {
  if (PlayerBehaviour::Instance) return PlayerBehaviour::Instance->GetComponent<Figure>();
  for (const Ref<Figure>& figure : SceneObject::FindAll<Figure>()) {
    if (figure->rim) return figure;
  }
  return nullptr;
}

/// False when it is beyond a limit.
bool Measure(Tour& tour, const std::string& name, const std::filesystem::path& picture) {
  tour.DrawFrame();
  Screen::Current().Save(picture);
  const double overdraw = Tour::Overdraw(), megabytes = Tour::TextureMegabytes();
  const std::vector<float> luminances = Luminances();
  const double dark =
      double(std::ranges::count_if(luminances, [](float each) { return each < darkLuminance; })) /
      double(luminances.size());
  const Ref<Figure> ysra = FindYsra();
  const double contrast = ysra ? Contrast(luminances, PixelsOf(*ysra, tour)) : NAN;

  bool holds = true;
  const auto mark = [&](bool isBeyond) { return isBeyond ? (holds = false, '!') : ' '; };
  std::printf("%-16s ", name.c_str());
  if (std::isnan(contrast)) {
    std::printf("not in picture");
  } else {
    std::printf("contrast %4.2f%c", contrast, mark(contrast < leastContrast));
  }
  std::printf("  dark %2.0f %%%c  overdraw %4.2f%c  textures %3.0f MB%c  %s\n", dark * 100,
              mark(dark > mostDarkShare), overdraw, mark(overdraw > mostOverdraw), megabytes,
              mark(megabytes > mostMegabytes), picture.c_str());
  return holds;
}

/// What goes with the level, and what stays. False when the level's own is beyond its limit.
bool TellTextures(const std::string& scene) {
  TextureList own(DrawCost::TexturesOf(*Scenes::Find(scene)));
  if (GameManager::Instance)
    own.Remove(TextureList(DrawCost::TexturesOf(*GameManager::Instance->object->GetScene())));
  TextureList shared(DrawCost::Textures());
  shared.Remove(own);
  const bool holds = own.Megabytes() <= mostOwnMegabytes;
  std::printf("own textures    %3.0f MB%c  %s\n", own.Megabytes(), holds ? ' ' : '!', own.ByFolder().c_str());
  std::printf("shared textures %3.0f MB   %s\n", shared.Megabytes(), shared.ByFolder().c_str());
  return holds;
}

}  // namespace

int main(int argc, char** argv) try {
  std::filesystem::path shots = "build/shots";
  int width = 1280, height = 720;
  std::vector<std::string> words;
  for (int i = 1; i < argc; ++i) {
    const std::string word = argv[i];
    if (word == "--shots" && i + 1 < argc) {
      shots = argv[++i];
    } else if (word == "--size" && i + 2 < argc) {
      width = std::stoi(argv[++i]);
      height = std::stoi(argv[++i]);
    } else {
      words.push_back(word);
    }
  }
  if (words.empty() || words[0].starts_with("--")) {
    std::fprintf(stderr, "build/look SCENE [CHECKPOINT | X,Y]… [--shots DIR] [--size WIDTH HEIGHT]\n");
    return 2;
  }
  const std::string scene = words[0];
  Content::LayOver(Folders::Content() / ".." / "tests" / "content");
  std::filesystem::create_directories(shots);
  Tour tour(width, height);
  const std::vector<std::string> places =
      words.size() > 1 ? std::vector(words.begin() + 1, words.end()) : Tour::Checkpoints(scene);
  bool holds = true;
  for (const std::string& place : places) {
    Vector2 at;
    if (std::sscanf(place.c_str(), "%f,%f", &at.x, &at.y) == 2) {
      if (&place == &places.front()) tour.Begin(scene, "");
      tour.PutPlayerAt(at + Vector2(Scenes::Find(scene)->origin));
    } else {
      tour.Begin(scene, place);
    }
    if (&place == &places.front()) holds &= TellTextures(scene);  // later the next level is loaded too
    holds &= Measure(tour, place.empty() ? scene : place,
                     shots / (scene + (place.empty() ? "" : "-") + place + ".png"));
  }
  return holds ? 0 : 1;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 2;
}
