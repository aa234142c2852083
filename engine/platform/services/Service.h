#pragma once

namespace engine {

/// How a service of this machine behaves. Tests and plays make it slow, absent or failing:
///     CloudStore::condition = {.state = ServiceCondition::Failing, .seconds = 2};
struct ServiceCondition {
  enum State { Working, Absent, Failing };
  State state = Working;
  float seconds = 0;  ///< until it answers
};

}  // namespace engine
