#pragma once

#include <string>

#include "game/common/Engine.h"

// Components that only start a service of the phone.

namespace VesperinYsra {

/// Starts the social network's record of events, and tells it whenever the game comes to the front.
class FacebookManager : public Component {
 public:
  void OnCreated() override { Activate(); }
  void OnFocusChanged(bool hasFocus) override;

 private:
  void Activate();
  void OnInitComplete();
};

/// Starts the push service. The system shows the messages; the game does nothing with them.
class NotificationManager : public Component {
 public:
  void OnFirstFrame() override;

 private:
  void HandleNotificationReceived(const std::string& /*message*/) {}
  void HandleNotificationOpened(const std::string& /*message*/) {}
};

}  // namespace VesperinYsra
