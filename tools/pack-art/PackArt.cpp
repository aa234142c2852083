// pack-art ART OUT CACHE: draws every .svg below ART and packs the pictures into atlas pages in OUT.
//
// One group of pages for each folder directly below ART, so that a level loads only what it shows.
// The result depends on the drawings alone, not on their order or dates. What did not change since the last
// run is neither drawn nor written again.
#include <cairo.h>
#include <fcntl.h>
#include <librsvg/rsvg.h>
#include <sys/file.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>
#include <pugixml.hpp>
#include <sstream>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#define QOI_IMPLEMENTATION
#include <qoi.h>
#define STB_RECT_PACK_IMPLEMENTATION
#include <stb_rect_pack.h>

namespace fs = std::filesystem;

namespace {

constexpr double drawingUnits = 100;  // length in a drawing that is one unit in the world
constexpr double texelsPerUnit = 100;
constexpr int pageSize = 2048;
constexpr int margin = 4;  // texels around each picture that repeat its border, for filtering and mip maps
constexpr const char* version = "3";  // changes when the same drawing gives other texels

struct Drawing {
  std::string name;  // path below ART without ending: "street/lamp"
  std::string source;
  std::string key;  // names everything that its texels depend on
  double unitsWide = 0, unitsHigh = 0;
  double pivotX = 0, pivotY = 0;  // in units, from the lower left corner
  double border[4] = {};          // in units: left, bottom, right, top
  int width = 0, height = 0;      // texels
  int page = 0, x = 0, y = 0;     // upper left corner in its page
  std::vector<uint8_t> texels;    // premultiplied RGBA, top row first
};

std::string Read(const fs::path& path) {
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

void WriteIfChanged(const fs::path& path, const std::string& content) {
  if (fs::exists(path) && Read(path) == content) return;
  fs::path part = path;
  part += ".part";
  std::ofstream(part, std::ios::binary) << content;
  fs::rename(part, path);
}

double Number(const pugi::xml_node& node, const char* name, double otherwise) {
  return node.attribute(name) ? node.attribute(name).as_double() : otherwise;
}

// Size, pivot, border and detail are written on the drawing's first element.
Drawing Measure(const fs::path& art, const fs::path& path, const std::string& style) {
  Drawing picture;
  picture.name = path.lexically_relative(art).replace_extension().generic_string();
  picture.source = Read(path);
  pugi::xml_document document;
  if (auto result = document.load_string(picture.source.c_str()); !result)
    throw std::runtime_error(path.string() + ": " + result.description());
  pugi::xml_node svg = document.child("svg");
  double x = 0, y = 0, width = 0, height = 0;
  if (std::sscanf(svg.attribute("viewBox").value(), "%lf%*[ ,]%lf%*[ ,]%lf%*[ ,]%lf", &x, &y, &width,
                  &height) != 4 ||
      width <= 0 || height <= 0)
    throw std::runtime_error(path.string() + ": its first element needs a viewBox with four numbers");
  picture.unitsWide = width / drawingUnits;
  picture.unitsHigh = height / drawingUnits;
  double pivotX = x + width / 2, pivotY = y + height;
  if (const char* pivot = svg.attribute("data-pivot").value();
      *pivot && std::sscanf(pivot, "%lf%*[ ,]%lf", &pivotX, &pivotY) != 2)
    throw std::runtime_error(path.string() + ": data-pivot needs two numbers");
  picture.pivotX = (pivotX - x) / drawingUnits;
  picture.pivotY = (y + height - pivotY) / drawingUnits;
  double* border = picture.border;
  if (const char* borders = svg.attribute("data-border").value();
      *borders &&
      std::sscanf(borders, "%lf%*[ ,]%lf%*[ ,]%lf%*[ ,]%lf", border, border + 1, border + 2, border + 3) != 4)
    throw std::runtime_error(path.string() + ": data-border needs four numbers");
  for (double& width : picture.border) width /= drawingUnits;
  double detail = Number(svg, "data-detail", 1) * texelsPerUnit;
  picture.width = std::max(1, int(std::lround(picture.unitsWide * detail)));
  picture.height = std::max(1, int(std::lround(picture.unitsHigh * detail)));
  if (picture.width + 2 * margin > pageSize || picture.height + 2 * margin > pageSize)
    throw std::runtime_error(path.string() + ": too large for an atlas page; give it a smaller data-detail");
  picture.key = Hash(std::string(version) + style + picture.source);
  return picture;
}

void Draw(Drawing& picture, const std::string& style, const fs::path& cache) {
  fs::path kept = cache / (picture.key + ".qoi");
  if (fs::exists(kept)) {
    qoi_desc description;
    if (void* texels = qoi_read(kept.c_str(), &description, 4)) {
      picture.texels.assign((uint8_t*)texels, (uint8_t*)texels + size_t(picture.width) * picture.height * 4);
      std::free(texels);
      return;
    }
  }
  GError* error = nullptr;
  RsvgHandle* handle =
      rsvg_handle_new_from_data((const guint8*)picture.source.data(), picture.source.size(), &error);
  if (!handle) throw std::runtime_error(picture.name + ": " + error->message);
  if (!rsvg_handle_set_stylesheet(handle, (const guint8*)style.data(), style.size(), &error))
    throw std::runtime_error("the palette: " + std::string(error->message));
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.width, picture.height);
  cairo_t* context = cairo_create(surface);
  RsvgRectangle whole{0, 0, double(picture.width), double(picture.height)};
  if (!rsvg_handle_render_document(handle, context, &whole, &error))
    throw std::runtime_error(picture.name + ": " + error->message);
  cairo_surface_flush(surface);
  const uint8_t* rows = cairo_image_surface_get_data(surface);
  int stride = cairo_image_surface_get_stride(surface);
  picture.texels.resize(size_t(picture.width) * picture.height * 4);
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x) {
      uint32_t argb;
      std::memcpy(&argb, rows + size_t(y) * stride + size_t(x) * 4, 4);
      uint8_t* texel = &picture.texels[(size_t(y) * picture.width + x) * 4];
      texel[0] = argb >> 16, texel[1] = argb >> 8, texel[2] = argb, texel[3] = argb >> 24;
    }
  cairo_destroy(context);
  cairo_surface_destroy(surface);
  g_object_unref(handle);
  qoi_desc description{unsigned(picture.width), unsigned(picture.height), 4, QOI_SRGB};
  fs::path part = kept;
  part += ".part" + Hash(picture.name);
  qoi_write(part.c_str(), picture.texels.data(), &description);
  fs::rename(part, kept);
}

