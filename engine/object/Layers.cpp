/*
 * Keeps one table of 32 layer names and, for each layer, a 32-bit row whose bits say which layers
 * it meets. The table is built on first use from the "layers" text, so the first call of any kind
 * also does the reading. Name lookups scan the table, and masks are put together from the numbers
 * that they find.
 */
#include "engine/object/Layers.h"

#include <array>

#include "engine/base/Log.h"
#include "engine/scene/Content.h"
#include "engine/scene/TextFile.h"

namespace engine {

namespace {

struct LayerTable {
  std::array<std::string, 32> names{"Default"};
  std::array<uint32_t, 32> meets;

  LayerTable() {
    // Every pair meets until a line says otherwise, so without the text there is only "Default",
    // which meets all.
    meets.fill(~0u);
    if (Content::Find("layers").empty()) return;
    try {
      Read(*TextFile::Read("layers"));
    } catch (const ContentError& error) {
      Log::Error(error.what());
    }
  }

  int Find(std::string_view name) const {
    for (size_t layer = 0; layer < names.size(); ++layer) {
      // Unused places hold empty names, so an empty name has to be turned away or it would match
      // the first of them.
      if (!name.empty() && names[layer] == name) return int(layer);
    }
    return -1;
  }

  void SetMeet(int a, int b, bool meet) {
    // Written on both sides, so that Meet answers the same in either order.
    auto set = [&](int row, int column) {
      uint32_t bit = 1u << (unsigned(column) & 31);
      uint32_t& bits = meets[size_t(row) & 31];
      bits = meet ? bits | bit : bits & ~bit;
    };
    set(a, b);
    set(b, a);
  }

  /// A layer a line, with "meets A|B" where it does not touch all.
  void Read(const TextFile& file) {
    if (file.lines.size() > names.size()) file.lines[names.size()].Fail("there are 32 layers at most");
    // All names are set before any "meets" is read, so that a line can name a layer from further
    // down.
    for (size_t i = 0; i < file.lines.size(); ++i) names[i] = WordReader(file.lines[i]).Word();
    for (const TextLine& line : file.lines) {
      WordReader words(line);
      const int layer = Find(words.Word());
      if (!words.Take("meets")) {
        words.EndAll();
        continue;
      }
      // This clears both sides of each pair, so a later line with "meets" overrides what earlier
      // lines set for its layer.
      for (int other = 0; other < 32; ++other) SetMeet(layer, other, false);
      std::string_view rest = words.Word();
      words.EndAll();
      while (!rest.empty() && rest != "none") {
        size_t bar = rest.find('|');
        const int other = Find(rest.substr(0, bar));
        if (other < 0) line.Fail("there is no layer \"" + std::string(rest.substr(0, bar)) + "\"");
        SetMeet(layer, other, true);
        // For "A|B" the first round takes A and leaves "B"; the second finds no bar, takes the
        // whole rest and ends the loop.
        rest = bar == rest.npos ? std::string_view() : rest.substr(bar + 1);
      }
    }
  }
};

LayerTable& Table() {
  static LayerTable table;
  return table;
}

}  // namespace

int Layers::Number(std::string_view name) {
  int layer = Table().Find(name);
  if (layer < 0) Log::Error("there is no layer named \"" + std::string(name) + "\"");
  return layer;
}

const std::string& Layers::Name(int layer) {
  static const std::string none;
  return layer >= 0 && layer < 32 ? Table().names[size_t(layer)] : none;
}

// A number outside 0 to 31 throws std::out_of_range; a negative one becomes a huge index and does
// so too.
void Layers::Define(int layer, std::string_view name) { Table().names.at(size_t(layer)) = name; }

bool Layers::Meet(int a, int b) { return Table().meets[size_t(a) & 31] >> (unsigned(b) & 31) & 1; }
void Layers::SetMeet(int a, int b, bool meet) { Table().SetMeet(a, b, meet); }

LayerMask LayerMask::Of(std::initializer_list<std::string_view> names) {
  LayerMask mask;
  for (std::string_view name : names) {
    int layer = Layers::Number(name);
    if (layer >= 0) mask.bits |= 1u << unsigned(layer);
  }
  return mask;
}

}  // namespace engine
