/*
 * Checks that a window described anew in each frame reports a click to the very call that
 * describes the button. The tool keeps all values in its own fields and passes them in again every
 * frame.
 */
#include "engine/ui/DebugWindow.h"

#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "tests/support/World.h"

namespace engine {
namespace {

/// A developer's tool with one of everything.
class Tool : public Component {
 public:
  int clicks = 0;
  float speed = 1;
  bool isOn = false;
  std::string name = "lamp";

  void OnFrame() override {
    DebugWindow window("Tool", {{0, 0}, {300, 300}});
    // The call describes the button and also tells whether it was clicked, so adding the result
    // counts clicks; one click must count once, although several frames run around it.
    clicks += window.Button("Press", {280, 100});
    window.Text("Objects active: 3/4", {1, 0.5f, 0.5f});
    window.Slider("Speed", speed, 0, 10, 150);
    window.Toggle("Fog", isOn);
    window.SameRow();
    window.Field("Name", name);
  }
};
COMPONENT(Tool, Component) {}

class DebugWindows : public World {};

TEST_F(DebugWindows, AnswerClicksInTheFrameThatDescribesThem) {
  Screen::SetResolution(600, 400);
  Tool& tool = Make<Tool>();
  Frames(2);
  const auto click = [](Vector2 place) {
    Input::PutFinger(0, place);
    Frames(2);
    Input::LiftFinger(0);
    Frames(2);
  };
  click({150, 220});
  EXPECT_EQ(tool.clicks, 1);
  // Right of the window, which is 300 wide, so the count must stay at 1.
  click({450, 220});
  EXPECT_EQ(tool.clicks, 1);
}

}  // namespace
}  // namespace engine
