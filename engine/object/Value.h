#pragma once

#include <string>

#include "engine/math/Color.h"
#include "engine/object/Ref.h"

namespace engine {

/// A value whose type is known only at run time: an argument of an operation, a running value read by a play.
struct Value {
  enum class Kind : uint8_t { None, Bool, Number, Text, Vector, Color, Reference };
  Kind kind = Kind::None;
  double number = 0;  ///< also of truth values and enumerations
  std::string text;   ///< also the name of an enumeration value
  Vector4 vector;     ///< also colours
  Ref<Referable> reference;

  Value() = default;
  Value(bool value) : kind(Kind::Bool), number(value) {}
  Value(int value) : kind(Kind::Number), number(value) {}
  Value(float value) : kind(Kind::Number), number(value) {}
  Value(double value) : kind(Kind::Number), number(value) {}
  Value(std::string value) : kind(Kind::Text), text(std::move(value)) {}
  Value(const char* value) : kind(Kind::Text), text(value) {}
  Value(Vector3 value) : kind(Kind::Vector), vector{value.x, value.y, value.z, 0} {}
  Value(Color value) : kind(Kind::Color), vector{value.r, value.g, value.b, value.a} {}
  Value(Ref<Referable> value) : kind(Kind::Reference), reference(value) {}

  /// As a person reads it in a log.
  std::string ToText() const;
};

}  // namespace engine
