/*
 * Packs an event's name and up to two pairs of key and value into one message, then hands the same
 * message to the analytics service and, if asked, to the social one.
 */
#include "game/services/achievements/AnalyticsManager.h"

#include "engine/object/TypeTable.h"
#include "engine/platform/services/OnlineServices.h"

namespace VesperinYsra {

COMPONENT(AnalyticsManager, Component) { FIELD(useAnalytics); }

void AnalyticsManager::OnCreated() { Instance = this; }

void AnalyticsManager::SendEvent(const std::string& name, const std::string& dataKey1, const Value& data1,
                                 const std::string& dataKey2, const Value& data2, bool toFacebook) {
  if (!Instance || !Instance->useAnalytics) return;
  MessageData data;
  // A pair without a key or a value is left out by itself; the event is still sent.
  if (!dataKey1.empty() && data1.kind != Value::Kind::None) data.emplace_back(dataKey1, data1);
  if (!dataKey2.empty() && data2.kind != Value::Kind::None) data.emplace_back(dataKey2, data2);
  Analytics::Send(name, data);
  if (toFacebook && SocialEvents::IsInitialized()) SocialEvents::Send(name, data);
}

}  // namespace VesperinYsra
