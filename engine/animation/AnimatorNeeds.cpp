/*
 * Holds the names that code hands to an animator against the machine it runs, and adds a line to
 * the report for each one missing there. States and tags are sought in all layers, parameters in
 * the machine's own list, and each by its hash; the text serves only the message.
 */
#include "engine/animation/AnimatorNeeds.h"

#include <algorithm>

#include "engine/base/Strings.h"

namespace engine {

void AnimatorNames::Check(const Ref<Animator>& animator, ContentReport& report) const {
  if (!animator || !animator->machine) return;
  const AnimatorMachine& machine = animator->machine->Loaded();
  const auto complain = [&](const char* kind, const AnimatorName& name) {
    report.Add("the animator " + Quote(machine.path) + " has no " + kind + " " + Quote(name.text));
  };
  const auto anyState = [&](const auto& test) {
    return std::ranges::any_of(machine.layers, [&](const AnimatorMachine::Layer& layer) {
      return std::ranges::any_of(layer.states, test);
    });
  };
  using State = AnimatorMachine::State;
  for (const AnimatorName& name : states) {
    const auto isNamed = [&](const State& state) {
      // A name may be the state's alone or "Layer.State", so either hash will do.
      return state.nameHash == name.hash || state.pathHash == name.hash;
    };
    if (!anyState(isNamed)) complain("state", name);
  }
  for (const AnimatorName& name : tags) {
    if (!anyState([&](const State& state) { return state.tagHash == name.hash; })) complain("tag", name);
  }
  for (const AnimatorName& name : parameters) {
    if (machine.FindParameter(name.hash) < 0) complain("parameter", name);
  }
}

}  // namespace engine
