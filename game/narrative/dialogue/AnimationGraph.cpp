#include "game/narrative/dialogue/AnimationGraph.h"

#include <deque>
#include <unordered_map>

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/math/Random.h"
#include "game/core/Clocks.h"

namespace VesperinYsra {

RECORD(AnimationGraphState, Asset) {
  FIELD(connections);
  FIELD(stateName);
  FIELD(isLooping);
  FIELD(duration);
}
RECORD(AnimationGraph, Asset) { FIELD(nodes); }
RECORD(AnimationGraphsResources, Asset) { FIELD(animationGraphs); }

using State = Ref<AnimationGraphState>;

std::vector<State> AnimationGraph::FindPath(State startState, State endState) {
  std::unordered_map<State, State> reachedFrom{{startState, nullptr}};
  for (std::deque<State> queue{startState}; !queue.empty() && queue.front() != endState; queue.pop_front()) {
    const State current = queue.front();
    for (std::vector<State> left = current->connections; !left.empty();) {
      const auto drawn = left.begin() + Random::Range(0, int(left.size()));
      const State next = *drawn;
      left.erase(drawn);
      const bool canBeEntered = next && (next == endState || !next->isLooping);
      if (canBeEntered && reachedFrom.try_emplace(next, current).second) queue.push_back(next);
    }
  }
  std::vector<State> path;
  for (State state = endState; reachedFrom[state]; state = reachedFrom[state])
    path.insert(path.begin(), state);
  return path;
}

State AnimationGraph::FindState(int nameHash) const {
  for (const State& state : nodes) {
    if (state && NameHash(state->stateName) == nameHash) return state;
  }
  return nullptr;
}

Routine TriggerSequenceOfAnimations(AnimationSequenceAction sequence, bool onlyFromGraph) {
  const Ref<Animator> animator = sequence.FindAnimator();
  co_await WaitForSecondsRealWorld(sequence.timeOffset);
  if (!animator) co_return;

  const std::string notInGraph =
      " is not present in the animation graph for the animator controller " + animator->machine->path;
  const int current = animator->GetState().nameHash;
  const State start = sequence.animationGraph->FindState(current);
  if (!start) {
    if (!onlyFromGraph)
      Log::Error("Current animation state with hash " + std::to_string(current) + notInGraph, animator.Get());
    co_return;
  }
  const State destination = sequence.animationGraph->FindState(NameHash(sequence.destinationState));
  if (!destination) {
    Log::Error("Destination animation state with name " + sequence.destinationState + notInGraph,
               animator.Get());
    co_return;
  }
  for (const State& state : AnimationGraph::FindPath(start, destination)) {
    if (state->stateName.empty()) {
      Log::Info("State name is empty");
      continue;
    }
    if (!animator) co_return;
    animator->Play(state->stateName);
    co_await EndOfFrame();
    if (animator) co_await WaitForSecondsRealWorld(animator->GetState().length);
  }
}

}  // namespace VesperinYsra
