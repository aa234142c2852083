/*
 * Turns an object either endlessly or to a target angle, with one routine at a time in rotation.
 * spinSpeed remembers an endless spin, and finish holds what is due at the end of a turn to a
 * target. StopRotation clears both, so each new rotation calls it first and stores its own state
 * afterwards.
 */
#include "game/world/props/KinematicObject.h"

#include "engine/object/TypeTable.h"
#include "game/scripting/GameAction.h"

namespace VesperinYsra {

COMPONENT(KinematicObject, Component) { OPERATION(StopRotation); }

void KinematicObject::RotateContinuously(bool rotateClockwise, float rotationSpeed, float easeInDuration,
                                         Curve easeInCurve) {
  StopRotation();
  spinSpeed = rotateClockwise ? -rotationSpeed : rotationSpeed;
  rotation = StartRoutine(Spin(spinSpeed, easeInDuration, std::move(easeInCurve)));
}

Routine KinematicObject::Spin(float degreesPerSecond, float easeInDuration, Curve easeInCurve) {
  for (float elapsed = 0;; co_await NextFrame()) {
    elapsed += Time::Delta();
    const float speed = Lerp(0, degreesPerSecond, easeInCurve.At(Progress(elapsed, easeInDuration)));
    // Each frame multiplies onto the last rotation; normalizing keeps the rounding errors from
    // adding up.
    transform->SetRotation((Quaternion::OfTurn(speed * Time::Delta()) * transform->Rotation()).Normalized());
  }
}

void KinematicObject::RotateToTarget(float targetRotation, bool rotateClockwise, float rotationTime,
                                     Curve rotationCurve, Ref<GameAction> actionsOnRotationReach,
                                     std::function<void()> onComplete) {
  // The angle that is read back from a rotation is rounded: where it stands already, it makes no full turn.
  constexpr float sameAngle = 0.001f;
  float start = transform->Angles().z;
  // An angle read back as 359.9995 is really 0, and would otherwise cost nearly a full turn on the
  // way to a target near 0.
  if (start > 360 - sameAngle) start = 0;
  if (std::abs(start - targetRotation) < sameAngle) start = targetRotation;
  // Clockwise angles must fall and the others rise. Clockwise from 30 to 90 runs from 390 down to
  // 90, which is 300 degrees; the other way from 90 to 30 runs up to 390.
  if (rotateClockwise && start < targetRotation) start += 360;
  if (!rotateClockwise && start > targetRotation) targetRotation += 360;
  StopRotation();
  // Kept outside the routine so that OnDisabled can complete the turn too. It must be set after
  // StopRotation, which would drop it and report it as replaced.
  finish = [this, targetRotation, actionsOnRotationReach, onComplete = std::move(onComplete)] {
    transform->SetRotation(Quaternion::OfTurn(targetRotation));
    GameAction::ActivateAllGameActions(actionsOnRotationReach);
    if (onComplete) onComplete();
  };
  if (!IsActiveAndEnabled()) return EndTurn();
  rotation = StartRoutine(Turn(start, targetRotation, rotationTime, std::move(rotationCurve)));
}

Routine KinematicObject::Turn(float start, float target, float rotationTime, Curve rotationCurve) {
  co_await Tween(rotationTime, [&](float progress) {
    transform->SetRotation(Quaternion::OfTurn(Lerp(start, target, rotationCurve.At(progress))));
  });
  EndTurn();
}

// What follows may begin the next rotation.
void KinematicObject::EndTurn() {
  // finish is emptied before it is called, so a rotation begun by the actions does not report this
  // one as replaced, and its own finish is not lost.
  if (const auto end = std::exchange(finish, nullptr)) end();
}

void KinematicObject::StopRotation() {
  rotation.Stop();
  spinSpeed = 0;
  if (std::exchange(finish, nullptr)) TurnIsReplaced();
}

void KinematicObject::OnEnabled() {
  // OnDisabled leaves spinSpeed alone, which is how a spin is known here. It resumes at full
  // speed, without easing in again.
  if (spinSpeed != 0 && !rotation.IsRunning())
    rotation = StartRoutine(Spin(spinSpeed, 0, Curve::Constant(1)));
}

void KinematicObject::OnDisabled() {
  // An object that is being destroyed must not run the actions of an unfinished turn.
  if (IsDestroyed()) return;
  rotation.Stop();
  EndTurn();
}

}  // namespace VesperinYsra
