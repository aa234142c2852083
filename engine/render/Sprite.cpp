#include "engine/render/Sprite.h"

#include <fstream>
#include <nlohmann/json.hpp>
#include <unordered_map>

#include "engine/platform/Log.h"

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
  std::unordered_map<std::string, std::unique_ptr<Texture>> pages;
  std::unordered_map<std::string, std::unique_ptr<Sprite>> sprites;

  Atlases() {
    const std::string folder = "build/art/";
    std::ifstream file(folder + "atlases.json");
    if (!file) {
      Log::Error("there are no atlases in " + folder);
      return;
    }
    const auto index = nlohmann::json::parse(file);
    if (!index.is_object()) return;
    for (const auto& [name, size] : index["pages"].items()) {
      auto page = std::make_unique<Texture>();
      page->path = folder + name;
      page->isPremultiplied = page->hasMipMaps = true;
      pages[name] = std::move(page);
    }
    for (const auto& [name, picture] : index["pictures"].items()) {
      auto sprite = std::make_unique<Sprite>();
      const std::string& page = picture["page"].get_ref<const std::string&>();
      float height = index["pages"][page][1];
      const auto& texels = picture["texels"];
      float x = texels[0], top = texels[1], wide = texels[2], high = texels[3];
      sprite->path = name;
      sprite->type = TypeOf<Sprite>::info;
      sprite->texture = pages.at(page).get();
      sprite->textureRect = {{x, height - top - high}, {x + wide, height - top}};
      sprite->size = {picture["size"][0], picture["size"][1]};
      sprite->pivot = {picture["pivot"][0], picture["pivot"][1]};
      const auto& border = picture["border"];
      sprite->border = {border[0], border[1], border[2], border[3]};
      sprite->isPacked = true;
      sprites[name] = std::move(sprite);
    }
  }
};

Atlases& AllAtlases() {
  static Atlases atlases;
  return atlases;
}

}  // namespace

Sprite* Sprite::Named(std::string_view path) {
  Atlases& atlases = AllAtlases();
  auto found = atlases.sprites.find(std::string(path));
  if (found == atlases.sprites.end()) {
    Log::Error("there is no drawing content/art/" + std::string(path) + ".svg");
    return nullptr;
  }
  found->second->texture->Prepare();
  return found->second.get();
}

bool Sprite::Exists(std::string_view path) { return AllAtlases().sprites.contains(std::string(path)); }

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
