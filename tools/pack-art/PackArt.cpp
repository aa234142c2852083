// pack-art ART OUT CACHE: draws every .svg below ART as cut paper and packs the pictures into pages in OUT.
//
// A large picture has a page of its own, and the small ones of each folder directly below ART share pages, so
// that a level loads little more than it shows. The result depends on the drawings alone, not on their order or
// dates. What did not change since the last run is neither drawn nor written again.
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>
#include <set>
#include <stdexcept>
#include <thread>

#include "tools/pack-art/Drawing.h"

#define QOI_IMPLEMENTATION
#include <qoi.h>
#define STB_RECT_PACK_IMPLEMENTATION
#include <stb_rect_pack.h>

namespace fs = std::filesystem;

namespace {

constexpr int largestPage = 2048;
constexpr int sharedPage = 1024;
constexpr int largeArea = 160 * 160;  // texels from which on a picture has its own page
constexpr int margin = 4;  // texels around each picture that repeat its border, for filtering and mip maps
constexpr int grid = 8;    // pictures lie on it, as do the cells in which the game looks for opaque texels
constexpr int sideCount = 4;
constexpr std::chrono::hours cacheLife{24 * 7};

/// A drawing's place in its page, with bleed and margin, from the upper left corner.
struct Slot {
  const Drawing* drawing;
  int width, height;
  int x = 0, y = 0;

  explicit Slot(const Drawing& drawing)
      : drawing(&drawing), width(Around(drawing.width)), height(Around(drawing.height)) {}
  int Inset() const { return margin + drawing->bleed; }
  int Around(int texels) const { return (texels + 2 * Inset() + grid - 1) / grid * grid; }
};

struct Page {
  std::string file;  ///< tells its content, so that a page that exists is up to date
  int width = 0, height = 0;
  std::vector<Slot> slots;

  Page(const std::string& folder, std::vector<Slot> placed) : slots(std::move(placed)) {
    std::string content;
    for (const Slot& slot : slots) {
      width = std::max(width, slot.x + slot.width);
      height = std::max(height, slot.y + slot.height);
      content += slot.drawing->key + " " + std::to_string(slot.x) + " " + std::to_string(slot.y);
    }
    file = folder + "-" + Hash(content).substr(0, 12) + ".qoi";
  }
};

/// Whole or not at all, also when several builds write the same file.
void Write(const fs::path& path, std::string_view content) {
  fs::path part = path;
  part += ".part" + std::to_string(getpid());
  if (!(std::ofstream(part, std::ios::binary) << content << std::flush))
    throw std::runtime_error("cannot write " + part.string());
  fs::rename(part, path);
}

std::string Encode(const Bitmap& bitmap) {
  const qoi_desc description{unsigned(bitmap.width), unsigned(bitmap.height), 4, QOI_SRGB};
  int size = 0;
  void* bytes = qoi_encode(bitmap.texels.data(), &description, &size);
  std::string encoded(static_cast<const char*>(bytes), size_t(size));
  std::free(bytes);
  return encoded;
}

/// Drawings as they were rendered: four digits for the open sides, then the texels.
class Cache {
 public:
  Cache(fs::path folder, std::string style) : folder(std::move(folder)), style(std::move(style)) {}

  void Fill(const Drawing& drawing) const {
    if (fs::exists(PathOf(drawing))) return;
    const Bitmap bitmap = drawing.Render(style);
    std::string sides;
    for (const bool isOpen : bitmap.isOpen) sides += isOpen ? '1' : '0';
    Write(PathOf(drawing), sides + Encode(bitmap));
  }

  /// Texels outside the frame that are to be drawn: left, bottom, right, top.
  std::array<int, sideCount> BleedOf(const Drawing& drawing) const {
    std::ifstream file(PathOf(drawing), std::ios::binary);
    std::array<int, sideCount> bleed;
    for (int& side : bleed) side = file.get() == '1' ? drawing.bleed : 0;
    return bleed;
  }

  Bitmap Read(const Drawing& drawing) const {
    const std::string bytes = ReadFile(PathOf(drawing));
    qoi_desc description;
    void* texels = qoi_decode(bytes.data() + sideCount, int(bytes.size()) - sideCount, &description, 4);
    if (!texels) throw std::runtime_error("cannot decode " + PathOf(drawing).string());
    Bitmap bitmap(int(description.width), int(description.height));
    std::memcpy(bitmap.texels.data(), texels, bitmap.texels.size() * sizeof(Bitmap::Texel));
    std::free(texels);
    return bitmap;
  }

  /// Other branches may still want what this one does not.
  void RemoveOld(const std::vector<Drawing>& drawings) const {
    std::set<fs::path> used;
    for (const Drawing& drawing : drawings) used.insert(PathOf(drawing));
    std::error_code ignored;
    for (const auto& entry : fs::directory_iterator(folder)) {
      if (!used.contains(entry.path()) &&
          fs::file_time_type::clock::now() - entry.last_write_time(ignored) > cacheLife)
        fs::remove(entry.path(), ignored);
    }
  }

 private:
  fs::path PathOf(const Drawing& drawing) const { return folder / drawing.key; }

