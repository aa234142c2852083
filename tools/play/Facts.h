#pragma once

#include <string>

#include "engine/object/Value.h"

/// What a play can see of the running game. A path leads from a scene's root to an object, names a component
/// of it, and one of its fields or states, then perhaps a part of that. An object itself has active, tag,
/// layer, position, angles and scale.
///
///     Yard/Door:Door.isOpen     Shelf:Inventory.items.0.name     Ysra.position.x     Yard/Door.active
struct Fact {
  engine::Value value;
  std::string missing;  ///< why there is no such thing now; empty when there is
};

Fact LookUp(const std::string& path);

/// Numbers, names of enumerations, true and false, texts, paths of objects, and "none".
bool Compare(const engine::Value& found, const std::string& comparison, const std::string& expected);
