#include "engine/render/internal/Shader.h"

#include <algorithm>
#include <fstream>
#include <sstream>

#include "engine/base/Log.h"
#include "engine/render/Texture.h"
#include "engine/render/internal/DrawList.h"
#include "engine/scene/Content.h"
#include "engine/time/FrameLoop.h"

namespace engine {
namespace {

/// Groups of values that reach the pixels with the triangle; the others are fetched for each pixel.
constexpr int carriedValues = 8;

constexpr std::string_view folder = "shaders/", ending = ".shader";

std::map<std::string, const char*>& BuiltIn() {
  static std::map<std::string, const char*> sources;
  return sources;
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

std::string_view Word(std::string_view& line) {
  size_t start = std::min(line.find_first_not_of(" \t"), line.size());
  size_t end = std::min(line.find_first_of(" \t", start), line.size());
  std::string_view word = line.substr(start, end - start);
  line.remove_prefix(end);
  return word;
}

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

const Shader& Shader::Find(const std::string& name) {
  static std::map<std::string, std::unique_ptr<Shader>> shaders;
  std::unique_ptr<Shader>& shader = shaders[name];
  if (shader) return *shader;
  shader = std::make_unique<Shader>();
  shader->name = name;
  if (auto source = BuiltIn().find(name); source != BuiltIn().end()) {
    shader->Read(source->second);
  } else if (std::ifstream file(Content::Find(std::string(folder) + name + std::string(ending))); file) {
    shader->Read({std::istreambuf_iterator<char>(file), {}});
  } else {
    Log::Error("there is no shader content/shaders/" + name + ".shader");
    shader->Read(BuiltIn().at("Sprite"));
  }
  return *shader;
}

void Shader::Read(const std::string& source, bool isIncluded) {
  std::istringstream lines(source);
  for (std::string line; std::getline(lines, line);) {
    std::string_view rest = std::string_view(line).substr(0, line.find("//"));
    std::string_view word = Word(rest);
    if (word == "property") {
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
      if (auto found = BuiltIn().find(other); found != BuiltIn().end()) {
        Read(found->second, true);
      } else if (std::ifstream file(Content::Find(std::string(folder) + other + std::string(ending))); file) {
        Read({std::istreambuf_iterator<char>(file), {}}, true);
      } else {
        Log::Error("the shader " + name + " includes " + other + ", which does not exist");
      }
    } else if (word == "pass") {
      if (isIncluded) return;
      Pass& pass = passes.emplace_back();
      for (word = Word(rest); !word.empty(); word = Word(rest)) {
        if (word == "add") pass.blend = gpu::Blend::Add;
        if (word == "multiply") pass.blend = gpu::Blend::Multiply;
        if (word == "none") pass.blend = gpu::Blend::None;
        if (word == "depth") pass.depth = true;
      }
    } else {
      (passes.empty() ? common : passes.back().code) += line + "\n";
    }
    if (line.find("_MainTex_TexelSize") != line.npos) needsTexelSize = true;
  }
}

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
    property.at = numberGroup * 4 + numberCount % 4;
    ++numberCount;
  } else {
    property.at = valueCount * 4;
    valueCount += kind == Kind::Matrix ? 3 : 1;
  }
  properties.push_back(property);
}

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
      for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column) to[row * 4 + column] = matrix.m[column * 4 + row];
    }
  }
}

Ref<Texture> Shader::FindTexture(int name, const PropertyBlock* block, const PropertyBlock& material) const {
  for (const PropertyBlock* owner : {block, &material, &GlobalShading::Values()}) {
    const PropertyBlock::Entry* entry = owner ? owner->Find(name) : nullptr;
    if (entry && entry->kind == PropertyBlock::Kind::Texture && owner->TextureOf(*entry))
      return owner->TextureOf(*entry);
  }
  return nullptr;
}

