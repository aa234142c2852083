/*
 * Joins a shader's name, keywords and property values, and prepares two things on first use: the
 * block of values, filled from the maps of the file, and the shader with its keyword bits. Getters
 * and setters both reach the block through Changeable, so neither meets it unfilled.
 */
#include "engine/render/Material.h"

#include <algorithm>

#include "engine/render/internal/Shader.h"

namespace engine {

RECORD(Material, Asset) {
  FIELD(shader);
  FIELD(keywords);
  FIELD(numbers);
  FIELD(vectors);
  FIELD(colors);
  FIELD(textures);
}

Material& Material::Default() {
  static Material material("Sprite");
  return material;
}

std::unique_ptr<Material> Material::Clone() const {
  auto copy = std::make_unique<Material>(shader);
  copy->type = type;
  copy->keywords = keywords;
  // Values set by code come along because the block is copied, not the maps. The maps of the copy
  // stay empty, and the flag marks its block as filled.
  copy->values = Values();
  copy->valuesAreRead = true;
  return copy;
}

PropertyBlock& Material::Changeable() {
  // The maps are read once; a later change to them no longer reaches the block. A name in several
  // maps keeps the kind that is read last.
  if (!valuesAreRead) {
    valuesAreRead = true;
    for (const auto& [name, value] : numbers) values.SetFloat(name, value);
    for (const auto& [name, value] : vectors) values.SetVector(name, value);
    for (const auto& [name, value] : colors) values.SetColor(name, value);
    for (const auto& [name, value] : textures) values.SetTexture(name, value);
  }
  return values;
}

// "_MainTex" becomes "_MainTex_ST", whose x and y are the scale and z and w the offset. The empty
// name stays empty, so that writes to it are still swallowed.
static PropertyName LaidOn(PropertyName texture) {
  return texture.Text().empty() ? "" : texture.Text() + "_ST";
}

void Material::SetTextureScale(PropertyName name, Vector2 scale) {
  // An unset vector would read as zeros, so scale 1 and offset 0 are given here.
  Vector4 laidOn = Values().Has(LaidOn(name)) ? GetVector(LaidOn(name)) : Vector4{1, 1, 0, 0};
  SetVector(LaidOn(name), {scale.x, scale.y, laidOn.z, laidOn.w});
}

void Material::SetTextureOffset(PropertyName name, Vector2 offset) {
  Vector4 laidOn = Values().Has(LaidOn(name)) ? GetVector(LaidOn(name)) : Vector4{1, 1, 0, 0};
  SetVector(LaidOn(name), {laidOn.x, laidOn.y, offset.x, offset.y});
}

bool Material::BuildsOn(std::string_view shaderName) const {
  return shader == shaderName || std::ranges::count(GetShader().includes, shaderName) > 0;
}

void Material::SetKeyword(std::string_view keyword, bool on) {
  if (HasKeyword(keyword) == on) return;
  if (on) {
    keywords.emplace_back(keyword);
  } else {
    std::erase(keywords, keyword);
  }
  // Makes GetShader gather the keyword bits anew.
  foundShader = nullptr;
}

bool Material::HasKeyword(std::string_view keyword) const {
  return std::ranges::find(keywords, keyword) != keywords.end();
}

const Shader& Material::GetShader() const {
  if (!foundShader) {
    foundShader = &Shader::Find(shader);
    keywordBits = 0;
    for (const std::string& keyword : keywords) keywordBits |= Shader::KeywordBit(keyword);
  }
  return *foundShader;
}

uint64_t Material::KeywordBits() const {
  // Called for its side effect: it fills keywordBits.
  GetShader();
  return keywordBits;
}

}  // namespace engine
