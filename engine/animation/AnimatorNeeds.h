#pragma once

#include <functional>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/scene/ContentCheck.h"

namespace engine {

/// The names that code hands to one animator. Each is declared once, as a literal, and used by its constant.
class AnimatorNames {
 public:
  AnimatorName State(const char* name) { return states.emplace_back(name); }
  AnimatorName Parameter(const char* name) { return parameters.emplace_back(name); }
  AnimatorName Tag(const char* name) { return tags.emplace_back(name); }

  /// Reports each name that the animator's machine lacks. Without an animator or a machine there is none.
  void Check(const Ref<Animator>& animator, ContentReport& report) const;

 private:
  std::vector<AnimatorName> states, parameters, tags;
};

/// What a class needs of its animator. The level checker holds it against each component of the class.
///
///     AnimatorNeeds<Lever> handle(&Lever::leverAnimator);
///     const AnimatorName pullRight = handle.State("Lever_pull_right_middle");
///     const AnimatorName interrupt = handle.Parameter("Interrupt");
template <class T>
class AnimatorNeeds : public AnimatorNames {
 public:
  /// Takes the field that holds the animator, or a function that finds it.
  explicit AnimatorNeeds(std::function<Ref<Animator>(const T&)> find) : find(std::move(find)) {
    static const ContentRule<T> rule([](const T& self, ContentReport& report) {
      for (const AnimatorNeeds* needs = last; needs; needs = needs->previous) {
        needs->Check(needs->find(self), report);
      }
    });
    previous = std::exchange(last, this);
  }
  /// Of the animator on the same object.
  AnimatorNeeds() : AnimatorNeeds([](const T& self) { return self.template GetComponent<Animator>(); }) {}
  AnimatorNeeds(const AnimatorNeeds&) = delete;

 private:
  static inline constinit const AnimatorNeeds* last = nullptr;  ///< a class can have several animators
  const AnimatorNeeds* previous = nullptr;
  std::function<Ref<Animator>(const T&)> find;
};

}  // namespace engine
