#include "engine/time/FrameLoop.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/base/Global.h"
#include "engine/object/Event.h"
#include "engine/object/Routine.h"
#include "engine/object/internal/Lifecycle.h"
#include "engine/time/Time.h"

namespace engine {

namespace {

constexpr double stepSeconds = 1.0 / 60;
constexpr double longestFrame = 0.1;
/// A frame this near to a step is one, so that each holds exactly one. That of a screen with 90 pictures a
/// second still is: it comes after one of them or after two.
constexpr double pacingTolerance = 0.006;
/// What is left of an owed time in the next frame:
/// a screen that is a little slower than the steps owes nothing.
constexpr double owedKept = 0.995;

struct Clocks {
  float scale = 1;
  float unscaledDelta = 0, realDelta = 0, smoothUnscaled = float(stepSeconds);
  double now = 0, unscaledNow = 0, realNow = 0;
  double untilNextStep = 0;
  double owed = 0;  ///< real time that the frames so far have not counted, or counted too much
  uint64_t frame = 0;
  bool inStep = false;
  bool forgetLostTime = false;
} clocks;

struct ScaledClock : Clock {
  float Delta() const override { return Time::Delta(); }
} scaledClock;
struct UnscaledClock : Clock {
  float Delta() const override { return Time::UnscaledDelta(); }
} unscaledClock;
struct RealClock : Clock {
  float Delta() const override { return clocks.realDelta; }
} realClock;

struct StageWork {
  int order;
  void (*work)();
};
std::vector<StageWork>& WorkOf(Stage stage) {
  static auto* works = new std::vector<StageWork>[size_t(Stage::Reset) + 1];
  return works[size_t(stage)];
}

void RunStage(Stage stage) {
  for (const StageWork& work : WorkOf(stage)) {
    try {
      work.work();
    } catch (...) {
      detail::ReportCallbackError(nullptr, "engine");
    }
  }
}

/// How much of a frame's real time counts: whole steps, so that no picture shows more movement than time.
/// Of frames that are shorter than a step, some count nothing.
double Pace(double realSeconds) {
  double seconds = std::clamp(realSeconds, 0.0, longestFrame);
  if (std::exchange(clocks.forgetLostTime, false)) {
    seconds = std::min(seconds, stepSeconds);
    clocks.owed = 0;
  }
  const double due = seconds + clocks.owed;
  const bool isStep = std::abs(seconds - stepSeconds) < pacingTolerance;
  double counted = isStep ? stepSeconds : std::floor((due + pacingTolerance) / stepSeconds) * stepSeconds;
  counted = std::max(counted, 0.0);
  counted += std::trunc((due - counted) / stepSeconds) * stepSeconds;
  clocks.owed = (due - counted) * owedKept;
  return counted;
}

void RunPhysics() {
  clocks.untilNextStep -= clocks.unscaledDelta;
  while (clocks.untilNextStep <= -stepSeconds + 1e-6) {
    clocks.untilNextStep += stepSeconds;
    if (clocks.scale <= 0) continue;
    clocks.inStep = true;
    RunStage(Stage::PhysicsBegin);
    Lifecycle::RunPhysicsSteps();
    RunStage(Stage::PhysicsSolve);
    Lifecycle::RunFirstFrames();
    RunStage(Stage::PhysicsCallbacks);
    RunningRoutine::RunPhysicsPhase();
    clocks.inStep = false;
  }
}

}  // namespace

AtStage::AtStage(Stage stage, void (*work)(), int order) {
  auto& works = WorkOf(stage);
  auto after = std::upper_bound(works.begin(), works.end(), order,
                                [](int wanted, const StageWork& other) { return wanted < other.order; });
  works.insert(after, {order, work});
}

void FrameLoop::Run(double realSeconds) {
  ++clocks.frame;
  clocks.realDelta = float(realSeconds);
  clocks.realNow += realSeconds;
  const double counted = Pace(realSeconds);
  clocks.unscaledDelta = float(counted);
  clocks.unscaledNow += counted;
  clocks.now += counted * double(clocks.scale);
  clocks.smoothUnscaled += (clocks.unscaledDelta - clocks.smoothUnscaled) * 0.2f;

  RunStage(Stage::Input);
  RunStage(Stage::Deliveries);
  RunPhysics();
  RunStage(Stage::ActivateScenes);
  Lifecycle::RunFrames();
  Lifecycle::RunDelayedCalls();
  RunningRoutine::RunFramePhase();
  RunStage(Stage::Animate);
  Lifecycle::RunLateFrames();
  Lifecycle::RunFirstFrames();
  RunStage(Stage::Draw);
  RunningRoutine::RunEndOfFramePhase();
  RunStage(Stage::EndOfFrame);
  Lifecycle::FreeDestroyed();
}

void FrameLoop::ForgetLostTime() { clocks.forgetLostTime = true; }

void FrameLoop::Reset() {
  RunningRoutine::Reset();
  Lifecycle::FreeDestroyed();
  Globals::Reset();
  RunStage(Stage::Reset);
  Lifecycle::Reset();
  clocks = Clocks();
}

float Time::Delta() { return clocks.inStep ? PhysicsStep() : clocks.unscaledDelta * clocks.scale; }
float Time::UnscaledDelta() { return clocks.inStep ? float(stepSeconds) : clocks.unscaledDelta; }
float Time::SmoothDelta() { return clocks.inStep ? PhysicsStep() : clocks.smoothUnscaled * clocks.scale; }
double Time::Now() { return clocks.now; }
double Time::UnscaledNow() { return clocks.unscaledNow; }
double Time::RealNow() { return clocks.realNow; }
float Time::PhysicsStep() { return float(stepSeconds) * clocks.scale; }
bool Time::InPhysicsStep() { return clocks.inStep; }
uint64_t Time::FrameCount() { return clocks.frame; }
float Time::Scale() { return clocks.scale; }
void Time::SetScale(float scale) { clocks.scale = std::max(0.0f, scale); }
const Clock& Time::ScaledClock() { return scaledClock; }
const Clock& Time::UnscaledClock() { return unscaledClock; }
const Clock& Time::RealClock() { return realClock; }

}  // namespace engine
