#pragma once

#include <string>

#include "game/core/Engine.h"

namespace VesperinYsra {

/// The player's language: its texts, fonts and names.
class LocalizationManager : public Component {
 public:
  struct Language {
    int ID = 0;
    std::string name;
  };

  static inline Ref<LocalizationManager> Instance;

  Event<> ReloadText;  ///< after every language load
  Language currentLanguage;

  std::string GetInGameText(const std::string&, const std::string&) const { return ""; }
  void LoadLanguage(int, bool) {}
};

}  // namespace VesperinYsra
