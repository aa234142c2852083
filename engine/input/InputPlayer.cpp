/*
 * Turns the raw values of the controllers into the named actions that the game asks for.
 * BeginFrame adds up what the enabled maps bind to each action and works out from the total what
 * is held, pressed and released. It also queues each press and release, and BeginPhysicsStep takes
 * one from that queue per step. The queries only read the stored states, so BeginFrame has to run
 * before them in a frame, and BeginPhysicsStep at the start of a step. States are indexed by
 * action id, so an id must be the action's place in the configuration's list.
 */
#include "engine/input/InputPlayer.h"

#include <algorithm>
#include <cmath>

#include "engine/input/Input.h"
#include "engine/time/Time.h"

namespace engine {

// From this value on an axis that feeds a button presses it.
constexpr float pressedFrom = 0.5f;

static float ValueOf(const ElementMap& map, const Controller& controller) {
  float value = controller.Value(map.element);
  if (map.half != 0) value = std::max(0.0f, value * float(map.half));
  return value * float(map.sign);
}

InputPlayer::InputPlayer(const InputConfiguration& configuration, const InputConfiguration::Player& player)
    : id(player.id), name(player.name), maps(player.maps), configuration(configuration) {
  // The keys are views into the names in the configuration, so it must outlive this player and
  // keep its actions unchanged.
  for (const InputAction& action : configuration.actions) actionIds[action.name] = action.id;
  states.resize(configuration.actions.size());
}

// An unknown action and captured input both give the same empty view, so callers need no check of
// their own.
const InputPlayer::View& InputPlayer::ViewOf(std::string_view action) const {
  static const View nothing;
  auto found = actionIds.find(action);
  if (found == actionIds.end() || Input::IsCaptured()) return nothing;
  const State& state = states[found->second];
  return Time::InPhysicsStep() ? state.step : state.frame;
}

bool InputPlayer::Pressed(std::string_view action) const { return ViewOf(action).pressed; }
bool InputPlayer::Held(std::string_view action) const { return ViewOf(action).held; }
bool InputPlayer::Released(std::string_view action) const { return ViewOf(action).released; }

// Skips the test for capture and reads the frame's view, even inside a physics step.
bool InputPlayer::PressedThoughCaptured(std::string_view action) const {
  auto found = actionIds.find(action);
  return found != actionIds.end() && states[found->second].frame.pressed;
}

float InputPlayer::Axis(std::string_view action) const {
  auto found = actionIds.find(action);
  return found == actionIds.end() || Input::IsCaptured() ? 0 : states[found->second].value;
}

std::vector<Controller*> InputPlayer::Controllers(ControllerKind kind) const {
  std::vector<Controller*> found;
  for (const auto& controller : Input::Controllers()) {
    if (controller->kind == kind && controller->connected) found.push_back(controller.get());
  }
  return found;
}

Controller* InputPlayer::FirstController(ControllerKind kind) const {
  auto found = Controllers(kind);
  return found.empty() ? nullptr : found.front();
}

std::vector<ElementMap> InputPlayer::BoundTo(int actionId, const Controller& controller) const {
  std::vector<ElementMap> found;
  for (const ControllerMap& map : maps) {
    if (!map.enabled || map.controller != controller.kind) continue;
    for (const ElementMap& element : map.elements) {
      if (element.actionId == actionId) found.push_back(element);
    }
  }
  return found;
}

std::string InputPlayer::GlyphName(std::string_view action, const Controller& controller) const {
  auto found = actionIds.find(action);
  if (found == actionIds.end()) return "";
  auto bound = BoundTo(found->second, controller);
  return bound.empty() ? "" : controller.ElementName(bound.front().element);
}

// Values of several bindings add up: a key at 1 and a stick at 0.6 make 1.6, which is clamped to
// 1, and two opposite keys cancel to 0.
void InputPlayer::BeginFrame(bool timeStandsStill) {
  struct Use {
    int actionId;
    Controller* controller;
  };
  std::vector<Use> uses;
  for (State& state : states) state.value = 0;
  for (const ControllerMap& map : maps) {
    if (!map.enabled) continue;
    for (const auto& controller : Input::Controllers()) {
      if (controller->kind != map.controller) continue;
      for (const ElementMap& element : map.elements) {
        float value = ValueOf(element, *controller);
        if (value == 0) continue;
        states[element.actionId].value += value;
        uses.push_back({element.actionId, controller.get()});
      }
    }
  }

  for (size_t id = 0; id < states.size(); ++id) {
    State& state = states[id];
    bool held = std::abs(state.value) >= pressedFrom;
    // The right side still reads the held of the frame before, which is how a change shows.
    state.frame = {held, held && !state.frame.held, !held && state.frame.held};
    if (!configuration.actions[id].isMotion) state.value = std::clamp(state.value, -1.0f, 1.0f);
    if (timeStandsStill) {
      // Drops waiting changes too, so no step sees a late press; a key still down then counts as
      // held but not as pressed.
      state.changesForSteps.clear();
      state.step = {held, false, false};
    } else if (state.frame.pressed || state.frame.released) {
      state.changesForSteps.push_back(held);
    }
  }

  // Raised after both loops, so handlers see finished states and can change maps without
  // disturbing the walk over them.
  for (const Use& use : uses) ActionUsed(configuration.actions[use.actionId], *use.controller);
}

// A press and a release queued in two frames without a step go to two steps: the first sees
// pressed and held, the second released. With an empty queue held stays as it was.
void InputPlayer::BeginPhysicsStep() {
  for (State& state : states) {
    state.step.pressed = state.step.released = false;
    if (state.changesForSteps.empty()) continue;
    bool held = state.changesForSteps.front();
    state.changesForSteps.erase(state.changesForSteps.begin());
    state.step = {held, held, !held};
  }
}

}  // namespace engine
