#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/input/InputPlayer.h"
#include "engine/math/Vector.h"

namespace engine {

class TouchControl;

/// A finger on the screen.
struct Touch {
  enum class Phase { Began, Moved, Resting, Ended };

  int finger = 0;    ///< the same number from Began to Ended
  Vector2 position;  ///< in pixels of the screen, from its lower left corner
  Vector2 start;     ///< where the finger came down
  Vector2 moved;     ///< since the last frame
  Phase phase = Phase::Began;
};

/// All input of the player. Game code reads named actions through a player; keys,
/// touches and the mouse are here for what is no action.
class Input {
 public:
  static InputPlayer& Player(int id = 0);
  static const std::vector<std::unique_ptr<InputPlayer>>& Players();
  static const InputConfiguration& Configuration();

  /// Single keys, in this frame.
  static bool Pressed(Key key);
  static bool Held(Key key);
  static bool Released(Key key);
  static bool BackPressed();       ///< the phone's back key, which is Backspace on a keyboard
  static bool AnyButtonPressed();  ///< on any controller; a touch is none

  /// For a dialog over the game: in this frame and the next, keys and actions read as not pressed.
  static void Capture();
  static bool IsCaptured();

  static const std::vector<Touch>& Touches();
  /// The fingers that do this on the touch controller; the one that came down last is the last.
  static std::vector<Touch> TouchesOn(std::string_view element);
  static Vector2 MousePosition();  ///< in the same pixels as touches
  /// Whatever points at the screen: the fingers, and the mouse while its left button is held (as finger -1).
  static const std::vector<Touch>& Pointers();
  static void ConfineMouse(bool on);  ///< keeps it inside the window
  /// While on, the mouse has no pointer, and moves on and on instead of stopping at the window's edge.
  static void HidePointer(bool on);
  static float WheelTurned();  ///< notches in this frame, up is positive

  /// All controllers ever plugged in. The touch controller is plugged in while the player uses the screen.
  static const std::vector<std::unique_ptr<Controller>>& Controllers();
  static Controller* LastActive();  ///< none only on a device without a keyboard, before its first touch
  static Event<Controller&> LastActiveChanged;
  static Event<Controller&> Connected;
  static Event<Controller&> Disconnected;

  /// Reads who does what; on first use, the game's own content/input/controls.
  static void Start(const std::string& path);

  /// For what reads devices. What they tell counts from the next frame on.
  static Controller& Plug(ControllerKind kind, const std::string& name);
  static void Unplug(Controller& controller);
  static void MoveMouse(Vector2 position);
  static void PutFinger(int finger, Vector2 position);  ///< down, or on to another place
  static void LiftFinger(int finger);

  static void Add(TouchControl& control);
  static void Remove(TouchControl& control);
  static const std::vector<TouchControl*>& TouchControls();
};

}  // namespace engine
