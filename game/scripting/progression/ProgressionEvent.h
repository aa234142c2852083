#pragma once

#include "game/scripting/GameAction.h"

namespace VesperinYsra {

class CheckPoint;

/// A step of a scene's story. It becomes active, completes when the objects that it waits for complete,
/// switches the scene, starts the next step, and stores the progress.
class ProgressionEvent : public ProgressionEventObject,
                         public GameFlow::ITriggersGameActionsOnComplete,
                         public GameFlow::ITriggersGameStatesOnComplete,
                         public GameFlow::ITriggerKeyValueSettingOnComplete,
                         public GameFlow::ITriggerConditionOnComplete,
                         public GameFlow::ITriggersGameActionsOnActive,
                         public GameFlow::ITriggersGameStatesOnActive,
                         public GameFlow::ITriggerKeyValueSettingOnActive,
                         public GameFlow::ITriggerConditionOnActive,
                         public GameFlow::ITriggerGameActionsOnLoad,
                         public GameFlow::ITriggerGameStatesOnLoad,
                         public GameFlow::ITriggerKeyValueSettingOnLoad,
                         public GameFlow::ITriggerConditionOnLoad {
 public:
  enum class CompleteCondition { GameAction, BranchingProgressionEvent };
  struct ProgressionBranch {
    Ref<ProgressionEvent> startPoint;
    Ref<ProgressionEvent> endPoint;  ///< the last event of the chain from the start
  };

  /// Of the last completed event that has no branches, for naming saves.
  static Global<std::string> s_latestCompletedPEName;

  bool active = false;
  bool completed = false;
  bool isRoot = false;      ///< the first event of a track
  bool isSavePoint = true;  ///< completion writes the save file
  CompleteCondition completeCondition = CompleteCondition::GameAction;
  bool allMustBeCompleted = false;  ///< all branches, not the first
  std::vector<Ref<ProgressionEventObject>> needsToBeCompletedGA;
  std::vector<ProgressionBranch> needsToBeCompletedBranches;

  GameFlow::GameActions activateObjectsWhenActiveEvent;
  std::vector<Ref<SceneObject>> enableObjectsWhenActiveEvent;
  std::vector<Ref<SceneObject>> disableObjectsWhenActiveEvent;
  GameFlow::GameActions activateObjectsWhenCompleted;
  std::vector<Ref<SceneObject>> enableObjectsWhenCompleted;
  std::vector<Ref<SceneObject>> disableObjectsWhenCompleted;
  GameFlow::GameActions activateObjectsOnLoad;
  Ref<CheckPoint> checkPoint;
  Ref<ProgressionEvent> nextProgressionEvent;

  GameFlow::GameStates gameStatesOnComplete, gameStatesOnActive, gameStatesOnLoad;
  GameFlow::GameConditions gameConditionsOnComplete, gameConditionsOnActive, gameConditionsOnLoad;
  GameFlow::KeyValueSetters keyValueSettersOnComplete, keyValueSettersOnActive, keyValueSettersOnLoad;

  void OnEnabled() override;
  void ActivateEvent(bool fromSave);
  /// From a file it switches and starts everything again, but tells nobody and saves nothing.
  void CompleteEvent(bool loadedFromFile);

  // The lists of the three phases.
  void TriggerActionsOnComplete() override;
  const GameFlow::GameActions& GameActionsOnComplete() const override { return activateObjectsWhenCompleted; }
  const GameFlow::GameStates& GameStatesOnComplete() const override { return gameStatesOnComplete; }
  const GameFlow::GameConditions& GameConditionsOnComplete() const override {
    return gameConditionsOnComplete;
  }
  const GameFlow::KeyValueSetters& KeyValueSettersOnComplete() const override {
    return keyValueSettersOnComplete;
  }
  void TriggerActionsOnActive() override;
  const GameFlow::GameActions& GameActionsOnActive() const override { return activateObjectsWhenActiveEvent; }
  const GameFlow::GameStates& GameStatesOnActive() const override { return gameStatesOnActive; }
  const GameFlow::GameConditions& GameConditionsOnActive() const override { return gameConditionsOnActive; }
  const GameFlow::KeyValueSetters& KeyValueSettersOnActive() const override {
    return keyValueSettersOnActive;
  }
  void TriggerActionsOnLoad() override;
  const GameFlow::GameActions& GameActionsOnLoad() const override { return activateObjectsOnLoad; }
  const GameFlow::GameStates& GameStatesOnLoad() const override { return gameStatesOnLoad; }
  const GameFlow::GameConditions& GameConditionsOnLoad() const override { return gameConditionsOnLoad; }
  const GameFlow::KeyValueSetters& KeyValueSettersOnLoad() const override { return keyValueSettersOnLoad; }

  void HandleObjectIsCompleted(ProgressionEventObject& gameEventObject);
  static bool CheckForCompletedCondition(const std::vector<ProgressionBranch>& branches);
  static void DeactivateProgressionEventsRecursively(Ref<ProgressionEvent> progressionEvent);
  static Ref<ProgressionEvent> FindEndPoint(Ref<ProgressionEvent> start);
  /// Logs each link behind this event that leads back to an earlier one, and takes it away.
  void CutRings();

 private:
  /// The last event of a scene starts the story of the next one, where that is loaded already.
  void BeginNextLevel(const Scene& scene);
};

}  // namespace VesperinYsra
