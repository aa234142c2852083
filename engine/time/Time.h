#pragma once

#include <cstdint>

namespace engine {

/// A time that waits can count in. A game adds its own by deriving.
class Clock {
 public:
  virtual ~Clock() = default;
  /// How far this clock went in the current frame, in seconds.
  virtual float Delta() const = 0;
};

/// The clocks of the running frame. Inside a physics step the frame's time reads as the step length.
struct Time {
  static float Delta();  ///< scaled
  static float UnscaledDelta();
  static float SmoothDelta();  ///< scaled, without the jitter of single frames
  static double Now();         ///< scaled seconds since the start
  static double UnscaledNow();
  static double RealNow();     ///< real seconds since the start; exact frames in plays
  static float PhysicsStep();  ///< a sixtieth of a second at scale 1, and 0 at scale 0
  static bool InPhysicsStep();
  static uint64_t FrameCount();

  static float Scale();
  /// 0 stops physics steps and scaled time; frames, routines, animators and queries go on.
  static void SetScale(float scale);

  static const Clock& ScaledClock();
  static const Clock& UnscaledClock();
  static const Clock& RealClock();
};

}  // namespace engine
