/*
 * Holds pictures in memory and on the graphics card and moves them between the two on demand. Need
 * fills the texels from the file. OnCard uploads them at once, while ReadAhead queues them for
 * UploadNextRows, which takes several frames. Both ways end in FinishUpload, which drops the
 * texels of unwritten files. isChanged says that the card is behind, isWritten that the file no
 * longer has the content. Render textures live on the card instead, and TemporaryTexture reuses
 * them through a list of free ones.
 */
#include "engine/render/Texture.h"

#include <qoi.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <utility>

#include "engine/base/Background.h"
#include "engine/base/Global.h"
#include "engine/base/Log.h"
#include "engine/render/Material.h"
#include "engine/render/Redrawing.h"
#include "engine/render/internal/Coverage.h"
#include "engine/render/internal/DrawList.h"
#include "engine/render/internal/GraphicsDevice.h"
#include "engine/render/internal/ImageFile.h"
#include "engine/render/internal/TextureBudget.h"
#include "engine/scene/Assets.h"
#include "engine/time/FrameLoop.h"
#include "engine/time/Time.h"

namespace engine {

RECORD(Texture, Asset) {
  FIELD(filter);
  FIELD(wrap);
}
static AssetFiles<Texture> files("textures/", {".png", ".jpg", ".qoi"});

Color32::Color32(Color color) {
  // Adding 0.5 before the cut rounds to the nearest step: 0.5 becomes 127.5 + 0.5 = 128. The clamp
  // keeps the result within a byte.
  auto byte = [](float value) { return uint8_t(Clamp01(value) * 255 + 0.5f); };
  r = byte(color.r), g = byte(color.g), b = byte(color.b), a = byte(color.a);
}

// The members are declared in this order, so the texels are counted from the limited width and
// height. It counts as written because no file could bring its content back.
Texture::Texture(int newWidth, int newHeight, Color32 fill)
    : width(std::max(1, newWidth)),
      height(std::max(1, newHeight)),
      texels(size_t(width) * size_t(height), fill),
      isWritten(true) {}

Texture::~Texture() { gpu::DeleteTexture(card, cardContext); }

// Leaves texels filled in any case: a picture that cannot be read becomes a clear one of at least
// 1 by 1. The lock is held while reading, so a second caller waits and then finds the work done.
void Texture::Need() const {
  std::lock_guard lock(reading);
  if (!texels.empty()) return;
  if (HasFile()) {
    ImageFile image = ImageFile::Read(path);
    if (image.texels.empty()) Log::Error("there is no picture " + path, this);
    // Built once and kept when the texels are dropped, until Unload.
    if (!coverage && !image.texels.empty())
      coverage = std::make_shared<Coverage>(image.texels, image.width, image.height);
    width = image.width, height = image.height;
    texels = std::move(image.texels);
    if (path.starts_with("textures/tiling/")) const_cast<Texture*>(this)->wrap = Wrap::Repeat;
  }
  if (texels.empty()) {
    width = std::max(1, width), height = std::max(1, height);
    texels.resize(size_t(width) * size_t(height), {0, 0, 0, 0});
  }
}

namespace {

/// Textures that were read ahead. They are uploaded a few rows in each frame, so that the first frame
/// that shows them need not upload them all.
struct Uploads {
  std::mutex mutex;
  std::vector<Ref<Texture>> textures;
} uploads;

// Goes through the queue until one texture has uploaded rows, which ends the work for this frame.
// Textures that are gone or have nothing left to upload are taken out on the way.
AtStage upload(Stage::Deliveries, [] {
  std::lock_guard lock(uploads.mutex);
  auto& textures = uploads.textures;
  while (!textures.empty() && (!textures.front() || !textures.front()->UploadNextRows()))
    textures.erase(textures.begin());
});

/// A picture that is read when shown, from the frame that first wanted to draw it.
struct LateReading {
  std::shared_ptr<BackgroundTask> task;
  // The task writes this and the coverage; others may read them only when the task is done.
  ImageFile image;
  std::shared_ptr<const Coverage> coverage;
  uint64_t lastWanted = 0;
};
Global<std::map<std::string, std::shared_ptr<LateReading>>> lateReadings;  ///< by path
// Lets one picture arrive in a frame, since OnCard uploads it whole right afterwards.
Global<uint64_t> frameOfLastArrival;

// A picture may be wanted for fewer frames than reading it takes.
AtStage dropUnwanted(Stage::EndOfFrame, [] {
  // A picture last wanted in frame 100 is dropped at the end of frame 281 at the earliest, and at
  // most one goes in a frame. A task that still runs holds its own share of the reading, so it can
  // finish writing.
  constexpr uint64_t framesKept = 180;
  const auto unwanted = std::ranges::find_if(*lateReadings, [](const auto& each) {
    return each.second->lastWanted + framesKept < Time::FrameCount();
  });
  if (unwanted != lateReadings.end()) Background::Discard(std::move(lateReadings.extract(unwanted).mapped()));
});

/// Null until it is read, and while another one has come in this frame.
std::shared_ptr<LateReading> ReadLate(const std::string& path) {
  std::shared_ptr<LateReading>& reading = lateReadings[path];
  if (!reading) {
    reading = std::make_shared<LateReading>();
    // Path and reading are captured as copies, because the map entry may be gone before the task
    // ends.
    reading->task = Background::Run([path, reading] {
      const ImageFile& image = reading->image = ImageFile::Read(path);
      reading->coverage = std::make_shared<Coverage>(image.texels, image.width, image.height);
    });
  }
  // Set before the checks below, so that a picture that is still waiting does not count as
  // unwanted.
  reading->lastWanted = Time::FrameCount();
  if (!reading->task->IsDone() || frameOfLastArrival == Time::FrameCount()) return nullptr;
  frameOfLastArrival = Time::FrameCount();
  // Takes the entry out of the map: the caller owns the picture, and a later request would read
  // the file again.
  return lateReadings.extract(path).mapped();
}

}  // namespace

void Texture::ReadAhead() {
  if (!HasFile()) return;
  if (!TextureBudget::ReadsAhead() || IsReadWhenShown(path)) {
    // Layouts ask for its size long before it is shown.
    std::lock_guard lock(reading);
    if (width == 0) std::tie(width, height) = ImageFile::SizeOf(path);
    return;
  }
  // Need has let go of its own lock when it returns, so the two locks are not held together here.
  Need();
  std::lock_guard lock(uploads.mutex);
  uploads.textures.push_back(this);
}

// False takes the texture out of the queue. Written ones are left to OnCard, which uploads them
// whole.
bool Texture::UploadNextRows() {
  constexpr int texelsAtOnce = 1 << 20;
  if (!gpu::Context() || isWritten) return false;
  if (cardContext == gpu::Context() && !isChanged) {
    FinishUpload();  // where it was drawn meanwhile, it has been read a second time
    return false;
  }
  Need();
  // At the first rows, or after the connection has changed, the memory is laid out without content
  // and filled from row 0.
  if (cardContext != gpu::Context() || rowsOnCard == 0) {
    if (cardContext != gpu::Context()) card = gpu::MakeTexture(path);
    cardContext = gpu::Context();
    rowsOnCard = 0;
    gpu::FillTexture(card, width, height, gpu::Format::Color, nullptr, filter == Filter::Smooth,
                     wrap == Wrap::Repeat, hasMipMaps);
  }
  // A picture 2048 wide and 1200 high goes up in 512, 512 and 176 rows. One wider than the limit
  // still gets one row in a frame.
  int rows = std::clamp(texelsAtOnce / width, 1, height - rowsOnCard);
  gpu::FillRows(card, width, rowsOnCard, rows, texels.data() + size_t(rowsOnCard) * size_t(width));
  rowsOnCard += rows;
  // FinishUpload clears isChanged, so the next call returns false. This one still returns true,
  // which keeps another texture from starting in the same frame.
  if (rowsOnCard == height) {
    gpu::FinishTexture(card, hasMipMaps);
    FinishUpload();
  }
  return true;
}

void Texture::FinishUpload() const {
  isChanged = false;
  // A file can be read again.
  if (!HasFile() || isWritten) return;
  std::lock_guard lock(reading);
  // The exchange leaves an empty vector, by which Need knows that it has to read the file again.
  // Width and height stay known.
  if (!texels.empty()) Background::Discard(std::exchange(texels, {}));
}

// Textures without a file, and those written to, are left alone, as their content would be lost.
void Texture::Unload() {
  if (!HasFile() || isWritten) return;
  {
    // The upload stage holds this mutex while it takes the reading lock. Taking them here in the
    // opposite order, one inside the other, could block both threads forever, so this one is
    // released first.
    std::lock_guard lock(uploads.mutex);
    std::erase(uploads.textures, Ref<Texture>(this));
  }
  std::lock_guard lock(reading);
  if (!texels.empty()) Background::Discard(std::exchange(texels, {}));
  coverage.reset();
  lateReadings.erase(path);
  gpu::DeleteTextureSoon(card, cardContext);
  card = 0;
  // With context 0 the next use makes a new name on the card, and with 0 rows the upload starts
  // from the beginning.
  cardContext = rowsOnCard = 0;
  isChanged = true;
}

void Texture::Resize(int newWidth, int newHeight) {
  width = std::max(1, newWidth), height = std::max(1, newHeight);
  texels.assign(size_t(width) * size_t(height), {0, 0, 0, 0});
  // Being written keeps the new texels after an upload and makes GetCoverage answer null, since
  // the coverage describes the file.
  isChanged = isWritten = true;
}

// For an unwritten file the answer holds only until the next upload or Unload, which may give the
// texels away.
std::span<const Color32> Texture::Texels() const {
  Need();
  return texels;
}

std::span<Color32> Texture::WriteTexels() {
  Need();
  // Set when the span is handed out, not when it is written to. After an upload, call this again
  // before writing more, or the card will not get it.
  isChanged = isWritten = true;
  return texels;
}

Color Texture::GetTexel(int x, int y) const {
  // Must come before the clamps, which need the size that Need finds out. In a picture 4 wide and
  // 2 high, (5, 1) becomes 1 * 4 + 3 = 7.
  std::span<const Color32> all = Texels();
  return all[size_t(std::clamp(y, 0, height - 1)) * size_t(width) + size_t(std::clamp(x, 0, width - 1))];
}

void Texture::SetTexel(int x, int y, Color color) {
  std::span<Color32> all = WriteTexels();
  all[size_t(std::clamp(y, 0, height - 1)) * size_t(width) + size_t(std::clamp(x, 0, width - 1))] = color;
}

bool Texture::Save(const std::string& to) const {
  std::span<const Color32> all = Texels();
  return ImageFile{width, height, {all.begin(), all.end()}}.Write(to);
}

std::unique_ptr<Texture> Texture::Read(const std::string& from) {
  ImageFile image = ImageFile::Read(from);
  if (image.texels.empty()) return nullptr;
  // Made by size and without a path, so it counts as written and keeps its texels after an upload.
  auto texture = std::make_unique<Texture>(image.width, image.height);
  texture->texels = std::move(image.texels);
  return texture;
}

unsigned Texture::OnCard() const {
  // Where nothing is drawn both contexts are 0, and the answer is given without reading the file.
  if (cardContext == gpu::Context() && (!isChanged || !cardContext)) return card;
  if (HasFile() && IsReadWhenShown(path) && texels.empty() && Background::SpreadsWork()) {
    // It shows a few frames late, and no frame waits for it.
    static const Texture nothing(1, 1);
    const std::shared_ptr<LateReading> late = ReadLate(path);
    if (!late) {
      ++Redrawing::picturesLeftOut;
      return nothing.OnCard();
    }
    // When nothing could be read, texels stays empty; Need below then tries once more, logs the
    // error and makes a clear picture.
    if (!late->image.texels.empty()) {
      std::lock_guard lock(reading);
      width = late->image.width, height = late->image.height;
      texels = std::move(late->image.texels);
      coverage = late->coverage;
    }
  }
  // The same name is filled again unless the connection has changed.
  if (cardContext != gpu::Context()) card = gpu::MakeTexture(path);
  cardContext = gpu::Context();
  Need();
  gpu::FillTexture(card, width, height, gpu::Format::Color, texels.data(), filter == Filter::Smooth,
                   wrap == Wrap::Repeat, hasMipMaps);
  FinishUpload();
  return card;
}

RenderTexture::RenderTexture(int newWidth, int newHeight, Format format) : format(format) {
  width = std::max(1, newWidth), height = std::max(1, newHeight);
  isPremultiplied = true;
}

// Deletes the target and depth; the base destructor then deletes the colour texture.
RenderTexture::~RenderTexture() { Release(); }

void RenderTexture::Release() const { gpu::DeleteTarget(target, depth, cardContext); }

// Builds texture and target at the first use, after a new size and on a new connection. The other
// methods call it before they touch card or target.
void RenderTexture::MakeOnCard() const {
  if (cardContext == gpu::Context() && !isChanged) return;
  Release();
  if (cardContext == gpu::Context()) gpu::DeleteTexture(card, cardContext);
  isChanged = false;
  // Taken over only now, because the deletions above go by the old context.
  cardContext = gpu::Context();
  depth = 0;
  card = gpu::MakeTexture();
  gpu::FillTexture(card, width, height, format == Format::Half ? gpu::Format::Half : gpu::Format::Color,
                   nullptr, filter == Filter::Smooth, wrap == Wrap::Repeat, false);
  target = gpu::MakeTarget(card);
  // The new memory has no defined content until it is cleared. This leaves the new target in use,
  // so Use has to set its own after MakeOnCard.
  gpu::UseTarget(target, {});
  gpu::Clear(Color::Clear(), false);
}

unsigned RenderTexture::OnCard() const {
  MakeOnCard();
  return card;
}

// The same size keeps the picture. Another one only sets the mark, and MakeOnCard replaces the
// texture when it is next needed.
void RenderTexture::Resize(int newWidth, int newHeight) {
  if (newWidth == width && newHeight == height) return;
  width = std::max(1, newWidth), height = std::max(1, newHeight);
  isChanged = true;
}

void RenderTexture::Use(const Rect& area) const {
  MakeOnCard();
  gpu::UseTarget(target, area);
}

void RenderTexture::NeedDepthBuffer() const {
  MakeOnCard();
  // MakeOnCard resets depth to 0, so a rebuilt target gets a new buffer here.
  if (!depth) depth = gpu::AddDepth(target, width, height);
}

void RenderTexture::SwapContent(RenderTexture& other) {
  // Both must exist first, or a name that is out of date would be swapped. Target and depth go
  // along with the card texture that they were made for.
  MakeOnCard();
  other.MakeOnCard();
  std::swap(card, other.card);
  std::swap(target, other.target);
  std::swap(depth, other.depth);
}

void RenderTexture::Clear(Color color) { Clear(color, {{0, 0}, Size()}); }

void RenderTexture::Clear(Color color, const Rect& part) {
  Use(part);
  gpu::Clear(color, depth != 0, &part);
}

void RenderTexture::CopyToWindow(const Rect& area) const {
  gpu::CopyToWindow(target, width, height, int(area.min.x), int(area.min.y), int(area.Width()),
                    int(area.Height()));
}

void RenderTexture::Draw(const Texture& source, Rect part, const Material* material, int pass) {
  static Material plain("Picture");
  DrawList list;
  auto run = list.AddQuads({.material = material ? material : &plain, .texture = &source}, 1);
  Vector2 size = Size();
  // From texels to the range -1 to 1: in a target 200 wide, a part from 50 to 150 reaches from
  // -0.5 to 0.5.
  Rect corners{{part.min.x / size.x * 2 - 1, part.min.y / size.y * 2 - 1},
               {part.max.x / size.x * 2 - 1, part.max.y / size.y * 2 - 1}};
  // Lower left, upper left, upper right, lower right; the whole source is spread over the part.
  run.vertices[0] = {corners.min, {0, 0}, {}, run.values};
  run.vertices[1] = {{corners.min.x, corners.max.y}, {0, 1}, {}, run.values};
  run.vertices[2] = {corners.max, {1, 1}, {}, run.values};
  run.vertices[3] = {{corners.max.x, corners.min.y}, {1, 0}, {}, run.values};
  list.Draw({}, *this, {{0, 0}, size}, pass);
}

void RenderTexture::CopyFrom(const Texture& source, const Material* material, int pass) {
  static Material plain("Copy");
  Draw(source, {{0, 0}, Size()}, material ? material : &plain, pass);
}

std::span<const Color32> RenderTexture::Texels() const {
  // Fetched anew at each call into the same vector, so the next call overwrites an earlier answer.
  texels.assign(size_t(width) * size_t(height), {0, 0, 0, 0});
  MakeOnCard();
  gpu::Read(target, width, height, texels.data());
  return texels;
}

namespace {

struct FreeTexture {
  std::unique_ptr<RenderTexture> texture;
  // Ends of frames since it was given back.
  int idleFrames = 0;
};
std::vector<FreeTexture>& FreeTextures() {
  static std::vector<FreeTexture> free;
  return free;
}

// An effect that has ended gives its memory back.
AtStage dropIdle(Stage::EndOfFrame, [] {
  // Textures are given back at the end of the list, and taking one out keeps the order, so the
  // front is the oldest. It goes at the 301st end of a frame at the earliest.
  constexpr int mostIdleFrames = 300;
  for (FreeTexture& free : FreeTextures()) ++free.idleFrames;
  // One in a frame; the first has been idle longest.
  if (!FreeTextures().empty() && FreeTextures().front().idleFrames > mostIdleFrames)
    FreeTextures().erase(FreeTextures().begin());
});

}  // namespace

TemporaryTexture::TemporaryTexture(int width, int height, RenderTexture::Format format) {
  auto& free = FreeTextures();
  // The one given back last, so that those which are not needed grow old.
  for (size_t i = free.size(); i-- > 0;) {
    const RenderTexture& candidate = *free[i].texture;
    // Compared with the limited size that RenderTexture would make: 0 by 5 finds a texture of 1 by
    // 5.
    if (candidate.Width() != std::max(1, width) || candidate.Height() != std::max(1, height) ||
        candidate.GetFormat() != format)
      continue;
    // It still has the picture, filter and wrap of its last user; only a new one starts clear.
    texture = std::move(free[i].texture);
    free.erase(free.begin() + ptrdiff_t(i));
    return;
  }
  texture = std::make_unique<RenderTexture>(width, height, format);
}

TemporaryTexture& TemporaryTexture::operator=(TemporaryTexture&& other) {
  // The former texture goes back to the free list when the other object is destroyed.
  std::swap(texture, other.texture);
  return *this;
}

TemporaryTexture::~TemporaryTexture() {
  constexpr size_t most = 16;
  // Null after it was moved from: there is nothing to give back.
  if (!texture) return;
  auto& free = FreeTextures();
  // At 16 the oldest makes room for the new one.
  if (free.size() == most) free.erase(free.begin());
  free.push_back({std::move(texture)});
}

}  // namespace engine
