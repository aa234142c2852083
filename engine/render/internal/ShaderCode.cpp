// The two stages of a shader's pass, as the graphics card compiles them.
#include <sstream>

#include "engine/render/internal/Shader.h"
#include "engine/render/internal/VisibleLights.h"

namespace engine {
namespace {

/// Vectors that every card hands from corners to pixels, less the engine's own.
constexpr size_t freeVaryings = 15 - 5;

constexpr const char* opening = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
uniform int _Keywords;
uniform sampler2D _Values;
#define SECOND ((_Keywords & 1) != 0)
)";

// The lower 24 bits of marks say where the groups of a renderer begin in _Values, which is read in
// rows of 1024 texels. With 2048 in those bits and i = 5, `at` is 2053, so texel (5, 2) is
// fetched.
constexpr const char* fetchValue = R"(vec4 Value(int i) {
  int at = int(marks & 0xFFFFFFu) + i;
  return texelFetch(_Values, ivec2(at & 1023, at >> 10), 0);
}
)";

// What is out of focus is read from a smaller mip map. What is in focus is read a little sharper than the card
// would: drawings are seldom much larger than they are shown.
constexpr const char* vertexStart = R"(layout(location = 0) in vec3 givenPlace;
layout(location = 1) in vec2 givenUv;
layout(location = 2) in vec4 givenTint;
layout(location = 3) in uint givenValues;
uniform mat4 _View;
uniform vec4 _Eye, _FocusPlane, _FocusBlur;
void main() {
  place = givenPlace;
  uv = givenUv;
  tint = givenTint;
  marks = givenValues;
  gl_Position = _View * vec4(givenPlace - _Eye.xyz, 1.0);
  float behindFocus = dot(_FocusPlane.xyz, givenPlace - _Eye.xyz) + _FocusPlane.w;
  float softness = clamp((max(behindFocus, -behindFocus * _FocusBlur.z) - _FocusBlur.x) * _FocusBlur.y, 0.0, 1.0);
  mipBias = log2(max(1.0, softness * softness * _FocusBlur.w)) - 0.4;
)";

// A light falls off as the square of 1 - distance² / range²: with range 4, a point 2 away gets
// 0.75 * 0.75 = 0.5625. The last factor fades it towards the rim of its room and is 0 outside.
// LIGHTS and ROOM_EDGE are macros, which FragmentCode has to define ahead of this text.
constexpr const char* lighting = R"(uniform vec4 _Lights[8], _LightColors[8], _LightRooms[8];
uniform int _LightCount;
uniform vec4 _Ambient;
vec3 LightOf(int i, vec3 where) {
  vec3 way = _Lights[i].xyz - where;
  float near = max(1.0 - dot(way, way) * _Lights[i].w, 0.0);
  vec2 inside = min(where.xy - _LightRooms[i].xy, _LightRooms[i].zw - where.xy);
  return _LightColors[i].rgb * (near * near * clamp(min(inside.x, inside.y) * ROOM_EDGE, 0.0, 1.0));
}
vec3 Light(vec3 where) {
  vec3 sum = _Ambient.rgb;
  for (int i = 0; i < LIGHTS; ++i) sum += LightOf(i, where);
  return sum;
}
)";

}  // namespace

// Hands out the free vectors in the order of the properties, after the `carry` lines have taken
// theirs: with 3 of those, 7 groups can still be carried. Both stages ask with the same pass and
// so declare the same set, without which they would not link.
std::vector<bool> Shader::CarriedGroups(const Pass& pass) const {
  std::vector<bool> isCarried(size_t(valueCount), false);
  size_t used = carried.size();
  for (const Property& property : properties) {
    const std::string& text = PropertyName(property.name).Text();
    if (common.find(text) == std::string::npos && pass.code.find(text) == std::string::npos) continue;
    for (int row = 0; row < (property.kind == Kind::Matrix ? 3 : 1); ++row) {
      const size_t group = size_t(property.at / 4 + row);
      // Single numbers share a group by fours, so it may already be carried. When the vectors run
      // out within a matrix, its remaining rows are fetched instead.
      if (isCarried[group] || used >= freeVaryings) continue;
      isCarried[group] = true;
      ++used;
    }
  }
  return isCarried;
}

