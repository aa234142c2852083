/*
 * Turns shader sources, written line by line in GLSL with a few words of its own, into programs on
 * the graphics card. Find reads a source once and keeps the result; Read sorts its lines into
 * code, passes and properties, and ReadValue gives each property its place among the packed
 * values. Pack then fills those places from a block, a material or the global values, in that
 * order. GetProgram compiles a pass at its first use in each graphics connection, and PrepareNext
 * does so ahead of time, one program per call.
 */
#include "engine/render/internal/Shader.h"

#include <algorithm>
#include <optional>
#include <set>
#include <sstream>

#include "engine/base/Log.h"
#include "engine/render/Screen.h"
#include "engine/render/Texture.h"
#include "engine/render/internal/DrawList.h"
#include "engine/scene/Content.h"
#include "engine/scene/TextFile.h"
#include "engine/time/FrameLoop.h"

namespace engine {
namespace {

/// The numbers of lights that a frequent pass is compiled for.
constexpr int lightSlots[] = {0, 1, 2, 3, 5, 8};

constexpr std::string_view folder = "shaders/", ending = ".shader";

// Made at first use, so Define works even while global objects of other files are being
// constructed. Only the pointer is kept, so the source text must outlive the map.
std::map<std::string, const char*>& BuiltIn() {
  static std::map<std::string, const char*> sources;
  return sources;
}

// A file in the content folder wins over a built-in source of the same name. If reading it fails,
// the error is logged and the built-in one serves.
std::optional<std::string> SourceOf(const std::string& name) {
  const std::string path = std::string(folder) + name + std::string(ending);
  try {
    if (!Content::Find(path).empty()) return Content::ReadFile(path);
  } catch (const ContentError& error) {
    Log::Error(error.what());
  }
  if (auto found = BuiltIn().find(name); found != BuiltIn().end()) return found->second;
  return {};
}

std::vector<std::string>& KeywordNames() {
  static std::vector<std::string> names;
  return names;
}

uint64_t globalKeywords = 0;

const Texture& OneTexel(Color32 color) {
  auto* texture = new Texture(1, 1, color);  // lives as long as the program
  texture->isPremultiplied = true;
  return *texture;
}
const Texture& Black() {
  static const Texture& texture = OneTexel({0, 0, 0, 255});
  return texture;
}
const Texture& Nothing() {
  static const Texture& texture = OneTexel({0, 0, 0, 0});
  return texture;
}

// Takes the first word off the line and leaves the rest, so repeated calls walk through it; an
// empty word means the end.
std::string_view Word(std::string_view& line) {
  size_t start = std::min(line.find_first_not_of(" \t"), line.size());
  size_t end = std::min(line.find_first_of(" \t", start), line.size());
  std::string_view word = line.substr(start, end - start);
  line.remove_prefix(end);
  return word;
}

// The words white and black win over numbers, wherever they stand in the text. Numbers that are
// missing keep what a new Vector4 holds.
Vector4 NumbersIn(std::string_view text) {
  if (text.find("white") != text.npos) return {1, 1, 1, 1};
  if (text.find("black") != text.npos) return {0, 0, 0, 1};
  std::istringstream numbers{std::string(text)};
  Vector4 value;
  numbers >> value.x >> value.y >> value.z >> value.w;
  return value;
}

}  // namespace

const Texture& Shader::White() {
  static const Texture& texture = OneTexel({255, 255, 255, 255});
  return texture;
}

void Shader::Define(const std::string& name, const char* source) { BuiltIn()[name] = source; }

// Bits are handed out in the order in which keywords are first asked for, so they can differ from
// run to run and must not be stored. The 0 for one too many matches no set of bits.
uint64_t Shader::KeywordBit(std::string_view keyword) {
  std::vector<std::string>& names = KeywordNames();
  size_t at = 0;
  while (at < names.size() && names[at] != keyword) ++at;
  if (at == names.size()) names.emplace_back(keyword);
  if (at >= 60) {
    Log::Error("more than 60 shader keywords; " + std::string(keyword) + " does nothing");
    return 0;
  }
  return uint64_t(1) << at;
}

void Shader::SetGlobalKeywords(uint64_t bits) { globalKeywords = bits; }
uint64_t Shader::GlobalKeywords() { return globalKeywords; }

// A missing shader is read from Sprite and kept under the name asked for, so the error comes only
// once. One without a pass is started afresh, as Read adds to what is there; IsSolid and
// GetProgram need at least one pass. Entries are never removed, so the reference stays valid.
const Shader& Shader::Find(const std::string& name) {
  static std::map<std::string, std::unique_ptr<Shader>> shaders;
  if (const auto known = shaders.find(name); known != shaders.end()) return *known->second;
  auto shader = std::make_unique<Shader>();
  shader->name = name;
  const std::optional<std::string> source = SourceOf(name);
  if (!source) Log::Error("there is no shader content/shaders/" + name + ".shader");
  shader->Read(source ? *source : *SourceOf("Sprite"));
  if (shader->passes.empty()) {
    Log::Error("the shader content/shaders/" + name + ".shader has no pass");
    shader = std::make_unique<Shader>();
    shader->name = name;
    shader->Read(BuiltIn().at("Sprite"));
  }
  return *(shaders[name] = std::move(shader));
}

// The first word decides what a line is; one that fits nothing is GLSL and goes to the code of the
// latest pass, or to the common code before the first. Inside a vertex block only vertex and end
// are special. Each block gets its own braces, so its local names do not clash with another's.
void Shader::Read(const std::string& source, bool isIncluded) {
  std::istringstream lines(source);
  bool isInVertexCode = false;
  for (std::string line; std::getline(lines, line);) {
    std::string_view rest = std::string_view(line).substr(0, line.find("//"));
    std::string_view word = Word(rest);
    if (word == "vertex" || word == "end") {
      isInVertexCode = word == "vertex";
      vertexCode += isInVertexCode ? "{\n" : "}\n";
    } else if (isInVertexCode) {
      vertexCode += line + "\n";
    } else if (word == "carry") {
      for (word = Word(rest); !word.empty(); word = Word(rest)) carried.emplace_back(word);
    } else if (word == "opacity") {
      for (word = Word(rest); !word.empty(); word = Word(rest)) {
        // Only properties declared further up are found. The place noted is that of a single
        // number or of a vector's fourth component: a vector at 4 gives 7.
        for (const Property& property : properties)
          if (property.name == PropertyName(word))
            opacities.push_back(property.at + (property.kind == Kind::Float ? 0 : 3));
      }
    } else if (word == "property") {
      std::string_view kind = Word(rest);
      ReadValue(kind, rest, false);
    } else if (word == "global") {
      std::string_view kind = Word(rest);
      ReadValue(kind, rest, true);
    } else if (word == "texture" && rest.find('(') == rest.npos) {
      ReadValue("texture", rest, false);
    } else if (word == "keyword") {
      keywordNames.emplace_back(Word(rest));
      keywords |= KeywordBit(keywordNames.back());
    } else if (word == "include") {
      std::string other(Word(rest));
      if (const std::optional<std::string> included = SourceOf(other)) {
        includes.push_back(other);
        Read(*included, true);
      } else {
        Log::Error("the shader " + name + " includes " + other + ", which does not exist");
      }
    } else if (word == "pass") {
      // Of an included source only what stands above its first pass is used, so a complete shader
      // can be included for its functions.
      if (isIncluded) return;
      Pass& pass = passes.emplace_back();
      for (word = Word(rest); !word.empty(); word = Word(rest)) {
        if (word == "add") pass.blend = gpu::Blend::Add;
        if (word == "multiply") pass.blend = gpu::Blend::Multiply;
        if (word == "none") pass.blend = gpu::Blend::None;
        if (word == "depth") pass.depth = true;
        if (word == "tight") pass.isTight = true;
        if (word == "solid") pass.isSolid = true;
        if (word == "frequent") pass.isFrequent = true;
        if (word == "batched") pass.isBatched = true;
      }
    } else {
      (passes.empty() ? common : passes.back().code) += line + "\n";
    }
    if (line.find("_MainTex_TexelSize") != line.npos) needsTexelSize = true;
  }
}

// Reads the name, the value used when nobody sets one, and perhaps the word second with another
// name. The rest is cut off at that word, so the default must stand before it.
void Shader::ReadValue(std::string_view kindName, std::string_view rest, bool isGlobal) {
  std::string text(Word(rest));
  int number = PropertyName(text), second = number;
  if (size_t at = rest.find("second "); at != rest.npos) {
    std::string_view other = rest.substr(at + 7);
    second = PropertyName(Word(other));
    rest = rest.substr(0, at);
  }
  if (kindName == "texture") {
    auto* otherwise = rest.find("black") != rest.npos   ? &Black
                      : rest.find("clear") != rest.npos ? &Nothing
                                                        : &White;
    textures.push_back({text, number, second, isGlobal, otherwise});
    return;
  }
  Kind kind = kindName == "float" ? Kind::Float : kindName == "matrix" ? Kind::Matrix : Kind::Vector;
  if (isGlobal) {
    globals.push_back({text, number, second, kind});
    return;
  }
  Property property{number, second, kind, 0, NumbersIn(rest)};
  if (kind == Kind::Float) {
    // Single numbers share groups of four; the first group is theirs.
    if (numberCount > 0 && numberCount % 4 == 0) numberGroup = valueCount++;
    // Places count floats, groups count vectors of four. If three groups are taken when the fifth
    // single number comes, it opens group 3 and lands at 12, the sixth at 13.
    property.at = numberGroup * 4 + numberCount % 4;
    ++numberCount;
  } else {
    property.at = valueCount * 4;
    valueCount += kind == Kind::Matrix ? 3 : 1;
  }
  properties.push_back(property);
}

// Versions alone are compared, so blocks with different values must have different ones, and 0
// must stand for no block. The global version is noted only if a value came from there; otherwise
// global changes cause no packing.
void Shader::Pack(PackedValues& into, const PropertyBlock* block, const PropertyBlock& material,
                  bool second) const {
  const PropertyBlock& global = GlobalShading::Values();
  uint32_t blockVersion = block ? block->Version() : 0;
  // Global values change in every frame, mostly those that only `global` lines read.
  if (into.shader == this && into.block == blockVersion && into.material == material.Version() &&
      into.second == second && (into.global == 0 || into.global == global.Version()))
    return;
  into.shader = this;
  into.block = blockVersion;
  into.material = material.Version();
  into.second = second;
  into.global = 0;
  into.values.assign(size_t(valueCount), {});
  float* numbers = &into.values[0].x;
  for (const Property& property : properties) {
    int name = second ? property.second : property.name;
    const PropertyBlock* owner = block;
    const PropertyBlock::Entry* entry = block ? block->Find(name) : nullptr;
    if (!entry) entry = (owner = &material)->Find(name);
    if (!entry) {
      entry = (owner = &global)->Find(name);
      if (entry) into.global = global.Version();
    }
    float* to = numbers + property.at;
    if (property.kind == Kind::Float) {
      *to = entry ? entry->value.x : property.otherwise.x;
    } else if (property.kind == Kind::Vector) {
      Vector4 value = entry ? entry->value : property.otherwise;
      to[0] = value.x, to[1] = value.y, to[2] = value.z, to[3] = value.w;
    } else {
      Matrix matrix =
          entry && entry->kind == PropertyBlock::Kind::Matrix ? owner->MatrixOf(*entry) : Matrix{};
      // The matrix is stored by columns and packed by rows without its last one, so m[12], the
      // shift along x, lands in the fourth float.
      for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column) to[row * 4 + column] = matrix.m[column * 4 + row];
    }
  }
}

