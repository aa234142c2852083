/*
 * Turns the words of content files into the fields of records that a TypeInfo describes, and back.
 * ReadField, ReadFields and ReadInlineFields each make a Reader, which looks up fields by name and
 * branches on the kind of their type: Whole takes a value that has the rest of a line or the lines
 * below it, One takes a value among others on a line. Written is their counterpart, and
 * WriteFields uses it to leave out what equals a fresh record. References translates between paths
 * and objects in both directions. Records are filled in place, so a ContentError leaves the fields
 * before it changed.
 */
#include "engine/scene/internal/FieldText.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/base/Strings.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/scene/ObjectBuilder.h"

namespace engine {

namespace {

using Kind = ValueType::Kind;

// Bounds the recursion of One through brackets within a line; the depth of lines below lines is
// bounded by TextFile.
constexpr int deepestNesting = 40;

// Nothing is checked here: the kind of the ValueType has to vouch that the address holds a T.
template <class T>
T& As(void* field) {
  return *static_cast<T*>(field);
}
template <class T>
const T& As(const void* field) {
  return *static_cast<const T*>(field);
}

std::vector<std::string> FieldNames(const TypeInfo& type) {
  std::vector<std::string> names;
  type.EachField([&](const Field& field) { names.push_back(field.name); });
  return names;
}

// --- single values

bool ReadHexColor(std::string_view word, Color& color) {
  if (word.size() != 7 && word.size() != 9) return false;
  uint32_t value = 0;
  auto [end, error] = std::from_chars(word.data() + 1, word.data() + word.size(), value, 16);
  if (error != std::errc() || end != word.data() + word.size()) return false;
  // Six digits get an opaque alpha as their lowest byte: #ff8000 becomes ff8000ff, which gives red
  // 1, green 128/255, blue 0 and alpha 1.
  if (word.size() == 7) value = value << 8 | 255;
  auto part = [value](int shift) { return float(value >> shift & 255) / 255; };
  color = {part(24), part(16), part(8), part(0)};
  return true;
}

Color ReadColorWord(WordReader& words, std::string_view word) {
  Color color;
  if (word.starts_with('#') ? !ReadHexColor(word, color) : !Content::FindColor(word, color)) {
    words.Fail("there is no colour " + Quote(word) + ": write a name of the palette, or #rrggbb" +
               DidYouMean(word, Content::ColorNames()));
  }
  return color;
}

Color ReadColor(WordReader& words) {
  // Three numbers are red, green and blue, and a fourth is the opacity. A colour given as a word
  // can have one number after it, which replaces its alpha, as in "#ff8000 0.5".
  if (words.NextIsNumber()) {
    Color color;
    color.r = float(words.Number());
    color.g = float(words.Number());
    color.b = float(words.Number());
    if (words.NextIsNumber()) color.a = float(words.Number());
    return color;
  }
  Color color = ReadColorWord(words, words.Word());
  if (words.NextIsNumber()) color.a = float(words.Number());
  return color;
}

std::string WriteColor(Color color) {
  // The palette is searched for the opaque colour and the opacity follows as a number, which is
  // the form that ReadColor takes apart again.
  std::string name = Content::NameOfColor(color.WithAlpha(1));
  if (!name.empty()) return color.a == 1 ? name : name + " " + TextWriter::Number(color.a);
  std::string text =
      TextWriter::Number(color.r) + " " + TextWriter::Number(color.g) + " " + TextWriter::Number(color.b);
  return color.a == 1 ? text : text + " " + TextWriter::Number(color.a);
}

/// The numbers of "0.5:1:0:0"; "hold" is infinite.
std::vector<float> ReadKey(WordReader& words, std::string_view word) {
  std::vector<float> numbers;
  while (true) {
    size_t colon = word.find(':');
    std::string_view part = word.substr(0, colon);
    if (part == "hold") {
      numbers.push_back(INFINITY);
    } else {
      // Each part gets a reader of its own on the same line, so that a mistake in it is still
      // reported with that line's number.
      numbers.push_back(float(WordReader(words.line, part).Number()));
    }
    if (colon == word.npos) return numbers;
    word = word.substr(colon + 1);
  }
}

// Only looks ahead. A number must stand before the first colon, so a word like "alpha" ends a row
// of keys and remains for the caller.
bool NextIsKey(WordReader& words) {
  std::string_view word = words.Peek();
  size_t colon = word.find(':');
  return colon != word.npos && WordReader(words.line, word.substr(0, colon)).NextIsNumber();
}

Curve ReadCurve(WordReader& words) {
  const bool isLinear = words.Take("linear"), isStepped = !isLinear && words.Take("steps");
  // The whole word must be a number here, so a key like "0:1" is not mistaken for a constant.
  if (words.NextIsNumber()) return Curve::Constant(float(words.Number()));
  Curve curve;
  if (words.Take("none")) return curve;
  while (NextIsKey(words)) {
    std::vector<float> key = ReadKey(words, words.Word());
    if (key.size() != 2 && key.size() != 4) words.Fail("a key of a curve is time:value or time:value:in:out");
    if (!std::isfinite(key[0]) || !std::isfinite(key[1])) words.Fail("only the slopes of a key can hold");
    // Times must rise strictly. This also keeps the difference of times, by which the linear case
    // divides, above zero.
    if (!curve.keys.empty() && key[0] <= curve.keys.back().time)
      words.Fail("the keys of a curve go forward in time");
    // Slopes that are written out win over "linear" and "steps" for this key.
    if (key.size() == 4) {
      curve.keys.push_back({key[0], key[1], key[2], key[3]});
    } else if (isStepped) {
      curve.keys.push_back({key[0], key[1], INFINITY, INFINITY});
    } else if (isLinear) {
      // The line between two keys sets the slope out of the first and into the second. With
      // "linear 0:0 2:1" it is 1/2: the first key keeps 0 going in and gets 0.5 going out, the
      // second has 0.5 on both sides. The next key, if one comes, replaces the outgoing slope
      // again.
      float slope = 0;
      if (!curve.keys.empty()) {
        Curve::Key& before = curve.keys.back();
        slope = before.out = (key[1] - before.value) / (key[0] - before.time);
      }
      curve.keys.push_back({key[0], key[1], slope, slope});
    } else {
      curve.Add(key[0], key[1]);
    }
  }
  if (curve.keys.empty()) words.Fail("a curve is a number, or keys like 0:0 0.5:1");
  return curve;
}

// Both slopes are written for each key, so the text needs neither "linear" nor "steps" in front.
// Infinite slopes must become "hold" before they reach TextWriter::Number, which would make them
// 0.
std::string WriteCurve(const Curve& curve) {
  if (curve.keys.empty()) return "none";
  std::string text;
  auto slope = [](float value) { return std::isfinite(value) ? TextWriter::Number(value) : "hold"; };
  for (const Curve::Key& key : curve.keys) {
    text += (text.empty() ? "" : " ") + TextWriter::Number(key.time) + ":" + TextWriter::Number(key.value) +
            ":" + slope(key.in) + ":" + slope(key.out);
  }
  return text;
}

// Colours and opacity have separate keys with times of their own, as in "0:#ff0000 1:#0000ff alpha
// 0:1 0.5:0". Either half can be missing, and each can be a single value without a time, which
// then stands at 0.
Gradient ReadGradient(WordReader& words) {
  Gradient gradient;
  if (words.Take("none")) return gradient;
  auto time = [&](std::string_view word) {
    return float(WordReader(words.line, word.substr(0, word.find(':'))).Number());
  };
  while (NextIsKey(words)) {
    std::string_view word = words.Word();
    gradient.colors.push_back({time(word), ReadColorWord(words, word.substr(word.find(':') + 1))});
  }
  // "alpha" right at the start means that there are no colour keys, so it must not be read as the
  // name of a colour.
  if (gradient.colors.empty() && words.Peek() != "alpha") gradient.colors.push_back({0, ReadColor(words)});
  if (words.Take("alpha")) {
    while (NextIsKey(words)) {
      std::vector<float> key = ReadKey(words, words.Word());
      if (key.size() != 2 || !std::isfinite(key[1])) words.Fail("a key of the opacity is time:alpha");
      gradient.alphas.push_back({key[0], key[1]});
    }
    if (gradient.alphas.empty()) gradient.alphas.push_back({0, float(words.Number())});
  }
  // Unlike in a curve, two keys can share a time, since only a step backwards counts as unsorted.
  auto isEarlier = [](auto& a, auto& b) { return a.time < b.time; };
  if (!std::is_sorted(gradient.colors.begin(), gradient.colors.end(), isEarlier) ||
      !std::is_sorted(gradient.alphas.begin(), gradient.alphas.end(), isEarlier)) {
    words.Fail("the keys of a gradient go forward in time");
  }
  return gradient;
}

std::string WriteGradient(const Gradient& gradient) {
  std::string text;
  for (const Gradient::ColorKey& key : gradient.colors) {
    std::string name = Content::NameOfColor(key.color.WithAlpha(1));
    if (name.empty()) {
      // Clamping keeps each part at two hex digits: 0.5 gives 127.5, rounds to 128 and is written
      // as 80, while 1.7 becomes ff.
      auto byte = [](float part) { return int(std::lround(Clamp01(part) * 255)); };
      char buffer[16];
      std::snprintf(buffer, sizeof(buffer), "#%02x%02x%02x", byte(key.color.r), byte(key.color.g),
                    byte(key.color.b));
      name = buffer;
    }
    text += (text.empty() ? "" : " ") + TextWriter::Number(key.time) + ":" + name;
  }
  if (!gradient.alphas.empty()) text += text.empty() ? "alpha" : " alpha";
  for (const Gradient::AlphaKey& key : gradient.alphas) {
    text += " " + TextWriter::Number(key.time) + ":" + TextWriter::Number(key.alpha);
  }
  return text.empty() ? "none" : text;
}

// Names joined by "|" are combined bit by bit: names for 1 and 4 give 5. The bar does not end a
// word, so the names must stand without blanks between them. A plain number is taken as it is,
// which is what WriteEnum falls back on.
int64_t ReadEnum(WordReader& words, const ValueType& type) {
  if (words.NextIsNumber()) return words.WholeNumber();
  int64_t result = 0;
  std::string_view all = words.Word();
  for (std::string_view rest = all; !rest.empty();) {
    size_t bar = rest.find('|');
    std::string_view name = rest.substr(0, bar);
    rest = bar == rest.npos ? std::string_view() : rest.substr(bar + 1);
    int64_t value;
    if (!type.FindEnum(name, value)) {
      std::vector<std::string> names;
      for (auto& [known, number] : type.EnumNames()) names.push_back(known);
      words.Fail("there is no value " + Quote(name) + DidYouMean(name, names));
    }
    result |= value;
  }
  return result;
}

std::string WriteEnum(const ValueType& type, int64_t value) {
  std::string name = type.NameOf(value);
  // A result with anything but digits and minus signs in it is a real name and is used as it
  // stands. What remains is a bare number, for which the flags are tried.
  if (!std::isdigit(static_cast<unsigned char>(name.back())) ||
      name.find_first_not_of("-0123456789") != name.npos) {
    return name;
  }
  // Flags: the names of the bits, where each has one.
  std::string flags;
  int64_t left = value;
  for (auto& [known, bit] : type.EnumNames()) {
    // Only names of a single bit take part, and a bit is cleared once it is named, so a second
    // name for it is passed over.
    if (bit <= 0 || (bit & (bit - 1)) || !(left & bit)) continue;
    left &= ~bit;
    flags += (flags.empty() ? "" : "|") + known;
  }
  // With names for 1 and 4, a value of 5 gives both names, but 7 leaves the bit 2 over and is
  // written as a number, so that no bit is lost. So is 0 when it has no name.
  return left || flags.empty() ? name : flags;
}

// --- reading

class Reader {
 public:
  explicit Reader(References& references) : references(references) {}