std::string Shader::Declarations(const Pass& pass, std::string_view direction) const {
  std::ostringstream code;
  code << opening;
  // The first keyword gets bit value 2, the next 4, since 1 belongs to SECOND.
  for (size_t i = 0; i < keywordNames.size(); ++i)
    code << "#define " << keywordNames[i] << " ((_Keywords & " << (2 << i) << ") != 0)\n";
  for (const char* smooth : {"vec3 place", "vec2 uv", "vec4 tint"})
    code << direction << " " << smooth << ";\n";
  code << "flat " << direction << " uint marks;\nflat " << direction << " float mipBias;\n" << fetchValue;
  for (const std::string& each : carried) code << "flat " << direction << " vec4 " << each << ";\n";
  const std::vector<bool> isCarried = CarriedGroups(pass);
  for (size_t i = 0; i < isCarried.size(); ++i)
    if (isCarried[i]) code << "flat " << direction << " vec4 values" << i << ";\n";

  for (const OtherTexture& texture : textures) code << "uniform sampler2D " << texture.text << ";\n";
  for (const Global& global : globals)
    code << "uniform " << (global.kind == Kind::Matrix ? "mat4 " : "vec4 ") << global.text
         << (global.kind == Kind::Float ? "_;\n#define " + global.text + " " + global.text + "_.x\n" : ";\n");
  const auto group = [&](int at) {
    return isCarried[size_t(at / 4)] ? "values" + std::to_string(at / 4)
                                     : "Value(" + std::to_string(at / 4) + ")";
  };
  // Each property becomes a macro for the place of its value, so the shader's code need not know
  // whether it is carried. A Float at 6 is the third number of group 1: `values1.z` if carried,
  // else `Value(1).z`.
  for (const Property& property : properties) {
    code << "#define " << PropertyName(property.name).Text() << " ";
    if (property.kind == Kind::Float) {
      code << group(property.at) << "."
           << "xyzw"[property.at % 4] << "\n";
    } else if (property.kind == Kind::Vector) {
      code << group(property.at) << "\n";
    } else {
      // mat4 takes columns while the groups hold rows, hence the transpose.
      code << "transpose(mat4(" << group(property.at) << ", " << group(property.at + 4) << ", "
           << group(property.at + 8) << ", vec4(0.0, 0.0, 0.0, 1.0)))\n";
    }
  }
  return code.str();
}

std::string Shader::VertexCode(const Pass& pass) const {
  std::ostringstream code;
  // vertexStart leaves main open, and the bracket behind vertexCode closes it. The carried groups
  // are fetched in between: Value needs marks, which vertexStart sets, and vertexCode may already
  // read the properties.
  code << Declarations(pass, "out") << vertexStart;
  const std::vector<bool> isCarried = CarriedGroups(pass);
  for (size_t i = 0; i < isCarried.size(); ++i)
    if (isCarried[i]) code << "  values" << i << " = Value(" << i << ");\n";
  code << vertexCode << "}\n";
  return code.str();
}

std::string Shader::FragmentCode(const Pass& pass, Variant variant) const {
  std::ostringstream code;
  code << Declarations(pass, "in")
       << "uniform vec4 _MainTex_TexelSize;\nlayout(location = 0) out vec4 paintedColor;\n";
  code << "#define LIGHTS " << (variant.lights < 0 ? "_LightCount" : std::to_string(variant.lights)) << "\n";
  code << "#define ROOM_EDGE " << std::to_string(1 / VisibleLights::roomEdge) << "\n" << lighting;
  if (variant.hasManyTextures) {
    for (int i = 0; i < gpu::mainTextures; ++i) code << "uniform sampler2D _MainTex" << i << ";\n";
    // Bits 24 to 26 of marks choose the texture. The derivatives are taken before the switch,
    // because GLSL leaves implicit ones undefined in branches that differ between pixels. Scaling
    // them by exp2(mipBias) shifts the mip level by mipBias, as the bias of texture() does in the
    // other case.
    code << "vec4 MainTexture(vec2 at) {\n  vec2 dx = dFdx(at) * exp2(mipBias), dy = dFdy(at) * "
            "exp2(mipBias);\n"
            "  vec4 c;\n  switch (int(marks >> 24) & 7) {\n";
    for (int i = 0; i < gpu::mainTextures; ++i)
      code << "    case " << i << ": c = textureGrad(_MainTex" << i << ", at, dx, dy); break;\n";
    code << "  }\n";
  } else {
    code << "uniform sampler2D _MainTex0;\nvec4 MainTexture(vec2 at) {\n  vec4 c = texture(_MainTex0, at, "
            "mipBias);\n";
  }
  code << "  if ((marks & 0x8000000u) != 0u) c.rgb *= c.a;\n  return c;\n}\n";
  code << common << pass.code << "\nvoid main() { paintedColor = Paint(); }\n";
  return code.str();
}

}  // namespace engine
