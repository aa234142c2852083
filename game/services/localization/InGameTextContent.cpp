#include <string>
#include <vector>

#include "engine/object/TypeTable.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// Texts by their kind, as a record for writers. The game reads its texts from the language files.
class InGameTextContent : public Asset {
 public:
  struct Entry {
    std::string id, text;
  };
  std::vector<Entry> insights, tutorials, judgements, menuUIs, diaryPages, diaryMementos;
};

RECORD(InGameTextContent::Entry) {
  FIELD(id);
  FIELD(text);
}
RECORD(InGameTextContent, Asset) {
  FIELD(insights);
  FIELD(tutorials);
  FIELD(judgements);
  FIELD(menuUIs);
  FIELD(diaryPages);
  FIELD(diaryMementos);
}

}  // namespace VesperinYsra
