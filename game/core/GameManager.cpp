/*
 * Prepares the manager when it is created and answers questions about time, the diary and the
 * settings. OnCreated sets Instance, through which the static methods find the manager, and each
 * of them has an answer for the case that an object it needs is absent. IsTimeFrozen is the
 * centre: it asks the screens at every call and stores nothing, and the two frozen clocks build on
 * it.
 */
#include "game/core/GameManager.h"

#include <algorithm>

#include "engine/app/Window.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Screen.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/GameSettings.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/pause/PauseScreenEngagement.h"
#include "game/narrative/dialogue/PlayingEvent.h"
#include "game/narrative/diary/DiaryView.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"

// How the manager begins, and what it answers about time. The other source files: GameManagerPause,
// GameManagerFrame, GameManagerLife.

namespace VesperinYsra {

COMPONENT(GameManager, Component) {
  FIELD(allowFocusToBeLostInEditor);
  FIELD(showPauseEngagementWhenLosingFocus);
  FIELD(maxMobileScreenWidth);
  OPERATION(Pause);
  OPERATION(UnPause);
  OPERATION(OpenDiary);
  OPERATION(CloseDiary);
  OPERATION(ReturnToStartScreen);
  OPERATION(QuitGame);
  OPERATION(SetInGameOverlay);
  STATE(InPauseMenu);
  STATE(CurrentCameraMode);
  STATE(IsReading);
  STATE(InIntroFlow);
  STATE(GameplayPausedReasons);
  STATE(DiaryBlockedReasons);
  STATE(IsTimeFrozen);
  STATE(InDiary);
  STATE(DiaryIsAccessible);
  STATE(TimeScale);
}

void GameManager::OnCreated() {
  Instance = this;
  originalFixedDeltaTime = Time::PhysicsStep();
  SetMobileResolution(maxMobileScreenWidth);
  GameplayStopwatch.Reset();
  // Modes that differ only in refresh rate count as one resolution, and the first one listed gives
  // the rate. From 1920 x 1080 at 60 and then at 144, only the entry with 60 is kept.
  for (const Window::ScreenMode& mode : Window::ScreenModes()) {
    const bool isNew = std::ranges::none_of(resolutions, [&](const Resolution& known) {
      return known.width == mode.width && known.height == mode.height;
    });
    if (isNew) resolutions.push_back({mode.width, mode.height, mode.refreshRate});
  }
  qualityNames = {"Low", "Medium", "High"};
  DiaryBlockedReasons = DiaryBlockedState::None;
  GameplayPausedReasons = GameplayPausedState::None;
  UserEngagement::Initialize();
}

void GameManager::SetMobileResolution(int maxWidth) {
  if (!Window::IsOpen()) return;
  // Measured only once, so that a later fit starts from this size and not from what the window
  // reports after the picture was changed.
  if (nativeScreen == Resolution()) nativeScreen = {Window::Width(), Window::Height()};
  const Resolution picture = FitInto(nativeScreen, maxWidth);
  Screen::SetResolution(picture.width, picture.height);
}

GameManager::Resolution GameManager::FitInto(Resolution screen, int maxWidth) {
  const float wide = 0.5625f;  // 16:9
  const float ratio = float(screen.height) / float(screen.width);
  // A screen wider than 16:9 is limited by its width: 2560 x 1280 with a maximum of 1920 has the
  // ratio 0.5 and becomes 1920 x 960.
  if (ratio < wide) {
    const int width = std::min(screen.width, maxWidth);
    return {width, int(ratio * float(width))};
  }
  // A narrower one is limited by the height that 16:9 would give: 2048 x 1536 with a maximum of
  // 1920 has the ratio 0.75, so the height is 1080 and the width 1440.
  if (ratio > wide) {
    const float height = std::min(float(screen.height), float(maxWidth) * wide);
    return {int(height / ratio), int(height)};
  }
  return {maxWidth, int(float(maxWidth) * wide)};
}

// Looks at the screens and flags themselves, not at GameplayPausedReasons. Whoever calls
// UpdateTimeScale must therefore have changed the flag or screen before.
bool GameManager::IsTimeFrozen() {
  const GameManager* game = Instance.Get();
  if (!game) return false;
  if (game->InPauseMenu || InDiary() || game->IsReading || game->InGameOverlay) return true;
  const PauseScreenEngagement* engagement = PauseScreenEngagement::Instance.Get();
  if (engagement && engagement->IsActive) return true;
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (overlay && overlay->quitPrompt && overlay->quitPrompt->IsActiveInHierarchy()) return true;
  return SceneLoadingManager::IsProcessingQueuedSceneOperations;
}

float GameManager::FrozenUnscaledDeltaTime() { return IsTimeFrozen() ? 0 : Time::UnscaledDelta(); }

// Two values taken before and after a freeze begins come from different clocks, so their
// difference is no duration.
float GameManager::FrozenUnscaledTime() { return float(IsTimeFrozen() ? Time::Now() : Time::UnscaledNow()); }

bool GameManager::InDiary() {
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  return overlay && overlay->diaryView && overlay->diaryView->IsOpen;
}

// Does not depend on whether the diary is open, because the same key opens and closes it.
bool GameManager::DiaryIsAccessible() {
  const GameManager* game = Instance.Get();
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!game || !overlay || !overlay->diaryView || !player) return false;
  return game->DiaryBlockedReasons == DiaryBlockedState::None && !game->IsReading && !game->InGameOverlay &&
         !(overlay->moviePlayer && overlay->moviePlayer->isPlayingFullScreen()) && !player->PlayerLocked();
}

VesperinYsra::GameSettings& GameManager::GameSettings() {
  if (SaveManager* saves = SaveManager::Instance.Get()) return saves->masterSaveData.gameSettings;
  static VesperinYsra::GameSettings untouched;
  // Without a save manager each call resets this one object to its defaults, so changes made
  // through the reference last only until the next call.
  return untouched = {};
}

float GameManager::TimeScale() { return Time::Scale(); }

void GameManager::SetTimeScale(float scale) { Time::SetScale(scale); }

}  // namespace VesperinYsra
