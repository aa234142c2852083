#pragma once

#include <map>
#include <memory>

#include "game/common/Engine.h"

namespace VesperinYsra {

/// One kind of screen between the user and the game. It watches for what engages the user again.
class EngagementBaseState {
 public:
  virtual ~EngagementBaseState() = default;
  virtual void Enter() {}
  virtual void Exit() {}
  virtual void Update() {}
};

/// Whether the user is in front of the game, or a screen ("press to continue", "paused") stands between them.
class UserEngagement {
 public:
  enum class EngagementType {
    StartScreen = 0,
    GamePausedScreen = 1,
    ControllerDisconnected = 2,
    UserSignedOut = 3,
    EstablishNewController = 4,
  };
  using UserEngagedEvent = Event<>;
  using UserDisengagedEvent = Event<>;

  static inline Global<bool> UserIsEngaged;
  static inline Global<bool> BlockEngagement;  ///< while set, nothing engages the user
  static inline Global<UserEngagedEvent> UserEngaged;
  static inline Global<UserDisengagedEvent> UserDisengaged;

  static void EngageUser();
  static void DisengageUser(EngagementType desired);

  static EngagementType ActiveState() { return m_ActiveState; }
  static void SetActiveState(EngagementType state);

  /// For the game manager: builds the states of this platform, and looks at the active one in each frame.
  static void Initialize();
  static void Update();

 private:
  static Routine DisengageAfterFullyReturnedToMainMenu();
  static EngagementBaseState* StateOf(EngagementType type);

  static inline EngagementType m_ActiveState = EngagementType::StartScreen;
  static inline std::map<EngagementType, std::unique_ptr<EngagementBaseState>> states;
};

}  // namespace VesperinYsra
