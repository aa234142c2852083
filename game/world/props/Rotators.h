#pragma once

#include "engine/input/Keys.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// Turns all the time.
class AutoRotate : public Component {
 public:
  enum class Space { World, Self };
  struct Vector3andSpace {
    Vector3 value;
    Space space = Space::Self;
  };

  Vector3andSpace rotateDegreesPerSecond;
  bool ignoreTimescale = true;  ///< full speed in slow motion; a pause still stops it

  void OnFrame() override;
};

/// Turns in ticks.
class WheelRotate : public Component {
 public:
  float tickTime = 0.3f;    ///< seconds
  float rotationAngle = 5;  ///< degrees

  void RotateWheel();

  void OnFirstFrame() override { RotateWheel(); }
};

/// Swings between 0 and an angle.
class ClockArm : public Component {
 public:
  float speed = 5;        ///< degrees a second
  float angleTarget = 6;  ///< degrees

  void OnFrame() override;
};

class osci : public Component {
 public:
  int RotationFactor = 4;  ///< degrees a frame

  void OnFrame() override;
};

/// For trying out a hinge: two keys run its motor.
class ActivateMotor : public Component {
 public:
  Key positiveKey = Key::None, negativeKey = Key::None;

  void OnFrame() override;
};

}  // namespace VesperinYsra
