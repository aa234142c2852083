/*
 * Supplies sprites, either from the atlases that the build packed or cut from any texture. The
 * atlas index is read once, at the first question, into a map by name. Find answers the asset
 * system from that map and fetches the page texture at each request, so reading the index loads no
 * textures. A separate content rule checks that .svg files use only classes that the palette
 * knows.
 */
#include "engine/render/Sprite.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <sstream>
#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/internal/FieldText.h"

namespace engine {

RECORD(Sprite, Asset) {
  FIELD(texture);
  FIELD(textureRect);
  FIELD(size);
  FIELD(pivot);
  FIELD(border);
}

namespace {

/// The drawings that the build packed.
struct Atlases {
  struct Entry {
    std::string page;
    Sprite sprite;
  };
  std::unordered_map<std::string, Entry> pictures;

  Atlases() {
    // Parsing is told not to throw; broken text gives a value that is no object and ends in the
    // first message. Exceptions come only from ReadIndex, when an entry is missing or has the
    // wrong type.
    constexpr const char* path = "atlases/atlases.json";
    const auto index =
        nlohmann::json::parse(Content::Find(path).empty() ? "" : Content::ReadFile(path), nullptr, false);
    if (!index.is_object()) {
      Log::Error("the drawings are not packed; the build does it");
      return;
    }
    try {
      ReadIndex(index);
    } catch (const nlohmann::json::exception& error) {
      // All or nothing: the entries read before the damaged one are dropped too.
      pictures.clear();
      Log::Error(std::string("content/atlases/atlases.json is damaged: ") + error.what());
    }
  }

  void ReadIndex(const nlohmann::json& index) {
    for (const auto& [name, drawing] : index.at("pictures").items()) {
      Entry& picture = pictures[name];
      const std::string& page = drawing.at("page").get_ref<const std::string&>();
      // The second number of a page is its height, needed to turn the rows round.
      float height = index.at("pages").at(page).at(1);
      const auto& texels = drawing.at("texels");
      float x = texels.at(0), top = texels.at(1), wide = texels.at(2), high = texels.at(3);
      picture.page = "atlases/" + page;
      picture.sprite.path = name;
      picture.sprite.type = TypeOf<Sprite>::info;
      // The index counts from the top, textureRect from the bottom. On a page 1024 high, a drawing
      // with top 100 and height 50 reaches from 874 to 924.
      picture.sprite.textureRect = {{x, height - top - high}, {x + wide, height - top}};
      picture.sprite.size = {drawing.at("size").at(0), drawing.at("size").at(1)};
      picture.sprite.pivot = {drawing.at("pivot").at(0), drawing.at("pivot").at(1)};
      const auto& border = drawing.at("border");
      picture.sprite.border = {border.at(0), border.at(1), border.at(2), border.at(3)};
      const auto& bleed = drawing.at("bleed");
      picture.sprite.bleed = {bleed.at(0), bleed.at(1), bleed.at(2), bleed.at(3)};
      picture.sprite.isPacked = true;
    }
  }
};

// Built at the first call, so the content must be readable by then. Nothing is added to the map
// afterwards.
Atlases& AllAtlases() {
  static Atlases atlases;
  return atlases;
}

// Everyone who asks for a path gets the same sprite, which the map owns; its address stays good
// because the map's entries do not move. An unknown path gives null.
Asset* Find(std::string_view path) {
  auto found = AllAtlases().pictures.find(std::string(path));
  if (found == AllAtlases().pictures.end()) return nullptr;
  Sprite& sprite = found->second.sprite;
  // Asked for each time, so that whoever uses the sprite keeps its page.
  Ref<Texture> page = Assets::Find<Texture>(found->second.page);
  sprite.texture = page;
  // Cleared first, or each request would add the page once more.
  sprite.uses.clear();
  if (page) {
    // Set here because the page is an ordinary texture to the asset system, and these two traits
    // come from its being an atlas.
    page->isPremultiplied = page->hasMipMaps = true;
    sprite.uses.push_back(page.Get());
  }
  return &sprite;
}
AssetFiles<Sprite> drawings(Find);

/// What has a class that the palette lacks is drawn black.
const ContentFileRule paintedFromThePalette(".svg", [](const std::string& path, ContentReport& report) {
  const std::string text = Content::ReadFile(path);
  constexpr std::string_view start = "class=\"";
  std::vector<std::string> known = Content::ColorNames();
  // Each colour allows two classes, its own name and the one with "-line" added.
  for (const std::string& color : Content::ColorNames()) known.push_back(color + "-line");
  for (size_t at = text.find(start); at != text.npos; at = text.find(start, at + 1)) {
    const size_t from = at + start.size();
    // One attribute may hold several classes, parted by spaces, and each is checked alone. Without
    // a closing quote the rest of the text is taken.
    std::istringstream classes(text.substr(from, text.find('"', from) - from));
    for (std::string name; classes >> name;) {
      if (std::ranges::count(known, name)) continue;
      report.AddAt(path, 1 + int(std::count(text.begin(), text.begin() + ptrdiff_t(at), '\n')),
                   "the palette has no class " + Quote(name) + DidYouMean(name, known));
    }
  }
});

}  // namespace

Sprite* Sprite::Named(std::string_view path) { return Assets::Find<Sprite>(path).Get(); }
// Asks only the index, so unlike Named it loads no page.
bool Sprite::Exists(std::string_view path) { return AllAtlases().pictures.contains(std::string(path)); }

// Needs a texture, as it divides by the size of the whole one.
Rect Sprite::UvRect() const {
  const Vector2 whole = texture->Size();
  return {{textureRect.min.x / whole.x, textureRect.min.y / whole.y},
          {textureRect.max.x / whole.x, textureRect.max.y / whole.y}};
}

// The caller owns the sprite. 200 by 100 texels at 100 to the unit make it 2 by 1, and the pivot
// (0.5, 0.5) becomes (1, 0.5) in units. An empty part means the whole texture. It does not count
// as packed, so SpriteRenderer will not have it cut.
std::unique_ptr<Sprite> Sprite::Of(Texture& texture, float texelsPerUnit, Vector2 pivot, Rect part) {
  if (part == Rect{}) part = {{0, 0}, texture.Size()};
  auto sprite = std::make_unique<Sprite>();
  sprite->type = TypeOf<Sprite>::info;
  sprite->texture = &texture;
  sprite->textureRect = part;
  sprite->size = part.Size() / texelsPerUnit;
  sprite->pivot = {pivot.x * sprite->size.x, pivot.y * sprite->size.y};
  return sprite;
}

}  // namespace engine