// An entry whose texture is null is passed over, so the next owner in line can still supply one.
Ref<Texture> Shader::FindTexture(int name, const PropertyBlock* block, const PropertyBlock& material) const {
  for (const PropertyBlock* owner : {block, &material, &GlobalShading::Values()}) {
    const PropertyBlock::Entry* entry = owner ? owner->Find(name) : nullptr;
    if (entry && entry->kind == PropertyBlock::Kind::Texture && owner->TextureOf(*entry))
      return owner->TextureOf(*entry);
  }
  return nullptr;
}

// The values must have been packed by this shader, as opacities are places among them. One opacity
// below 1 is enough to say no.
bool Shader::IsSolid(const PackedValues& packed) const {
  const float* numbers = &packed.values[0].x;
  return passes[0].isSolid && std::ranges::all_of(opacities, [&](int at) { return numbers[at] >= 1; });
}

// Rounds the number of lights up to the next slot to keep programs few: 4 gives 5, 6 gives 8. In a
// frequent pass it must not exceed 8, the last slot.
Shader::Variant Shader::VariantFor(size_t pass, int textureCount, int lightCount) const {
  if (textureCount > 1 || !passes[pass].isFrequent) return {.hasManyTextures = textureCount > 1};
  return {.lights = *std::ranges::lower_bound(lightSlots, lightCount)};
}

