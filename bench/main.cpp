// build/bench [ROW…] [SCENE…] [--check]: one line a measure, separated by tabs: name, value, unit, ratio to the
// bare loop, cause. Rows that go through the story take only the scenes that are named, by any part of their names.

#include <sys/wait.h>
#include <time.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <stdexcept>

#include "bench/Bench.h"
#include "engine/time/FrameLoop.h"
#include "tools/look/Tour.h"

namespace {

std::map<std::string, void (*)()>& Rows() {
  static std::map<std::string, void (*)()> rows;
  return rows;
}

bool isWithinLimits = true;
std::vector<std::string> chosenScenes;

/// False when no scene has this in its name.
bool ChooseScenes(const std::string& part) {
  const size_t before = chosenScenes.size();
  for (const std::string& scene : Tour::Scenes()) {
    if (scene.find(part) != scene.npos) chosenScenes.push_back(scene);
  }
  return chosenScenes.size() > before;
}

}  // namespace

BenchRow::BenchRow(const char* name, void (*measure)()) { Rows()[name] = measure; }

const std::vector<std::string>& ChosenScenes() { return chosenScenes; }
bool IsChosen(const std::string& scene) {
  return chosenScenes.empty() || std::ranges::count(chosenScenes, scene);
}

double ThreadMilliseconds() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

void Print(const Measure& measure) {
  const double ratio = measure.bareLoop > 0 ? measure.value / measure.bareLoop : 0;
  std::printf("%s\t%.4g\t%s\t", measure.name.c_str(), measure.value, measure.unit);
  std::printf(ratio > 0 ? "%.3g" : "-", ratio);
  std::printf(measure.cause.empty() ? "\n" : "\t%s\n", measure.cause.c_str());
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

namespace {

constexpr int failed = 2;

/// 0 when all is within its limits, 1 when not, `failed` when nothing could be measured.
int MeasureRow(const std::string& name) {
  try {
    engine::FrameLoop::Reset();
    Rows()[name]();
    engine::FrameLoop::Reset();
    return isWithinLimits ? 0 : 1;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", name.c_str(), error.what());
    return failed;
  }
}

}  // namespace

int main(int argc, char** argv) {
  setenv("GALLIUM_NOOP", "true", 1);  // a driver that draws with the processor is not measured with us
  bool check = false;
  std::vector<std::string> wanted;
  for (int i = 1; i < argc; ++i) {
    if (!std::strcmp(argv[i], "--check")) {
      check = true;
    } else if (Rows().contains(argv[i])) {
      wanted.push_back(argv[i]);
    } else if (!ChooseScenes(argv[i])) {
      std::fprintf(stderr, "There is no scene or row \"%s\". The rows are:", argv[i]);
      for (const auto& [name, measure] : Rows()) std::fprintf(stderr, " %s", name.c_str());
      std::fprintf(stderr, "\n");
      return 1;
    }
  }
  if (wanted.empty()) {
    for (const auto& [name, measure] : Rows()) wanted.push_back(name);
  }
  // Each row has a process of its own: what another one left in memory would be measured with it.
  for (const std::string& name : wanted) {
    const pid_t child = fork();
    if (child == 0) std::_Exit(MeasureRow(name));
    int status = 0;
    waitpid(child, &status, 0);
    if (!WIFEXITED(status) || WEXITSTATUS(status) == failed) return 1;
    isWithinLimits &= WEXITSTATUS(status) == 0;
  }
  return check && !isWithinLimits ? 1 : 0;
}
