/*
 * Reads, tests and writes the numbers kept under keys. The scope picks the store: local keys go to
 * the ProgressionEventManager of the source's scene, the others to SaveManager under a key type.
 * EventAction_CheckKeyValue reads through ReadKey and triggers one of two resolutions,
 * EventAction_SetKeyValue writes through SaveKeyValue, and both then report completion. The static
 * functions let other code use the same rules without such an action.
 */
#include "game/scripting/keys/KeyValues.h"

#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/Scene.h"
#include "game/core/saves/SaveManager.h"
#include "game/scripting/progression/GameState.h"
#include "game/scripting/progression/ProgressionEventManager.h"

namespace VesperinYsra::GameFlow {

RECORD(KeyVariable, Asset) { FIELD(variableName); }
RECORD(DialogueKeyValue) {
  FIELD(variable);
  FIELD(value);
}
RECORD(DialogueKeyValues) {
  FIELD(dialogueRootId);
  FIELD(values);
}
RECORD(KeysAsset, Asset) {
  FIELD(variables);
  FIELD(dialogueKeyValues);
}

// emplace keeps the path that came first, so a second asset with the same name gets back the path
// of the first and is reported. An asset checked twice finds its own path and passes.
static const ContentRule<KeyVariable> nameIsUnique([](const KeyVariable& self, ContentReport& report) {
  static Global<std::map<std::string, std::string>> pathsByName;
  const std::string& first = pathsByName.emplace(self.variableName, self.path).first->second;
  if (first != self.path)
    report.Add("the key " + first + " has the name " + Quote(self.variableName) + " too", "variableName");
});

RECORD(KeyValueChecker) {
  FIELD(variableScope);
  FIELD(globalKey);
  FIELD(condition);
  FIELD(value);
  FIELD(otherGlobalKey);
  FIELD(localKey);
  FIELD(otherLocalKey);
}
// IsTrue looks at the key alone, so a 5 entered here would have no effect; 0 is the default and
// draws no report.
static const ContentRule<KeyValueChecker> usesItsValue([](const KeyValueChecker& self,
                                                          ContentReport& report) {
  if (self.value != 0 && self.condition == KeyValueCondition::IsTrue)
    report.Add("its value does nothing without condition=IsEqualToValue or IsBiggerThanValue", "value");
});
RECORD(KeyValueSetter) {
  FIELD(variableScope);
  FIELD(localKey);
  FIELD(globalKey);
  FIELD(value);
  FIELD(setterAction);
}
RECORD(GameConditionResolution) {
  FIELD(gameActionsOnComplete);
  FIELD(gameStatesOnComplete);
}
COMPONENT(EventAction_CheckKeyValue, EventAction) {
  FIELD(keyValueChecker);
  FIELD(ifResolution);
  FIELD(elseResolution);
}
COMPONENT(EventAction_SetKeyValue, EventAction) { FIELD(keyValueSetter); }

namespace {

using KeyType = KeyValueData::KeyType;

// Local would end up as Provisional here, so callers deal with it first.
KeyType KeyTypeOf(VariableScope scope) {
  return scope == VariableScope::Persistent ? KeyType::Persistent
         : scope == VariableScope::Meta     ? KeyType::Meta
                                            : KeyType::Provisional;
}

/// The keeper of the local keys of the source's scene; none is a fault of the scene.
Ref<ProgressionEventManager> LocalKeys(const SceneObject& source) {
  auto manager = ProgressionEventManager::Of(source.GetScene()->name);
  if (!manager) Log::Error("local keys need a ProgressionEventManager in the scene", &source);
  return manager;
}

}  // namespace

// A failure reads as 0: IsTrue then fails, yet a test for equality with 0 succeeds. A missing
// manager or key is logged, a missing SaveManager is not.
int ReadKey(VariableScope scope, Ref<KeyVariable> key, const std::string& localKey,
            const SceneObject& source) {
  if (scope == VariableScope::Local) {
    auto manager = LocalKeys(source);
    return manager ? manager->GetLocalVariable(localKey) : 0;
  }
  if (!key) {
    Log::Error("a key check names no key", &source);
    return 0;
  }
  return SaveManager::Instance ? SaveManager::Instance->GetValue(key->variableName, KeyTypeOf(scope)) : 0;
}

void GameConditionResolution::TriggerActionsOnComplete() {
  GameAction::ActivateAllGameActions(gameActionsOnComplete);
  ActivateFollowers(gameStatesOnComplete, {}, {});
}

bool EventAction_CheckKeyValue::IsConditionTrue(const KeyValueChecker& checker, const SceneObject& source) {
  const int value = ReadKey(checker.variableScope, checker.globalKey, checker.localKey, source);
  // Read on demand: the first three conditions need no second key, and reading it for them could
  // log an error where none is set.
  auto other = [&] {
    return ReadKey(checker.variableScope, checker.otherGlobalKey, checker.otherLocalKey, source);
  };
  switch (checker.condition) {
    case KeyValueCondition::IsTrue:
      // Above zero, so -1 counts as false.
      return value > 0;
    case KeyValueCondition::IsEqualToValue:
      return value == checker.value;
    case KeyValueCondition::IsBiggerThanValue:
      return value > checker.value;
    case KeyValueCondition::IsEqualToAnotherKey:
      return value == other();
    case KeyValueCondition::IsBiggerThanAnotherKey:
      return value > other();
  }
  return false;
}

void EventAction_CheckKeyValue::ActivationTime() {
  (IsConditionTrue(keyValueChecker, *object) ? ifResolution : elseResolution).TriggerActionsOnComplete();
  ActionCompleted();
}

GameActions EventAction_CheckKeyValue::AlsoStarts() const {
  // Which branch runs is decided at activation, so the actions of both are listed, along with
  // those that their states start.
  GameActions all = Joined(ifResolution.gameActionsOnComplete, elseResolution.gameActionsOnComplete);
  all = Joined(std::move(all), StartedBy(ifResolution.gameStatesOnComplete));
  return Joined(std::move(all), StartedBy(elseResolution.gameStatesOnComplete));
}

void EventAction_SetKeyValue::SaveKeyValue(const KeyValueSetter& setter, const SceneObject& source) {
  // An increment ignores the setter's value. SetBoolean goes the same way as SetValue: a 5 is
  // handed on as 5, not turned into 1.
  const bool increments = setter.setterAction == KeyValueSetterType::IncrementBy1;
  if (setter.variableScope == VariableScope::Local) {
    auto manager = LocalKeys(source);
    if (!manager) return;
    if (increments) {
      manager->IncrementLocalVariable(setter.localKey);
    } else {
      manager->SetLocalVariable(setter.localKey, setter.value);
    }
    return;
  }
  // Checked after the local branch, which uses localKey and needs no globalKey.
  if (!setter.globalKey) return Log::Error("a key setter names no key", &source);
  if (!SaveManager::Instance) return;
  const KeyType type = KeyTypeOf(setter.variableScope);
  if (increments) {
    SaveManager::Instance->IncrementKeyValue(setter.globalKey->variableName, type);
  } else {
    SaveManager::Instance->SetKeyValue(setter.globalKey->variableName, setter.value, type);
  }
}

void EventAction_SetKeyValue::ActivationTime() {
  SaveKeyValue(keyValueSetter, *object);
  ActionCompleted();
}

}  // namespace VesperinYsra::GameFlow
