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
///     property float _Opacity 1 second _AV_Opacity   // each renderer's own; the second variant reads the other name
///     property color _ColorTint white
///     property vector _Params 0 0 1 1
///     property matrix _Transform                     // its upper three rows
///     texture _MaskTex white                         // white, black or clear where none is set
///     global vector _Time                            // from GlobalShading alone; may change in every frame
///     keyword FOG                                    // true where the material or the game switched it on
///     opacity _Opacity _ColorTint                    // a `solid` pass hides nothing while one of these is below 1
///     carry fog                                      // a vec4 that is worked out once for each triangle …
///     vertex                                         // … by the lines up to `end`
///     end
///     include Sprite                                 // what stands before the first pass of another shader
///     pass alpha                                     // or add, multiply, none
///     vec4 Paint() { return MainTexture(uv) * _Opacity; }
///
/// Behind `pass` may stand: `depth` (it is tested and written), `tight` (it paints nothing where the picture is
/// clear), `solid` (it hides what is behind where the picture is opaque), `frequent` (it fills much of the screen,
/// and is compiled for several numbers of lights), `batched` (one call draws from several atlas pages; like
/// `frequent`, that takes more programs, and a driver keeps about a megabyte for each).
///
/// Paint answers a colour that is multiplied with its opacity. It can read `uv`, `tint` (the vertex colour),
/// `place` (in the world), MainTexture(uv), _MainTex_TexelSize (1 / width, 1 / height, width, height) and, in
/// the second variant, the keyword SECOND. Light(place) is the light that falls there: _Ambient, and
/// LightOf(i, place) for each i below LIGHTS.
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
    bool depth = false, isTight = false, isSolid = false, isFrequent = false, isBatched = false;
    std::string code;
  };
  /// A pass as the card has it.
  struct Program {
    gpu::Handle name = 0;
    int keywords = -1, view = -1, eye = -1, lights = -1, lightColors = -1, lightRooms = -1, lightCount = -1,
        ambient = -1, focusPlane = -1, focusBlur = -1, texelSize = -1;
    std::vector<int> globals;
  };
  /// What a program is made for.
  struct Variant {
    bool hasManyTextures = false;
    int lights = -1;  ///< that it adds up, used or not; below 0, as many as there are

    auto operator<=>(const Variant&) const = default;
  };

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
  /// With these values its first pass hides what lies behind opaque texels.
  bool IsSolid(const PackedValues& packed) const;
  Variant VariantFor(size_t pass, int textureCount, int lightCount) const;
  /// All that VariantFor can answer.
  std::vector<Variant> Variants(size_t pass) const;
  /// Each takes a while to make. They are made one in each frame from the start on, before they are needed.
  const Program& GetProgram(size_t pass, Variant variant) const;
  bool HasProgram(size_t pass, Variant variant) const;
  /// Makes one that is missing, of any shader. False when all are there.
  static bool PrepareNext();
  /// Switches on what of a set of keywords its code knows.
  void UseKeywords(const Program& program, uint64_t bits, bool second) const;

  std::string name;
  std::vector<std::string> includes;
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
  /// Which groups of values reach the pixels with the triangle; the others are fetched where they are read.
  std::vector<bool> CarriedGroups(const Pass& pass) const;
  std::string Declarations(const Pass& pass, std::string_view direction) const;
  std::string VertexCode(const Pass& pass) const;
  std::string FragmentCode(const Pass& pass, Variant variant) const;

  std::string common, vertexCode;
  std::vector<std::string> carried;
  std::vector<int> opacities;  ///< where they lie among the values, counted in numbers
  std::vector<std::string> keywordNames;
  int numberCount = 0, numberGroup = 0;  ///< of the single numbers, which are packed by fours
  mutable std::map<std::pair<size_t, Variant>, Program> programs;
  mutable int context = 0;
};

}  // namespace engine
