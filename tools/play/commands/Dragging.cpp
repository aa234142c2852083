// Steering a machine with the finger that holds it.

#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "tools/play/Command.h"

namespace play {

/// From where the finger came down, in heights of the screen.
static const Command drag("drag finger RIGHT UP", [](Play& play, const Line& line) {
  play.NeedGame();
  if (engine::Input::Touches().empty()) throw std::runtime_error("no finger is on the screen");
  const engine::Touch finger = engine::Input::Touches().front();
  const engine::Vector2 way(float(line.Number("RIGHT")), float(line.Number("UP")));
  engine::Input::PutFinger(finger.finger, finger.start + way * float(engine::Screen::Height()));
  play.Frame();
});

}  // namespace play
