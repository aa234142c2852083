#pragma once

#include <string>

#include "engine/object/SceneObject.h"
#include "engine/object/TypeTable.h"

namespace play {

using namespace engine;

/// The object with this path from a scene's root, else the only one (or the only active one) whose path ends
/// like this. None when there is no such object; throws when there are several.
Ref<SceneObject> FindObject(const std::string& path);
/// Throws, and names the step of the path that leads nowhere.
Ref<SceneObject> NeedObject(const std::string& path);
/// Throws unless the content has a name of this kind: NeedName(SceneName::kind, "Yard").
void NeedName(const char* kind, const std::string& name);

/// "FACT OP VALUE": what a play sees of the running game, held against what it expects.
///
///     Yard/Door:Door.isOpen    Yard/Door.isOpen      a field or state of a component
///     Shelf.items.0.name       Shelf.items.count     inside records and lists
///     Ysra.position.x          Yard/Door.active      an object's active, tag, layer, position, angles, scale
///     GameManager.InPauseMenu                        a class that has one instance
///     Yard/Door                                      the object itself, or none
///     scene                    key(keys/lamp)        a NamedFact
struct Expectation {
  std::string fact, comparison, expected;

  /// Throws for what can be told without the game: an unknown class or member, an impossible value.
  void Check() const;
  /// Says what was found instead. Throws as Check does; an object that is missing may still come.
  bool Holds(std::string& found) const;
};

/// A fact that is no field of a component.
///     static const NamedFact weight("weight(PATH)", [](const std::string& path) -> Value { … });
struct NamedFact {
  using Read = Value (*)(const std::string& argument);
  /// With a type, values that it cannot have are refused when the play is read.
  NamedFact(std::string pattern, Read read, const ValueType* type = nullptr);

  static const std::vector<const NamedFact*>& All();

  const std::string pattern;
  const Read read;
  const ValueType* const type;
};

}  // namespace play
