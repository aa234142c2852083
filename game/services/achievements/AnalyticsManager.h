#pragma once

#include <string>

#include "engine/object/Value.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// Sends events to the analytics service. Without a manager nothing is sent.
class AnalyticsManager : public Component {
 public:
  static inline Ref<AnalyticsManager> Instance;
  bool useAnalytics = true;

  void OnCreated() override;

  static void SendEvent(const std::string& name, const std::string& dataKey1 = "", const Value& data1 = {},
                        const std::string& dataKey2 = "", const Value& data2 = {}, bool toFacebook = true);
  /// Accepted and not sent.
  static void SendHeatmapEvent(const std::string& /*name*/, float /*x*/, float /*y*/, float /*time*/) {}
};

}  // namespace VesperinYsra
