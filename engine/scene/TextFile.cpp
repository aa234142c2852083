/*
 * Builds a tree of lines from the text of a content file, splits a line into words, and writes
 * text in the same form. The TextFile constructor hangs each line below the nearest earlier one
 * that is indented less. A WordReader then eats its way through one line from the front. Lines and
 * words are views into the text that the TextFile owns, so it must outlive them. Mistakes in the
 * content leave as a ContentError that names path and line.
 */
#include "engine/scene/TextFile.h"

#include <charconv>
#include <cmath>
#include <utility>

#include "engine/scene/Content.h"

namespace engine {

namespace {

constexpr int deepestLevel = 60;

// A carriage return counts as blank, so that files with Windows line ends lose it with the other
// blanks at the end of a line.
bool IsBlank(char c) { return c == ' ' || c == '\t' || c == '\r'; }
bool IsSymbol(char c) { return c == '=' || c == ',' || c == '[' || c == ']' || c == '(' || c == ')'; }

/// A "#" begins a comment at the start of a line, or between blanks.
std::string_view WithoutComment(std::string_view line) {
  bool inQuotes = false;
  for (size_t i = 0; i < line.size(); ++i) {
    if (inQuotes && line[i] == '\\') {
      ++i;
    } else if (line[i] == '"') {
      inQuotes = !inQuotes;
    } else if (line[i] == '#' && !inQuotes && (i == 0 || IsBlank(line[i - 1])) &&
               (i == 0 || i + 1 == line.size() || IsBlank(line[i + 1]))) {
      // In "tint = #ff8800 # warm" the first "#" stays, as no blank follows it; the cut comes at
      // the second.
      return line.substr(0, i);
    }
  }
  return line;
}

}  // namespace

ContentError::ContentError(std::string_view file, int line, std::string_view what)
    : std::runtime_error(std::string(file) + (line > 0 ? ":" + std::to_string(line) : "") + ": " +
                         std::string(what)),
      file(file),
      line(line),
      mistake(what) {}

void TextLine::Fail(std::string_view what) const { throw ContentError(file->path, number, what); }

void TextLine::NeedNothingBelow() const {
  if (!below.empty()) below.front().Fail("this belongs to nothing: the line above is complete");
}

std::shared_ptr<const TextFile> TextFile::Read(std::string_view path) {
  return std::make_shared<TextFile>(Content::ShownPath(path), Content::ReadFile(path));
}

std::shared_ptr<const TextFile> TextFile::Parse(std::string path, std::string text) {
  return std::make_shared<TextFile>(std::move(path), std::move(text));
}

// The text is in its final place before a view of it is taken, and each line keeps a pointer to
// this file; a copy would leave both pointing at the old one.
TextFile::TextFile(std::string path, std::string givenText)
    : path(std::move(path)), text(std::move(givenText)) {
  struct Level {
    size_t indent;
    std::vector<TextLine>* lines;
  };
  // The open levels, outermost first. A pointer to a deeper list stays good because its level is
  // popped before the list around it grows.
  std::vector<Level> levels{{0, &lines}};
  std::string_view rest = text;
  for (int number = 1; !rest.empty(); ++number) {
    size_t end = rest.find('\n');
    std::string_view line = rest.substr(0, end);
    rest = end == rest.npos ? std::string_view() : rest.substr(end + 1);

    size_t indent = line.find_first_not_of(' ');
    if (indent == line.npos) continue;
    line = line.substr(indent);
    // A line with nothing but a comment vanishes here, before its indentation can open or close a
    // level.
    line = WithoutComment(line);
    while (!line.empty() && IsBlank(line.back())) line.remove_suffix(1);
    if (line.empty()) continue;
    if (line.front() == '\t') throw ContentError(this->path, number, "indent with blanks, not with tabs");
    for (char c : line) {
      if (static_cast<unsigned char>(c) < ' ' && c != '\t') {
        throw ContentError(this->path, number, "there is a character that no text has");
      }
    }

    if (indent > levels.back().indent) {
      if (levels.back().lines->empty())
        throw ContentError(this->path, number, "the first line must not be indented");
      // The list holds the outermost level too, so 60 can lie below it. The limit also bounds
      // whoever goes down the tree by recursion.
      if (levels.size() > deepestLevel) throw ContentError(this->path, number, "this is indented too deeply");
      levels.push_back({indent, &levels.back().lines->back().below});
    }
    while (indent < levels.back().indent) levels.pop_back();
    // After indents of 0 and 4, a line at 2 closes the 4, arrives at 0 and matches neither.
    if (indent != levels.back().indent) {
      throw ContentError(this->path, number,
                         "this line stands between two levels: indent it like the one it belongs to");
    }
    const bool isComputed = line.find('{') != line.npos;
    levels.back().lines->push_back({line, number, this, {}, isComputed});
    if (isComputed) {
      for (size_t i = 0; i + 1 < levels.size(); ++i) levels[i].lines->back().isComputed = true;
    }
  }
}

// --- words

bool WordReader::AtEnd() {
  while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  return text.empty();
}

std::string_view WordReader::Peek() {
  if (AtEnd()) return {};
  // A quote comes back as a word of one character; Text reads what it encloses.
  if (IsSymbol(text.front()) || text.front() == '"') return text.substr(0, 1);
  size_t length = 1;
  while (length < text.size() && !IsBlank(text[length]) && !IsSymbol(text[length]) && text[length] != '"')
    ++length;
  return text.substr(0, length);
}

std::string_view WordReader::Word() {
  std::string_view word = Peek();
  if (word.empty()) Fail("something is missing at the end of the line");
  text.remove_prefix(word.size());
  return word;
}

bool WordReader::Take(std::string_view expected) {
  if (Peek() != expected) return false;
  text.remove_prefix(expected.size());
  return true;
}

void WordReader::Expect(std::string_view expected) {
  if (Take(expected)) return;
  std::string found(Peek());
  Fail("expected \"" + std::string(expected) + "\"" +
       (found.empty() ? " at the end" : ", found \"" + found + "\""));
}

namespace {
bool ReadNumber(std::string_view word, double& number) {
  // from_chars knows no plus sign, but does accept "inf" and "nan", which the last check turns
  // away. A word with something left over, like "3m", is no number.
  if (!word.empty() && word.front() == '+') word.remove_prefix(1);
  auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
  return error == std::errc() && end == word.data() + word.size() && std::isfinite(number);
}
}  // namespace

bool WordReader::NextIsNumber() {
  double number;
  return ReadNumber(Peek(), number);
}

double WordReader::Number() {
  double number = 0;
  std::string_view word = Word();
  if (!ReadNumber(word, number)) Fail("\"" + std::string(word) + "\" is not a number");
  return number;
}

int WordReader::WholeNumber() {
  double number = Number();
  if (number != std::trunc(number) || std::abs(number) > 2147483647.0) Fail("this must be a whole number");
  return int(number);
}

std::string WordReader::Text() {
  if (Peek() != "\"") {
    std::string_view word = Peek();
    if (word.size() == 1 && IsSymbol(word.front()))
      Fail("expected a text, found \"" + std::string(word) + "\"");
    return std::string(Word());
  }
  std::string result;
  for (size_t i = 1; i < text.size(); ++i) {
    char c = text[i];
    if (c == '"') {
      text.remove_prefix(i + 1);
      return result;
    }
    if (c == '\\' && i + 1 < text.size()) {
      c = text[++i];
      if (c == 'n') c = '\n';
    }
    result += c;
  }
  Fail("a quote is not closed");
}

std::string_view WordReader::Rest() {
  AtEnd();
  return std::exchange(text, {});
}

void WordReader::End() {
  if (!AtEnd()) Fail("\"" + std::string(Peek()) + "\" is too much here");
}

void WordReader::EndAll() {
  End();
  line.NeedNothingBelow();
}

// --- writing

void TextWriter::Line(std::string_view line) { text.append(size_t(depth) * 2, ' ').append(line) += '\n'; }

std::string TextWriter::Quoted(std::string_view text) {
  // Plain means that one call of Word gives it back. An empty text needs quotes, since it would
  // leave no word at all.
  bool isPlain = !text.empty() && text.find('#') == text.npos;
  for (char c : text)
    isPlain &= !IsBlank(c) && !IsSymbol(c) && c != '"' && c != '\\' && c != '\n' && c != '{';
  if (isPlain) return std::string(text);
  std::string result = "\"";
  for (char c : text) {
    if (c == '"' || c == '\\') result += '\\';
    if (c == '\n') {
      result += "\\n";
    } else {
      result += c;
    }
  }
  return result + '"';
}

namespace {
template <class T>
std::string Shortest(T value) {
  char buffer[64];
  if (!std::isfinite(value)) value = 0;
  return {buffer, std::to_chars(buffer, buffer + sizeof(buffer), value).ptr};
}
}  // namespace

std::string TextWriter::Number(float value) { return Shortest(value); }
std::string TextWriter::Number(double value) { return Shortest(value); }

}  // namespace engine
