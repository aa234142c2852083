/*
 * Holds the running routines in a map by target number, so that starting one for a target first
 * stops the one before it; entries that have ended by themselves stay until the next Restart
 * sweeps them out.
 */
#include "engine/object/RoutinePerTarget.h"

#include "engine/object/Component.h"

namespace engine {

RoutineHandle RoutinePerTarget::Restart(Component& owner, const Referable& target, Routine routine) {
  Stop(target);
  std::erase_if(routines, [](const auto& entry) { return !entry.second.IsRunning(); });
  // Its first stretch may start others, so the map is touched only afterwards.
  const RoutineHandle started = owner.StartRoutine(std::move(routine));
  if (started.IsRunning()) routines[target.Number()] = started;
  return started;
}

void RoutinePerTarget::Stop(const Referable& target) {
  // The entry leaves the map before its routine is stopped.
  if (auto entry = routines.extract(target.Number())) entry.mapped().Stop();
}

bool RoutinePerTarget::IsRunning(const Referable& target) const {
  const auto entry = routines.find(target.Number());
  return entry != routines.end() && entry->second.IsRunning();
}

}  // namespace engine
