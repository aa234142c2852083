#pragma once

#include "engine/object/TypeTable.h"

namespace engine {

/// A call that a designer wires up: an operation of the components on an object, with what it is given.
struct WiredCall {
  Ref<SceneObject> target;
  std::string operation;
  std::string argument;        ///< a number, a text, true or false, the name of an enumeration value
  Ref<SceneObject> reference;  ///< for operations that take an object or a component

  void operator()() const;
};

/// All of them, in order; an error in one does not keep the next from running.
void CallAll(const std::vector<WiredCall>& calls);

}  // namespace engine
