#pragma once

#include <string>
#include <string_view>

namespace engine {

/// The number that stands for a name in animators; 0 for the empty one.
int NameHash(std::string_view name);

/// A state, tag or parameter, by its name or by the number that `NameHash` gives. 0 means none.
struct AnimatorName {
  int hash = 0;
  std::string_view text;  ///< for messages; not owned, and empty when only the number is known

  AnimatorName() = default;
  AnimatorName(int hash) : hash(hash) {}
  AnimatorName(std::string_view name) : hash(NameHash(name)), text(name) {}
  AnimatorName(const std::string& name) : AnimatorName(std::string_view(name)) {}
  AnimatorName(const char* name) : AnimatorName(std::string_view(name)) {}
  bool operator==(const AnimatorName& other) const { return hash == other.hash; }
};

}  // namespace engine