  void Line(const TextLine& line, const TypeInfo& type, void* record) {
    WordReader words(line);
    const Field& field = FieldNamed(words, type);
    words.Expect("=");
    Whole(words, *field.type, field.In(record));
  }

  void Lines(const std::vector<TextLine>& lines, const TypeInfo& type, void* record) {
    for (const TextLine& line : lines) Line(line, type, record);
  }

  // Stops in front of a ")" without taking it, because whoever opened the bracket has to check
  // that it closes. One takes only the words of its own value, so that the next field name can
  // follow.
  void Inline(WordReader& words, const TypeInfo& type, void* record) {
    while (!words.AtEnd() && words.Peek() != ")") {
      const Field& field = FieldNamed(words, type);
      words.Expect("=");
      One(words, *field.type, field.In(record));
    }
  }

 private:
  const Field& FieldNamed(WordReader& words, const TypeInfo& type) {
    std::string_view name = words.Word();
    const Field* field = type.FindField(name);
    if (!field) words.Fail(type.name + " has no field " + Quote(name) + WhereElse(name, type));
    return *field;
  }

  /// A field of a record that the type has, or one with nearly this name.
  static std::string WhereElse(std::string_view name, const TypeInfo& type) {
    // If a record among the fields has the name that was looked for, the advice is to write it
    // there: for a field "size" inside a record "box" it reads "write box=(size=…)". The last such
    // record is the one named.
    std::string record;
    type.EachField([&](const Field& field) {
      if (field.type->kind == Kind::Record && (*field.type->target)->FindField(name)) record = field.name;
    });
    if (record.empty()) return DidYouMean(name, FieldNames(type));
    return "; write " + record + "=(" + std::string(name) + "=…)";
  }

