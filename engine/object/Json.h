#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/object/TypeTable.h"

namespace engine {

/// Thrown for text that is no JSON, or has another kind of value than its field.
class JsonError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

/// Records of the type table as JSON text: fields in the order of their rows, enumerations as numbers.
/// Safe on every thread for records without references.
///
/// A record can have `void BeforeWrite()` and `void AfterRead()`, which run around it.
struct Json {
  template <class T>
  static std::string Write(T& record, bool isIndented = true) {
    return Write(*TypeOf<T>::info, &record, isIndented);
  }
  /// Over an existing record: lists are replaced, absent fields stay, unknown ones are ignored, and so is an
  /// empty text. What was read before an error stays read.
  template <class T>
  static void Read(std::string_view text, T& record) {
    Read(text, *TypeOf<T>::info, &record);
  }

  static std::string Write(const TypeInfo& type, void* record, bool isIndented = true);
  static void Read(std::string_view text, const TypeInfo& type, void* record);
};

}  // namespace engine