std::string Shader::VertexCode() const {
  std::ostringstream code;
  code << R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
layout(location = 0) in vec3 givenPlace;
layout(location = 1) in vec2 givenUv;
layout(location = 2) in vec4 givenTint;
layout(location = 3) in uint givenValues;
uniform mat4 _View;
uniform vec4 _Eye;
uniform sampler2D _Values;
out vec3 place;
out vec2 uv;
out vec4 tint;
flat out uint marks;
)";
  int carried = std::min(valueCount, carriedValues);
  for (int i = 0; i < carried; ++i) code << "flat out vec4 values" << i << ";\n";
  code << R"(void main() {
  place = givenPlace;
  uv = givenUv;
  tint = givenTint;
  marks = givenValues;
  int first = int(givenValues & 0xFFFFFFu);
  gl_Position = _View * vec4(givenPlace - _Eye.xyz, 1.0);
)";
  for (int i = 0; i < carried; ++i)
    code << "  values" << i << " = texelFetch(_Values, ivec2((first + " << i << ") & 1023, (first + " << i
         << ") >> 10), 0);\n";
  code << "}\n";
  return code.str();
}

std::string Shader::FragmentCode(const Pass& pass, int choices) const {
  std::ostringstream code;
  code << "#version 300 es\nprecision highp float;\nprecision highp int;\nprecision highp sampler2D;\n";
  code << "uniform int _Keywords;\n#define SECOND ((_Keywords & 1) != 0)\n";
  for (size_t i = 0; i < keywordNames.size(); ++i)
    code << "#define " << keywordNames[i] << " ((_Keywords & " << (2 << i) << ") != 0)\n";
  code << "in vec3 place;\nin vec2 uv;\nin vec4 tint;\nflat in uint marks;\nuniform sampler2D _Values;\n";
  for (int i = 0; i < std::min(valueCount, carriedValues); ++i) code << "flat in vec4 values" << i << ";\n";
  code << R"(uniform vec4 _MainTex_TexelSize;
uniform vec4 _Lights[8];
uniform vec4 _LightColors[8];
uniform int _LightCount;
uniform vec4 _Ambient;
uniform vec4 _DepthPlane;
layout(location = 0) out vec4 paintedColor;
vec4 Value(int i) {
  int at = int(marks & 0xFFFFFFu) + i;
  return texelFetch(_Values, ivec2(at & 1023, at >> 10), 0);
}
vec3 Light(vec3 where) {
  vec3 sum = _Ambient.rgb;
  for (int i = 0; i < _LightCount; ++i) {
    vec3 way = _Lights[i].xyz - where;
    float near = 1.0 - min(dot(way, way) * _Lights[i].w, 1.0);
    sum += _LightColors[i].rgb * near * near;
  }
  return sum;
}
)";
  if (choices & DepthPicture) code << "layout(location = 1) out vec4 paintedDepth;\n";
  if (choices & ManyTextures) {
    code << "uniform sampler2D _MainTex0, _MainTex1, _MainTex2, _MainTex3, _MainTex4, _MainTex5, _MainTex6, "
            "_MainTex7;\n"
            "vec4 MainTexture(vec2 at) {\n  vec2 dx = dFdx(at), dy = dFdy(at);\n  vec4 c;\n"
            "  switch (int(marks >> 24) & 7) {\n";
    for (int i = 0; i < gpu::mainTextures; ++i)
      code << "    case " << i << ": c = textureGrad(_MainTex" << i << ", at, dx, dy); break;\n";
    code << "  }\n";
  } else {
    code << "uniform sampler2D _MainTex0;\nvec4 MainTexture(vec2 at) {\n  vec4 c = texture(_MainTex0, at);\n";
  }
  code << "  if ((marks & 0x8000000u) != 0u) c.rgb *= c.a;\n  return c;\n}\n";
  for (const OtherTexture& texture : textures) code << "uniform sampler2D " << texture.text << ";\n";
  for (const Global& global : globals)
    code << "uniform " << (global.kind == Kind::Matrix ? "mat4 " : "vec4 ") << global.text
         << (global.kind == Kind::Float ? "_;\n#define " + global.text + " " + global.text + "_.x\n" : ";\n");
  auto group = [](int at) {
    return at / 4 < carriedValues ? "values" + std::to_string(at / 4)
                                  : "Value(" + std::to_string(at / 4) + ")";
  };
  for (const Property& property : properties) {
    code << "#define " << PropertyName(property.name).Text() << " ";
    if (property.kind == Kind::Float) {
      code << group(property.at) << "."
           << "xyzw"[property.at % 4] << "\n";
    } else if (property.kind == Kind::Vector) {
      code << group(property.at) << "\n";
    } else {
      code << "transpose(mat4(" << group(property.at) << ", " << group(property.at + 4) << ", "
           << group(property.at + 8) << ", vec4(0.0, 0.0, 0.0, 1.0)))\n";
    }
  }
  code << common << pass.code << "\nvoid main() {\n  paintedColor = Paint();\n";
  if (choices & DepthPicture) {
    // Where colours are added or multiplied, the depth behind them stays.
    code << (pass.blend == gpu::Blend::Add ? "  paintedDepth = vec4(0.0);\n"
             : pass.blend == gpu::Blend::Multiply
                 ? "  paintedDepth = vec4(1.0);\n"
                 : "  float far = clamp(dot(_DepthPlane.xyz, place) + _DepthPlane.w, "
                   "0.0, 1.0);\n  paintedDepth = vec4(vec3(far * paintedColor.a), "
                   "paintedColor.a);\n");
  }
  code << "}\n";
  return code.str();
}