// The set drops duplicates: a frequent pass has six variants here, while in any other all slots
// lead to the same one.
std::vector<Shader::Variant> Shader::Variants(size_t pass) const {
  std::set<Variant> variants;
  for (const int lights : lightSlots) variants.insert(VariantFor(pass, 1, lights));
  if (passes[pass].isBatched) variants.insert(VariantFor(pass, gpu::mainTextures, 0));
  return {variants.begin(), variants.end()};
}

// Programs of a former connection are forgotten, as their handles mean nothing in the new one. The
// entry is made before compiling, so a failure is also kept and not tried and logged again at each
// call.
const Shader::Program& Shader::GetProgram(size_t pass, Variant variant) const {
  if (context != gpu::Context()) {
    programs.clear();
    context = gpu::Context();
  }
  pass = std::min(pass, passes.size() - 1);
  auto [found, isNew] = programs.try_emplace({pass, variant});
  Program& program = found->second;
  if (!isNew) return program;
  std::string error;
  program.name = gpu::MakeProgram(VertexCode(passes[pass]), FragmentCode(passes[pass], variant), error);
  if (!program.name && gpu::Context()) {
    Log::Error("the shader " + name + " does not compile: " + error);
    Pass broken = passes[pass];
    // Magenta stands in for a pass that does not compile. The plain shader brings none of this
    // one's common or vertex code, where the error may be.
    broken.code = "vec4 Paint() { return vec4(1.0, 0.0, 1.0, 1.0); }\n";
    Shader plain;
    program.name = gpu::MakeProgram(plain.VertexCode(broken), plain.FragmentCode(broken, variant), error);
  }
  auto find = [&](const std::string& uniform) { return gpu::FindUniform(program.name, uniform.c_str()); };
  program.keywords = find("_Keywords");
  program.view = find("_View");
  program.eye = find("_Eye");
  program.lights = find("_Lights");
  program.lightColors = find("_LightColors");
  program.lightCount = find("_LightCount");
  program.ambient = find("_Ambient");
  program.lightRooms = find("_LightRooms");
  program.focusPlane = find("_FocusPlane");
  program.focusBlur = find("_FocusBlur");
  program.texelSize = find("_MainTex_TexelSize");
  // A single number is looked up with an underscore after its name, so a float global called _Fog
  // is found as _Fog_.
  for (const Global& global : globals)
    program.globals.push_back(find(global.text + (global.kind == Kind::Float ? "_" : "")));
  // Uniforms are set on the program in use, so this must come first. Texture units stay with the
  // program and need setting only once; the third of the other textures gets unit 11.
  gpu::UseProgram(program.name);
  for (int i = 0; i < gpu::mainTextures; ++i) gpu::SetInt(find("_MainTex" + std::to_string(i)), i);
  gpu::SetInt(find("_Values"), gpu::valuesUnit);
  for (size_t i = 0; i < textures.size(); ++i)
    gpu::SetInt(find(textures[i].text), gpu::firstOtherUnit + int(i));
  return program;
}

