#pragma once

#include <string>

#include "engine/ui/Font.h"
#include "game/common/Engine.h"

namespace engine {
class Button;
class CanvasGroup;
class Image;
class Sprite;
class Text;
}  // namespace engine

namespace VesperinYsra {

/// The button in the settings that signs the player in to the game services, and out again.
class AndroidPlayGamesButton : public Component {
 public:
  Ref<Image> buttonImage;
  Ref<Sprite> loggedInSprite, loggedOutSprite;
  Ref<Text> loggedInStatusText;  ///< says what a press will do
  Ref<Text> userName;

  /// Does nothing while the answer to the last call is awaited.
  void LogInOrOut();

  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  void ReloadText();
  void SetButtonImage();
  void SetText();
  void Answered(bool wasSignIn, bool success, const std::string& error);

  FontStyle originalLoggedInFontStyle = FontStyle::Normal;
  std::string localizedLogInText, localizedLogOutText;
  std::string logInFailedTitleText = "Log in failed", logOutFailedTitleText = "Log out failed";
  std::string logInFailedMessageText = "Please check your internet connection";
  Ref<Button> logInButton;
  Ref<CanvasGroup> settingsCanvasGroup;
  bool initialUsernameAssign = false;  ///< a sign-in from elsewhere has been shown
  bool awaitsAnswer = false;
};

}  // namespace VesperinYsra
