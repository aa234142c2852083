#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/object/Event.h"
#include "engine/platform/services/Service.h"

namespace engine {

/// Texts by key that follow the player from device to device. Reading and writing work on a copy in memory;
/// Synchronize exchanges it with the server. On this machine the server is a file, services/cloud.json.
struct CloudStore {
  static void Initialize();   ///< answers with Initialized
  static void Synchronize();  ///< answers with Synchronized, after ChangedOutside if there is news

  static bool Has(std::string_view key);
  static std::string Get(std::string_view key);  ///< empty if there is none
  static void Set(std::string_view key, std::string_view text);
  static void Remove(std::string_view key);

  enum class Reason { ChangedOnServer, InitialSynchronization, QuotaViolation, AccountChanged };
  static Event<bool> Initialized;                                        ///< whether it succeeded
  static Event<bool> Synchronized;                                       ///< whether it succeeded
  static Event<Reason, const std::vector<std::string>&> ChangedOutside;  ///< with the keys

  static ServiceCondition condition;
};

}  // namespace engine
