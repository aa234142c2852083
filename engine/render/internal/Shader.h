#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/render/PropertyBlock.h"
#include "engine/render/internal/GraphicsDevice.h"

namespace engine {

class PackedValues;
class Texture;

/// How surfaces are painted: a text file below content/shaders, named by its path without ending, or a
/// built-in one.
///
///     property float _Opacity 1 second _AV_Opacity    // a value of its own for each renderer; in the second
///     variant property color _ColorTint white                 // it is read from the other name property
///     vector _Params 0 0 1 1 property matrix COLOR_TRANSFORM_HSV             // its upper three rows texture
///     _MaskTex white                          // white, black or clear where none is set global vector
///     _GF_Params_Normal                 // from GlobalShading alone; may change in every frame keyword GF //
///     known to the code as GF where material or game switched it on include Sprite // the part before the
///     first pass of another shader pass alpha                                      // or add, multiply,
///     none; "depth" behind it hides what is behind vec4 Paint() { return MainTexture(uv) * _Opacity; }
///
/// Paint answers a colour that is multiplied with its opacity. It can read `uv`, `tint` (the vertex colour),
/// `place` (in the world), MainTexture(uv), _MainTex_TexelSize (1 / width, 1 / height, width, height) and, in
/// the second variant, the keyword SECOND. What Light(place) answers is the light that falls there.
class Shader {
 public:
  enum class Kind : uint8_t { Float, Vector, Matrix };
  struct Property {
    int name, second;
    Kind kind;
    int at;  ///< of its first number, counted in numbers
    Vector4 otherwise;
  };
  struct OtherTexture {
    std::string text;
    int name, second;
    bool isGlobal;
    const Texture& (*otherwise)();
  };
  struct Global {
    std::string text;
    int name, second;
    Kind kind;
  };
  struct Pass {
    gpu::Blend blend = gpu::Blend::Alpha;
    bool depth = false;
    std::string code;
  };
  /// A pass as the card has it.
  struct Program {
    gpu::Handle name = 0;
    int keywords = -1, view = -1, eye = -1, lights = -1, lightColors = -1, lightCount = -1, ambient = -1,
        depth = -1, texelSize = -1;
    std::vector<int> globals;
  };
  /// What a program is made for.
  enum Choice : int { ManyTextures = 1, DepthPicture = 2 };

  /// Never fails: a missing or broken one is logged and paints like "Sprite".
  static const Shader& Find(const std::string& name);
  static const Texture& White();
  /// A shader that comes with the code.
  static void Define(const std::string& name, const char* source);
  static uint64_t KeywordBit(std::string_view keyword);
  static void SetGlobalKeywords(uint64_t bits);
  static uint64_t GlobalKeywords();

  /// The values of all properties for a renderer: its own, else the material's, else the global ones.
  void Pack(PackedValues& into, const PropertyBlock* block, const PropertyBlock& material, bool second) const;
  Ref<Texture> FindTexture(int name, const PropertyBlock* block, const PropertyBlock& material) const;
  const Program& GetProgram(size_t pass, int choices) const;
  bool HasProgram(size_t pass, int choices) const;
  /// Switches on what of a set of keywords its code knows.
  void UseKeywords(const Program& program, uint64_t bits, bool second) const;

  /// Each program takes a while to make. They are made one in each frame from the start on, before they are
  /// needed; those for pictures of depth once somebody wants such.
  static void PrepareDepthPictures();

  std::string name;
  std::vector<Property> properties;
  std::vector<OtherTexture> textures;
  std::vector<Global> globals;
  std::vector<Pass> passes;
  uint64_t keywords = 0;  ///< that its code asks for
  int valueCount = 1;     ///< groups of four numbers
  bool needsTexelSize = false;

 private:
  void Read(const std::string& source, bool isIncluded = false);
  void ReadValue(std::string_view kind, std::string_view rest, bool isGlobal);
  std::string FragmentCode(const Pass& pass, int choices) const;
  std::string VertexCode() const;

  std::string common;
  std::vector<std::string> keywordNames;
  int numberCount = 0, numberGroup = 0;  ///< of the single numbers, which are packed by fours
  mutable std::map<std::pair<size_t, int>, Program> programs;
  mutable int context = 0;
};

}  // namespace engine
