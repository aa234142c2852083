#pragma once

#include <string>
#include <vector>

#include "engine/render/DrawCost.h"

/// Some of the textures on the card, for a person who asks what takes the memory.
class TextureList {
 public:
  explicit TextureList(std::vector<engine::HeldTexture> textures) : textures(std::move(textures)) {}

  void Remove(const TextureList& other);
  double Megabytes() const;
  /// "street 21.5, far 6.0, render targets 3.7": in megabytes, by their folder of content/art, largest first.
  std::string ByFolder() const;

 private:
  std::vector<engine::HeldTexture> textures;
};
