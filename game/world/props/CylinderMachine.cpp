/*
 * Runs the filling and emptying of cylinders that walkers carry round a stream. Arrival at one
 * point empties a cylinder; arrival at the other fills it and starts a routine that halts the
 * stream for chargeTime. That routine is held in one handle, so a breakdown can cut it short.
 * Enabling the machine runs the same halt without filling anything.
 */
#include "game/world/props/CylinderMachine.h"

#include "engine/object/TypeTable.h"
#include "game/scripting/EventAction.h"
#include "game/zuvi/targets/ZuviCylinder.h"

namespace VesperinYsra {

COMPONENT(CylinderMachine, GridObjectsStream) {
  FIELD(chargingPoint);
  FIELD(dischargingPoint);
  FIELD(chargeTime);
  FIELD(onStartChargingActions);
  FIELD(onFinishChargingActions);
  FIELD(onBreakdown);
  OPERATION(Breakdown);
}

static Ref<ZuviCylinder> CylinderOf(const GridWalker& walker) { return walker.ZuviTarget.As<ZuviCylinder>(); }

void CylinderMachine::SetupWalker(GridWalker& walker, GridConnection& gridConnection) {
  // The flag lasts from one call to the next, so it relies on connections coming in their order
  // along the path. From the discharging point on, cylinders are set up empty; from the charging
  // point on, they are left as they are.
  if (gridConnection.start.point == dischargingPoint) setupEmptyCylinders = true;
  if (gridConnection.start.point == chargingPoint) setupEmptyCylinders = false;
  if (const Ref<ZuviCylinder> cylinder = CylinderOf(walker); cylinder && setupEmptyCylinders)
    cylinder->Deactivate();
}

void CylinderMachine::Walker_ReachedPoint(GridWalker& walker, GridPoint& point) {
  if (chargingPoint == &point) {
    Charge(walker);
  } else if (const Ref<ZuviCylinder> cylinder = CylinderOf(walker); cylinder && dischargingPoint == &point) {
    cylinder->Deactivate();
  }
}

void CylinderMachine::Charge(GridWalker& walker) {
  if (const Ref<ZuviCylinder> cylinder = CylinderOf(walker)) {
    const Zuvi* zuvi = Zuvi::Instance.Get();
    const bool isBeingFilled =
        zuvi && zuvi->state == Zuvi::ZuviState::Instilling && zuvi->zuviTarget == walker.ZuviTarget;
    // Checked before Activate, so a breakdown leaves the cylinder as it came and starts no charge.
    if (cylinder->IsFull() || isBeingFilled) return Breakdown();
    cylinder->Activate();
  }
  Restart(charging, StartCharging());
}

Routine CylinderMachine::StartCharging() {
  // Lets Charge return to the code that reported the arrival before the walkers are stopped.
  co_await EndOfFrame();
  StopWalkers();
  GameAction::ActivateAllGameActions(onStartChargingActions);
  co_await Seconds(chargeTime);
  GameAction::ActivateAllGameActions(onFinishChargingActions);
  StartWalkers();
}

void CylinderMachine::Breakdown() {
  // A charge left running would start the walkers again when its time is over.
  charging.Stop();
  GameAction::ActivateAllGameActions(onBreakdown);
  StopWalkers();
}

}  // namespace VesperinYsra
