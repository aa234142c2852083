#include "tools/pack-art/Drawing.h"

#include <cairo.h>
#include <librsvg/rsvg.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <pugixml.hpp>
#include <set>
#include <sstream>
#include <stdexcept>

#include "tools/pack-art/PaperLook.h"

namespace fs = std::filesystem;

namespace {

constexpr double drawingUnits = 100;  // length in a drawing that is one unit in the world
// Without `data-detail`, a drawing that is larger than this gets fewer texels, to spare memory.
constexpr double fullDetailArea = 640 * 640, leastUsualDetail = 0.62;
constexpr const char* version = "5";  // changes when the same drawing gives other texels

/// Without `data-paper`: light is not paper, and sheets that are cut up later must keep their edges.
Paper UsualPaper(const Drawing& drawing) {
  static const std::set<std::string> sheets{"figures", "ui", "menu", "languages", "levels"};
  const std::string folder = drawing.name.substr(0, drawing.name.find('/'));
  if (folder == "light" || drawing.source.find("Gradient") != std::string::npos) return Paper::None;
  const bool isStretched = std::ranges::any_of(drawing.border, [](double width) { return width > 0; });
  return sheets.contains(folder) || isStretched ? Paper::Grain : Paper::Cut;
}

/// Of the rules in the palette, those for classes that a drawing names: a new colour changes no old drawing.
std::string RulesUsedBy(const std::string& source, const std::string& style) {
  std::string used;
  std::istringstream lines(style);
  for (std::string line; std::getline(lines, line);) {
    if (!line.starts_with('.')) continue;
    const std::string name = line.substr(1, line.find_first_of(" {") - 1);
    if (source.find(name) != std::string::npos) used += line.substr(0, line.find('}'));
  }
  return used;
}

Bitmap Rasterize(const Drawing& drawing, const std::string& source, const std::string& style) {
  GError* error = nullptr;
  const auto fail = [&] { throw std::runtime_error(drawing.name + ": " + error->message); };
  RsvgHandle* handle = rsvg_handle_new_from_data((const guint8*)source.data(), source.size(), &error);
  if (!handle || !rsvg_handle_set_stylesheet(handle, (const guint8*)style.data(), style.size(), &error))
    fail();
  Bitmap bitmap(drawing.width, drawing.height);
  cairo_surface_t* surface = cairo_image_surface_create_for_data(
      bitmap.texels[0].data(), CAIRO_FORMAT_ARGB32, bitmap.width, bitmap.height, bitmap.width * 4);
  cairo_t* context = cairo_create(surface);
  const RsvgRectangle whole{0, 0, double(bitmap.width), double(bitmap.height)};
  if (!rsvg_handle_render_document(handle, context, &whole, &error)) fail();
  cairo_destroy(context);
  cairo_surface_destroy(surface);
  g_object_unref(handle);
  for (Bitmap::Texel& texel : bitmap.texels) {
    uint32_t argb;
    std::memcpy(&argb, texel.data(), 4);
    texel = {uint8_t(argb >> 16), uint8_t(argb >> 8), uint8_t(argb), uint8_t(argb >> 24)};
  }
  return bitmap;
}

/// Paints each shape below a node in a colour that is its number. What is translucent is printed on the shape
/// below it, and is left out.
void NumberShapes(pugi::xml_node parent, int& count, bool isLine) {
  static const std::set<std::string> shapes{"path",    "rect",     "circle", "ellipse",
                                            "polygon", "polyline", "line"};
  for (pugi::xml_node node : parent.children()) {
    const std::string kind = node.name();
    if (node.type() != pugi::node_element || kind == "clipPath" || kind == "mask" || kind == "pattern")
      continue;
    const auto restyle = [&](const std::string& more) {
      pugi::xml_attribute style =
          node.attribute("style") ? node.attribute("style") : node.append_attribute("style");
      style = (more + style.value()).c_str();
    };
    const std::string classes = node.attribute("class").value();
    const bool drawsLine = classes.empty() ? isLine : classes.find("-line") != std::string::npos;
    if (kind == "text" || node.attribute("opacity") || node.attribute("fill-opacity") ||
        node.attribute("stroke-opacity")) {
      restyle("display:none;");
    } else if (shapes.contains(kind)) {
      char color[16];
      std::snprintf(color, sizeof color, "#%06x", ++count);
      restyle(std::string("shape-rendering:crispEdges;") +
              (drawsLine ? "fill:none;stroke:" : "stroke:none;fill:") + color + ";");
    } else {
      NumberShapes(node, count, drawsLine);
    }
  }
}

}  // namespace

