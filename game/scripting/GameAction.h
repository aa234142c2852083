#pragma once

#include <vector>

#include "game/core/saves/SerializableBehaviour.h"
#include "game/scripting/progression/GameFlowInterfaces.h"
#include "game/scripting/progression/GameStateActivator.h"

namespace VesperinYsra {

class PlayerBehaviour;

/// Lives as long as one activation. Completion is one deep chain of calls, and actions that start each other
/// in a loop would fill the stack: such a chain is cut, with an error that names the loop.
class ActivationLink {
 public:
  explicit ActivationLink(const Component& action);
  ActivationLink(const ActivationLink&) = delete;
  ~ActivationLink();

  bool mayStart = false;  ///< not in a chain that was cut, nor in a scene that is being destroyed
};

/// Whatever progression events can wait for: it announces its own completion.
class ProgressionEventObject : public SerializableBehaviour {
 public:
  using GameEventObjectEvent = Event<ProgressionEventObject&>;
  GameEventObjectEvent ObjectIsCompleted;

  void Serialize(SerializedDataContainer&) override {}
  bool ShouldSerializeData() const override { return false; }
  virtual void ActionCompleted() { ObjectIsCompleted(*this); }
  /// False where its class, or the way it is set, never completes: the level checker names who waits for it.
  virtual bool EverCompletes() const { return true; }
};

/// Whatever a designer can start: scripted actions, usable objects, machines, characters, dialogue nodes.
/// It is started by Activate, does its work, and ends with ActionCompleted, which starts the next ones.
class GameAction : public ProgressionEventObject,
                   public GameFlow::ITriggersGameActionsOnComplete,
                   public GameFlow::ITriggersGameStatesOnComplete,
                   public GameFlow::ITriggerKeyValueSettingOnComplete,
                   public GameFlow::ITriggerConditionOnComplete {
 public:
  using GameActionEvent = Event<GameAction&>;
  /// After the completion lists were started; also when a scripted action fails.
  GameActionEvent ActionIsDone;
  GameActionEvent ActionIsActivated;

  GameFlow::GameActions activateWhenCompleted;
  GameFlow::GameActions activator;  ///< who starts this one, for the designers' graph
  GameFlow::GameStates gameStatesOnComplete;
  GameFlow::GameConditions gameConditionsOnComplete;
  GameFlow::KeyValueSetters keyValueSettersOnComplete;
  bool hiddenInInspector = false;  ///< left out when its object's actions are started together

  /// Starts every action on the target's object, in component order; a dialogue node starts only itself.
  static void ActivateAllGameActions(Ref<GameAction> target);
  static void ActivateAllGameActions(const GameFlow::GameActions& targets);

  const GameFlow::GameActions& GameActionsOnComplete() const override { return activateWhenCompleted; }
  const GameFlow::GameStates& GameStatesOnComplete() const override { return gameStatesOnComplete; }
  const GameFlow::KeyValueSetters& KeyValueSettersOnComplete() const override {
    return keyValueSettersOnComplete;
  }
  const GameFlow::GameConditions& GameConditionsOnComplete() const override {
    return gameConditionsOnComplete;
  }
  void TriggerActionsOnComplete() override;

  /// The caller is the player who uses it, or none when a script does.
  virtual void Activate(Ref<PlayerBehaviour> caller = nullptr);
  void ActionCompleted() override;
  /// A dialogue node: it never starts the other actions on its object.
  virtual bool StartsAlone() const { return false; }
  /// Raised when all is over that this action began: of a dialogue node, the whole conversation.
  virtual GameActionEvent& CompletionOfWhole() { return ActionIsDone; }

  // --- For chains that are cut short (ActionChain.h)
  /// What it starts, at its completion or before.
  GameFlow::GameActions StartsNext() const;
  /// It has begun, and its end is still to come.
  virtual bool IsUnderWay() const { return false; }
  /// It gives back what an earlier action of its chain took: her controls, those of Dez, or the picture.
  virtual bool FreesPlayer() const { return false; }
  virtual bool FreesDez() const { return false; }
  virtual bool UncoversScreen() const { return false; }

 protected:
  /// What it may start besides its completion lists.
  virtual GameFlow::GameActions AlsoStarts() const { return {}; }
};

}  // namespace VesperinYsra

namespace VesperinYsra::GameFlow {

/// What follows a completion besides plain actions, as every completion list runs it.
void ActivateFollowers(const GameStates& states, const GameConditions& conditions,
                       const KeyValueSetters& setters);

inline GameActions Joined(GameActions first, const GameActions& second) {
  first.insert(first.end(), second.begin(), second.end());
  return first;
}

}  // namespace VesperinYsra::GameFlow
