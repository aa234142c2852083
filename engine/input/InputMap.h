#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/input/Controller.h"

namespace engine {

/// What content/input/controls says.

struct InputAction {
  int id = 0;  ///< its place in the file's list
  std::string name;
  bool isMotion = false;  ///< counts pixels of a mouse instead of going from -1 to 1
};

struct InputMapCategory {
  int id = 0;
  std::string name;
  std::vector<std::string> tags;

  bool HasTag(std::string_view tag) const;
};

/// One key, button, axis or half of an axis that feeds an action.
struct ElementMap {
  int actionId = 0;
  int element = 0;  ///< of a keyboard: its Key
  int half = 0;     ///< 1 or -1: only that side of the axis counts
  int sign = 1;     ///< -1 pushes the action the other way
};

/// What one kind of controller does. Switched off, it does nothing.
struct ControllerMap {
  int id = 0;
  int categoryId = 0;
  ControllerKind controller = ControllerKind::Keyboard;
  bool enabled = true;
  std::vector<ElementMap> elements;
};

struct InputConfiguration {
  std::vector<InputAction> actions;
  std::vector<InputMapCategory> categories;
  std::vector<std::string> touchElements;  ///< what the controls on the screen can feed

  /// A scheme of controls. The game chooses to whom it listens.
  struct Player {
    int id = 0;
    std::string name;
    std::vector<ControllerMap> maps;
  };
  std::vector<Player> players;

  int FindAction(std::string_view name) const;  ///< its id, or -1

  /// Throws a ContentError for the first mistake.
  static InputConfiguration Read(const std::string& path);
};

/// The names of what a kind of controller has, in the order of their numbers.
std::vector<std::string> ElementNames(ControllerKind kind, const InputConfiguration& configuration);

}  // namespace engine
