#include "game/scripting/progression/GameState.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/core/levels/LevelArea.h"

namespace VesperinYsra::GameFlow {

RECORD(GameStateActivator) {
  FIELD(stateMachine);
  FIELD(indexOfActivatedState);
}
RECORD(GameStateAction) {
  FIELD(type);
  FIELD(targetObject);
}
COMPONENT(GameStateMachine, Component) {
  FIELD(states);
  FIELD(initialStateIndex);
  STATE(hasAnyStateActive);
}
COMPONENT(GameState, ProgressionEventObject) {
  FIELD(actions);
  FIELD(completingGameAction);
  FIELD(gameActionsOnComplete);
  FIELD(gameStatesOnComplete);
  FIELD(gameConditionsOnComplete);
  FIELD(keyValueSettersOnComplete);
  OPERATION(Activate);
}

namespace {

Global<std::vector<Ref<GameState>>> waitingStates;

using States = std::vector<const GameState*>;

void Add(States& states, const GameStates& activators) {
  for (const GameStateActivator& next : activators) {
    const size_t index = size_t(next.indexOfActivatedState);
    const bool exists = next.stateMachine && index < next.stateMachine->states.size();
    const GameState* state = exists ? next.stateMachine->states[index].Get() : nullptr;
    if (state && std::ranges::count(states, state) == 0) states.push_back(state);
  }
}

GameActions AllBehind(States states) {
  GameActions all;
  for (size_t i = 0; i < states.size(); ++i) {
    const GameState& state = *states[i];
    for (const GameStateAction& action : state.actions) {
      if (action.type == StateActionType::Activate && action.targetObject)
        all.push_back(action.targetObject->GetComponent<GameAction>());
    }
    all = Joined(std::move(all), state.gameActionsOnComplete);
    Add(states, state.gameStatesOnComplete);
  }
  return all;
}

bool IsStateOf(const GameStateMachine& machine, int index) {
  if (index >= 0 && size_t(index) < machine.states.size()) return true;
  Log::Error(
      "State index " + std::to_string(index) + " is out of range for state machine " + machine.object->name,
      &machine);
  return false;
}

}  // namespace

void GameStateActivator::Activate() const {
  if (!stateMachine || !IsStateOf(*stateMachine, indexOfActivatedState)) return;
  if (auto state = stateMachine->states[size_t(indexOfActivatedState)]) state->Activate();
}

Ref<GameState> GameStateActivator::State() {
  if (!stateMachine) return nullptr;
  if (!IsStateOf(*stateMachine, indexOfActivatedState)) indexOfActivatedState = 0;
  return stateMachine->states.empty() ? nullptr : stateMachine->states[size_t(indexOfActivatedState)];
}

void GameStateActivator::SetState(Ref<GameState> state) {
  const auto& states = stateMachine->states;
  auto found = std::find(states.begin(), states.end(), state);
  indexOfActivatedState = found == states.end() ? -1 : int(found - states.begin());
}

void GameStateAction::Perform() const {
  if (!targetObject) return;
  switch (type) {
    case StateActionType::Enable:
      targetObject->SetActive(true);
      LevelArea::RecoverCollisionStateForObject(*targetObject);
      break;
    case StateActionType::Disable:
      targetObject->SetActive(false);
      break;
    case StateActionType::Activate:
      if (auto action = targetObject->GetComponent<GameAction>()) {
        GameAction::ActivateAllGameActions(action);
      } else {
        Log::Error("The target object" + targetObject->name + " is not a Game Action!", targetObject.Get());
      }
      break;
  }
}

void GameState::OnCreated() {
  if (Transform* parent = transform->Parent())
    stateMachine = parent->object->GetComponent<GameStateMachine>();
  if (!stateMachine) Log::Info("This state should be part of a game flow state machine", this);
}

GameActions StartedBy(const GameStates& activators) {
  States states;
  Add(states, activators);
  return AllBehind(std::move(states));
}

GameActions StartedByThoseWhoAwait(const GameAction& action) {
  States states;
  for (const Ref<GameState>& state : waitingStates) {
    if (state && state->completingGameAction == &action) states.push_back(state.Get());
  }
  return AllBehind(std::move(states));
}

void GameState::Activate() {
  const ActivationLink link(*this);
  if (!link.mayStart) return;
  if (stateMachine) stateMachine->hasAnyStateActive = true;
  if (completingGameAction) {
    // One subscription, however often the state is activated before it completes.
    auto& done = completingGameAction->CompletionOfWhole();
    done.Remove(this, &GameState::StateCompleted);
    done.Add(this, &GameState::StateCompleted);
    if (std::ranges::count(*waitingStates, Ref<GameState>(this)) == 0) waitingStates.push_back(this);
  }
  for (const GameStateAction& action : std::vector(actions)) action.Perform();
}

void GameState::StateCompleted(GameAction& action) {
  action.CompletionOfWhole().Remove(this, &GameState::StateCompleted);
  std::erase_if(*waitingStates, [this](const Ref<GameState>& state) { return !state || state == this; });
  TriggerActionsOnComplete();
  ActionCompleted();
}

void GameState::TriggerActionsOnComplete() {
  GameAction::ActivateAllGameActions(gameActionsOnComplete);
  ActivateFollowers(gameStatesOnComplete, gameConditionsOnComplete, keyValueSettersOnComplete);
}

void GameStateMachine::OnFirstFrame() {
  if (hasAnyStateActive || initialStateIndex < 1 || size_t(initialStateIndex) >= states.size()) return;
  if (auto state = states[size_t(initialStateIndex)]) state->Activate();
}

}  // namespace VesperinYsra::GameFlow
