#pragma once

#include <functional>

#include "engine/math/Curve.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

class GameAction;

/// Turns a wheel or a valve in the picture's plane, as a script says. Each call takes the place of the one
/// before, whose actions then never run. Angles are degrees.
class KinematicObject : public Component {
 public:
  Event<> TurnIsReplaced;  ///< a turn to a target will not arrive

  void RotateContinuously(bool rotateClockwise, float rotationSpeed, float easeInDuration, Curve easeInCurve);
  /// Always in the given direction, by less than a full turn.
  void RotateToTarget(float targetRotation, bool rotateClockwise, float rotationTime, Curve rotationCurve,
                      Ref<GameAction> actionsOnRotationReach, std::function<void()> onComplete);
  void StopRotation();

  /// Switched off, a spin goes on when it is on again, and a turn is at its end.
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Routine Spin(float degreesPerSecond, float easeInDuration, Curve easeInCurve);
  Routine Turn(float start, float target, float rotationTime, Curve rotationCurve);
  void EndTurn();

  RoutineHandle rotation;
  float spinSpeed = 0;           ///< degrees a second; 0: it does not spin
  std::function<void()> finish;  ///< of the turn that runs
};

}  // namespace VesperinYsra
