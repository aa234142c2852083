#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/base/Reply.h"
#include "engine/object/Value.h"
#include "engine/platform/services/Service.h"

namespace engine {

// What the game tells the world, and what the world tells the player. On this machine each service writes a
// line for everything that it was told into a file of its own below services/.

using MessageData = std::vector<std::pair<std::string, Value>>;

/// Counts what players do. Nothing answers, and nothing is lost when it is absent.
struct Analytics {
  static void Send(const std::string& name, const MessageData& data = {});
  static ServiceCondition condition;
};

/// A social network's record of what happens in the app.
struct SocialEvents {
  static void Initialize(Reply<> done);
  static bool IsInitialized();
  static bool IsSignedIn();
  static void ActivateApp();
  static void Send(const std::string& name, const MessageData& data = {});
  static ServiceCondition condition;
};

/// Messages that reach the player also when the game is closed.
struct PushNotifications {
  struct Setup {
    std::string applicationId;
    Reply<const std::string&> received;  ///< with the message, while the game runs
    Reply<const std::string&> opened;
    bool showInFront = false;  ///< as a message of the system, also while the game is in front
  };
  static void Start(Setup setup);
  /// As if the server had sent one.
  static void Receive(const std::string& message);
  static ServiceCondition condition;
};

/// The game's page in the store, in the system's browser.
struct StorePage {
  static void Open(const std::string& address);
  static ServiceCondition condition;
};

}  // namespace engine
