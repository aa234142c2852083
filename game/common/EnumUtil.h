#pragma once

#include <cctype>
#include <charconv>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Strings.h"
#include "engine/math/Random.h"
#include "engine/object/TypeTable.h"

namespace VesperinYsra {

/// Questions about enumerations. Their values are in ascending order.
struct EnumUtil {
  enum class EnableDisableAction { Enable = 0, Disable = 1 };
  enum class ActivateDeactivateAction { Activate = 0, Deactivate = 1 };
  enum class InputActionName {
    InteractDown,
    InteractUp,
    JumpDown,
    JumpUp,
    ZuviDown,
    ZuviUp,
    MenuDown,
    MenuUp,
    Back,
    BackDown,
    BackUp,
    Forward,
    ForwardDown,
    ForwardUp,
    Up,
    UpDown,
    UpUp,
    Down,
    DownDown,
    DownUp,
    WingsMode,
    WingsModeDown,
    WingsModeUp,
    SprintDown,
    Sprint,
    SprintUp
  };

  template <class T>
  static std::vector<T> GetValues() {
    std::vector<T> values;
    for (const auto& [name, value] : Names<T>()) values.push_back(T(value));
    return values;
  }
  template <class T>
  static std::vector<std::string> GetStringRepresentation() {
    std::vector<std::string> names;
    for (const auto& [name, value] : Names<T>()) names.push_back(name);
    return names;
  }
  template <class T>
  static int GetEnumLength() {
    return int(Names<T>().size());
  }
  /// Never the last value, unless it is the only one.
  template <class T>
  static T GetRandomEnumValue() {
    const int length = GetEnumLength<T>();
    return T(Names<T>()[length > 1 ? size_t(engine::Random::Range(0, length - 1)) : 0].second);
  }
  /// The value after this one; after the last, and for one that is not declared, the first.
  template <class T>
  static T Next(T value) {
    const std::vector<T> values = GetValues<T>();
    for (size_t i = 0; i + 1 < values.size(); ++i) {
      if (values[i] == value) return values[i + 1];
    }
    return values.front();
  }
  /// By name, in capital or small letters, or by number. Throws on anything else.
  template <class T>
  static T ParseEnum(std::string_view text) {
    for (const auto& [name, value] : Names<T>()) {
      if (engine::EqualsIgnoreCase(name, text)) return T(value);
    }
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) {
      throw std::invalid_argument("\"" + std::string(text) + "\" is no value of this enumeration");
    }
    return T(number);
  }

 private:
  template <class T>
  static auto Names() {
    return engine::ValueTypeOf<T>().EnumNames();
  }
};

}  // namespace VesperinYsra
