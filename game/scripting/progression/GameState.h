#pragma once

#include "game/scripting/GameAction.h"

/// Designer-built states: activating one switches objects and starts actions; nothing is undone by the next.
namespace VesperinYsra::GameFlow {

enum class StateActionType { Enable, Disable, Activate };

struct GameStateAction {
  StateActionType type = StateActionType::Enable;
  Ref<SceneObject> targetObject;

  void Perform() const;
};

class GameState : public ProgressionEventObject,
                  public ITriggersGameActionsOnComplete,
                  public ITriggersGameStatesOnComplete,
                  public ITriggerKeyValueSettingOnComplete,
                  public ITriggerConditionOnComplete {
 public:
  std::vector<GameStateAction> actions;
  Ref<GameAction> completingGameAction;  ///< whose end completes the state; none: it never completes
  GameActions gameActionsOnComplete;
  GameStates gameStatesOnComplete;
  GameConditions gameConditionsOnComplete;
  KeyValueSetters keyValueSettersOnComplete;
  Ref<GameStateMachine> stateMachine;  ///< on the parent object

  void OnCreated() override;
  void Activate();
  void StateCompleted(GameAction& completingGameAction);
  void TriggerActionsOnComplete() override;
  const GameActions& GameActionsOnComplete() const override { return gameActionsOnComplete; }
  const GameStates& GameStatesOnComplete() const override { return gameStatesOnComplete; }
  const GameConditions& GameConditionsOnComplete() const override { return gameConditionsOnComplete; }
  const KeyValueSetters& KeyValueSettersOnComplete() const override { return keyValueSettersOnComplete; }
};

/// For chains that are cut short (ActionChain.h): all that these states start, at once or at their end.
GameActions StartedBy(const GameStates& states);
/// The same for the states that wait for this action now.
GameActions StartedByThoseWhoAwait(const GameAction& action);

class GameStateMachine : public Component {
 public:
  std::vector<Ref<GameState>> states;
  int initialStateIndex = 0;  ///< started at the first frame unless another state was; 0 means none
  bool hasAnyStateActive = false;

  void OnFirstFrame() override;
};

}  // namespace VesperinYsra::GameFlow