  /// A value that has the rest of its line, and the lines below it.
  void Whole(WordReader& words, const ValueType& type, void* field) {
    const TextLine& line = words.line;
    if (!words.AtEnd()) {
      // A value stands either behind the "=" or in the lines below, not in both places.
      line.NeedNothingBelow();
      // With a whole line to itself a text needs no quotes, even with blanks, commas or "=" in it:
      // "title = Stop, thief" gives "Stop, thief". The path of a reference gets the same freedom,
      // except that "none" goes on to One, which clears the field.
      if (type.kind == Kind::Text && words.Peek() != "\"") {
        As<std::string>(field) = words.Rest();
      } else if (type.kind == Kind::Reference && words.Peek() != "\"" && words.Peek() != "none") {
        Point(words, words.Rest(), type, field);
      } else if (type.kind == Kind::Record && words.Peek() != "(") {
        Inline(words, **type.target, field);
      } else {
        One(words, type, field);
      }
      words.End();
      return;
    }
    // Nothing behind the "=" and nothing below it gives an empty text, list or map, and leaves a
    // record as it was. Kinds that need a word on the line fail.
    switch (type.kind) {
      case Kind::Text:
        if (!line.below.empty()) line.below.front().Fail("a text stands on one line");
        As<std::string>(field).clear();
        break;
      case Kind::List:
        type.resize(field, line.below.size());
        for (size_t i = 0; i < line.below.size(); ++i) Item(line.below[i], type.element(), type.at(field, i));
        break;
      case Kind::Record:
        Lines(line.below, **type.target, field);
        break;
      case Kind::Map:
        type.clear(field);
        for (const TextLine& entry : line.below) {
          WordReader entryWords(entry);
          std::string key = entryWords.Text();
          entryWords.Expect("=");
          // Back through Whole, so the value of an entry can again have lines of its own below it.
          Whole(entryWords, type.element(), type.atKey(field, key));
        }
        break;
      default:
        line.Fail("a value is missing");
    }
  }

