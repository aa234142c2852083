#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "engine/input/Input.h"

namespace engine {

/// Input for tests and plays. They press what a person would press for an action: the key, the button or the
/// control on the screen that the mapping names, so that everything behind the device is the real thing.
class TestDevices {
 public:
  enum class Kind { Keyboard, Gamepad, Touch };

  void Plug(Kind kind);
  void Unplug(Kind kind);
  void Use(Kind kind);  ///< for what follows; plugs it in

  /// All answer false when the device has nothing for the action; a play can say so.
  bool Press(std::string_view action);  ///< held for one frame
  bool Hold(std::string_view action);
  bool Push(std::string_view axis, float value);  ///< until it is let go; keys know only all or nothing
  void LetGo(std::string_view action);
  void LetGoOfAll();

  void Tap(Vector2 place);  ///< one finger, for one frame; with a keyboard or a gamepad in use, a click
  /// From now on the finger for this action comes down there, instead of in the middle of its button.
  void PlaceFinger(std::string_view action, Vector2 place) { fingerPlaces[std::string(action)] = place; }
  void MoveMouse(Vector2 pixels);  ///< by so much, in the next frame

  bool thumbRests = false;  ///< the thumb on the stick stays on the screen after the first push

 private:
  struct Held {
    int element = -1;
    int finger = -1;
    Vector2 push;  ///< of the stick on the screen, in pixels
  };

  bool Apply(std::string_view action, float value);
  bool TouchScreen(std::string_view action, int element, float value);
  void MoveThumb();
  Controller* Find(Kind kind) const;

  Kind used = Kind::Keyboard;
  std::map<std::string, Held, std::less<>> held;
  std::map<std::string, Vector2, std::less<>> fingerPlaces;
  std::optional<Vector2> thumbStart;  ///< where it came down, while it is there
};

}  // namespace engine
