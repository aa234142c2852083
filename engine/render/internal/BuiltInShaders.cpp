#include "engine/render/internal/Shader.h"

// The shaders that the engine itself needs. A file of the same name below content/shaders takes the place of one.

namespace engine {
namespace {

struct BuiltInShader {
  BuiltInShader(const char* name, const char* source) { Shader::Define(name, source); }
};

/// Of renderers without a material.
const BuiltInShader sprite("Sprite", R"(
pass alpha tight solid frequent batched
vec4 Paint() { vec4 c = MainTexture(uv); return vec4(min(c.rgb * tint.rgb * Light(place), c.a), c.a) * tint.a; }
)");

const BuiltInShader copy("Copy", R"(
pass none
vec4 Paint() { return MainTexture(uv); }
)");

const BuiltInShader picture("Picture", R"(
pass alpha tight solid batched
vec4 Paint() { vec4 c = MainTexture(uv); return vec4(c.rgb * tint.rgb, c.a) * tint.a; }
)");

}  // namespace
}  // namespace engine
