#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Component;

/// All names of one kind (engine/object/ContentName.h), told once, beside the code that reads them.
///     static const ContentNames scenes(SceneName::kind, [](const Component* owner) { return …; });
struct ContentNames {
  /// `owner` is the component whose field is checked, or null.
  using List = std::vector<std::string> (*)(const Component* owner);
  enum class Case { Matters, IsIgnored };
  ContentNames(const char* kind, List list, Case letterCase = Case::Matters);

  /// "there is no scene "Yrd"; did you mean Yard?"; empty for a name that exists.
  static std::string MistakeIn(std::string_view kind, std::string_view name,
                               const Component* owner = nullptr);

  const char* kind;
  List list;
  Case letterCase;
};

}  // namespace engine
