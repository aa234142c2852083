#pragma once

#include <unordered_map>

#include "engine/object/Routine.h"

namespace engine {

/// At most one routine for each target, whoever started it: a new fade of a group takes the place of the old.
///
///     static Global<RoutinePerTarget> fades;
///     fades.Restart(*this, *group, Fade(group));
class RoutinePerTarget {
 public:
  /// Stops the routine that works on the target, and starts this one on its owner.
  RoutineHandle Restart(Component& owner, const Referable& target, Routine routine);
  void Stop(const Referable& target);
  bool IsRunning(const Referable& target) const;

 private:
  std::unordered_map<uint64_t, RoutineHandle> routines;  ///< by the target's number
};

}  // namespace engine
