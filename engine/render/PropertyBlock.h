#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Matrix.h"
#include "engine/object/Ref.h"

namespace engine {

class Texture;

/// The name of a shader's property as a small number. Keep it in a static where it is used often:
///     static const PropertyName fogStrength("_FogStrength");
/// Number 0, the empty name, swallows writes and reads as nothing.
class PropertyName {
 public:
  constexpr PropertyName(int number = 0) : number(number) {}
  PropertyName(const char* name) : PropertyName(std::string_view(name)) {}
  PropertyName(const std::string& name) : PropertyName(std::string_view(name)) {}
  PropertyName(std::string_view name);

  constexpr operator int() const { return number; }
  const std::string& Text() const;

 private:
  int number;
};

/// Values for the properties of a shader. A renderer has one of its own, which is fetched, changed and handed
/// back:
///     renderer->GetPropertyBlock(block);
///     block.SetFloat("_Opacity", 0.5f);
///     renderer->SetPropertyBlock(block);
/// A renderer's value goes before the material's, and that before the global one.
class PropertyBlock {
 public:
  void SetFloat(PropertyName name, float value) { Set(name, Kind::Number, {value, 0, 0, 0}); }
  void SetVector(PropertyName name, Vector4 value) { Set(name, Kind::Vector, value); }
  void SetColor(PropertyName name, Color value) {
    Set(name, Kind::Vector, {value.r, value.g, value.b, value.a});
  }
  void SetMatrix(PropertyName name, const Matrix& value);
  /// A texture that is gone counts as not set; so does none.
  void SetTexture(PropertyName name, Ref<Texture> value);

  bool Has(PropertyName name) const;
  /// What is not set reads as 0, white, the unit matrix and none.
  float GetFloat(PropertyName name) const;
  Vector4 GetVector(PropertyName name) const;
  Color GetColor(PropertyName name) const;
  Matrix GetMatrix(PropertyName name) const;
  Ref<Texture> GetTexture(PropertyName name) const;

  void Remove(PropertyName name);
  void Clear();
  bool IsEmpty() const { return entries.empty(); }

  enum class Kind : uint8_t { Number, Vector, Matrix, Texture };
  struct Entry {
    int name;
    Kind kind;
    uint16_t place;  ///< of a matrix or texture in its own list
    Vector4 value;
  };
  /// Null for what is not set.
  const Entry* Find(int name) const;
  const Matrix& MatrixOf(const Entry& entry) const { return matrices[entry.place]; }
  const Ref<Texture>& TextureOf(const Entry& entry) const { return textures[entry.place]; }
  /// Another number after every change.
  uint32_t Version() const { return version; }

 private:
  Entry* Set(int name, Kind kind, Vector4 value);

  std::vector<Entry> entries;  ///< by name
  std::vector<Matrix> matrices;
  std::vector<Ref<Texture>> textures;
  uint32_t version = 0;
};

/// Values and keywords that count for all materials which do not set their own.
struct GlobalShading {
  static void SetFloat(PropertyName name, float value);
  static void SetVector(PropertyName name, Vector4 value);
  static void SetColor(PropertyName name, Color value);
  static void SetMatrix(PropertyName name, const Matrix& value);
  static void SetTexture(PropertyName name, Ref<Texture> value);
  static void SetKeyword(std::string_view keyword, bool on);
  static bool HasKeyword(std::string_view keyword);
  static const PropertyBlock& Values();
};

}  // namespace engine
