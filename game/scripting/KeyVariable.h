#pragma once

#include <string>

#include "engine/object/TypeTable.h"
#include "game/core/Engine.h"

namespace VesperinYsra::GameFlow {

/// The name of a key value.
class KeyVariable : public Asset {
 public:
  std::string variableName;
};

}  // namespace VesperinYsra::GameFlow
