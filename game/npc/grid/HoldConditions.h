#pragma once

#include <map>
#include <memory>
#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {

class EventAction;

/// How a hold ends. Grid objects know only Infinite, Exact and Conditioned.
enum class HoldState { Infinite = 0, Exact = 1, InRange = 2, AnimationBased = 3, Conditioned = 4 };

/// Remembers which of the actions that a hold waits for have completed. It never forgets one.
class HoldConditions {
 public:
  /// From now on, for as long as the owner lives. Watching an action again changes nothing.
  void Watch(Component& owner, const std::vector<Ref<EventAction>>& actions);
  int DoneCount() const;
  /// False while it watches nothing.
  bool AllDone() const { return done && !done->empty() && DoneCount() == int(done->size()); }

 private:
  /// By the action's number. Shared with the subscriptions, since this may move about in a list.
  std::shared_ptr<std::map<uint64_t, bool>> done;
};

}  // namespace VesperinYsra
