/*
 * Adds up runs on the real clock: Stop stores the total so far in `before`, and the next Start
 * counts on from there.
 */
#include "game/common/Stopwatch.h"

#include "engine/time/Time.h"

namespace VesperinYsra {

void Stopwatch::Start() {
  // Starting again while it runs must not move startedAt, or the time since the first start would
  // be lost.
  if (running) return;
  running = true;
  startedAt = engine::Time::RealNow();
}

void Stopwatch::Stop() {
  // Has to come before `running` is cleared, since Seconds counts the current run only while that
  // is set.
  before = Seconds();
  running = false;
}

void Stopwatch::Reset() {
  running = false;
  before = 0;
}

void Stopwatch::Restart() {
  Reset();
  Start();
}

double Stopwatch::Seconds() const { return before + (running ? engine::Time::RealNow() - startedAt : 0); }

}  // namespace VesperinYsra
