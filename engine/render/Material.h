#pragma once

#include <map>
#include <memory>

#include "engine/object/TypeTable.h"
#include "engine/render/PropertyBlock.h"
#include "engine/render/Texture.h"

namespace engine {

class Shader;

/// A shader with values for its properties. Shared by many renderers; what differs between them stands in
/// their property blocks. Each material has a second variant, which a camera can ask for
/// (Camera::secondVariant).
class Material : public Asset {
 public:
  // As written in a material's file.
  std::string shader = "Sprite";  ///< the name of a file below content/shaders, or a built-in one
  std::vector<std::string> keywords;
  std::map<std::string, float> numbers;
  std::map<std::string, Vector4> vectors;
  std::map<std::string, Color> colors;
  std::map<std::string, Ref<Texture>> textures;

  Material() = default;
  explicit Material(std::string_view shader) : shader(shader) {}
  /// A copy of one's own, with its present values.
  std::unique_ptr<Material> Clone() const;

  void SetFloat(PropertyName name, float value) { Changeable().SetFloat(name, value); }
  void SetVector(PropertyName name, Vector4 value) { Changeable().SetVector(name, value); }
  void SetColor(PropertyName name, Color value) { Changeable().SetColor(name, value); }
  void SetMatrix(PropertyName name, const Matrix& value) { Changeable().SetMatrix(name, value); }
  void SetTexture(PropertyName name, Ref<Texture> value) { Changeable().SetTexture(name, value); }
  /// How the texture of that name is laid on.
  void SetTextureScale(PropertyName name, Vector2 scale);
  void SetTextureOffset(PropertyName name, Vector2 offset);
  float GetFloat(PropertyName name) const { return Values().GetFloat(name); }
  Vector4 GetVector(PropertyName name) const { return Values().GetVector(name); }
  Color GetColor(PropertyName name) const { return Values().GetColor(name); }
  Ref<Texture> GetTexture(PropertyName name) const { return Values().GetTexture(name); }

  /// Its shader is this one, or includes it.
  bool BuildsOn(std::string_view shaderName) const;
  void SetKeyword(std::string_view keyword, bool on);
  bool HasKeyword(std::string_view keyword) const;

  const PropertyBlock& Values() const { return const_cast<Material*>(this)->Changeable(); }
  const Shader& GetShader() const;
  uint64_t KeywordBits() const;

  /// The plain one of sprites.
  static Material& Default();

 private:
  PropertyBlock& Changeable();

  PropertyBlock values;
  bool valuesAreRead = false;
  mutable const Shader* foundShader = nullptr;
  mutable uint64_t keywordBits = 0;
};

}  // namespace engine
