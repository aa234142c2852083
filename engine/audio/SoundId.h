#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine {

/// What the sound file calls events, parameters, switches, states, triggers and reverbs, as a number. Scene
/// data and code may hold either; upper and lower case are the same.
struct SoundId {
  uint32_t value = 0;

  constexpr SoundId() = default;
  constexpr SoundId(uint32_t value) : value(value) {}
  constexpr SoundId(int value) : value(uint32_t(value)) {}
  constexpr SoundId(const char* name) : SoundId(std::string_view(name)) {}
  SoundId(const std::string& name) : SoundId(std::string_view(name)) {}
  constexpr SoundId(std::string_view name) {
    if (name.empty()) return;
    value = 2166136261u;
    for (char letter : name) {
      value ^= uint8_t(letter >= 'A' && letter <= 'Z' ? letter - 'A' + 'a' : letter);
      value *= 16777619u;
    }
  }

  constexpr bool operator==(const SoundId&) const = default;
  constexpr auto operator<=>(const SoundId&) const = default;
  explicit constexpr operator bool() const { return value != 0; }
};

/// The same with its name, where that is known, for as long as a call takes: for messages.
struct NamedSoundId : SoundId {
  std::string_view name;

  template <class T>
  requires std::is_constructible_v<SoundId, const T&> NamedSoundId(const T& id) : SoundId(id) {
    if constexpr (std::is_convertible_v<const T&, std::string_view>) name = id;
  }
};

}  // namespace engine

template <>
struct std::hash<engine::SoundId> {
  size_t operator()(engine::SoundId id) const { return id.value; }
};
