// Counters of frames and physics steps.

#include "engine/object/TypeTable.h"
#include "engine/physics/PhysicsStep.h"
#include "game/debug/DebugText.h"
#include "game/debug/hud/DebugHUDText.h"

namespace VesperinYsra {

class FPSCounterHUD : public DebugHUDText {
 public:
  float fpsMeasurePeriod = 0.5f;  ///< real seconds

 private:
  void StartedRunning() override {
    m_FpsAccumulator = 0;
    m_FpsNextPeriod = Time::RealNow() + fpsMeasurePeriod;
  }
  void Count() override {
    ++m_FpsAccumulator;
    if (Time::RealNow() <= m_FpsNextPeriod) return;
    const int rate = int(float(std::exchange(m_FpsAccumulator, 0)) / fpsMeasurePeriod);
    m_FpsNextPeriod += fpsMeasurePeriod;
    Show(std::to_string(rate) + " FPS (~/" + ShortNumber(fpsMeasurePeriod) + "s)");
  }

  int m_FpsAccumulator = 0;
  double m_FpsNextPeriod = 0;
};
COMPONENT(FPSCounterHUD, DebugHUDText) { FIELD(fpsMeasurePeriod); }

/// Shows a new value after every so many frames.
class FrameWindowHUD : public DebugHUDText {
 public:
  int numberOfFrames = 1;

 protected:
  virtual double CloseWindow(int frames) = 0;
  virtual const char* Unit() const = 0;

  void StartedRunning() override { m_frameCounter = 0; }
  void Count() override {
    if (++m_frameCounter < numberOfFrames) return;
    const double value = CloseWindow(std::exchange(m_frameCounter, 0));
    Show(TwoDecimals(value) + " " + Unit() + " (~/" + std::to_string(numberOfFrames) + "frames)");
  }

 private:
  int m_frameCounter = 0;
};
COMPONENT(FrameWindowHUD, DebugHUDText) { FIELD(numberOfFrames); }

using Milliseconds = std::chrono::duration<double, std::milli>;

class MSCounterHUD : public FrameWindowHUD {
  void StartedRunning() override {
    FrameWindowHUD::StartedRunning();
    m_timeAccumulator = {};
  }
  void Count() override {
    m_timeAccumulator += std::chrono::duration<double>(Time::UnscaledDelta());
    FrameWindowHUD::Count();
  }
  double CloseWindow(int frames) override { return std::exchange(m_timeAccumulator, {}).count() / frames; }
  const char* Unit() const override { return "ms"; }

  Milliseconds m_timeAccumulator{};
};
COMPONENT(MSCounterHUD, FrameWindowHUD) {}

class PhysicsHUD : public FrameWindowHUD {
 public:
  void OnPhysicsStep() override {
    if (IsRunning()) ++fixedUpdateCounter;
  }

 private:
  double CloseWindow(int frames) override { return double(std::exchange(fixedUpdateCounter, 0)) / frames; }
  const char* Unit() const override { return "fxdUpdt steps"; }

  int fixedUpdateCounter = 0;
};
COMPONENT(PhysicsHUD, FrameWindowHUD) {}

// These two show the last frame of their window, not a mean.

class Physics2DFixedUpdateHUD : public FrameWindowHUD {
  double CloseWindow(int) override { return Milliseconds(PhysicsStep::SolverTime()).count(); }
  const char* Unit() const override { return "fxdUpdtPhysics2D ms"; }
};
COMPONENT(Physics2DFixedUpdateHUD, FrameWindowHUD) {}

class ScriptRunBehaviourFixedUpdateHUD : public FrameWindowHUD {
  double CloseWindow(int) override { return Milliseconds(PhysicsStep::ComponentTime()).count(); }
  const char* Unit() const override { return "fxdUpdtScript ms"; }
};
COMPONENT(ScriptRunBehaviourFixedUpdateHUD, FrameWindowHUD) {}

}  // namespace VesperinYsra