const Shader::Program& Shader::GetProgram(size_t pass, int choices) const {
  if (context != gpu::Context()) {
    programs.clear();
    context = gpu::Context();
  }
  pass = std::min(pass, passes.size() - 1);
  auto [found, isNew] = programs.try_emplace({pass, choices});
  Program& program = found->second;
  if (!isNew) return program;
  std::string error;
  program.name = gpu::MakeProgram(VertexCode(), FragmentCode(passes[pass], choices), error);
  if (!program.name && gpu::Context()) {
    Log::Error("the shader " + name + " does not compile: " + error);
    Pass broken = passes[pass];
    broken.code = "vec4 Paint() { return vec4(1.0, 0.0, 1.0, 1.0); }\n";
    Shader plain;
    plain.valueCount = valueCount;
    program.name = gpu::MakeProgram(VertexCode(), plain.FragmentCode(broken, choices), error);
  }
  auto find = [&](const std::string& uniform) { return gpu::FindUniform(program.name, uniform.c_str()); };
  program.keywords = find("_Keywords");
  program.view = find("_View");
  program.eye = find("_Eye");
  program.lights = find("_Lights");
  program.lightColors = find("_LightColors");
  program.lightCount = find("_LightCount");
  program.ambient = find("_Ambient");
  program.depth = find("_DepthPlane");
  program.texelSize = find("_MainTex_TexelSize");
  for (const Global& global : globals)
    program.globals.push_back(find(global.text + (global.kind == Kind::Float ? "_" : "")));
  gpu::UseProgram(program.name);
  for (int i = 0; i < gpu::mainTextures; ++i) gpu::SetInt(find("_MainTex" + std::to_string(i)), i);
  gpu::SetInt(find("_Values"), gpu::valuesUnit);
  for (size_t i = 0; i < textures.size(); ++i)
    gpu::SetInt(find(textures[i].text), gpu::firstOtherUnit + int(i));
  return program;
}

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
  bool withDepth = false;
  size_t next = 0, step = 0;
  int context = 0;
} preparation;

AtStage prepare(Stage::Deliveries, [] {
  if (!gpu::Context()) return;
  auto& all = preparation;
  if (all.context != gpu::Context()) all.next = all.step = 0, all.context = gpu::Context();
  if (all.names.empty()) {
    for (const auto& [name, source] : BuiltIn()) all.names.push_back(name);
    for (const std::string& path : Content::List(".shader"))
      all.names.push_back(path.substr(folder.size(), path.size() - folder.size() - ending.size()));
  }
  while (all.next < all.names.size()) {
    const Shader& shader = Shader::Find(all.names[all.next]);
    // Of surfaces with and without many textures; image effects have one.
    const int choices[] = {0, Shader::ManyTextures, Shader::DepthPicture,
                           Shader::ManyTextures | Shader::DepthPicture};
    size_t pass = all.step / 4;
    int choice = choices[all.step % 4];
    if (pass >= shader.passes.size()) {
      ++all.next, all.step = 0;
      continue;
    }
    ++all.step;
    bool isEffect = shader.needsTexelSize || shader.passes[pass].blend == gpu::Blend::None;
    if ((isEffect && choice) || (!all.withDepth && choice & Shader::DepthPicture)) continue;
    if (shader.HasProgram(pass, choice)) continue;
    shader.GetProgram(pass, choice);
    return;
  }
});

}  // namespace

bool Shader::HasProgram(size_t pass, int choices) const {
  return context == gpu::Context() && programs.contains({pass, choices});
}

void Shader::PrepareDepthPictures() {
  if (!std::exchange(preparation.withDepth, true)) preparation.next = preparation.step = 0;
}

}  // namespace engine
