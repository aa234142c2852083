#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/platform/NativeDialog.h"
#include "engine/platform/Preferences.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/GameSettings.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/pause/PauseMenuRoot.h"
#include "game/frontend/pause/PauseScreenEngagement.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/input/InputManager.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/zuvi/device/Zuvi.h"

// What the manager does in each frame: engagement, the frame rate check,
// and the keys for diary, pause and back.

namespace VesperinYsra {

static constexpr const char* checkedFPSValue = "checkedFPS";

void GameManager::OnFirstFrame() {
  runFPSCheck = Preferences::GetInt(checkedFPSValue) != 1;
  if (!runFPSCheck) return;
  if (SceneLoadingManager* loader = SceneLoadingManager::Instance.Get()) {
    loader->SceneLoadedAndFaded.Add(this, &GameManager::SceneLoaded);
  }
  if (LocalizationManager* texts = LocalizationManager::Instance.Get()) {
    texts->ReloadText.Add(this, &GameManager::ReloadText);
  }
  ReloadText();
}

void GameManager::ReloadText() {
  const LocalizationManager* texts = LocalizationManager::Instance.Get();
  if (!texts) return;
  lowFpsDetectedTitleText = texts->GetInGameText("InGameText", "menu_0166");
  lowFpsDetectedMsgText = texts->GetInGameText("InGameText", "menu_0167");
  yesText = texts->GetInGameText("InGameText", "menu_0109");
  noText = texts->GetInGameText("InGameText", "menu_0110");
}

void GameManager::OnFrame() {
  UserEngagement::Update();
  StandStillWhileAsking();
  CheckForLowFPS();
}

/// A question inside the window takes all input, so nobody could save her meanwhile.
void GameManager::StandStillWhileAsking() {
  const bool isAsking = NativeDialog::Waiting() != nullptr;
  if (std::exchange(wasAsking, isAsking) == isAsking) return;
  SetInGameOverlay(isAsking);
  UpdateTimeScale();
}

void GameManager::RestartFPSMeasure(double firstAfter) {
  fpsCounter = 0;
  lowFpsOccurences = 0;
  fpsNextMeasureTime = Time::RealNow() + firstAfter;
}

void GameManager::CheckForLowFPS() {
  if (!runFPSCheck) return;
  if (InDiary() || InPauseMenu || GameSettings().LowQuality() || InIntroFlow ||
      SceneLoadingManager::IsInMainMenu() || SceneLoadingManager::IsLoadingOrFading ||
      SaveManager::IsSaving() || !UserEngagement::UserIsEngaged) {
    RestartFPSMeasure(fpsMeasurePeriod);
    return;
  }
  // Goes on while the question waits for its moment: the reason may be gone by then.
  if (lowFpsOccurences >= maxLowFpsOccurences) AskForSmallerPicture();
  ++fpsCounter;
  const double now = Time::RealNow();
  if (now <= fpsNextMeasureTime) return;
  currentFps = int(float(fpsCounter) / fpsMeasurePeriod);
  fpsCounter = 0;
  fpsNextMeasureTime = now + fpsMeasurePeriod;
  if (currentFps > minFps) {
    lowFpsOccurences = 0;
  } else {
    ++lowFpsOccurences;
  }
}

/// As soon as it interrupts nothing.
void GameManager::AskForSmallerPicture() {
  const DialogManager* talks = DialogManager::Instance.Get();
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  const bool isBusy =
      player && (player->PlayerLocked() || player->movementState != Character::CharacterMovementState::Idle);
  if (isBusy || (talks && talks->DialogPlaying()) || Zuvi::IsWorldWaiting() || IsTimeFrozen() ||
      NativeDialog::IsAsking())
    return;
  lowFpsOccurences = 0;
  NativeDialog::Ask(
      lowFpsDetectedTitleText, lowFpsDetectedMsgText, {yesText, noText},
      Reply<const std::string&>(this, [this](const std::string& button) { FPSCheckDialogPressed(button); }));
}

void GameManager::FPSCheckDialogPressed(const std::string& button) {
  if (button == yesText) GameSettings().SetLowQuality(true);
  // The question never comes again, so its answer must not wait for the next checkpoint.
  if (SaveManager* saves = SaveManager::Instance.Get()) saves->FlushGameSettings();
  Preferences::Set(checkedFPSValue, 1);
  runFPSCheck = false;
  if (SceneLoadingManager* loader = SceneLoadingManager::Instance.Get()) {
    loader->SceneLoadedAndFaded.Remove(this, &GameManager::SceneLoaded);
  }
  if (LocalizationManager* texts = LocalizationManager::Instance.Get()) {
    texts->ReloadText.Remove(this, &GameManager::ReloadText);
  }
}

void GameManager::SceneLoaded(const std::string&) {
  RestartFPSMeasure(10);  // seconds: a new scene takes a while to run smoothly
}

void GameManager::OnLateFrame() {
  if (SceneLoadingManager::IsInMainMenu() || SceneLoadingManager::IsLoadingOrFading ||
      !UserEngagement::UserIsEngaged) {
    return;
  }
  // It goes one frame after the press that ends it, and that press is for nothing else.
  if (PauseScreenEngagement::Instance && PauseScreenEngagement::Instance->IsActive) return;
  InputManager* input = InputManager::Instance.Get();
  if (!input) return;
  const bool back = Input::BackPressed();
  const auto pressed = [&](std::string_view action, InputManager::InputType type) {
    return input->GetButtonDown(action, type);
  };

  if (DiaryIsAccessible() && pressed(InputNames::menu, InputManager::InputType::Gameplay))
    InDiary() ? CloseDiary() : OpenDiary();

  // Also when a script has locked her meanwhile: nothing else would make time go on.
  const bool isDiaryOnTop = InDiary() && DiaryBlockedReasons == DiaryBlockedState::None;
  if (back || (isDiaryOnTop && pressed(InputNames::back, InputManager::InputType::Menu))) {
    CloseDiary();
    input->BlockAllInputForOneFrame();
  }

  // From here on the back key is only read as a key: it closes a pause menu and never opens one.
  if (pressed(InputNames::settings, InputManager::InputType::Menu)) {
    if (back) return;
    if (!InPauseMenu) {
      Pause();
      return;
    }
  } else if (!InPauseMenu || !(back || pressed(InputNames::exitMenu, InputManager::InputType::Menu))) {
    return;
  }
  // The press that led back to its first page does not close the menu, too.
  const PauseMenuRoot* root = PauseMenuRoot::Instance.Get();
  if (root && root->IsActive() && !root->WasActivatedInThisFrame()) UnPause();
}

}  // namespace VesperinYsra
