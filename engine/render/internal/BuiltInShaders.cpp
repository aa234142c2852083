#include "engine/render/internal/Shader.h"

// The shaders that the engine itself needs. A game's own lie below content/shaders and can include these.

namespace engine {
namespace {

struct BuiltInShader {
  BuiltInShader(const char* name, const char* source) { Shader::Define(name, source); }
};

/// Fogged(color, strength) lays the game's fog over a colour, by the depth of its place.
const BuiltInShader fog("Fog", R"(
global texture _GF_Gradient_Normal clear second _GF_Gradient_Anima
global vector _GF_Params_Normal second _GF_Params_Anima
global texture _GF_Gradient_Objects clear
global vector _GF_Params_Objects
keyword GF
keyword ANIMA_OBJECT
float FogDepth(vec4 params) {
  float deep = params.y - params.x;
  return clamp((place.z - params.x) / (abs(deep) < 0.0001 ? 0.0001 : deep), 0.0, 1.0);
}
vec4 Fogged(vec4 color, float strength) {
  if (!GF) return color;
  vec4 params = ANIMA_OBJECT && SECOND ? _GF_Params_Objects : _GF_Params_Normal;
  vec2 at = vec2(FogDepth(params), 0.5);
  vec4 fog = ANIMA_OBJECT && SECOND ? texture(_GF_Gradient_Objects, at) : texture(_GF_Gradient_Normal, at);
  color.rgb = mix(color.rgb, fog.rgb * color.a, clamp(fog.a * params.w * strength, 0.0, 1.0));
  return color;
}
)");

/// Corrected(color) applies all values that a sprite's look can be changed with.
const BuiltInShader sprite("Sprite", R"(
property float _Opacity 1 second _AV_Opacity
property float _Contrast 1 second _AV_Contrast
property float _OverlayOpacity 0 second _AV_OverlayOpacity
property float _FogStrength 1
property color _ColorTint white second _AV_ColorTint
property color _OverlayColor white second _AV_OverlayColor
property matrix COLOR_TRANSFORM_HSV second AV_COLOR_TRANSFORM_HSV
global vector _SecondTint
keyword UNLIT
include Fog
vec4 Corrected(vec4 color) {
  vec3 c = color.rgb / max(color.a, 0.001) * tint.rgb * _ColorTint.rgb;
  c = (COLOR_TRANSFORM_HSV * vec4(c, 1.0)).rgb;
  c = (c - 0.5) * _Contrast + 0.5;
  c = mix(c, _OverlayColor.rgb, _OverlayOpacity * _OverlayColor.a);
  float a = color.a * tint.a * _ColorTint.a * _Opacity;
  return vec4(clamp(c, 0.0, 1.0) * a, a);
}
// The second variant shows another world: all but its own objects in one tint.
vec4 InItsWorld(vec4 color) {
  if (SECOND && !ANIMA_OBJECT)
    color.rgb = mix(color.rgb, dot(color.rgb, vec3(0.299, 0.587, 0.114)) * _SecondTint.rgb, _SecondTint.a);
  return color;
}
// Under a strong lamp a colour gets as bright as it can, but stays more or less itself: faces do not turn yellow.
vec4 Lighted(vec4 color) {
  if (!UNLIT) {
    color.rgb *= Light(place);
    float most = max(max(color.r, color.g), color.b);
    if (most > color.a) color.rgb = mix(min(color.rgb, color.a), color.rgb * color.a / most, 0.6);
  }
  return InItsWorld(color);
}
pass alpha
vec4 Paint() { return Fogged(Lighted(Corrected(MainTexture(uv))), _FogStrength); }
)");

/// Light itself: brightens what is behind it. Fog swallows it.
const BuiltInShader glow("Glow", R"(
include Sprite
pass add
vec4 Paint() {
  vec4 c = InItsWorld(Corrected(MainTexture(uv)));
  vec4 fogged = Fogged(vec4(0.0, 0.0, 0.0, 1.0), _FogStrength);
  return c * (1.0 - clamp(max(max(fogged.r, fogged.g), fogged.b), 0.0, 1.0) * 0.5);
}
)");

const BuiltInShader copy("Copy", R"(
pass none
vec4 Paint() { return MainTexture(uv); }
)");

const BuiltInShader picture("Picture", R"(
pass alpha
vec4 Paint() { vec4 c = MainTexture(uv); return vec4(c.rgb * tint.rgb, c.a) * tint.a; }
)");

}  // namespace
}  // namespace engine
