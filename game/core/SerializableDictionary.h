/*
 * Holds a table as a map while the program works and as two parallel lists while it is stored.
 * BeforeWrite refills the lists in key order, so keys[i] belongs to values[i]; AfterRead rebuilds
 * the map from them.
 */
#pragma once

#include <map>
#include <stdexcept>
#include <string>
#include <vector>

namespace VesperinYsra {

/// A table that is stored as two lists of the same length.
template <class Key, class Value>
class SerializableDictionary {
 public:
  std::vector<Key> keys;
  std::vector<Value> values;

  std::map<Key, Value> dictionary;

  void BeforeWrite() {
    keys.clear();
    values.clear();
    for (const auto& [key, value] : dictionary) {
      keys.push_back(key);
      values.push_back(value);
    }
  }
  void AfterRead() {
    dictionary.clear();
    if (keys.size() != values.size()) {
      throw std::runtime_error("there are " + std::to_string(keys.size()) + " keys and " +
                               std::to_string(values.size()) +
                               " values after deserialization. Make sure that both key and value types are "
                               "serializable.");
    }
    // A repeated key keeps its first value: keys {a, a} with values {1, 2} give a = 1.
    for (size_t i = 0; i < keys.size(); ++i) dictionary.emplace(keys[i], values[i]);
  }
};

}  // namespace VesperinYsra
