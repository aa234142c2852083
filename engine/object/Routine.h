#pragma once

#include <coroutine>
#include <memory>
#include <source_location>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/object/Ref.h"
#include "engine/time/Time.h"

namespace engine {

class Component;
class RunningRoutine;

/// Thrown inside a routine, ends it without an error: who waits for it hears that it did not finish.
struct Interrupted {};

/// A timed sequence that goes on over several frames. Any function that answers a Routine can wait:
///
///     Routine Lever::PullHandle() {
///       if (!co_await PlayAnimation("Lever_pull")) co_return;  // stopped before its end
///       co_await Seconds(pullTime);
///       Pulled(*this);
///     }
///     …
///     StartRoutine(PullHandle());   // runs to its first wait at once
///
/// It belongs to the component on which it is started. Parameters are taken by value.
class [[nodiscard]] Routine {
 public:
  class Promise;
  class Awaiter;
  using Frame = std::coroutine_handle<Promise>;

  Routine(Routine&& other) noexcept : frame(std::exchange(other.frame, {})) {}
  ~Routine() {
    if (frame) frame.destroy();
  }
  /// Waits for the end as a part of the waiting routine: true when it finished, false when it was stopped,
  /// failed or lost the object whose function it is.
  Awaiter operator co_await() &&;

 private:
  friend class RunningRoutine;
  explicit Routine(Frame frame) : frame(frame) {}
  Frame frame;
};

/// A routine that was started. Copies mean the same run; one that ended is harmless.
class RoutineHandle {
 public:
  class Awaiter;

  /// The one whose stretch runs now; none outside routines.
  static RoutineHandle Current();

  bool IsRunning() const;
  /// It finishes the stretch that it is in and never goes on.
  void Stop();
  /// The same, but it counts as finished: who waits for it goes on inside this call.
  void Finish();
  /// Waits for the end: true when it finished, false when it was stopped, failed or lost its owner.
  Awaiter operator co_await() const;

 private:
  friend class RunningRoutine;
  std::shared_ptr<RunningRoutine> run;
};

/// One wait of a running routine, kept beside it so that a thousand waiting
/// routines are a list to walk through.
struct RoutineWait {
  enum class Kind : uint8_t { None, Frame, Seconds, Condition, PhysicsStep, EndOfFrame, Join, Released };
  Kind kind = Kind::None;
  uint64_t began = 0;  ///< the count of frames or passes when the wait began
  float seconds = 0;
  const Clock* clock = nullptr;
  bool (*holds)(void* condition) = nullptr;
  void* condition = nullptr;
};

class Routine::Promise {
 public:
  Promise() = default;
  template <class First, class... Rest>
  explicit Promise(First& first, Rest&...) {
    if constexpr (std::is_base_of_v<Referable, First>) {
      body = &first;
      isMember = true;
    }
  }

  Routine get_return_object() { return Routine(Frame::from_promise(*this)); }
  std::suspend_always initial_suspend(std::source_location place = std::source_location::current()) {
    function = place.function_name();
    return {};
  }
  std::suspend_always final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() noexcept;

  void Wait(const RoutineWait& wait);

 private:
  friend class RunningRoutine;
  friend class Awaiter;
  friend class RoutineHandle;
  Ref<const Referable> body;  ///< the object whose member function this is
  const char* function = "";
  RunningRoutine* run = nullptr;
  Awaiter* awaiter = nullptr;  ///< the place in the caller's frame that waits for this one
  bool isMember = false;
  bool failed = false;
};

class Routine::Awaiter {
 public:
  explicit Awaiter(Frame frame) : frame(frame) {}
  Awaiter(const Awaiter&) = delete;
  ~Awaiter() {
    if (frame) frame.destroy();
  }
  bool await_ready() const { return !frame; }
  void await_suspend(Frame caller);
  bool await_resume() const { return finished; }

 private:
  friend class RunningRoutine;
  Frame frame;
  Frame caller;
  bool finished = false;
};

inline Routine::Awaiter Routine::operator co_await() && { return Awaiter(std::exchange(frame, {})); }

class RoutineHandle::Awaiter {
 public:
  explicit Awaiter(std::shared_ptr<RunningRoutine> run) : run(std::move(run)) {}
  bool await_ready() const;
  void await_suspend(Routine::Frame caller);
  bool await_resume() const;