// Translates the bits shared by all shaders into this one's own numbering: bit 0 is for second,
// its first keyword is 2, its next 4. The program must be in use.
void Shader::UseKeywords(const Program& program, uint64_t bits, bool second) const {
  int known = second ? 1 : 0;
  for (size_t i = 0; i < keywordNames.size(); ++i)
    if (bits & KeywordBit(keywordNames[i])) known |= 2 << i;
  gpu::SetInt(program.keywords, known);
}

// --- Preparing

namespace {

struct Preparation {
  std::vector<std::string> names;
  size_t next = 0;
  int context = 0;
} preparation;

AtStage prepare(Stage::Deliveries, [] {
  if (Screen::IsWatched()) Shader::PrepareNext();
});

}  // namespace

// True when it compiled something, so there may be more to do. The position stays on that shader,
// and the next call skips what it already has. A new connection starts again from the first name.
bool Shader::PrepareNext() {
  if (!gpu::Context()) return false;
  auto& all = preparation;
  if (all.context != gpu::Context()) all.next = 0, all.context = gpu::Context();
  if (all.names.empty()) {
    for (const auto& [name, source] : BuiltIn()) all.names.push_back(name);
    for (const std::string& path : Content::List(".shader")) {
      // Cuts by length, so shaders/Glow.shader becomes Glow; the path must begin with that folder.
      const std::string name = path.substr(folder.size(), path.size() - folder.size() - ending.size());
      // A source without a pass is there to be included, and Find would log an error for it.
      const bool isOnlyPartOfOthers = SourceOf(name).value_or("").find("\npass") == std::string::npos;
      if (!isOnlyPartOfOthers) all.names.push_back(name);
    }
  }
  for (; all.next < all.names.size(); ++all.next) {
    const Shader& shader = Shader::Find(all.names[all.next]);
    for (size_t pass = 0; pass < shader.passes.size(); ++pass) {
      for (const Shader::Variant variant : shader.Variants(pass)) {
        if (shader.HasProgram(pass, variant)) continue;
        shader.GetProgram(pass, variant);
        return true;
      }
    }
    // Reached once per round, after the last shader has all its programs; later calls no longer
    // enter the loop.
    if (all.next + 1 == all.names.size()) gpu::ReleaseCompiler();
  }
  return false;
}

// The connection is compared too, since programs of a former one stay in the map until GetProgram
// clears it.
bool Shader::HasProgram(size_t pass, Variant variant) const {
  return context == gpu::Context() && programs.contains({pass, variant});
}

}  // namespace engine