  /// "- …" in a list.
  void Item(const TextLine& line, const ValueType& type, void* field) {
    // A lone "-" is allowed, as the value can stand in the lines below. "-5" is refused; as an
    // entry it has to be "- -5".
    if (!line.text.starts_with('-') || (line.text.size() > 1 && line.text[1] != ' ')) {
      line.Fail("each entry of a list begins with \"- \"");
    }
    WordReader words(line, line.text.substr(1));
    if (type.kind != Kind::Record) return Whole(words, type, field);
    if (words.Peek() == "(") {
      One(words, type, field);
      words.End();
    } else {
      Inline(words, **type.target, field);
      words.End();
    }
    // A record can begin behind the dash and go on below: "- x=1" with "y = 2" under it fills both
    // fields of one entry. The lines below come last, so they win if they name a field again.
    Lines(line.below, **type.target, field);
  }

  /// How many entries a list has that stands between other things on a line.
  static size_t CountItems(WordReader words) {
    // Works on its own copy of the reader, because the list must have its size before the first
    // entry can be read into its place.
    const bool isClosed = words.Take("[");
    size_t count = 1;
    int depth = 0;
    bool isEmpty = true;
    while (!words.AtEnd()) {
      std::string_view word = words.Peek();
      // A list without brackets ends where the next field begins. In "1, 2 b=3" the count is 2:
      // the "b" is passed over before the "=" shows what it is, but only commas add to the count.
      if (depth == 0 && (word == "]" || word == ")" || (word == "=" && !isClosed))) break;
      if (word == "(" || word == "[") ++depth;
      if (word == ")" || word == "]") --depth;
      // Commas inside inner brackets belong to the entries, so "[[1, 2], [3]]" has 2 of them.
      if (word == "," && depth == 0) ++count;
      isEmpty = false;
      // Text takes the quoted part in one go; otherwise commas and brackets inside it would be
      // counted.
      if (word == "\"") {
        words.Text();
      } else {
        words.Word();
      }
    }
    return isEmpty ? 0 : count;
  }

