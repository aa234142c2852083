#pragma once

#include "game/player/PlayerHold.h"
#include "game/world/lifts/EasedMove.h"

namespace VesperinYsra {

/// A platform that wired calls and clips send from point to point.
class Lift : public Component {
 public:
  using LiftEvent = Event<Lift&>;
  LiftEvent LiftArrived;

  float speed = 1;                 ///< units a second
  Ref<Transform> currentPosition;  ///< where it was sent last
  bool movementPaused = false;

  /// In place of the move under way. It keeps its depth.
  void StartMovingLift(Ref<Transform> targetPosition);
  void StopMovingLift();
  /// Puts the player at that height, and keeps her locked on the lift until she is detached.
  void AttachPlayerToLift(Vector3 startPosition);
  void DetachPlayerFromLift(float /*zPos*/) { hold.Release(); }

  void OnDisabled() override;

 private:
  Routine MoveLift(Vector3 targetPosition);

  EasedMove move;
  RoutineHandle travel;
  PlayerHold hold;
};

}  // namespace VesperinYsra
