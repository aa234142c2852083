#include "game/services/phone/ServiceStarters.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/services/OnlineServices.h"
#include "game/services/phone/ReleaseSettings.h"

namespace VesperinYsra {

COMPONENT(FacebookManager, Component) {}
COMPONENT(NotificationManager, Component) {}

void FacebookManager::OnFocusChanged(bool hasFocus) {
  if (hasFocus) Activate();
}

void FacebookManager::Activate() {
  if (SocialEvents::IsInitialized()) {
    SocialEvents::ActivateApp();
  } else {
    SocialEvents::Initialize({this, &FacebookManager::OnInitComplete});
  }
}

void FacebookManager::OnInitComplete() {
  const auto word = [](bool flag) { return std::string(flag ? "True" : "False"); };
  Log::Info("OnInitCompleteCalled IsLoggedIn='" + word(SocialEvents::IsSignedIn()) + "' IsInitialized='" +
            word(SocialEvents::IsInitialized()) + "'");
  if (SocialEvents::IsInitialized()) SocialEvents::ActivateApp();
}

void NotificationManager::OnFirstFrame() {
  PushNotifications::Start({.applicationId = ReleaseSettings::pushApplicationId,
                            .received = {this, &NotificationManager::HandleNotificationReceived},
                            .opened = {this, &NotificationManager::HandleNotificationOpened},
                            .showInFront = true});
}

}  // namespace VesperinYsra