// Places the pictures of one group on as few pages as their order allows; gives the height of each page.
std::vector<int> Place(std::vector<Drawing*> left) {
  std::vector<int> heights;
  while (!left.empty()) {
    std::vector<stbrp_node> nodes(pageSize);
    std::vector<stbrp_rect> places;
    for (int i = 0; i < int(left.size()); ++i)
      places.push_back({i, left[i]->width + 2 * margin, left[i]->height + 2 * margin, 0, 0, 0});
    stbrp_context context;
    stbrp_init_target(&context, pageSize, pageSize, nodes.data(), int(nodes.size()));
    stbrp_pack_rects(&context, places.data(), int(places.size()));
    std::vector<Drawing*> next;
    int used = 0;
    for (const stbrp_rect& place : places) {
      Drawing& picture = *left[place.id];
      if (!place.was_packed) {
        next.push_back(&picture);
        continue;
      }
      picture.page = int(heights.size());
      picture.x = place.x + margin;
      picture.y = place.y + margin;
      used = std::max(used, place.y + place.h);
    }
    heights.push_back((used + 63) / 64 * 64);
    left = next;
  }
  return heights;
}

void Copy(const Drawing& picture, std::vector<uint8_t>& page) {
  for (int y = -margin; y < picture.height + margin; ++y)
    for (int x = -margin; x < picture.width + margin; ++x) {
      int fromX = std::clamp(x, 0, picture.width - 1), fromY = std::clamp(y, 0, picture.height - 1);
      std::memcpy(&page[(size_t(picture.y + y) * pageSize + picture.x + x) * 4],
                  &picture.texels[(size_t(fromY) * picture.width + fromX) * 4], 4);
    }
}

