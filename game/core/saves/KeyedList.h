#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace VesperinYsra {

/// Records that are found by a text of their own and keep the order in which they came.
/// What is saved is the list.
template <class Record, std::string Record::*key>
class KeyedList {
 public:
  std::vector<Record> list;

  Record* Find(std::string_view name) {
    if (places.empty()) return nullptr;
    for (size_t at = Hash(name);; ++at) {
      const uint32_t place = places[at & (places.size() - 1)];
      if (place == free) return nullptr;
      if (list[place].*key == name) return &list[place];
    }
  }
  const Record* Find(std::string_view name) const { return const_cast<KeyedList*>(this)->Find(name); }
  /// The answer is good until the next record is added.
  Record& GetOrAdd(std::string_view name) {
    if (Record* found = Find(name)) return *found;
    list.emplace_back().*key = name;
    if (list.size() * 2 > places.size()) {
      Index();
    } else {
      Place(uint32_t(list.size() - 1));
    }
    return list.back();
  }
  void Clear() {
    list.clear();
    places.clear();
  }
  /// After the list was read. Throws when a key is listed twice.
  void Index() {
    size_t room = 8;
    while (room < list.size() * 3) room *= 2;
    places.assign(room, free);
    for (uint32_t place = 0; place < list.size(); ++place) Place(place);
  }

  auto begin() { return list.begin(); }
  auto end() { return list.end(); }
  auto begin() const { return list.begin(); }
  auto end() const { return list.end(); }
  size_t size() const { return list.size(); }
  bool empty() const { return list.empty(); }

 private:
  static constexpr uint32_t free = ~0u;
  static size_t Hash(std::string_view name) { return std::hash<std::string_view>()(name); }
  void Place(uint32_t place) {
    const std::string& name = list[place].*key;
    size_t at = Hash(name);
    for (; places[at & (places.size() - 1)] != free; ++at) {
      if (list[places[at & (places.size() - 1)]].*key == name) {
        throw std::runtime_error("\"" + name + "\" is listed twice");
      }
    }
    places[at & (places.size() - 1)] = place;
  }

  std::vector<uint32_t> places;  ///< a hash table of places in the list: copied in one go
};

}  // namespace VesperinYsra

/// A row of the type table for such a list: the saved name, and the field.
#define LISTED(savedName, field)                                      \
  type.Field(#savedName, __builtin_offsetof(ENGINE_SELF, field.list), \
             ::engine::ValueTypeOf<decltype(std::declval<ENGINE_SELF&>().field.list)>())