std::string ReadFile(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) throw std::runtime_error("cannot read " + path.string());
  std::ostringstream text;
  text << file.rdbuf();
  return text.str();
}

std::string Hash(const std::string& text) {
  uint64_t a = 14695981039346656037ull, b = 1099511628211ull;
  for (unsigned char c : text) {
    a = (a ^ c) * 1099511628211ull;
    b = (b + c) * 6364136223846793005ull + 1442695040888963407ull;
  }
  char result[33];
  std::snprintf(result, sizeof result, "%016llx%016llx", (unsigned long long)a, (unsigned long long)b);
  return result;
}

Drawing Drawing::Read(const fs::path& art, const fs::path& path, const std::string& style) {
  const auto fail = [&](const std::string& why) { throw std::runtime_error(path.string() + ": " + why); };
  Drawing drawing;
  drawing.name = path.lexically_relative(art).replace_extension().generic_string();
  drawing.source = ReadFile(path);
  pugi::xml_document document;
  if (auto result = document.load_string(drawing.source.c_str()); !result) fail(result.description());
  const pugi::xml_node svg = document.child("svg");
  // False where the attribute is missing.
  const auto numbers = [&](const char* name, std::initializer_list<double*> into) {
    std::string text = svg.attribute(name).value();
    if (text.empty()) return false;
    std::ranges::replace(text, ',', ' ');
    std::istringstream words(text);
    for (double* number : into) words >> *number;
    if (!words) fail(std::string(name) + " needs " + std::to_string(into.size()) + " numbers");
    return true;
  };

  double x = 0, y = 0, width = 0, height = 0;
  if (!numbers("viewBox", {&x, &y, &width, &height}) || width <= 0 || height <= 0)
    fail("its first element needs a viewBox with four numbers");
  drawing.unitsWide = width / drawingUnits;
  drawing.unitsHigh = height / drawingUnits;
  double pivotX = x + width / 2, pivotY = y + height;
  numbers("data-pivot", {&pivotX, &pivotY});
  drawing.pivotX = (pivotX - x) / drawingUnits;
  drawing.pivotY = (y + height - pivotY) / drawingUnits;
  double* border = drawing.border;
  numbers("data-border", {border, border + 1, border + 2, border + 3});
  for (double& side : drawing.border) side /= drawingUnits;
  drawing.detail = std::clamp(std::sqrt(fullDetailArea / (width * height)), leastUsualDetail, 1.0);
  numbers("data-detail", {&drawing.detail});
  drawing.width = std::max(1, int(std::lround(width * drawing.detail)));
  drawing.height = std::max(1, int(std::lround(height * drawing.detail)));

  const std::string paper = svg.attribute("data-paper").value();
  if (paper != "" && paper != "none" && paper != "grain" && paper != "cut")
    fail("data-paper is none, grain or cut");
  drawing.paper = paper == "none"    ? Paper::None
                  : paper == "grain" ? Paper::Grain
                  : paper == "cut"   ? Paper::Cut
                                     : UsualPaper(drawing);
  if (drawing.paper == Paper::Cut) drawing.bleed = ShadowReach(drawing.detail);
  drawing.key = Hash(version + drawing.name + RulesUsedBy(drawing.source, style) + drawing.source);
  return drawing;
}

Bitmap Drawing::Render(const std::string& style) const {
  Bitmap bitmap = Rasterize(*this, source, style);
  if (paper == Paper::None) return bitmap;
  const uint32_t seed = uint32_t(std::stoul(Hash(name).substr(0, 8), nullptr, 16));
  if (paper == Paper::Cut) {
    pugi::xml_document document;
    document.load_string(source.c_str());
    int count = 0;
    NumberShapes(document.child("svg"), count, false);
    std::ostringstream numbered;
    document.save(numbered, "", pugi::format_raw);
    AddInnerShadows(bitmap, Rasterize(*this, numbered.str(), ""), detail);
    bitmap = WithOuterShadow(WithUnevenEdges(bitmap, detail, seed), detail);
  }
  AddGrain(bitmap, detail, seed);
  return bitmap;
}
