/*
 * Stores shader values under small numbers that stand for names. A block keeps its entries sorted
 * by number so that Find can search by halves. Numbers and vectors lie in the entry itself, while
 * matrices and textures lie in side lists, where the entry's place points. A change gives the
 * block a new version, by which a reader can tell whether what it made from the block still holds.
 * GlobalShading is one such block with a set of keywords, both emptied at a reset.
 */
#include "engine/render/PropertyBlock.h"

#include <algorithm>
#include <deque>
#include <set>
#include <unordered_map>

#include "engine/render/Texture.h"
#include "engine/render/internal/Shader.h"
#include "engine/time/FrameLoop.h"

namespace engine {
namespace {

// A name's number is its index in texts, and numbers are not given back. The deque matters: Text
// returns references into it, and they stay valid while names are added at the end. The empty name
// takes 0 beforehand.
struct Names {
  std::unordered_map<std::string, int> numbers{{"", 0}};
  std::deque<std::string> texts{""};
};
Names& AllNames() {
  // Built on first call, so a static PropertyName in another file can be made before the globals
  // here.
  static Names names;
  return names;
}

// Shared by all blocks, so two with the same version are copies of each other or were never
// changed.
uint32_t lastVersion = 0;

PropertyBlock globalValues;
std::set<std::string, std::less<>> globalKeywords;
AtStage forget(Stage::Reset, [] {
  globalValues.Clear();
  globalKeywords.clear();
  Shader::SetGlobalKeywords(0);
});

}  // namespace

PropertyName::PropertyName(std::string_view name) {
  Names& names = AllNames();
  // With 3 texts stored, a new name gets number 3, the index at which its text is then added. A
  // known name keeps its number.
  auto [found, isNew] = names.numbers.try_emplace(std::string(name), int(names.texts.size()));
  if (isNew) names.texts.push_back(found->first);
  number = found->second;
}

const std::string& PropertyName::Text() const { return AllNames().texts[size_t(number)]; }

const PropertyBlock::Entry* PropertyBlock::Find(int name) const {
  auto found = std::lower_bound(entries.begin(), entries.end(), name,
                                [](const Entry& entry, int name) { return entry.name < name; });
  return found != entries.end() && found->name == name ? &*found : nullptr;
}

// Returns null for the empty name, so callers must check. The pointer leads into entries and holds
// only until the next entry is added or removed.
PropertyBlock::Entry* PropertyBlock::Set(int name, Kind kind, Vector4 value) {
  if (name == 0) return nullptr;
  if (Entry* entry = const_cast<Entry*>(Find(name))) {
    if (entry->kind == kind) {
      // An equal value leaves the version alone, so readers need not do their work again.
      if (entry->value == value) return entry;
      entry->value = value;
      version = ++lastVersion;
      return entry;
    }
    // An entry of another kind is taken out whole, which also frees its place in a side list, and
    // the name is entered anew below.
    Remove(name);
  }
  uint16_t place = 0;
  if (kind == Kind::Matrix) {
    place = uint16_t(matrices.size());
    matrices.emplace_back();
  } else if (kind == Kind::Texture) {
    place = uint16_t(textures.size());
    textures.emplace_back();
  }
  auto at = std::lower_bound(entries.begin(), entries.end(), name,
                             [](const Entry& entry, int name) { return entry.name < name; });
  version = ++lastVersion;
  return &*entries.insert(at, {name, kind, place, value});
}

void PropertyBlock::SetMatrix(PropertyName name, const Matrix& value) {
  // Set sees only the empty value in the entry, the same at each call, so the matrix itself is
  // compared here.
  if (Entry* entry = Set(name, Kind::Matrix, {}); entry && matrices[entry->place] != value) {
    matrices[entry->place] = value;
    version = ++lastVersion;
  }
}

void PropertyBlock::SetTexture(PropertyName name, Ref<Texture> value) {
  // Setting none still makes an entry, but one with an empty Ref, which Has reports as not set.
  if (Entry* entry = Set(name, Kind::Texture, {});
      entry && textures[entry->place].Number() != value.Number()) {
    textures[entry->place] = value;
    version = ++lastVersion;
  }
}

bool PropertyBlock::Has(PropertyName name) const {
  const Entry* entry = Find(name);
  return entry && (entry->kind != Kind::Texture || textures[entry->place]);
}
float PropertyBlock::GetFloat(PropertyName name) const {
  const Entry* entry = Find(name);
  // Of a vector or colour this is the first component.
  return entry ? entry->value.x : 0;
}
Vector4 PropertyBlock::GetVector(PropertyName name) const {
  const Entry* entry = Find(name);
  return entry ? entry->value : Vector4{};
}
Color PropertyBlock::GetColor(PropertyName name) const {
  const Entry* entry = Find(name);
  return entry ? Color{entry->value.x, entry->value.y, entry->value.z, entry->value.w} : Color::White();
}
Matrix PropertyBlock::GetMatrix(PropertyName name) const {
  const Entry* entry = Find(name);
  return entry && entry->kind == Kind::Matrix ? matrices[entry->place] : Matrix{};
}
Ref<Texture> PropertyBlock::GetTexture(PropertyName name) const {
  const Entry* entry = Find(name);
  return entry && entry->kind == Kind::Texture ? textures[entry->place] : nullptr;
}

void PropertyBlock::Remove(PropertyName name) {
  const Entry* found = Find(name);
  if (!found) return;
  // Copied because the erase below moves other entries to where found points.
  Entry removed = *found;
  entries.erase(entries.begin() + (found - entries.data()));
  // Closes the gap in a side list. When place 1 of three textures goes, the one at 2 moves down to
  // 1, and its entry must follow or it would show the wrong texture.
  auto close = [&](auto& list) {
    list.erase(list.begin() + removed.place);
    for (Entry& entry : entries)
      if (entry.kind == removed.kind && entry.place > removed.place) --entry.place;
  };
  if (removed.kind == Kind::Matrix) close(matrices);
  if (removed.kind == Kind::Texture) close(textures);
  version = ++lastVersion;
}

void PropertyBlock::Clear() {
  // An empty block keeps its version, as nothing changes.
  if (entries.empty()) return;
  entries.clear();
  matrices.clear();
  textures.clear();
  version = ++lastVersion;
}

void GlobalShading::SetFloat(PropertyName name, float value) { globalValues.SetFloat(name, value); }
void GlobalShading::SetVector(PropertyName name, Vector4 value) { globalValues.SetVector(name, value); }
void GlobalShading::SetColor(PropertyName name, Color value) { globalValues.SetColor(name, value); }
void GlobalShading::SetMatrix(PropertyName name, const Matrix& value) { globalValues.SetMatrix(name, value); }
void GlobalShading::SetTexture(PropertyName name, Ref<Texture> value) {
  globalValues.SetTexture(name, value);
}
const PropertyBlock& GlobalShading::Values() { return globalValues; }

void GlobalShading::SetKeyword(std::string_view keyword, bool on) {
  if (on) {
    globalKeywords.emplace(keyword);
  } else if (auto found = globalKeywords.find(keyword); found != globalKeywords.end()) {
    globalKeywords.erase(found);
  }
  // The bits are gathered anew from the names, so the set alone decides which keywords are on.
  uint64_t bits = 0;
  for (const std::string& each : globalKeywords) bits |= Shader::KeywordBit(each);
  Shader::SetGlobalKeywords(bits);
}

bool GlobalShading::HasKeyword(std::string_view keyword) { return globalKeywords.contains(keyword); }

}  // namespace engine
