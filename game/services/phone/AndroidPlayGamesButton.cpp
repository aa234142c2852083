/*
 * Drives a button that signs the player in or out and shows the present state by picture, label
 * and name. The first frame gathers neighbours and texts, LogInOrOut sends one request, and
 * Answered shows its result. awaitsAnswer blocks further presses from the request until Answered
 * clears it. Translated texts are kept as copies, so ReloadText fetches them again whenever the
 * localization signal comes.
 */
#include "game/services/phone/AndroidPlayGamesButton.h"

#include "engine/base/Log.h"
#include "engine/platform/NativeDialog.h"
#include "engine/platform/services/GameServices.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/core/GameManager.h"
#include "game/services/achievements/AchievementManager.h"
#include "game/services/localization/LocalizationManager.h"

namespace VesperinYsra {

COMPONENT(AndroidPlayGamesButton, Component) {
  FIELD(buttonImage);
  FIELD(loggedInSprite);
  FIELD(loggedOutSprite);
  FIELD(loggedInStatusText);
  FIELD(userName);
  OPERATION(LogInOrOut);
}

void AndroidPlayGamesButton::OnFirstFrame() {
  logInButton = GetComponent<Button>();
  settingsCanvasGroup = GetComponentInParent<CanvasGroup>();
  // Saved before ReloadText overwrites the style, so each reload starts from the original and
  // changes do not add up.
  originalLoggedInFontStyle = loggedInStatusText->fontStyle;
  ReloadText();
  SetButtonImage();
  LocalizationManager::Instance->ReloadText.Add(this, &AndroidPlayGamesButton::ReloadText);
}

void AndroidPlayGamesButton::OnFrame() {
  // Waits until the settings are fully faded in and a name is known, then refreshes once; after
  // that the flag ends the work.
  if (settingsCanvasGroup->alpha != 1 || initialUsernameAssign || GameServices::Alias().empty()) return;
  SetText();
  SetButtonImage();
  initialUsernameAssign = true;
}

void AndroidPlayGamesButton::ReloadText() {
  loggedInStatusText->fontStyle = LocalizationManager::GetFontStyle(originalLoggedInFontStyle);
  loggedInStatusText->font = userName->font = LocalizationManager::currentFont;
  const auto text = [](const char* id) {
    return LocalizationManager::GetInGameText(LocalizationManager::menuUITag, id);
  };
  localizedLogInText = text("menu_0158");
  localizedLogOutText = text("menu_0159");
  logInFailedTitleText = text("menu_0160");
  logOutFailedTitleText = text("menu_0161");
  logInFailedMessageText = text("menu_0153");
  SetText();
}

void AndroidPlayGamesButton::SetButtonImage() {
  buttonImage->sprite = GameServices::IsSignedIn() ? loggedInSprite : loggedOutSprite;
}

void AndroidPlayGamesButton::SetText() {
  loggedInStatusText->text = GameServices::IsSignedIn() ? localizedLogOutText : localizedLogInText;
  userName->text = GameServices::Alias();
}

void AndroidPlayGamesButton::LogInOrOut() {
  // exchange sets the flag and returns its old value, so a second press stops here.
  if (std::exchange(awaitsAnswer, true)) return;
  // Fixed before the call, as IsSignedIn may give another value by the time the answer comes.
  const bool signsIn = !GameServices::IsSignedIn();
  // The managers must hear the answer also when this menu is gone by then.
  const Reply<bool, const std::string&> answer(
      GameManager::Instance.Get(),
      [button = Ref<AndroidPlayGamesButton>(this), signsIn](bool success, const std::string& error) {
        if (success) signsIn ? GameManager::Instance->UserLoggedIn() : GameManager::Instance->UserLoggedOut();
        if (button) button->Answered(signsIn, success, error);
        if (success && signsIn) AchievementManager::Instance->UnlockAllAcquiredAchievementsOnServer();
      });
  signsIn ? GameServices::SignIn(answer) : GameServices::SignOut(answer);
}

void AndroidPlayGamesButton::Answered(bool wasSignIn, bool success, const std::string& error) {
  // Cleared first for both outcomes, so a failed try can be repeated.
  awaitsAnswer = false;
  if (success) {
    SetButtonImage();
    SetText();
    return;
  }
  NativeDialog::Ask(wasSignIn ? logInFailedTitleText : logOutFailedTitleText, logInFailedMessageText, {"OK"},
                    {});
  Log::Error("LOG IN ERROR: " + error);
}

}  // namespace VesperinYsra
