// Starting the actions of a level, and seeing what they did.

#include <map>
#include <stdexcept>

#include "engine/audio/Sound.h"
#include "game/scripting/GameAction.h"
#include "tools/play/Command.h"

namespace play {
namespace {

using VesperinYsra::GameAction;

std::map<uint64_t, int> completions;  ///< of each object that the play started, by its number

const Command start("start PATH", [](Play& play, const Line& line) {
  play.NeedGame();
  const Ref<SceneObject> object = NeedObject(line["PATH"]);
  const Ref<GameAction> action = object->GetComponent<GameAction>();
  if (!action) throw std::runtime_error("there is no action on it");
  if (completions.emplace(object->Number(), 0).second) {
    action->ActionIsDone.Add(action.Get(),
                             [number = object->Number()](GameAction&) { ++completions[number]; });
  }
  GameAction::ActivateAllGameActions(action);
});

const NamedFact completed("completed(PATH)", [](const std::string& path) -> Value {
  const auto found = completions.find(NeedObject(path)->Number());
  if (found == completions.end()) throw std::runtime_error("the play has not started it");
  return found->second;
});

const NamedFact parameter("parameter(NAME)",
                          [](const std::string& name) -> Value { return Sound::Parameter(name); });

}  // namespace
}  // namespace play
