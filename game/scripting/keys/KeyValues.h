#pragma once

#include "game/scripting/EventAction.h"
#include "game/scripting/keys/KeyVariable.h"

/// Checks and writes the numbers that the story remembers.
namespace VesperinYsra::GameFlow {

enum class VariableScope {
  Global,      ///< this play-through of the active profile
  Local,       ///< this scene, until it unloads
  Persistent,  ///< the whole save file
  Meta,        ///< the active profile across play-throughs
};

enum class KeyValueCondition {
  IsTrue,
  IsEqualToValue,
  IsBiggerThanValue,
  IsEqualToAnotherKey,
  IsBiggerThanAnotherKey
};
enum class KeyValueSetterType { SetValue, SetBoolean, IncrementBy1 };

struct KeyValueChecker {
  VariableScope variableScope = VariableScope::Global;
  Ref<KeyVariable> globalKey;  ///< of every scope but Local
  KeyValueCondition condition = KeyValueCondition::IsTrue;
  int value = 0;
  Ref<KeyVariable> otherGlobalKey;
  std::string localKey;
  std::string otherLocalKey;
};

struct KeyValueSetter {
  VariableScope variableScope = VariableScope::Global;
  std::string localKey;
  Ref<KeyVariable> globalKey;
  int value = 0;
  KeyValueSetterType setterAction = KeyValueSetterType::SetValue;
};

/// The source says in which scene local keys are looked up.
int ReadKey(VariableScope scope, Ref<KeyVariable> key, const std::string& localKey,
            const SceneObject& source);

/// What follows one answer of a check.
struct GameConditionResolution : ITriggersGameActionsOnComplete, ITriggersGameStatesOnComplete {
  GameActions gameActionsOnComplete;
  GameStates gameStatesOnComplete;

  void TriggerActionsOnComplete() override;
  const GameActions& GameActionsOnComplete() const override { return gameActionsOnComplete; }
  const GameStates& GameStatesOnComplete() const override { return gameStatesOnComplete; }
};

class EventAction_CheckKeyValue : public EventAction {
 public:
  KeyValueChecker keyValueChecker;
  GameConditionResolution ifResolution;
  GameConditionResolution elseResolution;

  /// The source says in which scene local keys are looked up.
  static bool IsConditionTrue(const KeyValueChecker& keyValueChecker, const SceneObject& source);

 protected:
  void ActivationTime() override;
  GameActions AlsoStarts() const override;
};

class EventAction_SetKeyValue : public EventAction {
 public:
  KeyValueSetter keyValueSetter;

  static void SaveKeyValue(const KeyValueSetter& keyValueSetter, const SceneObject& source);

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra::GameFlow
