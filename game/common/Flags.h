#pragma once

#include <type_traits>

/// Bit operations for an enumeration whose values are flags: FLAGS(MaterialGroup) beside it.
#define FLAGS(Enum)                                                                                          \
  constexpr Enum operator|(Enum a, Enum b) {                                                                 \
    return Enum(std::underlying_type_t<Enum>(a) | std::underlying_type_t<Enum>(b));                          \
  }                                                                                                          \
  constexpr Enum operator&(Enum a, Enum b) {                                                                 \
    return Enum(std::underlying_type_t<Enum>(a) & std::underlying_type_t<Enum>(b));                          \
  }                                                                                                          \
  constexpr Enum operator~(Enum a) { return Enum(~std::underlying_type_t<Enum>(a)); }                        \
  constexpr Enum& operator|=(Enum& a, Enum b) { return a = a | b; }                                          \
  constexpr Enum& operator&=(Enum& a, Enum b) { return a = a & b; }                                          \
  constexpr bool HasAny(Enum value, Enum flags) { return std::underlying_type_t<Enum>(value & flags) != 0; } \
  static_assert(std::is_enum_v<Enum>)