void Pack(const fs::path& art, const fs::path& out, const fs::path& cache) {
  fs::create_directories(out);
  fs::create_directories(cache);
  // The builds of the game and of its tests may come here at the same time.
  int lock = open((cache / "lock").c_str(), O_CREAT | O_RDWR, 0644);
  if (lock < 0 || flock(lock, LOCK_EX) != 0) throw std::runtime_error("cannot lock " + out.string());

  std::string style = fs::exists(art / "palette.css") ? Read(art / "palette.css") : "";
  std::map<std::string, std::vector<Drawing>> groups;
  std::vector<fs::path> paths;
  std::error_code noArtYet;
  for (const auto& entry : fs::recursive_directory_iterator(art, noArtYet))
    if (entry.path().extension() == ".svg") paths.push_back(entry.path());
  std::sort(paths.begin(), paths.end());
  for (const fs::path& path : paths) {
    fs::path below = path.lexically_relative(art);
    std::string group = below.has_parent_path() ? below.begin()->string() : "art";
    groups[group].push_back(Measure(art, path, style));
  }

  nlohmann::ordered_json index;
  std::vector<std::string> kept{"atlases.json"};
  for (auto& [group, pictures] : groups) {
    std::vector<Drawing*> all;
    for (Drawing& picture : pictures) all.push_back(&picture);
    std::vector<int> heights = Place(all);
    std::string content = version;
    for (const Drawing& picture : pictures) content += picture.key + picture.name;
    // The name of a page tells its content, so that a page that exists is up to date.
    std::string stamp = Hash(content).substr(0, 12);
    std::vector<std::string> files;
    bool complete = true;
    for (size_t page = 0; page < heights.size(); ++page) {
      files.push_back(group + "-" + std::to_string(page) + "-" + stamp + ".qoi");
      complete = complete && fs::exists(out / files.back());
    }
    if (!complete) {
      std::vector<std::thread> workers;
      std::vector<std::string> errors(std::max(1u, std::thread::hardware_concurrency()));
      for (size_t worker = 0; worker < errors.size(); ++worker)
        workers.emplace_back([&, worker] {
          try {
            for (size_t i = worker; i < pictures.size(); i += errors.size()) Draw(pictures[i], style, cache);
          } catch (const std::exception& error) {
            errors[worker] = error.what();
          }
        });
      for (std::thread& worker : workers) worker.join();
      for (const std::string& error : errors)
        if (!error.empty()) throw std::runtime_error(error);
      for (size_t page = 0; page < heights.size(); ++page) {
        std::vector<uint8_t> texels(size_t(pageSize) * heights[page] * 4);
        for (const Drawing& picture : pictures)
          if (picture.page == int(page)) Copy(picture, texels);
        qoi_desc description{pageSize, unsigned(heights[page]), 4, QOI_SRGB};
        fs::path part = out / (files[page] + ".part");
        qoi_write(part.c_str(), texels.data(), &description);
        fs::rename(part, out / files[page]);
      }
      std::printf("packed %zu pictures of art/%s on %zu pages\n", pictures.size(), group.c_str(),
                  heights.size());
    }
    for (size_t page = 0; page < heights.size(); ++page)
      index["pages"][files[page]] = {pageSize, heights[page]};
    for (const Drawing& picture : pictures)
      index["pictures"][picture.name] = {
          {"page", files[picture.page]},
          {"texels", {picture.x, picture.y, picture.width, picture.height}},
          {"size", {picture.unitsWide, picture.unitsHigh}},
          {"pivot", {picture.pivotX, picture.pivotY}},
          {"border", picture.border},
      };
    kept.insert(kept.end(), files.begin(), files.end());
  }
  WriteIfChanged(out / "atlases.json", index.dump(1));

  std::vector<std::string> drawings{"lock"};
  for (const auto& [group, pictures] : groups)
    for (const Drawing& picture : pictures) drawings.push_back(picture.key + ".qoi");
  for (const fs::path& folder : {out, cache})
    for (const auto& entry : fs::directory_iterator(folder)) {
      const auto& known = folder == out ? kept : drawings;
      if (std::find(known.begin(), known.end(), entry.path().filename()) == known.end())
        fs::remove_all(entry.path());
    }
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 4) {
    std::fprintf(stderr, "usage: pack-art ART OUT CACHE\n");
    return 2;
  }
  try {
    Pack(arguments[1], arguments[2], arguments[3]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
