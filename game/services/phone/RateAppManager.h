#pragma once

#include <string>
#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {

/// Asks the player to rate the game in the store, until the answer was yes once.
class RateAppManager : public Component {
 public:
  static inline Ref<RateAppManager> Instance;
  static constexpr const char* ratedApp = "RatedApp";  ///< a preference, so that it outlives the save

  void RateApp();

  // Until the language is read.
  std::string ratePromptTitleText = "Enjoying Vesperin Ysra?";
  std::string ratePromptMessageText =
      "If you enjoy playing Vesperin Ysra, please take a moment to leave a rating. Thank you for your "
      "support!";
  std::string ratePromptOkButtonText = "Rate", ratePromptCancelButtonText = "Not now";
  std::vector<std::string> buttonNames{ratePromptOkButtonText, ratePromptCancelButtonText};

  void OnCreated() override { Instance = this; }
  void OnFirstFrame() override;

 private:
  void ReloadText();
  void Answered(const std::string& button);
};

}  // namespace VesperinYsra
