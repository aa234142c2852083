#pragma once

namespace engine {

/// The points of a frame at which the engine's subsystems do their work, in this order.
enum class Stage {
  Input,             ///< window events and devices are read
  Deliveries,        ///< finished answers of other threads arrive
  PhysicsBegin,      ///< in each physics step, before the components' own
  PhysicsSolve,      ///< in each physics step, after the components' own
  PhysicsCallbacks,  ///< triggers and contacts that the solver found
  ActivateScenes,
  Animate,
  Draw,
  EndOfFrame,  ///< after the routines that wait for it, before the destroyed go away
  Reset,       ///< everything global goes back to how a new process finds it
};

/// Registers work for a stage, once, beside the code that does it:
///     static AtStage animate(Stage::Animate, [] { … });
/// Within a stage the lower order comes first.
struct AtStage {
  AtStage(Stage stage, void (*work)(), int order = 0);
};

struct FrameLoop {
  /// One whole frame that took this much real time. More than a tenth of a second counts as a tenth.
  static void Run(double realSeconds);
  /// The next frame is not charged for what this one took (loading, a question on the screen).
  static void ForgetLostTime();
  /// Destroys all objects and sets everything global back, so that tests start clean.
  static void Reset();
};

}  // namespace engine
