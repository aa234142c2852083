#include "engine/object/Layers.h"

#include <array>

#include "engine/platform/Log.h"

namespace engine {

namespace {

struct LayerTable {
  std::array<std::string, 32> names{"Default"};
  std::array<uint32_t, 32> meets;
  LayerTable() { meets.fill(~0u); }
} table;

}  // namespace

int Layers::Number(std::string_view name) {
  for (size_t layer = 0; layer < table.names.size(); ++layer) {
    if (!name.empty() && table.names[layer] == name) return int(layer);
  }
  Log::Error("there is no layer named \"" + std::string(name) + "\"");
  return -1;
}

const std::string& Layers::Name(int layer) {
  static const std::string none;
  return layer >= 0 && layer < 32 ? table.names[size_t(layer)] : none;
}

void Layers::Define(int layer, std::string_view name) { table.names.at(size_t(layer)) = name; }

bool Layers::Meet(int a, int b) { return table.meets[size_t(a) & 31] >> (unsigned(b) & 31) & 1; }

void Layers::SetMeet(int a, int b, bool meet) {
  auto set = [meet](int row, int column) {
    uint32_t bit = 1u << (unsigned(column) & 31);
    uint32_t& bits = table.meets[size_t(row) & 31];
    bits = meet ? bits | bit : bits & ~bit;
  };
  set(a, b);
  set(b, a);
}

LayerMask LayerMask::Of(std::initializer_list<std::string_view> names) {
  LayerMask mask;
  for (std::string_view name : names) {
    int layer = Layers::Number(name);
    if (layer >= 0) mask.bits |= 1u << unsigned(layer);
  }
  return mask;
}

}  // namespace engine
