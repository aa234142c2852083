#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/Keys.h"
#include "engine/object/Ref.h"

namespace engine {

/// Touch is the joystick and the buttons on the screen.
enum class ControllerKind { Keyboard, Mouse, Gamepad, Touch };

/// One device in use. When it is unplugged everything on it is let go; it stays readable, and
/// the same object goes on when the device comes back.
class Controller : public Referable {
 public:
  Controller(ControllerKind kind, std::string name, std::vector<std::string> elements);

  const ControllerKind kind;
  const std::string name;  ///< as the device calls itself, for example "Xbox Series X Controller"
  bool connected = true;

  /// An element is a key, a button or an axis, by its number in Keys.h; those of the touch controller are
  /// listed in content/input/controls.
  float Value(int element) const;  ///< 0 or 1 for a button, -1 to 1 for an axis
  bool IsHeld(int element) const;
  bool WasPressed(int element) const;
  bool WasReleased(int element) const;
  bool WasAnyPressed() const;

  int ElementCount() const { return int(elements.size()); }
  const std::string& ElementName(int element) const;
  int FindElement(std::string_view name) const;  ///< -1 if there is none

  /// Motor 0 is the slow, heavy one, motor 1 the fast, light one; levels are 0 to 1.
  bool CanVibrate() const { return bool(driveMotors); }
  void SetVibration(int motor, float level);
  float Vibration(int motor) const;
  void StopVibration();

  /// For what reads the device. Changes count from the next frame on, in their order: a key that goes down
  /// and up between two frames is held in the first and released in the second.
  void Feed(int element, float value);
  void FeedMotion(int element, float amount);  ///< adds up for one frame
  void LetGo();
  std::function<void(float heavy, float light)> driveMotors;

  /// Takes over what was fed. Answers whether a button went down or a stick was pushed.
  bool BeginFrame();

 private:
  struct Change {
    int element;
    float value;
    bool isMotion;
  };

  bool IsMouseMove(int element) const;

  std::vector<std::string> elements;
  std::vector<float> values, valuesBefore;
  std::vector<Change> changes;
  std::vector<bool> switched;  ///< elements that already went down or up in this frame
  std::vector<int> moved;      ///< elements to be set back to 0 in the next frame
  float motors[2] = {0, 0};
};

}  // namespace engine
