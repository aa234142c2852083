/*
 * Turns records into JSON text and back, led by the field descriptions in their TypeInfo. Writing
 * walks the fields and appends straight to one string; reading parses the whole text into a tree
 * first and then looks up each field by name. Both directions branch on the kind of a value and
 * call themselves for records, lists and maps, so nesting needs no further code. A kind that is
 * added needs a case in Writer::One and in ReadOne. Problems with the text or with a kind that has
 * no JSON form come out as JsonError.
 */
#include "engine/object/Json.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/base/Strings.h"

namespace engine {

namespace {

using Kind = ValueType::Kind;
using Parsed = nlohmann::json;

// Unchecked: the kind in the ValueType is all that vouches for the type behind the pointer.
template <class T>
T& As(void* field) {
  return *static_cast<T*>(field);
}

// Builds the text in one pass. Each Begin needs its End, and Entry goes before every member or
// element, since it sets the comma and the line break.
class Writer {
 public:
  explicit Writer(bool isIndented) : isIndented(isIndented) {}

  void Record(const TypeInfo& type, void* record) {
    // Runs before any field is looked at, so what it changes in the record is still written. This
    // is why the record is not const.
    if (type.beforeWrite) type.beforeWrite(record);
    Begin('{');
    type.EachField([&](const Field& field) {
      Entry();
      Text(field.name);
      text += isIndented ? ": " : ":";
      One(*field.type, field.In(record));
    });
    End('}');
  }

  std::string text;

 private:
  void Begin(char bracket) {
    text += bracket;
    ++depth;
    isEmpty = true;
  }
  void Entry() {
    if (!isEmpty) text += ',';
    isEmpty = false;
    NewLine();
  }
  void End(char bracket) {
    // Lowered before the line break, so that the closing bracket is indented like the line that
    // opened it.
    --depth;
    if (!isEmpty) NewLine();
    text += bracket;
    // The closed value is itself an entry of the one around it, so the next Entry there must set a
    // comma, even after an empty list.
    isEmpty = false;
  }
  void NewLine() {
    if (isIndented) text.append(1, '\n').append(size_t(depth) * 4, ' ');
  }

  void Text(std::string_view value) {
    std::string valid;  // nobody could read a text with broken bytes again
    // Pure ASCII is valid as it is and skips the copy. Otherwise the view moves to `valid`, which
    // is declared outside the condition to outlive the loop.
    if (!std::ranges::all_of(value, [](char c) { return static_cast<unsigned char>(c) < 0x80; }))
      value = valid = ToValidUtf8(value);
    text += '"';
    for (char c : value) {
      char escaped[8];
      switch (c) {
        case '"':
          text += "\\\"";
          break;
        case '\\':
          text += "\\\\";
          break;
        case '\n':
          text += "\\n";
          break;
        case '\r':
          text += "\\r";
          break;
        case '\t':
          text += "\\t";
          break;
        default:
          if (static_cast<unsigned char>(c) < 0x20) {
            // Six characters and the closing zero fit into the eight bytes.
            std::snprintf(escaped, sizeof(escaped), "\\u%04x", unsigned(c));
            text += escaped;
          } else {
            text += c;
          }
      }
    }
    text += '"';
  }

  template <class T>
  void Number(T value) {
    char buffer[40];
    if constexpr (std::is_floating_point_v<T>) {
      if (!std::isfinite(value)) value = 0;  // JSON has no word for it
    }
    // to_chars ignores the locale, so the decimal sign is always a point, and it writes the
    // shortest digits that read back as the same number.
    text.append(buffer, std::to_chars(buffer, buffer + sizeof(buffer), value).ptr);
  }

  // Each letter of `names` is the key of one float, and `parts` moves along with it, so the floats
  // must lie in memory in that order.
  void Numbers(const char* names, const float* parts) {
    Begin('{');
    for (const char* name = names; *name; ++name, ++parts) {
      Entry();
      Text({name, 1});
      text += isIndented ? ": " : ":";
      Number(*parts);
    }
    End('}');
  }

  void One(const ValueType& type, void* field) {
    switch (type.kind) {
      case Kind::Bool:
        text += As<bool>(field) ? "true" : "false";
        break;
      case Kind::Int:
      case Kind::Enum:
        // Only an unsigned field of eight bytes takes the other branch. There a value with the top
        // bit set, which GetInteger hands over as -1, is written as 18446744073709551615.
        if (type.isSigned || type.size < 8) {
          Number(type.GetInteger(field));
        } else {
          Number(uint64_t(type.GetInteger(field)));
        }
        break;
      case Kind::LayerMask:
        Number(As<LayerMask>(field).bits);
        break;
      case Kind::Float:
        Number(As<float>(field));
        break;
      case Kind::Double:
        Number(As<double>(field));
        break;
      case Kind::Text:
        Text(As<std::string>(field));
        break;
      case Kind::Vector2:
        Numbers("xy", &As<Vector2>(field).x);
        break;
      case Kind::Vector3:
        Numbers("xyz", &As<Vector3>(field).x);
        break;
      case Kind::Vector4:
        Numbers("xyzw", &As<Vector4>(field).x);
        break;
      case Kind::Quaternion:
        Numbers("xyzw", &As<Quaternion>(field).x);
        break;
      case Kind::Color:
        Numbers("rgba", &As<Color>(field).r);
        break;
      case Kind::Record:
        Record(**type.target, field);
        break;
      case Kind::List:
        Begin('[');
        for (size_t i = 0, count = type.count(field); i < count; ++i) {
          Entry();
          One(type.element(), type.at(field, i));
        }
        End(']');
        break;
      case Kind::Map: {
        Begin('{');
        struct Context {
          Writer& writer;
          const ValueType& element;
        } context{*this, type.element()};
        // The callback captures nothing; the writer and the element type reach it through the
        // untyped context pointer.
        type.visit(field, &context, [](void* at, const std::string& key, void* value) {
          auto& [writer, element] = *static_cast<Context*>(at);
          writer.Entry();
          writer.Text(key);
          writer.text += writer.isIndented ? ": " : ":";
          writer.One(element, value);
        });
        End('}');
        break;
      }
      case Kind::Rect:
      case Kind::Reference:
      case Kind::Curve:
      case Kind::Gradient:
        throw JsonError("references, curves and the like have no place in a JSON record");
    }
  }

