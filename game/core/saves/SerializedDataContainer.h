#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/math/Quaternion.h"
#include "engine/math/Vector.h"

namespace VesperinYsra {

/// A stream of bytes that a saveable component writes its state into and reads it back from, with the same
/// calls in the same order: writing keeps the values, reading replaces them. Reading past the end throws.
class SerializedDataContainer {
 public:
  void WriteMode();
  void ReadMode();
  bool Writing() const { return m_write; }
  bool Reading() const { return !m_write; }

  void Serialize(int& value);
  void Serialize(bool& value);
  void Serialize(float& value);
  void Serialize(std::string& value);
  void Serialize(engine::Vector2& value);
  void Serialize(engine::Vector3& value);
  void Serialize(engine::Quaternion& value);
  /// The value, as written or as read.
  template <class T>
  requires(!std::is_lvalue_reference_v<T>) T Serialize(T&& value) {
    T result = value;
    Serialize(result);
    return result;
  }
  template <class E>
  requires std::is_enum_v<E>
  void Serialize(E& value) {
    int number = int(value);
    Serialize(number);
    value = E(number);
  }

  std::string ReadDataStream() const;  ///< everything, in Base64
  void WriteDataStream(std::string_view content);
  bool IsEmpty() const { return m_memoryStream.empty(); }
  bool IsAtEnd() const { return position == m_memoryStream.size(); }

 private:
  void Bytes(void* value, size_t size);

  std::string m_memoryStream;
  size_t position = 0;
  bool m_write = false;
};

}  // namespace VesperinYsra
