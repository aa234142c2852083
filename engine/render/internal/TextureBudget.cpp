// Pictures that are not needed now leave the card. Should one be shown after all, it is read again
// in that frame.

#include "engine/render/internal/TextureBudget.h"

#include <algorithm>
#include <set>

#include "engine/render/DrawCost.h"
#include "engine/render/Screen.h"
#include "engine/render/Texture.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "engine/scene/TextFile.h"
#include "engine/time/FrameLoop.h"
#include "engine/time/Time.h"

namespace engine {
namespace {

/// Leaves room for what comes at once: anima vision, the diary, a film.
constexpr size_t budgetBytes = 125'000'000;
/// Beyond this, also pictures go that were never shown: she began near the level's end, or has yet to come to them.
constexpr size_t mostBytes = 138'000'000;
constexpr uint64_t framesBetweenLooks = 8;
constexpr uint64_t framesUntilIdle = 180;

void Unload(const HeldTexture& texture) { Assets::Find<Texture>(texture.path)->Unload(); }

/// At a seam two levels are held. The older one gives up what she passed longest ago.
void MakeRoom(std::vector<HeldTexture> idle) {
  const std::vector<Ref<Scene>> scenes = Scenes::All();
  if (!Screen::IsWatched() || scenes.size() < 2 || idle.empty() || DrawCost::TextureBytes() <= budgetBytes)
    return;
  std::set<std::string> spare;
  for (const HeldTexture& texture : DrawCost::TexturesOf(*scenes.front())) spare.insert(texture.path);
  for (const HeldTexture& texture : DrawCost::TexturesOf(*scenes.back())) spare.erase(texture.path);
  std::ranges::sort(idle, {},
                    [](const HeldTexture& each) { return std::pair(each.lastShown == 0, each.lastShown); });
  for (const HeldTexture& texture : idle) {
    const size_t limit = texture.lastShown == 0 ? mostBytes : budgetBytes;
    if (spare.contains(texture.path) && DrawCost::TextureBytes() > limit) Unload(texture);
  }
}

void UnloadIdle() {
  if (Time::FrameCount() % framesBetweenLooks != 0) return;
  std::vector<HeldTexture> idle;
  for (const HeldTexture& texture : DrawCost::Textures()) {
    if (texture.path.empty() || texture.lastShown + framesUntilIdle > Time::FrameCount()) continue;
    IsReadWhenShown(texture.path) && texture.lastShown > 0 ? Unload(texture) : idle.push_back(texture);
  }
  MakeRoom(std::move(idle));
}
const AtStage unloadIdle(Stage::EndOfFrame, UnloadIdle);

}  // namespace

bool IsReadWhenShown(std::string_view path) {
  static const auto list = [] {
    constexpr std::string_view file = "textures/read-when-shown";
    return Content::Find(file).empty() ? nullptr : TextFile::Read(file);
  }();
  return list &&
         std::ranges::any_of(list->lines, [&](const TextLine& line) { return path.starts_with(line.text); });
}

}  // namespace engine
