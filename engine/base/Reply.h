#pragma once

#include <functional>
#include <utility>

#include "engine/object/Ref.h"

namespace engine {

/// What to call when an answer comes, as long as the one who asked is still there:
///     NativeDialog::Ask(title, text, {"Rate", "Not now"}, {this, &RateAppManager::OnAnswer});
/// Answers come on the main thread, at the beginning of a later frame.
template <class... Args>
class Reply {
 public:
  Reply() = default;
  template <class Owner, class Class>
  requires std::is_base_of_v<Referable, Owner> Reply(Owner* owner, void (Class::*method)(Args...))
      : Reply(owner, [owner, method](Args... args) { (owner->*method)(std::forward<Args>(args)...); }) {}
  Reply(const Referable* owner, std::function<void(Args...)> call) : owner(owner), call(std::move(call)) {}

  void operator()(Args... args) const {
    if (owner && call) call(std::forward<Args>(args)...);
  }

 private:
  Ref<const Referable> owner;
  std::function<void(Args...)> call;
};

/// Runs something on the main thread, at the beginning of a later frame. Safe from every thread.
void DeliverLater(std::function<void()> answer);
/// From the main thread, in real time.
void DeliverAfter(float seconds, std::function<void()> answer);

}  // namespace engine
