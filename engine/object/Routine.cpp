/*
 * Runs coroutines as routines that belong to components. Start enters a run in the global list and
 * in that of its owner and resumes it up to its first wait; after that the phase functions raise
 * their counters and RunWaiting resumes the runs whose wait is due. Within a run, awaited routines
 * form a chain of frames from root to top: awaiting one makes it the new top, and its end hands
 * control back to its caller. A run that ends in the middle of a stretch is only marked, and
 * Resume cleans up once the coroutine is suspended.
 */
#include "engine/object/Routine.h"

#include "engine/base/Log.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/object/SceneObject.h"

namespace engine {

namespace {

// All running routines in the order in which they were started. Those that ended leave after a pass.
std::vector<std::shared_ptr<RunningRoutine>> running;
RunningRoutine* current = nullptr;
int passesUnderWay = 0;
bool someEnded = false;
/// Counts the frame phases, so that a stop lets a waiter go on in the next one.
uint64_t framePhase = 1;
uint64_t physicsPass = 1, endOfFramePass = 1;
size_t waitingForPhysics = 0, waitingForEndOfFrame = 0;

void CountWait(const RoutineWait& wait, int change) {
  // A change of -1 becomes the largest size_t, and adding that wraps round to one less. Each wait
  // must be counted once in and once out, since a phase with a count of 0 skips its pass.
  if (wait.kind == RoutineWait::Kind::PhysicsStep) waitingForPhysics += size_t(change);
  if (wait.kind == RoutineWait::Kind::EndOfFrame) waitingForEndOfFrame += size_t(change);
}

}  // namespace

void Routine::Promise::unhandled_exception() noexcept {
  // Also set for Interrupted, so that the caller's co_await answers false; only other exceptions
  // are reported.
  failed = true;
  try {
    throw;
  } catch (const Interrupted&) {
  } catch (...) {
    detail::ReportCallbackError(run && run->owner ? run->owner : body.Get(), function);
  }
}

void Routine::Promise::Wait(const RoutineWait& wait) {
  run->wait = wait;
  // The start is taken from the counter that IsDue compares for this kind. A physics wait that
  // begins during pass 7 is due in pass 8, not again in 7.
  switch (wait.kind) {
    case RoutineWait::Kind::PhysicsStep:
      run->wait.began = physicsPass;
      break;
    case RoutineWait::Kind::EndOfFrame:
      run->wait.began = endOfFramePass;
      break;
    default:
      run->wait.began = Time::FrameCount();
      break;
  }
  CountWait(wait, 1);
}

void Routine::Awaiter::await_suspend(Frame callerFrame) {
  caller = callerFrame;
  Promise& promise = frame.promise();
  promise.awaiter = this;
  promise.run = caller.promise().run;
  promise.run->top = frame;  // the run goes on with it as soon as the caller has suspended
  // Without a wait, the loop in Resume goes round and runs the new top instead of leaving.
  promise.run->wait.kind = RoutineWait::Kind::None;
}

bool RoutineHandle::IsRunning() const { return run && run->state == RunningRoutine::State::Running; }

void RoutineHandle::Stop() {
  // Ending a run destroys its frames, and one of them may hold this very handle; the copy keeps
  // the run alive until the call is over.
  if (auto keep = run) keep->Stop();
}

void RoutineHandle::Finish() {
  if (IsRunning()) run->End(RunningRoutine::State::Finished);
}

RoutineHandle RoutineHandle::Current() {
  RoutineHandle handle;
  if (current) handle.run = current->shared_from_this();
  return handle;
}

RoutineHandle::Awaiter RoutineHandle::operator co_await() const { return Awaiter(run); }

bool RoutineHandle::Awaiter::await_ready() const {
  return !run || run->state != RunningRoutine::State::Running;
}

void RoutineHandle::Awaiter::await_suspend(Routine::Frame caller) {
  RunningRoutine& waiter = *caller.promise().run;
  // Follows the chain of joins. If A waits for B and B for C, then C asking for A walks over A and
  // B to itself, and none of the three would ever go on.
  for (const RunningRoutine* awaited = run.get(); awaited; awaited = awaited->joined.get()) {
    if (awaited != &waiter) continue;
    Log::Error("a routine would wait for itself, and goes on instead", waiter.owner);
    return caller.promise().Wait({.kind = RoutineWait::Kind::Frame});
  }
  caller.promise().Wait({.kind = RoutineWait::Kind::Join});
  waiter.joined = run;
  // Weak, so that a waiter which ends early is not kept alive from here. Its joined pointer is
  // strong, because IsDue still reads the state of the awaited run after that has left the list.
  run->waiters.push_back(waiter.weak_from_this());
}

bool RoutineHandle::Awaiter::await_resume() const {
  return run && run->state == RunningRoutine::State::Finished;
}

RoutineHandle RunningRoutine::Start(Component& owner, Routine routine) {
  auto run = std::make_shared<RunningRoutine>();
  // The run takes over the frame and destroys it in End; the emptied routine no longer does.
  run->root = run->top = std::exchange(routine.frame, {});
  run->root.promise().run = run.get();
  run->owner = &owner;
  run->next = owner.routines;
  if (run->next) run->next->previous = run.get();
  owner.routines = run.get();
  // Entered before the first stretch, so routines started within that stretch come after this one.
  running.push_back(run);
  run->Resume();
  RoutineHandle handle;
  handle.run = std::move(run);
  return handle;
}

void RunningRoutine::Resume() {
  CountWait(wait, -1);
  // Cleared before the loop, which takes a wait that is set after top.resume() as the sign that
  // the stretch is over.
  wait.kind = RoutineWait::Kind::None;
  joined.reset();
  resuming = true;
  // Stretches can nest, as when a routine starts another, so the outer one is put back afterwards.
  RunningRoutine* const outer = std::exchange(current, this);
  while (state == State::Running) {
    top.resume();
    if (state != State::Running) break;
    // StopNamed leaves the part here because the frame of a running coroutine must not be
    // destroyed; now it is suspended.
    if (stopPart) {
      CutPart(std::exchange(stopPart, {}));
      break;
    }
    if (top.done()) {
      if (!ReturnToCaller(!top.promise().failed)) break;
    } else if (wait.kind != RoutineWait::Kind::None) {
      break;
    }
  }
  current = outer;
  resuming = false;
  // While resuming was set, End only noted the state. This call does the rest.
  if (state != State::Running) End(state);
}

bool RunningRoutine::ReturnToCaller(bool finished) {
  Routine::Awaiter* awaiter = top.promise().awaiter;
  if (!awaiter) {
    state = finished ? State::Finished : State::Stopped;
    return false;
  }
  awaiter->finished = finished;
  top = awaiter->caller;
  // The awaiter lies in the caller's frame and outlives this one. Emptying its handle keeps its
  // destructor from destroying the frame a second time.
  std::exchange(awaiter->frame, {}).destroy();
  return true;
}

/// Lets go of the frames and of the owner, and wakes who waited for a finished run.
void RunningRoutine::End(State how) {
  state = how;
  if (resuming || !root) return;  // the stretch that runs now ends first
  // Leaving the lists or destroying the frames can drop the last other reference to this run.
  auto keep = shared_from_this();
  CountWait(wait, -1);
  wait.kind = RoutineWait::Kind::None;
  joined.reset();
  endedInPhase = framePhase;
  someEnded = true;
  if (previous) {
    previous->next = next;
  } else if (owner) {
    owner->routines = next;
  }
  if (next) next->previous = previous;
  previous = next = nullptr;
  owner = nullptr;
  // Comes after the unlinking, with root already empty, so that a destructor in the frames that
  // calls End again returns at the top.
  std::exchange(root, {}).destroy();
  if (state != State::Finished) return;  // waiters look for a stop in the next phase
  for (auto& waiting : std::exchange(waiters, {})) {
    auto waiter = waiting.lock();
    // The waiter may have ended or gone on to another wait since it signed up. IsDue also cuts
    // functions whose object is gone.
    if (waiter && waiter->state == State::Running && waiter->joined.get() == this && waiter->IsDue()) {
      waiter->Resume();
    }
  }
}

void RunningRoutine::Stop() {
  if (state == State::Running) End(State::Stopped);
}

void RunningRoutine::StopAll(Component& owner) {
  // Copied first, since End takes a run off the owner's list and may release it.
  std::vector<std::shared_ptr<RunningRoutine>> runs;
  for (RunningRoutine* run = owner.routines; run; run = run->next) runs.push_back(run->shared_from_this());
  // First all are marked, so that none of them is woken by the end of another.
  for (auto& run : runs) {
    if (run->state == State::Running) run->state = State::Stopped;
  }
  for (auto& run : runs) run->End(run->state);
}

bool RunningRoutine::IsNamed(const Routine::Promise& promise, std::string_view function) {
  // "engine::Routine Lever::PullHandle(float)"
  std::string_view text = promise.function;
  for (size_t at = text.find(function); at != text.npos; at = text.find(function, at + 1)) {
    // "PullHandle" matches in "Lever::PullHandle(float)", with a colon before and a bracket after
    // it. "Pull" fails at its end and "Handle" at its beginning.
    const bool begins = at == 0 || text[at - 1] == ':' || text[at - 1] == ' ';
    const size_t end = at + function.size();
    if (begins && end < text.size() && text[end] == '(') return true;
  }
  return false;
}

void RunningRoutine::StopNamed(Component& owner, std::string_view function) {
  std::vector<std::shared_ptr<RunningRoutine>> runs;
  for (RunningRoutine* run = owner.routines; run; run = run->next) runs.push_back(run->shared_from_this());
  for (auto& run : runs) {
    if (run->state != State::Running) continue;
    if (IsNamed(run->root.promise(), function)) {
      run->Stop();
      continue;
    }
    // A part that is awaited inline: its caller goes on in the next phase and is told so.
    Routine::Frame part;
    // Walks from the innermost frame outwards, so the last match kept is the outermost one, and
    // cutting it takes along all that it awaits.
    for (Routine::Frame frame = run->top; frame != run->root; frame = frame.promise().awaiter->caller) {
      if (IsNamed(frame.promise(), function)) part = frame;
    }
    if (!part || run->resuming) {
      if (part) run->stopPart = part;
      continue;
    }
    run->CutPart(part);
  }
}

void RunningRoutine::CutPart(Routine::Frame part) {
  if (part == root) return Stop();
  // Deeper frames need no step of their own: each is owned by an Awaiter in its caller's frame and
  // is destroyed with it.
  top = part;
  CountWait(wait, -1);
  joined.reset();
  ReturnToCaller(false);
  // Set only after the old wait was counted out. A cut in frame phase 5 lets the caller go on in
  // phase 6.
  wait = {.kind = RoutineWait::Kind::Released, .began = framePhase};
}

bool RunningRoutine::IsDue() {
  // A function whose object is gone ends, with all that it awaits.
  Routine::Frame lost;
  for (Routine::Frame frame = top; frame;) {
    const Routine::Promise& promise = frame.promise();
    if (promise.isMember && !promise.body) lost = frame;
    frame = promise.awaiter ? promise.awaiter->caller : Routine::Frame();
  }
  if (lost) CutPart(lost);
  if (state != State::Running) return false;
  switch (wait.kind) {
    case RoutineWait::Kind::Frame:
      return Time::FrameCount() > wait.began;
    case RoutineWait::Kind::Seconds:
      // Nothing is taken off in the frame in which the wait began. After that each call takes off
      // one delta, so it may run only once a frame: 0.05 seconds at 0.02 a frame leave 0.03, 0.01
      // and -0.01, due in the third. The small tolerance absorbs rounding.
      if (Time::FrameCount() <= wait.began) return false;
      wait.seconds -= wait.clock->Delta();
      return wait.seconds <= 1e-5f;
    case RoutineWait::Kind::Condition:
      return wait.holds(wait.condition);
    case RoutineWait::Kind::PhysicsStep:
      return physicsPass > wait.began;
    case RoutineWait::Kind::EndOfFrame:
      return endOfFramePass > wait.began;
    case RoutineWait::Kind::Join:
      return joined->state == State::Finished ||
             (joined->state == State::Stopped && framePhase > joined->endedInPhase);
    case RoutineWait::Kind::Released:
      return framePhase > wait.began;
    case RoutineWait::Kind::None:
      return false;
  }
  return false;
}

void RunningRoutine::RunWaiting(RoutineWait::Kind only) {
  const bool isFramePhase = only == RoutineWait::Kind::None;
  ++passesUnderWay;
  const size_t count = running.size();  // those started in this pass have had their stretch
  for (size_t i = 0; i < count; ++i) {
    // A resumed routine can start others and make the vector move its elements; the run itself
    // stays where it is.
    RunningRoutine* run = running[i].get();
    const RoutineWait::Kind kind = run->wait.kind;
    const bool isPhaseOfItsOwn =
        kind == RoutineWait::Kind::PhysicsStep || kind == RoutineWait::Kind::EndOfFrame;
    // The frame phase serves all kinds of wait but the two that have their own phase, and those
    // phases serve only their own kind.
    if (isFramePhase ? isPhaseOfItsOwn : kind != only) continue;
    if (run->state != State::Running || run->resuming) continue;
    bool isDue = false;
    try {
      isDue = run->IsDue();
    } catch (...) {  // the condition for which the innermost function waits threw
      // Must be called inside this handler, as it rethrows the current exception to sort it. The
      // function then ends as if it had thrown by itself, and its caller hears false.
      run->top.promise().unhandled_exception();
      run->CutPart(run->top);
    }
    if (isDue) run->Resume();
  }
  // Only the outermost pass erases, since a nested one would shift the places that the pass around
  // it still counts through.
  if (--passesUnderWay == 0 && someEnded) {
    someEnded = false;
    std::erase_if(running, [](const auto& run) { return run->state != State::Running && !run->resuming; });
  }
}

void RunningRoutine::RunFramePhase() {
  ++framePhase;
  RunWaiting(RoutineWait::Kind::None);
}

void RunningRoutine::RunPhysicsPhase() {
  // Raised even when nobody waits, so that a later wait notes the right pass.
  ++physicsPass;
  if (waitingForPhysics > 0) RunWaiting(RoutineWait::Kind::PhysicsStep);
}

void RunningRoutine::RunEndOfFramePhase() {
  ++endOfFramePass;
  if (waitingForEndOfFrame > 0) RunWaiting(RoutineWait::Kind::EndOfFrame);
}

void RunningRoutine::Reset() {
  // By index and with a copy, because destroying frames can run code that starts further routines
  // and makes the list grow.
  for (size_t i = 0; i < running.size(); ++i) {
    auto run = running[i];
    run->Stop();
  }
  running.clear();
  someEnded = false;
}

}  // namespace engine
