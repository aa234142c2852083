#pragma once

#include <algorithm>
#include <cstddef>

#include "engine/render/PropertyBlock.h"

namespace VesperinYsra {

/// A shader's name as text, for ""_shader.
template <std::size_t length>
struct ShaderText {
  char text[length];
  constexpr ShaderText(const char (&from)[length]) { std::copy_n(from, length, text); }
};

/// The number of a shader's property, looked up once: block.SetFloat("_FogStrength"_shader, 1).
template <ShaderText name>
engine::PropertyName operator""_shader() {
  static const engine::PropertyName known(name.text);
  return known;
}

}  // namespace VesperinYsra
