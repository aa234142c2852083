#pragma once

#include <vector>

#include "game/common/Engine.h"
#include "game/core/saves/SerializedDataContainer.h"

namespace VesperinYsra {

/// Saves one value for each thing of a list, and applies it when the save is read. A thing that was destroyed is
/// there again when its level is loaded: so it keeps its place, with an empty value. An entry that the scene left
/// empty has none.
template <class T, class Get, class Apply>
void SerializeEach(SerializedDataContainer& container, const std::vector<Ref<T>>& things, Get get,
                   Apply apply) {
  for (const Ref<T>& thing : std::vector(things)) {
    if (thing.Number() == 0) continue;
    auto value = thing ? get(*thing) : decltype(get(*thing)){};
    container.Serialize(value);
    if (thing && container.Reading()) apply(*thing, value);
  }
}

}  // namespace VesperinYsra
