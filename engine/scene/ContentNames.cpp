/*
 * Checks names that content mentions against the names known for their kind. Each ContentNames
 * adds a copy of itself to one list when it is constructed, as the one for scenes does here.
 * MistakeIn asks the list function of the kind anew at each call, and an empty answer means that
 * there is nothing to complain about.
 */
#include "engine/scene/ContentNames.h"

#include <algorithm>

#include "engine/base/Strings.h"
#include "engine/object/ContentName.h"
#include "engine/scene/Content.h"
#include "engine/scene/internal/FieldText.h"

namespace engine {

static std::vector<ContentNames>& Kinds() {
  static auto* kinds = new std::vector<ContentNames>();
  return *kinds;
}

static const ContentNames scenes(SceneName::kind, [](const Component*) {
  std::vector<std::string> names;
  // "scenes/Yard.scene" is known as "Yard", so the folder is no part of a scene's name.
  for (const std::string& path : Content::List(".scene")) names.push_back(std::filesystem::path(path).stem());
  return names;
});

ContentNames::ContentNames(const char* kind, List list, Case letterCase)
    : kind(kind), list(list), letterCase(letterCase) {
  Kinds().push_back(*this);
}

std::string ContentNames::MistakeIn(std::string_view kind, std::string_view name, const Component* owner) {
  const auto known = std::ranges::find(Kinds(), kind, &ContentNames::kind);
  if (known == Kinds().end()) return {};  // the game's own kinds, in a program without the game
  const std::vector<std::string> names = known->list(owner);
  if (names.empty()) return {};  // their file cannot be read, which is told there
  const auto isMeant = [&](const std::string& one) {
    return known->letterCase == Case::Matters ? one == name : EqualsIgnoreCase(one, name);
  };
  if (std::ranges::any_of(names, isMeant)) return {};
  return "there is no " + std::string(kind) + " " + Quote(name) + DidYouMean(name, names);
}

}  // namespace engine
