#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class TextFile;

/// A mistake in a content file: "content/scenes/Yard.scene:12: there is no class Levr".
class ContentError : public std::runtime_error {
 public:
  ContentError(std::string_view file, int line, std::string_view what);
  const std::string file;
  const int line;
  const std::string mistake;  ///< without file and line
};

/// A line of a content file, and the lines below it that are indented further.
struct TextLine {
  std::string_view text;  ///< without indentation and comment
  int number = 0;
  const TextFile* file = nullptr;
  std::vector<TextLine> below;
  bool isComputed = false;  ///< here or below something stands in braces

  [[noreturn]] void Fail(std::string_view what) const;
  void NeedNothingBelow() const;
};

/// All content files look alike: one thing a line, what belongs to it indented below it, and comments behind
/// a "#" that has a blank after it. Reading them needs nothing else of the engine
/// and is safe on every thread.
///
///     auto file = TextFile::Read("sounds/events");          // below content/
///     for (const TextLine& line : file->lines) {
///       WordReader words(line);
///       std::string name(words.Word());
///       float volume = words.Take("volume") ? float(words.Number()) : 1;
///       words.End();                                       // anything more is a mistake
///     }
class TextFile {
 public:
  /// Throws a ContentError for a file that is missing or not indented well.
  static std::shared_ptr<const TextFile> Read(std::string_view path);
  static std::shared_ptr<const TextFile> Parse(std::string path, std::string text);

  std::string path;  ///< as errors name it
  std::vector<TextLine> lines;

  TextFile(std::string path, std::string text);
  TextFile(const TextFile&) = delete;

 private:
  const std::string text;
};

/// Goes through the words of a line. A word ends at a blank or at one of = , [ ] ( ) ", which are words of
/// their own.
class WordReader {
 public:
  explicit WordReader(const TextLine& line) : WordReader(line, line.text) {}
  /// A part of a line, or a text that was made from it.
  WordReader(const TextLine& line, std::string_view text) : line(line), text(text) {}

  bool AtEnd();
  /// The next word, which stays; empty at the end.
  std::string_view Peek();
  std::string_view Word();
  /// Takes the next word if it is this one.
  bool Take(std::string_view expected);
  void Expect(std::string_view expected);
  bool NextIsNumber();
  double Number();
  int WholeNumber();
  /// "In quotes, with \" and \n", or one word.
  std::string Text();
  /// Everything that is left.
  std::string_view Rest();
  void End();
  /// The same for a line that has none below it.
  void EndAll();
  /// Goes on where a copy of this reader came to.
  void Follow(const WordReader& ahead) { text = ahead.text; }
  [[noreturn]] void Fail(std::string_view what) const { line.Fail(what); }

  const TextLine& line;

 private:
  std::string_view text;
};

/// Writes lines that TextFile reads.
class TextWriter {
 public:
  std::string text;
  int depth = 0;

  void Line(std::string_view line);
  /// In quotes where it must be.
  static std::string Quoted(std::string_view text);
  /// The shortest form that reads back as the same number.
  static std::string Number(float value);
  static std::string Number(double value);
};

}  // namespace engine
