#pragma once

#include "game/scripting/GameAction.h"

namespace VesperinYsra {

/// The base of every scripted action. An action does its work in ActivationTime and calls ActionCompleted
/// when it is done, at once or later. Disabling it cancels everything pending.
class EventAction : public GameAction {
 public:
  bool inUse = true;                            ///< otherwise activation only announces itself
  float startAfter = 0;                         ///< seconds
  bool timeScaleIndependantActivation = false;  ///< the delay counts real time
  bool cancelTimerOnDisable = false;
  bool oneShot = false;  ///< runs once in a play-through
  bool used = false;

  void Activate(Ref<PlayerBehaviour> caller = nullptr) override;
  void ActivateThroughAnimation() { Activate(); }
  virtual void Deactivate() { inUse = false; }
  virtual void CancelEventAction();
  /// On every scripted action of this object.
  void CancelAllEventActions();
  /// -1: it has no fixed duration.
  virtual float GetDuration() const { return -1; }

  bool ShouldSerializeData() const override { return oneShot; }
  RestoreStage RestoredIn() const override { return RestoreStage::UsedUp; }
  void Serialize(SerializedDataContainer& container) override;
  void OnDisabled() override { CancelEventAction(); }

 protected:
  /// The work of the action.
  virtual void ActivationTime() {}

 private:
  void Begin();
  Routine DelayedActivation();
};

}  // namespace VesperinYsra
