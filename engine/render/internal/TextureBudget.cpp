// Pictures that are not needed now leave the card. Should one be shown after all, it is read again
// in that frame. Scenery that is read when shown is fetched before it comes into view.

#include "engine/render/internal/TextureBudget.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <set>

#include "engine/base/Global.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCost.h"
#include "engine/render/Screen.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Texture.h"
#include "engine/render/internal/AllRenderers.h"
#include "engine/render/internal/GraphicsDevice.h"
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
/// How many times as wide and high as the main camera's picture the area is in which sprites count as near.
constexpr float nearScale = 2;

Global<std::map<std::string, Ref<Texture>>> nearPictures;  ///< those that are read when shown, by path

std::atomic<bool> leavesOutUnseen = false;  ///< also asked for in the background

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

void FindNearPictures() {
  nearPictures.clear();
  const Ref<Camera> camera = Camera::Main();
  if (!camera) return;
  Sight sight = camera->GetSight();
  sight.wide *= nearScale, sight.high *= nearScale;
  for (const Renderer* renderer : AllRenderers::InOrder()) {
    if (!AllRenderers::IsInSight(*renderer, sight)) continue;
    const auto* shown = dynamic_cast<const SpriteRenderer*>(renderer);
    if (!shown || !shown->sprite) continue;
    const Ref<Texture> texture = shown->sprite->texture;
    if (texture && IsReadWhenShown(texture->path)) nearPictures.emplace(texture->path, texture);
  }
}

void UnloadIdle() {
  std::vector<HeldTexture> idle;
  for (const HeldTexture& texture : DrawCost::Textures()) {
    if (texture.path.empty() || texture.lastShown + framesUntilIdle > Time::FrameCount()) continue;
    if (!IsReadWhenShown(texture.path)) {
      idle.push_back(texture);
    } else if (!nearPictures.contains(texture.path)) {
      Unload(texture);
    }
  }
  MakeRoom(std::move(idle));
}

const AtStage keepBudget(Stage::EndOfFrame, [] {
  if (!TextureBudget::ReadsAhead()) return;
  if (Time::FrameCount() % framesBetweenLooks == 0) {
    FindNearPictures();
    UnloadIdle();
  }
  // They arrive one in a frame, so each is asked for until it is there.
  for (const auto& [path, texture] : nearPictures) {
    if (texture) texture->OnCard();
  }
});

}  // namespace

void TextureBudget::LeaveOutUnseen() { leavesOutUnseen = true; }
bool TextureBudget::ReadsAhead() { return gpu::Context() && (!leavesOutUnseen || Screen::IsWatched()); }

bool IsReadWhenShown(std::string_view path) {
  static const auto list = [] {
    constexpr std::string_view file = "textures/read-when-shown";
    return Content::Find(file).empty() ? nullptr : TextFile::Read(file);
  }();
  return list &&
         std::ranges::any_of(list->lines, [&](const TextLine& line) { return path.starts_with(line.text); });
}

}  // namespace engine
