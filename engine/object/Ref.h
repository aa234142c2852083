#pragma once

#include <cstdint>
#include <functional>
#include <stdexcept>
#include <type_traits>

namespace engine {

/// Thrown when a reference is used that holds none. It ends the callback or routine that used it.
class MissingReference : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

/// Whatever a Ref can point at: scene objects, components, shared records.
class Referable {
 public:
  Referable();
  virtual ~Referable();
  Referable(const Referable&) = delete;
  Referable& operator=(const Referable&) = delete;

  /// Never given to another, so it serves as a key.
  uint64_t Number() const { return uint64_t(generation) << 32 | slot; }

 protected:
  /// From now on every Ref to this equals none.
  void ForgetReferences();

 private:
  template <class T>
  friend class Ref;
  friend class RefBase;
  uint32_t slot;
  uint32_t generation;
};

/// What all references share: a place in the table of the living and the count that it had.
class RefBase {
 public:
  /// The number of the target, also after it is gone; 0 for none.
  uint64_t Number() const { return uint64_t(generation) << 32 | slot; }
  /// All references that hold none are equal, whatever they held before.
  friend bool operator==(const RefBase& a, const RefBase& b) {
    return a.Alive() ? a.slot == b.slot && a.generation == b.generation : !b.Alive();
  }

 protected:
  static constexpr uint32_t mostTargets = 1u << 22;
  /// The current generation of each slot. Untouched pages cost nothing.
  static inline constinit uint32_t living[mostTargets] = {};
  static inline constinit Referable* targets[mostTargets] = {};

  bool Alive() const { return generation != 0 && living[slot] == generation; }
  [[noreturn]] static void ThrowMissing(const char* typeName);

  void* pointer = nullptr;
  uint32_t slot = 0;
  uint32_t generation = 0;

  friend class Referable;
  friend struct ValueType;
};

/// A weak reference: equals none once its target is gone, and throws MissingReference when none is used.
/// Copies are as cheap as two numbers. T can be an object, a component, a shared record or an interface.
template <class T>
class Ref : public RefBase {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) {
    if (!target) return;
    const Referable* referable;
    if constexpr (std::is_base_of_v<Referable, T>) {
      referable = target;
    } else {
      referable = dynamic_cast<const Referable*>(target);
      if (!referable) return;
    }
    pointer = const_cast<std::remove_const_t<T>*>(target);
    slot = referable->slot;
    generation = referable->generation;
  }
  Ref(T& target) : Ref(&target) {}
  template <class U>
  requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
      : Ref(static_cast<T*>(other.Get())) {}

  /// The target, or null once it is gone.
  T* Get() const { return Alive() ? static_cast<T*>(pointer) : nullptr; }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (!Alive()) [[unlikely]]
      ThrowMissing(__PRETTY_FUNCTION__);
    return *static_cast<T*>(pointer);
  }
  explicit operator bool() const { return Alive(); }
  friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

  /// The target as another type, or none where it is not one.
  template <class U>
  Ref<U> As() const {
    return dynamic_cast<U*>(Get());
  }
};

}  // namespace engine

template <class T>
struct std::hash<engine::Ref<T>> {
  size_t operator()(const engine::Ref<T>& ref) const { return std::hash<uint64_t>()(ref.Number()); }
};
