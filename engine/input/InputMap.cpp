/*
 * Reads the controls file into an InputConfiguration: actions, categories, touch elements, and
 * players with their controller maps. Read goes through the file once from top to bottom and
 * resolves each name against what came before, so a name has to stand above its use. The same
 * reading serves the content check and the list of action names.
 */
#include "engine/input/InputMap.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/ContentNames.h"
#include "engine/scene/TextFile.h"

namespace engine {

bool InputMapCategory::HasTag(std::string_view tag) const {
  return std::find(tags.begin(), tags.end(), tag) != tags.end();
}

int InputConfiguration::FindAction(std::string_view name) const {
  for (const InputAction& action : actions) {
    if (action.name == name) return action.id;
  }
  return -1;
}

template <class Enumeration>
static std::vector<std::string> NamesOf() {
  std::vector<std::string> names;
  // The place in this list is used as the element number, so the names must come in the order of
  // the numbers, from 0 and without gaps.
  for (const auto& [name, number] : ValueTypeOf<Enumeration>().EnumNames()) names.push_back(name);
  return names;
}

std::vector<std::string> ElementNames(ControllerKind kind, const InputConfiguration& configuration) {
  switch (kind) {
    case ControllerKind::Keyboard:
      return NamesOf<Key>();
    case ControllerKind::Mouse:
      return NamesOf<MouseElement>();
    case ControllerKind::Gamepad:
      return NamesOf<GamepadElement>();
    case ControllerKind::Touch:
      // For touch, the order in which the file lists the elements gives their numbers.
      return configuration.touchElements;
  }
  return {};
}

// "Left", "-Left" (the other way), "LeftY+" or "LeftY-" (one half of an axis).
static ElementMap ReadElement(int actionId, WordReader& words, const std::vector<std::string>& names) {
  ElementMap map;
  map.actionId = actionId;
  // The word stays as written in text, for the message, while name loses its signs.
  std::string text = words.Text(), name = text;
  // The leading minus is taken off first, so "-LeftY+" gives sign -1, half 1 and the name "LeftY".
  if (name.starts_with('-')) map.sign = -1, name.erase(0, 1);
  if (name.ends_with('+')) map.half = 1, name.pop_back();
  if (name.ends_with('-')) map.half = -1, name.pop_back();
  auto found = std::find(names.begin(), names.end(), name);
  if (found == names.end()) words.Fail("there is no key, button or axis \"" + text + "\"");
  map.element = int(found - names.begin());
  return map;
}

static int FindAction(const InputConfiguration& configuration, WordReader& words) {
  std::string name = words.Text();
  int id = configuration.FindAction(name);
  if (id < 0) words.Fail("there is no action \"" + name + "\"");
  return id;
}

static ControllerMap ReadMap(const TextLine& line, const InputConfiguration& configuration) {
  ControllerMap map;
  WordReader words(line);
  words.Expect("map");
  map.id = words.WholeNumber();
  int64_t kind = 0;
  std::string controller = words.Text();
  if (!ValueTypeOf<ControllerKind>().FindEnum(controller, kind))
    words.Fail("there is no controller \"" + controller + "\"");
  map.controller = ControllerKind(kind);
  map.enabled = true;
  // A category and "off" may come in either order. A later category replaces an earlier one, and
  // "off" is tested first, so a category of that name cannot be chosen here.
  while (!words.AtEnd()) {
    if (words.Take("off")) {
      map.enabled = false;
      continue;
    }
    std::string name = words.Text();
    auto category = std::find_if(configuration.categories.begin(), configuration.categories.end(),
                                 [&](const InputMapCategory& category) { return category.name == name; });
    if (category == configuration.categories.end()) words.Fail("there is no category \"" + name + "\"");
    map.categoryId = category->id;
  }
  auto names = ElementNames(map.controller, configuration);
  for (const TextLine& below : line.below) {
    // A row such as "Jump = Space Enter" gives one ElementMap for each element, both with the id
    // of Jump.
    WordReader row(below);
    int id = FindAction(configuration, row);
    row.Expect("=");
    while (!row.AtEnd()) map.elements.push_back(ReadElement(id, row, names));
    row.EndAll();
  }
  return map;
}

static ContentFileRule controlsCanBeRead("input/controls", [](const std::string& path, ContentReport&) {
  // Reading is the whole check; the result is dropped.
  InputConfiguration::Read(path);
});

static const RequiredContent controls("input/controls");
static const ContentNames actionNames(InputActionName::kind, [](const Component*) {
  std::vector<std::string> names;
  // Reads the file anew on each call instead of using the running configuration.
  for (const InputAction& action : InputConfiguration::Read("input/controls").actions)
    names.push_back(action.name);
  return names;
});

InputConfiguration InputConfiguration::Read(const std::string& path) {
  InputConfiguration configuration;
  // Category 0 is there before any line is read, so the first one in the file gets id 1.
  configuration.categories.push_back({0, "Everywhere", {}});
  auto file = TextFile::Read(path);
  for (const TextLine& line : file->lines) {
    WordReader words(line);
    if (words.Take("actions")) {
      // An id is the index in actions, which the motions branch relies on to get from a name to
      // its action.
      while (!words.AtEnd())
        configuration.actions.push_back({int(configuration.actions.size()), words.Text()});
    } else if (words.Take("motions")) {
      // Without engine:: the member FindAction would hide the function that takes a WordReader.
      while (!words.AtEnd())
        configuration.actions[size_t(engine::FindAction(configuration, words))].isMotion = true;
    } else if (words.Take("touch")) {
      while (!words.AtEnd()) configuration.touchElements.push_back(words.Text());
    } else if (words.Take("category")) {
      InputMapCategory category{int(configuration.categories.size()), words.Text(), {}};
      while (words.Take("tag")) category.tags.push_back(words.Text());
      configuration.categories.push_back(category);
    } else if (words.Take("player")) {
      Player player{int(configuration.players.size()), words.Text(), {}};
      for (const TextLine& below : line.below) player.maps.push_back(ReadMap(below, configuration));
      configuration.players.push_back(std::move(player));
    } else {
      line.Fail("this begins with none of actions, motions, touch, category, player");
    }
    words.End();
  }
  return configuration;
}

}  // namespace engine
