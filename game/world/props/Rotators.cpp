/*
 * Turns objects, mostly by adding a small step to the rotation they have; the product is
 * normalised, so that rounding errors do not build up over many frames. The clock arm instead
 * computes its angle afresh from the time, and the motor leaves the turning to its hinge.
 */
#include "game/world/props/Rotators.h"

#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Rigidbody2D.h"
#include "game/core/GameManager.h"

namespace VesperinYsra {

RECORD(AutoRotate::Vector3andSpace) {
  FIELD(value);
  FIELD(space);
}
COMPONENT(AutoRotate, Component) {
  FIELD(rotateDegreesPerSecond);
  FIELD(ignoreTimescale);
}
COMPONENT(WheelRotate, Component) {
  FIELD(tickTime);
  FIELD(rotationAngle);
}
COMPONENT(ClockArm, Component) {
  FIELD(speed);
  FIELD(angleTarget);
}
COMPONENT(osci, Component) { FIELD(RotationFactor); }
COMPONENT(ActivateMotor, Component) {
  FIELD(positiveKey);
  FIELD(negativeKey);
}

namespace {

void TurnAboutOwnAxes(Transform& transform, Vector3 degrees) {
  transform.SetLocalRotation((transform.LocalRotation() * Quaternion::OfAngles(degrees)).Normalized());
}

}  // namespace

void AutoRotate::OnFrame() {
  // Unscaled time would run on in a pause, so a frozen game falls back to the scaled delta.
  const float seconds =
      ignoreTimescale && !GameManager::IsTimeFrozen() ? Time::UnscaledDelta() : Time::Delta();
  const Vector3 degrees = rotateDegreesPerSecond.value * seconds;
  if (rotateDegreesPerSecond.space == Space::Self) return TurnAboutOwnAxes(*transform, degrees);
  transform->SetRotation((Quaternion::OfAngles(degrees) * transform->Rotation()).Normalized());
}

void WheelRotate::RotateWheel() {
  TurnAboutOwnAxes(*transform, {0, 0, rotationAngle});
  CallLater(tickTime, &WheelRotate::RotateWheel);
}

void ClockArm::OnFrame() {
  Vector3 angles = transform->Angles();
  // The remainder lies between -angleTarget and angleTarget, so its size swings: with 5 and 6 it
  // is 5 degrees after one second and 2 after two (10 - 12 = -2). A zero target has no remainder.
  angles.z = angleTarget == 0 ? 0 : float(std::abs(std::remainder(Time::Now() * speed, 2 * angleTarget)));
  transform->SetAngles(angles);
}

void osci::OnFrame() { TurnAboutOwnAxes(*transform, {0, 0, float(RotationFactor)}); }

void ActivateMotor::OnFrame() {
  HingeJoint2D& hinge = *GetComponent<HingeJoint2D>();
  const bool forwards = Input::Held(positiveKey);
  hinge.useMotor = forwards || Input::Held(negativeKey);
  // Only the sign changes, so the joint keeps its set speed; with both keys held, the positive one
  // wins.
  if (hinge.useMotor) hinge.motorSpeed = forwards ? std::abs(hinge.motorSpeed) : -std::abs(hinge.motorSpeed);
}

}  // namespace VesperinYsra
