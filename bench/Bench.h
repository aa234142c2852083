#pragma once

#include <algorithm>
#include <chrono>
#include <string>
#include <vector>

/// One printed line. A measure beyond a limit fails `build/bench --check`.
struct Measure {
  std::string name;
  double value;
  const char* unit;
  double bareLoop = 0;     ///< the same work without the engine, in the same unit; 0 where there is none
  double atMost = 0;       ///< for the value; 0 is no limit
  double atMostTimes = 0;  ///< for the ratio to the bare loop
  std::string cause;       ///< where to look for what makes it so large
};

/// Each row lives in a file of its own and says what it measures:
///
///     BENCH(events) {
///       …
///       const double seconds = MedianSeconds(200, [&] { raised(); });
///       Require(calls == 200'000, "every subscriber is called");
///       Print({.name = "events", .value = seconds / 1000 * 1e9, .unit = "ns", .atMost = 10});
///     }
///
/// It begins with an engine that is fresh from a reset, and need not tidy up.
#define BENCH(row)                                      \
  static void Measure_##row();                          \
  static const BenchRow row_##row(#row, Measure_##row); \
  static void Measure_##row()

/// The scenes of content/scenes/build-list that the command line names; none when all are meant.
const std::vector<std::string>& ChosenScenes();
bool IsChosen(const std::string& scene);

/// Of this thread on its core: what else the machine does lasts longer than a frame.
double ThreadMilliseconds();

void Print(const Measure& measure);

/// A row that did not do its work is worth nothing: ends the run.
void Require(bool workWasDone, const char* work);

/// How long one round takes; the middle one of many, after a tenth of them to warm up.
template <class Round>
double MedianSeconds(int rounds, Round&& round) {
  using Clock = std::chrono::steady_clock;
  std::vector<double> seconds(size_t(std::max(rounds, 1)));
  for (int i = 0; i < rounds / 10; ++i) round();
  for (double& s : seconds) {
    const auto start = Clock::now();
    round();
    s = std::chrono::duration<double>(Clock::now() - start).count();
  }
  const auto middle = seconds.begin() + ptrdiff_t(seconds.size() / 2);
  std::nth_element(seconds.begin(), middle, seconds.end());
  return *middle;
}

/// Keeps the compiler from leaving out a computation whose result nobody reads.
template <class T>
void Keep(const T& value) {
  asm volatile("" : : "g"(&value) : "memory");
}

struct BenchRow {
  BenchRow(const char* name, void (*measure)());
};
