#pragma once

#include <vector>

#include "game/scripting/ProgressionEventObject.h"

namespace VesperinYsra {

class CheckPoint;

/// One step of a scene's story.
class ProgressionEvent : public ProgressionEventObject {
 public:
  enum class CompleteCondition { GameAction = 0, BranchingProgressionEvent = 1 };
  struct ProgressionBranch {
    Ref<ProgressionEvent> startPoint, endPoint;
  };

  bool active = false;
  bool completed = false;
  CompleteCondition completeCondition = CompleteCondition::GameAction;
  std::vector<ProgressionBranch> needsToBeCompletedBranches;
  Ref<CheckPoint> checkPoint;
  Ref<ProgressionEvent> nextProgressionEvent;

  void ActivateEvent(bool /*fromSave*/) { active = true; }
  void CompleteEvent(bool /*loadedFromFile*/) { active = false, completed = true; }
  void TriggerActionsOnLoad() {}
};

}  // namespace VesperinYsra
