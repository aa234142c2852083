#include "engine/input/InputMap.h"

#include <algorithm>
#include <fstream>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace engine {

using Json = nlohmann::json;

bool InputMapCategory::HasTag(std::string_view tag) const {
  return std::find(tags.begin(), tags.end(), tag) != tags.end();
}

int InputConfiguration::FindAction(std::string_view name) const {
  for (const InputAction& action : actions) {
    if (action.name == name) return action.id;
  }
  return -1;
}

std::vector<std::string> ElementNames(ControllerKind kind, const InputConfiguration& configuration) {
#define ENGINE_NAME(name) #name,
  switch (kind) {
    case ControllerKind::Keyboard: return {ENGINE_KEYS(ENGINE_NAME)};
    case ControllerKind::Mouse: return {ENGINE_MOUSE_ELEMENTS(ENGINE_NAME)};
    case ControllerKind::Gamepad: return {ENGINE_GAMEPAD_ELEMENTS(ENGINE_NAME)};
    case ControllerKind::Touch: return configuration.touchElements;
  }
#undef ENGINE_NAME
  return {};
}

static ControllerKind KindOf(const std::string& name) {
  if (name == "Keyboard") return ControllerKind::Keyboard;
  if (name == "Mouse") return ControllerKind::Mouse;
  if (name == "Gamepad") return ControllerKind::Gamepad;
  if (name == "Touch") return ControllerKind::Touch;
  throw std::runtime_error("there is no controller \"" + name + "\"");
}

// "Left", "-Left" (the other way), "LeftY+" or "LeftY-" (one half of an axis).
static ElementMap ReadElement(int actionId, std::string text, const std::vector<std::string>& names) {
  ElementMap map;
  map.actionId = actionId;
  std::string name = text;
  if (name.starts_with('-')) map.sign = -1, name.erase(0, 1);
  if (name.ends_with('+')) map.half = 1, name.pop_back();
  if (name.ends_with('-')) map.half = -1, name.pop_back();
  auto found = std::find(names.begin(), names.end(), name);
  if (found == names.end()) throw std::runtime_error("there is no key, button or axis \"" + text + "\"");
  map.element = int(found - names.begin());
  return map;
}

static ControllerMap ReadMap(const Json& json, const InputConfiguration& configuration) {
  ControllerMap map;
  map.id = json.at("id");
  map.controller = KindOf(json.at("controller"));
  map.enabled = json.value("enabled", true);
  if (json.contains("category")) {
    std::string name = json["category"];
    auto category = std::find_if(configuration.categories.begin(), configuration.categories.end(),
                                 [&](const InputMapCategory& category) { return category.name == name; });
    if (category == configuration.categories.end()) throw std::runtime_error("there is no category \"" + name + "\"");
    map.categoryId = category->id;
  }
  auto names = ElementNames(map.controller, configuration);
  for (const auto& [action, elements] : json.at("elements").items()) {
    int id = configuration.FindAction(action);
    if (id < 0) throw std::runtime_error("there is no action \"" + action + "\"");
    for (const std::string text : elements) map.elements.push_back(ReadElement(id, text, names));
  }
  return map;
}

InputConfiguration InputConfiguration::Read(const std::string& file) {
  try {
    std::ifstream stream(file);
    if (!stream) throw std::runtime_error("the file cannot be read");
    Json json = Json::parse(stream);

    InputConfiguration configuration;
    for (const std::string name : json.at("actions")) {
      configuration.actions.push_back({int(configuration.actions.size()), name});
    }
    for (const std::string name : json.value("motions", Json::array())) {
      int id = configuration.FindAction(name);
      if (id < 0) throw std::runtime_error("there is no action \"" + name + "\"");
      configuration.actions[id].isMotion = true;
    }
    for (const Json& category : json.at("categories")) {
      configuration.categories.push_back(
          {category.at("id"), category.at("name"), category.value("tags", std::vector<std::string>())});
    }
    configuration.touchElements = json.value("touchElements", std::vector<std::string>());
    for (const Json& player : json.at("players")) {
      configuration.players.push_back({player.at("id"), player.at("name"), {}});
      for (const Json& map : player.at("maps")) {
        configuration.players.back().maps.push_back(ReadMap(map, configuration));
      }
    }
    return configuration;
  } catch (const std::exception& error) {
    throw std::runtime_error(file + ": " + error.what());
  }
}

}  // namespace engine