  // Takes just the words that the value needs and leaves the rest of the line; the caller decides
  // whether more can follow.
  void One(WordReader& words, const ValueType& type, void* field) {
    switch (type.kind) {
      case Kind::Bool:
        if (words.Peek() != "true" && words.Peek() != "false")
          words.Fail("expected true or false, found " + Quote(words.Peek()));
        As<bool>(field) = words.Word() == "true";
        break;
      case Kind::Int: {
        double number = words.Number();
        const double bits = double(type.size) * 8;
        // One signed byte gives -128 up to but not including 128, an unsigned one 0 up to 256. The
        // upper bound is left out because a power of two is exact as a double, which the largest
        // 64-bit number is not.
        const double most = std::exp2(type.isSigned ? bits - 1 : bits), least = type.isSigned ? -most : 0;
        if (number != std::trunc(number)) words.Fail("this must be a whole number");
        if (number < least || number >= most) words.Fail("this number is too large for its field");
        // Unsigned values go through uint64_t, since those from 2^63 on do not fit into int64_t.
        type.SetInteger(field, type.isSigned ? int64_t(number) : int64_t(uint64_t(number)));
        break;
      }
      case Kind::Float: {
        double number = words.Number();
        // Just below the largest float, so that the conversion cannot give infinity.
        if (std::abs(number) > 3e38) words.Fail("this number is too large");
        As<float>(field) = float(number);
        break;
      }
      case Kind::Double:
        As<double>(field) = words.Number();
        break;
      case Kind::Text:
        As<std::string>(field) = words.Text();
        break;
      case Kind::Vector2:
        As<Vector2>(field) = ReadVector2(words);
        break;
      case Kind::Vector3:
        As<Vector3>(field) = ReadVector3(words);
        break;
      case Kind::Vector4: {
        auto& v = As<Vector4>(field);
        for (float* part : {&v.x, &v.y, &v.z, &v.w}) *part = float(words.Number());
        break;
      }
      case Kind::Quaternion:
        As<Quaternion>(field) = ReadRotation(words);
        break;
      case Kind::Rect: {
        // Read in a statement of its own, as C++ does not fix the order in which the arguments of
        // a call are evaluated.
        Vector2 corner = ReadVector2(words);
        As<Rect>(field) = Rect::OfCorners(corner, ReadVector2(words));
        break;
      }
      case Kind::Color:
        As<Color>(field) = ReadColor(words);
        break;
      case Kind::Enum:
        type.SetInteger(field, ReadEnum(words, type));
        break;
      case Kind::LayerMask:
        As<LayerMask>(field) = ReadLayers(words);
        break;
      case Kind::Curve:
        As<Curve>(field) = ReadCurve(words);
        break;
      case Kind::Gradient:
        As<Gradient>(field) = ReadGradient(words);
        break;
      case Kind::Reference: {
        if (words.Take("none")) {
          type.SetReference(field, nullptr);
          break;
        }
        Point(words, words.Text(), type, field);
        break;
      }
      case Kind::Record: {
        if (++depth > deepestNesting) words.Fail("this is nested too deeply");
        words.Expect("(");
        Inline(words, **type.target, field);
        words.Expect(")");
        --depth;
        break;
      }
      case Kind::Map: {
        if (++depth > deepestNesting) words.Fail("this is nested too deeply");
        type.clear(field);
        words.Expect("(");
        // A missing ")" cannot keep this going: at the end of the line Text fails for want of a
        // key.
        while (!words.Take(")")) {
          std::string key = words.Text();
          words.Expect("=");
          One(words, type.element(), type.atKey(field, key));
        }
        --depth;
        break;
      }
      case Kind::List: {
        if (++depth > deepestNesting) words.Fail("this is nested too deeply");
        // Must come before the "[" is taken, because CountItems looks for that bracket itself.
        const size_t count = CountItems(words);
        const bool isClosed = words.Take("[");
        if (count == 0 && !isClosed) words.Fail("a value is missing; an empty list is []");
        // Emptied first, so that no entry starts with fields of the one that was in its place; a
        // record's text sets only those it names.
        type.resize(field, 0);
        type.resize(field, count);
        for (size_t i = 0; i < count; ++i) {
          if (i > 0) words.Expect(",");
          One(words, type.element(), type.at(field, i));
        }
        if (isClosed) words.Expect("]");
        --depth;
        break;
      }
    }
  }

