#pragma once

#include <functional>
#include <type_traits>
#include <utility>

namespace engine {

/// The list of all Global variables.
struct Globals {
  /// Gives each the value that it has in a new process. FrameLoop::Reset calls it.
  static void Reset();
  static void Register(std::function<void()> reset);
};

/// A static variable that goes back to its first value when the engine is reset, so that tests start clean.
/// Only for variables that live as long as the process.
///
///     static inline Global<bool> InPuzzle;        // read and assigned like the plain value
///     static inline Global<int> quality{2};
///     static inline Global<std::vector<Ref<Lamp>>> lamps;   // is a vector: lamps.push_back(this)
template <class T>
class Global {
 public:
  explicit Global(T first = T()) : value(first) {
    Globals::Register([this, first] { value = first; });
  }
  Global(const Global&) = delete;
  Global& operator=(const Global& other) { return *this = other.value; }
  Global& operator=(T other) {
    value = other;
    return *this;
  }

  operator T&() { return value; }
  operator const T&() const { return value; }
  T& operator*() { return value; }

 private:
  T value;
};

template <class T>
requires std::is_class_v<T>
class Global<T> : public T {
 public:
  Global() : T() {
    Globals::Register([this] { **this = T(); });
  }
  explicit Global(const T& first) : T(first) {
    Globals::Register([this, first] { **this = first; });
  }
  Global(const Global&) = delete;
  Global& operator=(T other) {
    **this = std::move(other);
    return *this;
  }

  T& operator*() { return *this; }
};

}  // namespace engine