  fs::path folder;
  std::string style;
};

/// Calls `work` for each of a list, on all cores.
template <class List, class Work>
void InParallel(const List& list, Work work) {
  std::atomic<size_t> next = 0;
  std::mutex mutex;
  std::string failure;
  std::vector<std::thread> workers(std::max(1u, std::thread::hardware_concurrency()));
  for (std::thread& worker : workers) {
    worker = std::thread([&] {
      try {
        for (size_t i; (i = next++) < list.size();) work(list[i]);
      } catch (const std::exception& error) {
        const std::lock_guard lock(mutex);
        failure = error.what();
      }
    });
  }
  for (std::thread& worker : workers) worker.join();
  if (!failure.empty()) throw std::runtime_error(failure);
}

/// Places small pictures on as few pages as their order allows.
void Share(const std::string& folder, std::vector<Slot> left, std::vector<Page>& pages) {
  while (!left.empty()) {
    std::vector<stbrp_node> nodes(sharedPage);
    std::vector<stbrp_rect> places;
    for (int i = 0; i < int(left.size()); ++i)
      places.push_back({i, left[size_t(i)].width, left[size_t(i)].height, 0, 0, 0});
    stbrp_context context;
    stbrp_init_target(&context, sharedPage, sharedPage, nodes.data(), int(nodes.size()));
    stbrp_pack_rects(&context, places.data(), int(places.size()));
    std::vector<Slot> placed, next;
    for (const stbrp_rect& place : places) {
      Slot slot = left[size_t(place.id)];
      slot.x = place.x, slot.y = place.y;
      (place.was_packed ? placed : next).push_back(slot);
    }
    pages.emplace_back(folder, placed);
    left = next;
  }
}

std::vector<Page> LayOut(const std::vector<Drawing>& drawings) {
  std::vector<Page> pages;
  std::map<std::string, std::vector<Slot>> small;
  for (const Drawing& drawing : drawings) {
    const Slot slot(drawing);
    const size_t slash = drawing.name.find('/');
    const std::string folder = slash == std::string::npos ? "art" : drawing.name.substr(0, slash);
    const int longer = std::max(slot.width, slot.height);
    if (std::max(drawing.width, drawing.height) + 2 * margin > largestPage)
      throw std::runtime_error(drawing.name + ": too large for a page; give it a smaller data-detail");
    if (slot.width * slot.height >= largeArea || longer > sharedPage) {
      pages.emplace_back(folder, std::vector{slot});
    } else {
      small[folder].push_back(slot);
    }
  }
  for (auto& [folder, slots] : small) Share(folder, std::move(slots), pages);
  return pages;
}

Bitmap Compose(const Page& page, const Cache& cache) {
  Bitmap whole(page.width, page.height);
  for (const Slot& slot : page.slots) {
    const Bitmap picture = cache.Read(*slot.drawing);
    for (int y = 0; y < slot.height; ++y) {
      for (int x = 0; x < slot.width; ++x)
        whole.At(slot.x + x, slot.y + y) = picture.Nearest(x - margin, y - margin);
    }
  }
  return whole;
}

std::string Index(const std::vector<Page>& pages, const Cache& cache) {
  nlohmann::json index;
  for (const Page& page : pages) {
    index["pages"][page.file] = {page.width, page.height};
    for (const Slot& slot : page.slots) {
      const Drawing& drawing = *slot.drawing;
      index["pictures"][drawing.name] = {
          {"page", page.file},
          {"texels", {slot.x + slot.Inset(), slot.y + slot.Inset(), drawing.width, drawing.height}},
          {"bleed", cache.BleedOf(drawing)},
          {"size", {drawing.unitsWide, drawing.unitsHigh}},
          {"pivot", {drawing.pivotX, drawing.pivotY}},
          {"border", drawing.border},
      };
    }
  }
  return index.dump();
}

void Pack(const fs::path& art, const fs::path& out, const fs::path& cacheFolder) {
  fs::create_directories(out);
  fs::create_directories(cacheFolder);
  // The builds of the game and of its tests may come here at the same time.
  const int lock = open(out.c_str(), O_RDONLY);
  if (lock < 0 || flock(lock, LOCK_EX) != 0) throw std::runtime_error("cannot lock " + out.string());

  const std::string style = fs::exists(art / "palette.css") ? ReadFile(art / "palette.css") : "";
  std::vector<Drawing> drawings;
  std::error_code noArtYet;
  for (const auto& entry : fs::recursive_directory_iterator(art, noArtYet)) {
    if (entry.path().extension() == ".svg") drawings.push_back(Drawing::Read(art, entry.path(), style));
  }
  std::ranges::sort(drawings, {}, &Drawing::name);

  const Cache cache(cacheFolder, style);
  const std::vector<Page> pages = LayOut(drawings);
  std::atomic<int> written = 0;
  InParallel(drawings, [&](const Drawing& drawing) { cache.Fill(drawing); });
  InParallel(pages, [&](const Page& page) {
    if (fs::exists(out / page.file)) return;
    Write(out / page.file, Encode(Compose(page, cache)));
    ++written;
  });
  if (written > 0) std::printf("packed %d pages of art\n", written.load());

  const fs::path indexFile = out / "atlases.json";
  const std::string index = Index(pages, cache);
  if (!fs::exists(indexFile) || ReadFile(indexFile) != index) Write(indexFile, index);

  std::set<fs::path> kept{indexFile};
  for (const Page& page : pages) kept.insert(out / page.file);
  for (const auto& entry : fs::directory_iterator(out)) {
    if (!kept.contains(entry.path())) fs::remove_all(entry.path());
  }
  cache.RemoveOld(drawings);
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
