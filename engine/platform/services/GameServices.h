#pragma once

#include <string>

#include "engine/base/Reply.h"
#include "engine/platform/services/Service.h"

namespace engine {

/// The player's account for games, with its achievements. On this machine it is a file, services/games.json.
struct GameServices {
  static bool IsAvailable();
  static bool IsSignedIn();
  static std::string Alias();  ///< the player's name there; empty while signed out

  /// Answers are success and, without it, what went wrong.
  static void SignIn(Reply<bool, const std::string&> answer);
  static void SignOut(Reply<bool, const std::string&> answer);
  /// Percent of an achievement; 100 unlocks it.
  static void ReportProgress(const std::string& achievement, float percent,
                             Reply<bool, const std::string&> answer);
  static float ReportedProgress(const std::string& achievement);

  static ServiceCondition condition;
};

}  // namespace engine
