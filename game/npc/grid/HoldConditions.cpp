#include "game/npc/grid/HoldConditions.h"

#include <algorithm>

#include "game/scripting/EventAction.h"

namespace VesperinYsra {

void HoldConditions::Watch(Component& owner, const std::vector<Ref<EventAction>>& actions) {
  if (!done) done = std::make_shared<std::map<uint64_t, bool>>();
  for (const Ref<EventAction>& action : actions) {
    if (!action || !done->emplace(action.Number(), false).second) continue;
    action->ActionIsDone.Add(&owner,
                             [done = done, key = action.Number()](GameAction&) { (*done)[key] = true; });
  }
}

int HoldConditions::DoneCount() const {
  return done ? int(std::ranges::count_if(*done, [](const auto& entry) { return entry.second; })) : 0;
}

}  // namespace VesperinYsra
