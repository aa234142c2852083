#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

namespace engine {

/// The named layers that objects are on, 0 to 31, from content/layers. They decide what meets, what is found
/// and what is drawn.
struct Layers {
  /// -1 for a name that does not exist; that is logged.
  static int Number(std::string_view name);
  static const std::string& Name(int layer);
  static void Define(int layer, std::string_view name);
  /// Whether things on two layers touch each other, for triggers and solid contacts alike.
  static bool Meet(int a, int b);
  static void SetMeet(int a, int b, bool meet);
};

/// A set of layers.
struct LayerMask {
  uint32_t bits = 0;

  constexpr LayerMask() = default;
  constexpr explicit LayerMask(uint32_t bits) : bits(bits) {}
  /// An unknown name adds nothing.
  static LayerMask Of(std::initializer_list<std::string_view> names);
  static LayerMask Of(std::string_view name) { return Of({name}); }
  static constexpr LayerMask All() { return LayerMask(~0u); }
  constexpr bool Contains(int layer) const { return layer >= 0 && (bits >> layer & 1); }
  bool operator==(const LayerMask&) const = default;
};

}  // namespace engine
