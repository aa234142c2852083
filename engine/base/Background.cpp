#include "engine/base/Background.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/base/Log.h"
#include "engine/time/FrameLoop.h"

namespace engine {

struct BackgroundTask::State {
  std::function<void()> work;
  enum { Waiting, Running, Done } progress = Waiting;
};

namespace {

using State = BackgroundTask::State;

/// Two threads: reading a scene goes on while a long file is decoded.
struct Workers {
  std::mutex mutex;
  std::condition_variable hasWork, hasFinished, isIdle;
  std::deque<std::shared_ptr<State>> waiting;
  size_t unfinished = 0;
  bool isClosing = false;
  std::vector<std::thread> threads;

  /// Not before there is work: a process that was forked before then has threads of its own.
  void Start() {
    while (threads.size() < 2) threads.emplace_back([this] { WorkOn(); });
  }
  ~Workers() {
    {
      std::lock_guard lock(mutex);
      isClosing = true;
      waiting.clear();
    }
    hasWork.notify_all();
    for (std::thread& thread : threads) thread.join();
  }

  void WorkOn() {
    std::unique_lock lock(mutex);
    while (true) {
      hasWork.wait(lock, [this] { return isClosing || !waiting.empty(); });
      if (isClosing) return;
      std::shared_ptr<State> next = waiting.front();
      waiting.pop_front();
      Do(*next, lock);
    }
  }

  /// Begins and ends with the lock held.
  void Do(State& state, std::unique_lock<std::mutex>& lock) {
    state.progress = State::Running;
    lock.unlock();
    try {
      state.work();
    } catch (const std::exception& error) {
      Log::Error(error.what());
    } catch (...) {
      Log::Error("work in the background failed");
    }
    state.work = nullptr;
    lock.lock();
    state.progress = State::Done;
    hasFinished.notify_all();
    if (--unfinished == 0) isIdle.notify_all();
  }
};

Workers& TheWorkers() {
  static Workers workers;
  return workers;
}

bool isExact = false, spreadsInExactRuns = false;

const AtStage waitInPlays(
    Stage::Deliveries,
    [] {
      if (Background::IsExact()) Background::WaitForAll();
    },
    -100);

}  // namespace

bool BackgroundTask::IsDone() const {
  std::lock_guard lock(TheWorkers().mutex);
  return state->progress == State::Done;
}

void BackgroundTask::Wait() {
  Workers& workers = TheWorkers();
  std::unique_lock lock(workers.mutex);
  if (state->progress == State::Waiting) {
    std::erase(workers.waiting, state);
    workers.Do(*state, lock);
  }
  workers.hasFinished.wait(lock, [this] { return state->progress == State::Done; });
}

std::shared_ptr<BackgroundTask> Background::Run(std::function<void()> work) {
  Workers& workers = TheWorkers();
  auto task = std::make_shared<BackgroundTask>();
  task->state = std::make_shared<State>();
  task->state->work = std::move(work);
  {
    std::lock_guard lock(workers.mutex);
    workers.Start();
    workers.waiting.push_back(task->state);
    ++workers.unfinished;
  }
  workers.hasWork.notify_one();
  return task;
}

void Background::WaitForAll() {
  Workers& workers = TheWorkers();
  std::unique_lock lock(workers.mutex);
  workers.isIdle.wait(lock, [&] { return workers.unfinished == 0; });
}

void Background::SetExact(bool on) { isExact = on; }
bool Background::IsExact() { return isExact; }
bool Background::SpreadsWork() { return spreadsInExactRuns || !IsExact(); }
void Background::SpreadWorkInExactRuns() { spreadsInExactRuns = true; }

}  // namespace engine