  const bool isIndented;
  int depth = 0;
  bool isEmpty = true;
};

void ReadRecord(const Parsed& json, const TypeInfo& type, void* record);

// A part that the text leaves out keeps the value it had.
void ReadNumbers(const Parsed& json, const char* names, float* parts) {
  for (const char* name = names; *name; ++name, ++parts) {
    auto found = json.find(std::string(1, *name));
    if (found != json.end()) *parts = found->get<float>();
  }
}

void ReadOne(const Parsed& json, const ValueType& type, void* field) {
  switch (type.kind) {
    case Kind::Bool:
      // Numbers count as truth values too: 0 is false, all others are true.
      As<bool>(field) = json.is_number() ? json.get<double>() != 0 : json.get<bool>();
      break;
    case Kind::Int:
    case Kind::Enum: {
      int64_t value;
      // Asked first, because a number above the range of int64_t must be fetched unsigned; the
      // cast then keeps its bits for an unsigned field of eight bytes.
      if (json.is_number_unsigned()) {
        value = int64_t(json.get<uint64_t>());
      } else if (json.is_number_integer()) {
        value = json.get<int64_t>();
      } else {
        double number = json.get<double>();
        // The limit lies just below 2^63, so the cast that follows is defined. It cuts off
        // fractions: 2.9 becomes 2.
        if (!(std::abs(number) < 9.2e18)) throw JsonError("a number is too large for its field");
        value = int64_t(number);
      }
      type.SetInteger(field, value);
      const bool isWide = type.size == 8;
      // Reading the field back shows whether the number fitted: 300 does not survive in a single
      // byte. The field has already been overwritten when this throws.
      if (!isWide && type.GetInteger(field) != value) throw JsonError("a number is too large for its field");
      break;
    }
    case Kind::LayerMask:
      As<LayerMask>(field).bits = json.get<uint32_t>();
      break;
    case Kind::Float:
      As<float>(field) = json.get<float>();
      break;
    case Kind::Double:
      As<double>(field) = json.get<double>();
      break;
    case Kind::Text:
      As<std::string>(field) = json.is_null() ? "" : json.get<std::string>();
      break;
    case Kind::Vector2:
      ReadNumbers(json, "xy", &As<Vector2>(field).x);
      break;
    case Kind::Vector3:
      ReadNumbers(json, "xyz", &As<Vector3>(field).x);
      break;
    case Kind::Vector4:
      ReadNumbers(json, "xyzw", &As<Vector4>(field).x);
      break;
    case Kind::Quaternion:
      ReadNumbers(json, "xyzw", &As<Quaternion>(field).x);
      break;
    case Kind::Color:
      ReadNumbers(json, "rgba", &As<Color>(field).r);
      break;
    case Kind::Record:
      ReadRecord(json, **type.target, field);
      break;
    case Kind::List:
      if (!json.is_array()) throw JsonError("a list was expected");
      // Emptied first, so that no old element lends its values to fields that the new text leaves
      // out.
      type.resize(field, 0);
      type.resize(field, json.size());
      for (size_t i = 0; i < json.size(); ++i) ReadOne(json[i], type.element(), type.at(field, i));
      break;
    case Kind::Map:
      if (!json.is_object()) throw JsonError("a record was expected");
      type.clear(field);
      for (auto& [key, value] : json.items()) ReadOne(value, type.element(), type.atKey(field, key));
      break;
    case Kind::Rect:
    case Kind::Reference:
    case Kind::Curve:
    case Kind::Gradient:
      throw JsonError("references, curves and the like have no place in a JSON record");
  }
}

void ReadRecord(const Parsed& json, const TypeInfo& type, void* record) {
  if (!json.is_object()) throw JsonError(type.name + ": a record was expected");
  type.EachField([&](const Field& field) {
    auto found = json.find(field.name);
    // A field that the text does not name stays as it is, so a short text changes only part of a
    // record.
    if (found == json.end()) return;
    try {
      ReadOne(*found, *field.type, field.In(record));
    } catch (const Parsed::exception&) {
      // The library's message knows nothing of our types, so the type and the field are named
      // here.
      throw JsonError(type.name + "::" + field.name + ": the text has another kind of value");
    }
  });
  // Runs once all fields are in, and for a nested record before the one around it. An error skips
  // it and leaves the fields read so far changed.
  if (type.afterRead) type.afterRead(record);
}

}  // namespace

std::string Json::Write(const TypeInfo& type, void* record, bool isIndented) {
  Types::All();
  Writer writer(isIndented);
  writer.Record(type, record);
  return std::move(writer.text);
}

void Json::Read(std::string_view text, const TypeInfo& type, void* record) {
  Types::All();
  // A blank text counts as no data: the record stays untouched and afterRead does not run.
  if (text.find_first_not_of(" \t\r\n") == text.npos) return;
  Parsed json;
  try {
    // The whole text is parsed before the record is touched, so broken JSON changes nothing in it.
    json = Parsed::parse(text);
  } catch (const Parsed::exception& error) {
    throw JsonError(std::string("this is no JSON: ") + error.what());
  }
  ReadRecord(json, type, record);
}

}  // namespace engine
