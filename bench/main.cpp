// build/bench [ROW…] [--check]: one line a measure, separated by tabs: name, value, unit, ratio to the bare
// loop.

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <stdexcept>

#include "bench/Bench.h"
#include "engine/time/FrameLoop.h"

namespace {

std::map<std::string, void (*)()>& Rows() {
  static std::map<std::string, void (*)()> rows;
  return rows;
}

bool isWithinLimits = true;

}  // namespace

BenchRow::BenchRow(const char* name, void (*measure)()) { Rows()[name] = measure; }

void Print(const Measure& measure) {
  const double ratio = measure.bareLoop > 0 ? measure.value / measure.bareLoop : 0;
  std::printf("%s\t%.4g\t%s\t", measure.name.c_str(), measure.value, measure.unit);
  std::printf(ratio > 0 ? "%.3g\n" : "-\n", ratio);
  std::fflush(stdout);
  const auto complain = [&](const char* what, double limit) {
    std::fprintf(stderr, "%s: the %s is beyond %g\n", measure.name.c_str(), what, limit);
    isWithinLimits = false;
  };
  if (measure.atMost > 0 && measure.value > measure.atMost) complain("value", measure.atMost);
  if (measure.atMostTimes > 0 && ratio > measure.atMostTimes) complain("ratio", measure.atMostTimes);
}

void Require(bool workWasDone, const char* work) {
  if (!workWasDone) throw std::runtime_error(std::string("this does not hold: ") + work);
}

int main(int argc, char** argv) {
  setenv("GALLIUM_NOOP", "true", 1);  // a driver that draws with the processor is not measured with us
  bool check = false;
  std::vector<std::string> wanted;
  for (int i = 1; i < argc; ++i) {
    if (!std::strcmp(argv[i], "--check")) {
      check = true;
    } else if (Rows().contains(argv[i])) {
      wanted.push_back(argv[i]);
    } else {
      std::fprintf(stderr, "There is no row \"%s\", but:", argv[i]);
      for (const auto& [name, measure] : Rows()) std::fprintf(stderr, " %s", name.c_str());
      std::fprintf(stderr, "\n");
      return 1;
    }
  }
  if (wanted.empty()) {
    for (const auto& [name, measure] : Rows()) wanted.push_back(name);
  }
  for (const std::string& name : wanted) {
    try {
      engine::FrameLoop::Reset();
      Rows()[name]();
    } catch (const std::exception& error) {
      std::fprintf(stderr, "%s: %s\n", name.c_str(), error.what());
      return 1;
    }
  }
  engine::FrameLoop::Reset();
  return check && !isWithinLimits ? 1 : 0;
}
