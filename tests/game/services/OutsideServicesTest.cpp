/*
 * Sends analytics events and compares what reached each outside service, word for word, with the
 * records in the services folder. Events go to analytics and, once it runs, to the social network
 * too.
 */
#include <fstream>

#include "engine/platform/services/OnlineServices.h"
#include "game/services/achievements/AnalyticsManager.h"
#include "game/services/phone/ServiceStarters.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

namespace {

class OutsideServicesTest : public GameWorld {
 protected:
  void AddManagers(SceneObject& managers) override {
    managers.AddComponent<AnalyticsManager>();
    managers.AddComponent<FacebookManager>();
    managers.AddComponent<NotificationManager>();
  }
  /// What a service was told since the start.
  std::string Told(const char* file) const {
    std::ifstream record(folder / "services" / file);
    return {std::istreambuf_iterator<char>(record), {}};
  }
};

}  // namespace

TEST_F(OutsideServicesTest, HearOfTheGameAndOfWhatHappensInIt) {
  AnalyticsManager::SendEvent("TooEarly");  // the social network does not run yet
  Frames(2);
  EXPECT_EQ(Told("social.jsonl"), "{\"name\":\"Activated\"}\n");
  EXPECT_EQ(Told("notifications.jsonl"), "{\"name\":\"Started\"}\n");

  // A key without a value, here Nothing, is left out of the record.
  AnalyticsManager::SendEvent("Branding", "Result", std::string("Vadod"), "Nothing");
  // The last argument keeps the event from the social network; analytics still gets it.
  AnalyticsManager::SendEvent("Secret", "", {}, "", {}, false);
  // Switched off, it silences both services.
  AnalyticsManager::Instance->useAnalytics = false;
  AnalyticsManager::SendEvent("Unheard");
  const std::string branding = "{\"Result\":\"Vadod\",\"name\":\"Branding\"}\n";
  EXPECT_EQ(Told("analytics.jsonl"), "{\"name\":\"TooEarly\"}\n" + branding + "{\"name\":\"Secret\"}\n");
  EXPECT_EQ(Told("social.jsonl"), "{\"name\":\"Activated\"}\n" + branding);
}
