/*
 * Keeps calls in a queue until the frame loop reaches Stage::Deliveries, where Deliver runs those
 * whose time has come; Stage::Reset drops what is left.
 */
#include "engine/base/Reply.h"

#include <mutex>
#include <vector>

#include "engine/object/Event.h"
#include "engine/time/FrameLoop.h"
#include "engine/time/Time.h"

namespace engine {

struct Delivery {
  double due;
  std::function<void()> answer;
};

static std::mutex mutex;
static std::vector<Delivery> deliveries;  // in the order in which they were given

void DeliverLater(std::function<void()> answer) {
  std::lock_guard lock(mutex);
  deliveries.push_back({0, std::move(answer)});
}

void DeliverAfter(float seconds, std::function<void()> answer) {
  std::lock_guard lock(mutex);
  deliveries.push_back({Time::RealNow() + seconds, std::move(answer)});
}

static void Deliver() {
  std::vector<Delivery> due;
  {
    // Sorting happens under the lock but calling does not, so an answer may queue another one
    // without a deadlock. That one waits for a later run of this stage.
    std::lock_guard lock(mutex);
    double now = Time::RealNow();
    std::vector<Delivery> waiting;
    for (Delivery& delivery : deliveries)
      (delivery.due <= now ? due : waiting).push_back(std::move(delivery));
    deliveries = std::move(waiting);
  }
  for (const Delivery& delivery : due) {
    // An answer that throws is reported, and the ones behind it still run.
    try {
      delivery.answer();
    } catch (...) {
      detail::ReportCallbackError(nullptr, "answer");
    }
  }
}

static AtStage deliver(Stage::Deliveries, Deliver);
static AtStage reset(Stage::Reset, [] {
  std::lock_guard lock(mutex);
  deliveries.clear();
});

}  // namespace engine
