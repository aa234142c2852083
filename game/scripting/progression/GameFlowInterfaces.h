#pragma once

#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {
class GameAction;
}

/// What the designers' tools read of everything that starts something else:
/// on completion, on activation, on load.
namespace VesperinYsra::GameFlow {

class EventAction_CheckKeyValue;
class EventAction_SetKeyValue;
struct GameStateActivator;

using GameActions = std::vector<Ref<VesperinYsra::GameAction>>;
using GameStates = std::vector<GameStateActivator>;
using GameConditions = std::vector<Ref<EventAction_CheckKeyValue>>;
using KeyValueSetters = std::vector<Ref<EventAction_SetKeyValue>>;

class ITriggerActions {
 public:
  virtual ~ITriggerActions() = default;
};

class ITriggersActionsOnComplete : public ITriggerActions {
 public:
  virtual void TriggerActionsOnComplete() = 0;
};
class ITriggersGameActionsOnComplete : public ITriggersActionsOnComplete {
 public:
  virtual const GameActions& GameActionsOnComplete() const = 0;
};
class ITriggersGameStatesOnComplete : public ITriggersActionsOnComplete {
 public:
  virtual const GameStates& GameStatesOnComplete() const = 0;
};
class ITriggerKeyValueSettingOnComplete : public ITriggersActionsOnComplete {
 public:
  virtual const KeyValueSetters& KeyValueSettersOnComplete() const = 0;
};
class ITriggerConditionOnComplete : public ITriggersActionsOnComplete {
 public:
  virtual const GameConditions& GameConditionsOnComplete() const = 0;
};

class ITriggersActionsOnActive : public ITriggerActions {
 public:
  virtual void TriggerActionsOnActive() = 0;
};
class ITriggersGameActionsOnActive : public ITriggersActionsOnActive {
 public:
  virtual const GameActions& GameActionsOnActive() const = 0;
};
class ITriggersGameStatesOnActive : public ITriggersActionsOnActive {
 public:
  virtual const GameStates& GameStatesOnActive() const = 0;
};
class ITriggerKeyValueSettingOnActive : public ITriggersActionsOnActive {
 public:
  virtual const KeyValueSetters& KeyValueSettersOnActive() const = 0;
};
class ITriggerConditionOnActive : public ITriggersActionsOnActive {
 public:
  virtual const GameConditions& GameConditionsOnActive() const = 0;
};

class ITriggersActionsOnLoad : public ITriggerActions {
 public:
  virtual void TriggerActionsOnLoad() = 0;
};
class ITriggerGameActionsOnLoad : public ITriggersActionsOnLoad {
 public:
  virtual const GameActions& GameActionsOnLoad() const = 0;
};
class ITriggerGameStatesOnLoad : public ITriggersActionsOnLoad {
 public:
  virtual const GameStates& GameStatesOnLoad() const = 0;
};
class ITriggerKeyValueSettingOnLoad : public ITriggersActionsOnLoad {
 public:
  virtual const KeyValueSetters& KeyValueSettersOnLoad() const = 0;
};
class ITriggerConditionOnLoad : public ITriggersActionsOnLoad {
 public:
  virtual const GameConditions& GameConditionsOnLoad() const = 0;
};

}  // namespace VesperinYsra::GameFlow
