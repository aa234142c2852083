#pragma once

#include "game/scripting/GameAction.h"

namespace VesperinYsra {

/// The base of every scripted action. An action does its work in ActivationTime and calls ActionCompleted
/// when it is done, at once or later. Disabling it cancels everything pending, and then it does not complete.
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
  void ActionCompleted() override;
  /// On every scripted action of this object.
  void CancelAllEventActions();
  /// -1: it has no fixed duration.
  virtual float GetDuration() const { return -1; }

  bool ShouldSerializeData() const override { return oneShot; }
  RestoreStage RestoredIn() const override { return RestoreStage::UsedUp; }
  void Serialize(SerializedDataContainer& container) override;
  void OnDisabled() override { CancelEventAction(); }
  /// A routine that fails ends the action: nobody waits for it in vain.
  RoutineHandle StartRoutine(Routine work) { return GameAction::StartRoutine(EndIfFailed(std::move(work))); }
  RoutineHandle Restart(RoutineHandle& handle, Routine work) {
    return GameAction::Restart(handle, EndIfFailed(std::move(work)));
  }
  bool IsUnderWay() const override;

 protected:
  /// The work of the action.
  virtual void ActivationTime() {}
  /// From now on the action waits for the end of something that moves by itself. Cancelling the action changes
  /// nothing in that: it still completes. It also does when the machine is destroyed. While that is switched off,
  /// the player does not wait with it.
  void AwaitMachine(const Ref<Component>& awaited);
  bool AwaitsMachine() const { return machine.Number() != 0; }
  /// It will not complete. Does nothing while it begins: what gives up then is an earlier run.
  void GiveUp();
  /// It has nothing to do now, and does not complete.
  void EndUnfinished();
  /// The same, but who waits for its end goes on.
  void EndWithoutFollowers();
  /// Does that if this thing was destroyed, and says so. A field that the scene left empty does not count.
  bool EndsWithout(const RefBase& thing);
  void Begin();
  Routine DelayedActivation();

  bool isRunning = false;    ///< from its activation, delay included, until it completes
  bool isDelayed = false;    ///< of that: it has not begun yet
  bool isBeginning = false;  ///< what ActivationTime cancels is an earlier run

 private:
  void WatchMachine();
  void CheckMachine();
  void MachineIsOff();
  void StopRunning();
  Routine EndIfFailed(Routine work);

  Ref<Component> machine;
};

}  // namespace VesperinYsra
