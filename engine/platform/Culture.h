#pragma once

#include <ctime>
#include <string>
#include <string_view>

namespace engine {

/// How a language writes names, dates and capital letters.
class Culture {
 public:
  Culture() = default;  ///< no language's own
  /// "de-AT", "pt", "zh-Hans". IsKnown tells whether the system has it.
  explicit Culture(std::string_view name);

  std::string name;
  bool IsKnown() const;
  bool IsNeutral() const;  ///< a language without a country
  Culture Parent() const;  ///< "de" of "de-AT"

  std::string NativeName() const;  ///< "Deutsch (Österreich)", "Deutsch"
  std::string Upper(std::string_view text) const;
  std::string UpperFirst(std::string_view text) const;
  /// Short date and long time, as the country writes them.
  std::string DateAndTime(const std::tm& localTime) const;
  /// As a dictionary of this language sorts them: below, equal to or above 0.
  int Compare(std::string_view a, std::string_view b) const;
};

}  // namespace engine
