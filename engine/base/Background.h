#pragma once

#include <functional>
#include <memory>

namespace engine {

/// Work on another thread. It touches nothing that the main thread uses.
///
///     task = Background::Run([text, result] { result->value = Parse(text); });
///     co_await Until([=] { return task->IsDone(); });
class BackgroundTask {
 public:
  bool IsDone() const;
  /// Holds the caller up until it is done; does the work itself when no thread began it yet.
  void Wait();

  struct State;

 private:
  friend struct Background;
  std::shared_ptr<State> state;
};

struct Background {
  /// Begun in the order of the calls. What it throws is logged.
  static std::shared_ptr<BackgroundTask> Run(std::function<void()> work);
  /// Destroys a value on another thread, where freeing it would take a part of the frame.
  template <class T>
  static void Discard(T value) {
    Run([held = std::make_shared<T>(std::move(value))] {});
  }
  /// Nothing is left to do and nothing is being done.
  static void WaitForAll();
  /// Each frame begins with everything done that was asked for before it. Plays always run like this, so that
  /// they go the same way every time; tests can.
  static void SetExact(bool on);
  static bool IsExact();
  /// Long work of the main thread is spread over frames by the clock. Exact runs do it all in one frame, unless
  /// they ask for this because they measure frames.
  static bool SpreadsWork();
  static void SpreadWorkInExactRuns();
};

}  // namespace engine
