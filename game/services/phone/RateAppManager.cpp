/*
 * Asks the player to rate the app and opens the store page on consent. ratedApp in the preferences
 * is set to 1 at that point, which silences later calls of RateApp; a refusal stores nothing, so
 * the question can come again.
 */
#include "game/services/phone/RateAppManager.h"

#include "engine/object/TypeTable.h"
#include "engine/platform/NativeDialog.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/services/OnlineServices.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/phone/ReleaseSettings.h"

namespace VesperinYsra {

COMPONENT(RateAppManager, Component) { OPERATION(RateApp); }

void RateAppManager::OnFirstFrame() {
  LocalizationManager& texts = *LocalizationManager::Instance;
  // Texts may be loaded already, and then the signal for them may have passed.
  if (texts.HasLanguage()) ReloadText();
  texts.ReloadText.Add(this, &RateAppManager::ReloadText);
}

void RateAppManager::ReloadText() {
  const auto text = [](const char* id) {
    return LocalizationManager::GetInGameText(LocalizationManager::menuUITag, id);
  };
  ratePromptTitleText = text("menu_0154");
  ratePromptMessageText = text("menu_0155");
  ratePromptOkButtonText = text("menu_0156");
  ratePromptCancelButtonText = text("menu_0157");
  buttonNames = {ratePromptOkButtonText, ratePromptCancelButtonText};
}

void RateAppManager::RateApp() {
  if (Preferences::GetInt(ratedApp) == 1) return;
  NativeDialog::Ask(ratePromptTitleText, ratePromptMessageText, buttonNames,
                    {this, &RateAppManager::Answered});
}

void RateAppManager::Answered(const std::string& button) {
  // The answer is known by its label, so the two labels must differ.
  if (button != ratePromptOkButtonText) return;
  StorePage::Open(ReleaseSettings::storeAddress);
  Preferences::Set(ratedApp, 1);
}

}  // namespace VesperinYsra
