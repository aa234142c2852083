/*
 * Keeps track of whether the user is playing or held at a screen, and polls the active screen's
 * state for the input that lets them back in. Initialize fills the table of states for the
 * platform; Update then asks the active one each frame, which calls EngageUser when its input
 * comes. DisengageUser goes the other way: it picks the screen, clears the flag and tells the
 * subscribers. An engagement type may have no state in the table, so every lookup goes through
 * StateOf and copes with null.
 */
#include "game/core/UserEngagement.h"

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/Platform.h"
#include "engine/time/FrameLoop.h"
#include "game/common/InputNames.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/platforms/OtherPlatforms.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

// Runs Initialize at the reset stage, so the active state and the table start afresh there.
static AtStage reset(Stage::Reset, UserEngagement::Initialize);

static bool ResumePressed() {
  const InputManager* input = InputManager::Instance.Get();
  return input && input->GetButtonDown(InputNames::resumeGame, InputManager::InputType::Menu);
}

/// One that rests on the screen since before the pause does not end it, and none does while another program is
/// in front.
static bool HasFingerComeDown() {
  const auto comesDown = [](const Touch& touch) { return touch.phase == Touch::Phase::Began; };
  return Application::HasFocus() && std::ranges::any_of(Input::Touches(), comesDown);
}

/// "Press any button".
class StandaloneInitialEngagement : public EngagementBaseState {
  void Update() override {
    if (Input::AnyButtonPressed()) UserEngagement::EngageUser();
  }
};

class StandaloneGamePausedEngagement : public EngagementBaseState {
  void Update() override {
    if (ResumePressed()) UserEngagement::EngageUser();
  }
};

// A touch or the resume button will do, since a controller may be in use as well.
class IOSGamePausedEngagement : public EngagementBaseState {
  void Update() override {
    if (HasFingerComeDown() || ResumePressed()) UserEngagement::EngageUser();
  }
};

class AndroidGamePausedEngagement : public EngagementBaseState {
  void Update() override {
    if (HasFingerComeDown() || ResumePressed() || Input::BackPressed()) UserEngagement::EngageUser();
  }
};

/// On consoles the system itself stands between the user and the game.
class ConsoleEngagement : public EngagementBaseState {};

// Both members are plain statics that keep their values, so they are set back by hand before the
// platform's states are built.
void UserEngagement::Initialize() {
  m_ActiveState = EngagementType::StartScreen;
  states.clear();
  switch (Platform::Kind()) {
    case PlatformKind::XboxOne:
      for (auto type : {EngagementType::ControllerDisconnected, EngagementType::EstablishNewController,
                        EngagementType::UserSignedOut}) {
        states[type] = std::make_unique<ConsoleEngagement>();
      }
      // Xbox One needs the two common console states as well as its own three.
      [[fallthrough]];
    case PlatformKind::PS4:
    case PlatformKind::Switch:
      states[EngagementType::StartScreen] = std::make_unique<ConsoleEngagement>();
      states[EngagementType::GamePausedScreen] = std::make_unique<ConsoleEngagement>();
      break;
    case PlatformKind::Android:
      states[EngagementType::StartScreen] = std::make_unique<StandaloneInitialEngagement>();
      states[EngagementType::GamePausedScreen] = std::make_unique<AndroidGamePausedEngagement>();
      break;
    case PlatformKind::IOS:
      states[EngagementType::StartScreen] = std::make_unique<StandaloneInitialEngagement>();
      states[EngagementType::GamePausedScreen] = std::make_unique<IOSGamePausedEngagement>();
      break;
    default:
      states[EngagementType::StartScreen] = std::make_unique<StandaloneInitialEngagement>();
      states[EngagementType::GamePausedScreen] = std::make_unique<StandaloneGamePausedEngagement>();
  }
  // The first state is entered here because SetActiveState returns early when the state does not
  // change.
  if (EngagementBaseState* state = StateOf(m_ActiveState)) state->Enter();
}

EngagementBaseState* UserEngagement::StateOf(EngagementType type) {
  const auto state = states.find(type);
  return state == states.end() ? nullptr : state->second.get();
}

// Input during a splash, a load or a fade is not looked at, so a press meant to skip one of these
// does not also start or resume the game.
void UserEngagement::Update() {
  if (UserIsEngaged || BlockEngagement || StartScreenManager::showingSplashScreen ||
      SceneLoadingManager::IsLoadingOrFading) {
    return;
  }
  // A type without a state, such as ControllerDisconnected on Windows, waits here until other code
  // engages the user or changes the state.
  if (EngagementBaseState* state = StateOf(m_ActiveState)) state->Update();
}

// The old state exits while it is still the active one, and the new one enters when ActiveState
// already names it.
void UserEngagement::SetActiveState(EngagementType state) {
  if (state == m_ActiveState) return;
  if (EngagementBaseState* old = StateOf(m_ActiveState)) old->Exit();
  m_ActiveState = state;
  if (EngagementBaseState* entered = StateOf(state)) entered->Enter();
  Log::Info("Entered engagement state: " + ValueTypeOf<EngagementType>().NameOf(int(state)));
}

// The flag changes before the event, so subscribers that read it see the user as engaged. The
// active state stays as it was; it is only polled again after the next DisengageUser.
void UserEngagement::EngageUser() {
  UserIsEngaged = true;
  UserEngaged();
  if (XboxLiveStatsManager* statistics = XboxLiveStatsManager::Instance.Get()) statistics->TrackCurrentUser();
}

void UserEngagement::DisengageUser(EngagementType desired) {
  const bool isPause = desired == EngagementType::GamePausedScreen;
  if (isPause && SceneLoadingManager::IsInMainMenu()) return;
  if (!UserIsEngaged) {
    // Asking again for the screen that already stands there raises no second event.
    if (desired == m_ActiveState) return;
    // A pause does not take the place of a screen that asks for a controller or a user.
    if (isPause && m_ActiveState != EngagementType::StartScreen) return;
  }
  // State and flag are both set before the event, so a subscriber can read which screen it has to
  // show.
  SetActiveState(desired);
  UserIsEngaged = false;
  UserDisengaged();
  // On the way back to the main menu the event is raised twice: now for the present subscribers,
  // and again once the menu is there. The routine runs on the loading manager.
  if (SceneLoadingManager::IsReturningToTheMainMenu && !SceneLoadingManager::IsInMainMenu()) {
    SceneLoadingManager::Instance->StartRoutine(DisengageAfterFullyReturnedToMainMenu());
  }
}

Routine UserEngagement::DisengageAfterFullyReturnedToMainMenu() {
  // The start screen is loaded meanwhile and has to learn of it, too.
  co_await Until([] { return SceneLoadingManager::IsInMainMenu(); });
  UserDisengaged();
}

}  // namespace VesperinYsra
