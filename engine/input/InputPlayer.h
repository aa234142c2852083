#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/input/InputMap.h"
#include "engine/object/Event.h"

namespace engine {

/// The named actions of one scheme of controls, over all controllers that are plugged in.
///
/// In OnFrame and everywhere else outside a physics step, "pressed" and "released" speak of this frame.
/// Inside a physics step they speak of the time since the last step, so that a press is seen by exactly one
/// step, also when a frame holds no step or several. What is pressed while time stands still is gone when it
/// goes on.
class InputPlayer {
 public:
  InputPlayer(const InputConfiguration& configuration, const InputConfiguration::Player& player);

  const int id;
  const std::string name;

  bool Pressed(std::string_view action) const;
  bool Held(std::string_view action) const;
  bool Released(std::string_view action) const;
  bool PressedThoughCaptured(std::string_view action) const;  ///< for whoever called Input::Capture
  float Axis(std::string_view action) const;                  ///< -1 to 1; mouse moves count pixels

  std::vector<Controller*> Controllers(ControllerKind kind) const;  ///< plugged in
  Controller* FirstController(ControllerKind kind) const;           ///< or none

  /// Switching a map on or off counts from the next frame.
  std::vector<ControllerMap> maps;
  /// What is bound to an action on a controller, without the maps that are switched off.
  std::vector<ElementMap> BoundTo(int actionId, const Controller& controller) const;
  /// The name of the first of them, for its picture: "Space", "South". Empty if nothing is bound.
  std::string GlyphName(std::string_view action, const Controller& controller) const;

  /// Raised while devices are read, for each action and each controller that holds or pushes it.
  Event<const InputAction&, Controller&> ActionUsed;

  void BeginFrame(bool timeStandsStill);
  void BeginPhysicsStep();

 private:
  struct View {
    bool held = false, pressed = false, released = false;
  };
  struct State {
    float value = 0;
    View frame, step;
    std::vector<bool> changesForSteps;  ///< true for a press, false for a release; each step takes one
  };

  const View& ViewOf(std::string_view action) const;

  const InputConfiguration& configuration;
  std::unordered_map<std::string_view, int> actionIds;
  std::vector<State> states;  ///< by action id
};

}  // namespace engine
