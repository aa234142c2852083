#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/object/TypeTable.h"
#include "game/common/Engine.h"

namespace VesperinYsra::GameFlow {

/// Names a number that the story remembers.
class KeyVariable : public Asset {
 public:
  std::string variableName;  ///< in the save; the record's own name where its file sets none

  void AfterRead() {
    if (variableName.empty()) variableName = path.substr(path.rfind('/') + 1);
  }
};

/// Presets of key values for one dialogue.
struct DialogueKeyValue {
  Ref<KeyVariable> variable;
  int value = 0;
};
struct DialogueKeyValues {
  std::string dialogueRootId;
  std::vector<DialogueKeyValue> values;
};

/// Groups key variables for tools and presets.
class KeysAsset : public Asset {
 public:
  std::vector<Ref<KeyVariable>> variables;
  std::vector<DialogueKeyValues> dialogueKeyValues;
};

}  // namespace VesperinYsra::GameFlow
