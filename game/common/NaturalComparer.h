#pragma once

#include <string>
#include <unordered_map>
#include <vector>

namespace VesperinYsra {

/// Sorts texts as people do: "a2" before "a10". Blanks do not count, and of two texts that begin alike the
/// one with more parts comes first.
class NaturalComparer {
 public:
  /// Below, equal to or above 0.
  int Compare(const std::string& x, const std::string& y);
  bool operator()(const std::string& x, const std::string& y) { return Compare(x, y) < 0; }
  void Dispose() { table.clear(); }

 private:
  const std::vector<std::string>& PartsOf(const std::string& text);
  static int PartCompare(const std::string& left, const std::string& right);

  std::unordered_map<std::string, std::vector<std::string>> table;  ///< the parts of each text seen so far
};

}  // namespace VesperinYsra
