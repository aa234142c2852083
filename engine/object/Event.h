#pragma once

#include <cstring>
#include <memory>
#include <utility>
#include <vector>

#include "engine/object/Ref.h"

namespace engine {

class Component;

namespace detail {
/// Logs what a callback threw, with the path of the one that threw it.
void ReportCallbackError(const Referable* owner, const char* callback) noexcept;
}  // namespace detail

/// A list of subscribers that are called at once, in the order of subscription.
///
///     Event<Lever&> Pulled;                                // a field of the raiser
///     lever->Pulled.Add(this, &Door::OnLeverPulled);       // a subscription ends with its subscriber
///     lever->Pulled.Remove(this, &Door::OnLeverPulled);    // takes the last one that is alike
///     Pulled(*this);                                       // calls all that are subscribed now
///
/// Who subscribes or unsubscribes during a call changes only the next one. What a subscriber throws is
/// logged, and the next one is called. Plain objects subscribe in the name of a component.
template <class... Args>
class Event {
 public:
  template <class Owner, class Class>
  requires std::is_base_of_v<Referable, Owner>
  void Add(Owner* owner, void (Class::*method)(Args...)) {
    Writable().push_back(Subscriber(owner, static_cast<Class*>(owner), method));
  }
  /// Calls anything callable as long as `owner` lives. The answer removes it again.
  template <class Owner, class Function>
  requires std::is_base_of_v<Referable, Owner> && std::is_invocable_v<Function&, Args...> uint64_t
  Add(Owner* owner, Function function) {
    Writable().push_back(Subscriber(owner, std::move(function)));
    return subscribers->back().token;
  }
  template <class Owner, class Class>
  void Remove(Owner* owner, void (Class::*method)(Args...)) {
    RemoveLast([like = Subscriber(owner, static_cast<Class*>(owner), method)](const Subscriber& subscriber) {
      return subscriber.SameMethod(like);
    });
  }
  void Remove(uint64_t token) {
    RemoveLast([token](const Subscriber& subscriber) { return subscriber.token == token; });
  }
  /// Everything that this owner subscribed.
  void RemoveAll(const Referable* owner) {
    if (subscribers) std::erase_if(Writable(), [&](const Subscriber& s) { return s.owner.Get() == owner; });
  }
  void Clear() { subscribers.reset(); }

  bool HasSubscribers() const {
    if (subscribers) {
      for (const Subscriber& subscriber : *subscribers) {
        if (subscriber.owner) return true;
      }
    }
    return false;
  }

  void operator()(Args... args) const {
    if (!subscribers) return;
    // The raiser may be gone after any of the calls: from here on only the snapshot is touched.
    const std::shared_ptr<List> snapshot = subscribers;
    const Subscriber* subscriber = snapshot->data();
    const Subscriber* end = subscriber + snapshot->size();
    while (subscriber != end) {
      try {
        for (; subscriber != end; ++subscriber) {
          if (subscriber->owner) subscriber->call(*subscriber, args...);
        }
      } catch (...) {
        detail::ReportCallbackError(subscriber->owner.Get(), "event");
        ++subscriber;
      }
    }
  }

 private:
  struct Subscriber {
    Ref<const Referable> owner;
    void (*call)(const Subscriber&, Args...);
    void* target = nullptr;
    unsigned char method[sizeof(void(Referable::*)())] = {};
    std::shared_ptr<void> function;
    uint64_t token = 0;

    template <class Class>
    Subscriber(const Referable* owner, Class* target, void (Class::*method)(Args...))
        : owner(owner), target(target) {
      std::memcpy(this->method, &method, sizeof(method));
      call = [](const Subscriber& self, Args... args) {
        void (Class::*method)(Args...);
        std::memcpy(&method, self.method, sizeof(method));
        (static_cast<Class*>(self.target)->*method)(static_cast<Args>(args)...);
      };
    }
    template <class Function>
    Subscriber(const Referable* owner, Function f)
        : owner(owner), function(std::make_shared<Function>(std::move(f))) {
      static uint64_t lastToken = 0;
      target = function.get();
      token = ++lastToken;
      call = [](const Subscriber& self, Args... args) {
        (*static_cast<Function*>(self.target))(static_cast<Args>(args)...);
      };
    }
    bool SameMethod(const Subscriber& o) const {
      return target == o.target && call == o.call && !function &&
             std::memcmp(method, o.method, sizeof(method)) == 0;
    }
  };
  using List = std::vector<Subscriber>;

  /// The list to change: a copy while a call goes through the old one. The dead leave on this occasion.
  List& Writable() {
    if (!subscribers) {
      subscribers = std::make_shared<List>();
    } else if (subscribers.use_count() > 1) {
      subscribers = std::make_shared<List>(*subscribers);
    }
    if (subscribers->size() == subscribers->capacity()) {
      std::erase_if(*subscribers, [](const Subscriber& subscriber) { return !subscriber.owner; });
    }
    return *subscribers;
  }
  template <class Test>
  void RemoveLast(Test test) {
    if (!subscribers) return;
    List& list = Writable();
    for (size_t i = list.size(); i-- > 0;) {
      if (test(list[i])) {
        list.erase(list.begin() + ptrdiff_t(i));
        return;
      }
    }
  }

  std::shared_ptr<List> subscribers;
};

}  // namespace engine