 private:
  std::shared_ptr<RunningRoutine> run;
};

/// A wait without an answer.
struct SimpleWait {
  RoutineWait wait;
  bool await_ready() const { return false; }
  void await_suspend(Routine::Frame caller) { caller.promise().Wait(wait); }
  void await_resume() const {}
};

inline SimpleWait NextFrame() { return {{.kind = RoutineWait::Kind::Frame}}; }
inline SimpleWait NextPhysicsStep() { return {{.kind = RoutineWait::Kind::PhysicsStep}}; }
/// After this frame was drawn.
inline SimpleWait EndOfFrame() { return {{.kind = RoutineWait::Kind::EndOfFrame}}; }
/// However few, they never end in the frame in which they began.
inline SimpleWait Seconds(float seconds, const Clock& clock = Time::ScaledClock()) {
  return {{.kind = RoutineWait::Kind::Seconds, .seconds = seconds, .clock = &clock}};
}

/// Waits until a condition holds; one that holds already costs no frame.
template <class Condition>
class Until {
 public:
  explicit Until(Condition condition) : condition(std::move(condition)) {}
  bool await_ready() { return condition(); }
  void await_suspend(Routine::Frame caller) {
    caller.promise().Wait({.kind = RoutineWait::Kind::Condition,
                           .holds = [](void* self) -> bool { return static_cast<Until*>(self)->condition(); },
                           .condition = this});
  }
  void await_resume() const {}

 private:
  Condition condition;
};

/// The run of a routine: its chain of functions, the innermost of which waits. Used by Component.
class RunningRoutine : public std::enable_shared_from_this<RunningRoutine> {
 public:
  enum class State : uint8_t { Running, Finished, Stopped };

  static RoutineHandle Start(Component& owner, Routine routine);
  static void StopAll(Component& owner);
  /// Stops the routines of this owner, and the parts of routines, that run the named function.
  static void StopNamed(Component& owner, std::string_view function);
  void Stop();

  static void RunFramePhase();
  static void RunPhysicsPhase();
  static void RunEndOfFramePhase();
  static void Reset();

 private:
  friend class Component;
  friend class RoutineHandle;
  friend class RoutineHandle::Awaiter;
  friend class Routine::Promise;
  friend class Routine::Awaiter;

  static void RunWaiting(RoutineWait::Kind kind);
  bool IsDue();
  void Resume();
  /// The innermost function is over; the one that awaited it goes on. False when there is none.
  bool ReturnToCaller(bool finished);
  /// Ends an awaited function; its caller goes on in the next frame phase.
  void CutPart(Routine::Frame part);
  void End(State state);
  static bool IsNamed(const Routine::Promise& promise, std::string_view function);

  Routine::Frame root, top;
  Routine::Frame stopPart;  ///< to be cut when the running stretch ends
  Component* owner = nullptr;
  RunningRoutine* previous = nullptr;  ///< of the same owner
  RunningRoutine* next = nullptr;
  RoutineWait wait;
  State state = State::Running;
  bool resuming = false;
  uint64_t endedInPhase = 0;
  std::shared_ptr<RunningRoutine> joined;
  std::vector<std::weak_ptr<RunningRoutine>> waiters;
};

}  // namespace engine

/// Routines outlive the call that makes them, so references among their parameters would dangle.
template <class... Args>
struct std::coroutine_traits<engine::Routine, Args...> {
  using promise_type = engine::Routine::Promise;
};
template <class First, class... Rest>
struct std::coroutine_traits<engine::Routine, First, Rest...> {
  static_assert((!std::is_reference_v<Rest> && ...), "a routine takes its parameters by value");
  static_assert(
      !requires { &std::remove_reference_t<First>::operator(); } ||
          std::is_empty_v<std::remove_reference_t<First>>,
      "a lambda that is a routine captures nothing: its captures would die before it");
  using promise_type = engine::Routine::Promise;
};
