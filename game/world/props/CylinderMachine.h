#pragma once

#include "game/npc/grid/GridWalker.h"

namespace VesperinYsra {

class EventAction;

/// A loop of walkers that carry cylinders. It empties each at one point, and halts to fill it at another.
/// A cylinder that comes there full, or while the player fills it, breaks the machine: it then stands until it
/// is switched off and on again.
class CylinderMachine : public GridObjectsStream {
 public:
  Ref<GridPoint> chargingPoint, dischargingPoint;
  float chargeTime = 0;  ///< seconds
  Ref<EventAction> onStartChargingActions, onFinishChargingActions, onBreakdown;

  void Charge(GridWalker& walker);
  void Breakdown();

  void OnEnabled() override { Restart(charging, StartCharging()); }

 protected:
  void Walker_ReachedPoint(GridWalker& walker, GridPoint& point) override;
  void SetupWalker(GridWalker& walker, GridConnection& gridConnection) override;

 private:
  Routine StartCharging();

  bool setupEmptyCylinders = false;  ///< while walkers are laid out between the two points
  RoutineHandle charging;
};

}  // namespace VesperinYsra