  void Point(WordReader& words, std::string_view path, const ValueType& type, void* field) {
    // SetReference has the last word on whether the object fits the field, which matters for
    // templates, as Find returns them without looking at the wanted type.
    if (!type.SetReference(field, references.Find(path, type, words.line))) {
      words.Fail(Quote(path) + " is no " + (*type.target ? (*type.target)->name : "such thing"));
    }
  }

  References& references;
  int depth = 0;
};

// --- writing

/// On one line; lists and records of any depth.
std::string Written(const ValueType& type, const void* field, References& references) {
  auto numbers = [](std::initializer_list<float> parts) {
    std::string text;
    for (float part : parts) text += (text.empty() ? "" : " ") + TextWriter::Number(part);
    return text;
  };
  switch (type.kind) {
    case Kind::Bool:
      return As<bool>(field) ? "true" : "false";
    case Kind::Int: {
      int64_t value = type.GetInteger(field);
      // Through uint64_t, so that large unsigned values do not come out negative.
      return type.isSigned ? std::to_string(value) : std::to_string(uint64_t(value));
    }
    case Kind::Float:
      return TextWriter::Number(As<float>(field));
    case Kind::Double:
      return TextWriter::Number(As<double>(field));
    case Kind::Text:
      return TextWriter::Quoted(As<std::string>(field));
    case Kind::Vector2:
      return numbers({As<Vector2>(field).x, As<Vector2>(field).y});
    case Kind::Vector3:
      return numbers({As<Vector3>(field).x, As<Vector3>(field).y, As<Vector3>(field).z});
    case Kind::Vector4: {
      auto& v = As<Vector4>(field);
      return numbers({v.x, v.y, v.z, v.w});
    }
    case Kind::Quaternion: {
      Vector3 angles = As<Quaternion>(field).Angles();
      // A turn about z alone is one number, which ReadRotation takes as such; otherwise all three
      // angles are needed.
      return angles.x == 0 && angles.y == 0 ? numbers({angles.z}) : numbers({angles.x, angles.y, angles.z});
    }
    case Kind::Rect: {
      auto& rect = As<Rect>(field);
      return numbers({rect.min.x, rect.min.y, rect.max.x, rect.max.y});
    }
    case Kind::Color:
      return WriteColor(As<Color>(field));
    case Kind::Enum:
      return WriteEnum(type, type.GetInteger(field));
    case Kind::LayerMask: {
      LayerMask mask = As<LayerMask>(field);
      if (mask == LayerMask::All()) return "all";
      std::string text;
      for (int layer = 0; layer < 32; ++layer) {
        if (mask.Contains(layer) && !Layers::Name(layer).empty())
          text += (text.empty() ? "" : "|") + Layers::Name(layer);
      }
      return text.empty() ? "none" : text;
    }
    case Kind::Curve:
      return WriteCurve(As<Curve>(field));
    case Kind::Gradient:
      return WriteGradient(As<Gradient>(field));
    case Kind::Reference: {
      Referable* target = type.GetReference(field);
      // A null reference and an object without a path both end up as "none".
      std::string path = target ? references.PathTo(*target, type) : "";
      return path.empty() ? "none" : TextWriter::Quoted(path);
    }
    case Kind::Record: {
      std::string text;
      (*type.target)->EachField([&](const Field& part) {
        text += (text.empty() ? "" : " ") + std::string(part.name) + "=" +
                Written(*part.type, part.In(field), references);
      });
      return "(" + text + ")";
    }
    case Kind::List: {
      std::string text;
      for (size_t i = 0, count = type.count(field); i < count; ++i) {
        text += (i ? ", " : "") + Written(type.element(), type.at(const_cast<void*>(field), i), references);
      }
      return "[" + text + "]";
    }
    case Kind::Map: {
      // The function given to visit captures nothing, so the element type, the references and the
      // growing text reach it through this pointer.
      struct Context {
        const ValueType& element;
        References& references;
        std::string text;
      } context{type.element(), references, {}};
      type.visit(const_cast<void*>(field), &context, [](void* at, const std::string& key, void* value) {
        auto& context = *static_cast<Context*>(at);
        context.text += (context.text.empty() ? "" : " ") + TextWriter::Quoted(key) + "=" +
                        Written(context.element, value, context.references);
      });
      return "(" + context.text + ")";
    }
  }
  return {};
}

}  // namespace

Vector2 ReadVector2(WordReader& words) {
  float x = float(words.Number());
  return {x, float(words.Number())};
}

Vector3 ReadVector3(WordReader& words, float z) {
  Vector2 plane = ReadVector2(words);
  // The third number is optional, and the caller's z stands in for it.
  return {plane, words.NextIsNumber() ? float(words.Number()) : z};
}

Quaternion ReadRotation(WordReader& words) {
  float first = float(words.Number());
  // One number is a turn, three are angles. Two are a mistake, since ReadVector2 then finds the
  // line at its end.
  if (!words.NextIsNumber()) return Quaternion::OfTurn(first);
  Vector2 rest = ReadVector2(words);
  return Quaternion::OfAngles({first, rest.x, rest.y});
}

LayerMask ReadLayers(WordReader& words) {
  LayerMask mask;
  if (words.Take("none")) return mask;
  // "all" stands alone or goes on with "but" and the layers to leave out. Layers 0 and 3 give the
  // bits 1 | 8 = 9, and "all but" with the same names gives every bit except those two.
  const bool isInverted = words.Take("all");
  if (isInverted && !words.Take("but")) return LayerMask::All();
  for (std::string_view rest = words.Word(); !rest.empty();) {
    size_t bar = rest.find('|');
    mask.bits |= 1u << ReadLayer(words, rest.substr(0, bar));
    rest = bar == rest.npos ? std::string_view() : rest.substr(bar + 1);
  }
  return isInverted ? LayerMask(~mask.bits) : mask;
}

int ReadLayer(WordReader& words, std::string_view name) {
  std::vector<std::string> names;
  for (int layer = 0; layer < 32; ++layer) {
    // Layers without a name have an empty one, which an empty word, as left by "A||B", must not
    // match.
    if (!name.empty() && Layers::Name(layer) == name) return layer;
    names.push_back(Layers::Name(layer));
  }
  words.Fail("content/layers has no layer " + Quote(name) + DidYouMean(name, names));
}

std::string DidYouMean(std::string_view wrong, const std::vector<std::string>& names) {
  std::string best;
  const size_t ownLength = wrong.size() - (wrong.rfind('/') + 1);  // without the folders of a path
  // One more than the mistakes that are forgiven: 1 for up to 4 letters, 2 for 5 to 8, then a
  // third of the length. "Levr" may be 1 off, which "Lever" is.
  size_t least = std::max<size_t>(ownLength < 5 ? 1 : 2, ownLength / 3) + 1;
  for (const std::string& name : names) {
    // The lengths alone show that at least as many letters must be added or left out, so hopeless
    // names are skipped before the costly part.
    if (name.size() + least < wrong.size() || wrong.size() + least < name.size() || wrong.size() > 60)
      continue;
    // The number of letters to change, add or leave out.
    std::vector<size_t> row(name.size() + 1);
    for (size_t j = 0; j <= name.size(); ++j) row[j] = j;
    for (size_t i = 1; i <= wrong.size(); ++i) {
      // One row of the Levenshtein table is kept: row[j] is the distance from the first i letters
      // of the wrong name to the first j of this one. The diagonal saves the value of the row
      // before that is about to be overwritten.
      size_t diagonal = std::exchange(row[0], i);
      for (size_t j = 1; j <= name.size(); ++j) {
        const bool isSame = ToLower(wrong[i - 1]) == ToLower(name[j - 1]);
        size_t changed = diagonal + (isSame ? 0 : 1);
        diagonal = std::exchange(row[j], std::min({row[j] + 1, row[j - 1] + 1, changed}));
      }
    }
    // Only a smaller distance replaces the best so far, so the first of several equally near names
    // is suggested.
    if (row.back() < least) {
      least = row.back();
      best = name;
    }
  }
  return best.empty() ? "" : "; did you mean " + best + "?";
}

// A leading "@" names a template, and anything else is the path of an asset of the field's type.
// Without a target type there is nothing to look for, and the line fails.
Referable* References::Find(std::string_view path, const ValueType& type, const TextLine& line) {
  if (path.starts_with('@')) return &Template::Named(path.substr(1));
  const TypeInfo* wanted = *type.target;
  if (!wanted) line.Fail("this field points at objects, and there are none in this file");
  std::string mistake;
  Asset* asset = Assets::Find(*wanted, path, mistake);
  if (!asset) line.Fail(mistake);
  return asset;
}

std::string References::PathTo(Referable& target, const ValueType&) {
  auto* asset = dynamic_cast<Asset*>(&target);
  return asset ? asset->path : "";
}

bool IsField(const TextLine& line) {
  WordReader words(line);
  return !words.Word().empty() && words.Peek() == "=";
}

void ReadField(const TextLine& line, const TypeInfo& type, void* record, References& references) {
  Reader(references).Line(line, type, record);
}

void ReadFields(const std::vector<TextLine>& lines, const TypeInfo& type, void* record,
                References& references) {
  Reader(references).Lines(lines, type, record);
}

void ReadInlineFields(WordReader& words, const TypeInfo& type, void* record, References& references) {
  Reader(references).Inline(words, type, record);
  // Inline also stops at a ")", so one that nobody opened is caught here.
  words.End();
}

std::string WriteValue(const ValueType& type, const void* field, References& references) {
  return Written(type, field, references);
}

void WriteFields(TextWriter& writer, const TypeInfo& type, const void* record, const void* fresh,
                 References& references) {
  type.EachField([&](const Field& field) {
    std::string value = Written(*field.type, field.In(record), references);
    // Compared as text and not by value: a difference that the written form does not show leaves
    // the field out.
    if (value == Written(*field.type, field.In(fresh), references)) return;
    // The longer form puts each entry on a line behind a dash, where Item reads it; a record keeps
    // its brackets there.
    const bool isLong = field.type->kind == Kind::List && value.size() > 80;
    if (!isLong) return writer.Line(std::string(field.name) + " = " + value);
    writer.Line(std::string(field.name) + " =");
    ++writer.depth;
    const ValueType& element = field.type->element();
    for (size_t i = 0, count = field.type->count(field.In(record)); i < count; ++i) {
      writer.Line("- " +
                  Written(element, field.type->at(const_cast<void*>(field.In(record)), i), references));
    }
    --writer.depth;
  });
}

}  // namespace engine
