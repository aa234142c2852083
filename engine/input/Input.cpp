/*
 * Gathers what the devices report in one shared State and brings it up to date once a frame.
 * Fingers, mouse positions and fed values arrive in between; ReadDevices, at Stage::Input, then
 * works in a fixed order: fingers, touch controls, controllers, the active controller, pointers,
 * players. Players and configuration are loaded on first need by EnsureStarted, and Stage::Reset
 * empties everything.
 */
#include "engine/input/Input.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/input/TouchControl.h"
#include "engine/time/FrameLoop.h"
#include "engine/time/Time.h"

namespace engine {

Event<Controller&> Input::LastActiveChanged;
Event<Controller&> Input::Connected;
Event<Controller&> Input::Disconnected;

namespace {

struct FingerChange {
  int finger;
  Vector2 position;
  bool isDown;
};

// Controllers are held by pointer, so the references that Plug gives out stay valid while the list
// grows. The touch controls are not owned.
struct State {
  InputConfiguration configuration;
  std::vector<std::unique_ptr<InputPlayer>> players;
  std::vector<std::unique_ptr<Controller>> controllers;
  Controller* lastActive = nullptr;

  std::vector<Touch> touches, pointers;
  std::vector<FingerChange> fingerChanges;
  Vector2 mouse, mouseBefore, mouseDown;
  std::vector<TouchControl*> touchControls;
  uint64_t capturedUntil = 0;  ///< a frame count, exclusive
};

State state;

Controller* FindConnected(ControllerKind kind) {
  for (const auto& controller : state.controllers) {
    if (controller->kind == kind && controller->connected) return controller.get();
  }
  return nullptr;
}

void MakeActive(Controller& controller) {
  if (state.lastActive == &controller) return;
  // Set before the touch controller is unplugged: Unplug then sees another one active and picks no
  // successor.
  state.lastActive = &controller;
  // The touch controller is in use only as long as they use it.
  if (controller.kind != ControllerKind::Touch) {
    if (Controller* touch = FindConnected(ControllerKind::Touch)) Input::Unplug(*touch);
  }
  Input::LastActiveChanged(controller);
}

// A finger that comes and goes between two frames is there for one of them.
void ReadFingers() {
  // Ended touches have been visible for one frame and go now, which frees their finger number for
  // a new touch.
  std::erase_if(state.touches, [](const Touch& touch) { return touch.phase == Touch::Phase::Ended; });
  for (Touch& touch : state.touches) {
    touch.moved = {};
    touch.phase = Touch::Phase::Resting;
  }
  std::vector<FingerChange> postponed;
  bool hasNewTouch = false;
  for (const FingerChange& change : state.fingerChanges) {
    // Once one change of a finger waits, its later ones wait too, so their order holds.
    bool waits = std::any_of(postponed.begin(), postponed.end(),
                             [&](const FingerChange& earlier) { return earlier.finger == change.finger; });
    auto touch = std::find_if(state.touches.begin(), state.touches.end(),
                              [&](const Touch& touch) { return touch.finger == change.finger; });
    bool isNew = touch == state.touches.end();
    if (!waits && !isNew) {
      // If a finger is put down and lifted between two frames, it is Began now and the lift waits,
      // giving Ended in the next frame. If it is lifted and put down again, the new touch waits
      // until the ended one is gone.
      bool endsAtOnce = touch->phase == Touch::Phase::Began && !change.isDown;
      waits = endsAtOnce || touch->phase == Touch::Phase::Ended;
    }
    if (waits) {
      postponed.push_back(change);
    } else if (isNew) {
      // A lift of a finger that is not down is dropped.
      if (!change.isDown) continue;
      state.touches.push_back({change.finger, change.position, change.position, {}, Touch::Phase::Began});
      hasNewTouch = true;
    } else if (!change.isDown) {
      touch->phase = Touch::Phase::Ended;
    } else {
      // Several moves in one frame add up: from x = 10 to 14 and on to 20 gives 4 + 6 = 10.
      touch->moved = touch->moved + (change.position - touch->position);
      touch->position = change.position;
      // A touch that began in this frame stays Began even if it has moved.
      if (touch->phase == Touch::Phase::Resting) touch->phase = Touch::Phase::Moved;
    }
  }
  state.fingerChanges = std::move(postponed);
  if (hasNewTouch) MakeActive(Input::Plug(ControllerKind::Touch, "Screen"));
}

void ReadPointers() {
  state.pointers = state.touches;
  Controller* mouse = FindConnected(ControllerKind::Mouse);
  int button = int(MouseElement::LeftButton);
  // The frame of the release is included, so that the pointer gets its Ended.
  if (mouse && (mouse->IsHeld(button) || mouse->WasReleased(button))) {
    if (mouse->WasPressed(button)) state.mouseDown = state.mouse;
    Vector2 moved = state.mouse - state.mouseBefore;
    bool hasMoved = moved.x != 0 || moved.y != 0;
    auto phase = mouse->WasPressed(button)    ? Touch::Phase::Began
                 : mouse->WasReleased(button) ? Touch::Phase::Ended
                 : hasMoved                   ? Touch::Phase::Moved
                                              : Touch::Phase::Resting;
    state.pointers.push_back({-1, state.mouse, state.mouseDown, moved, phase});
  }
  // Kept up even with no button held, so the first move of a press covers one frame only.
  state.mouseBefore = state.mouse;
}

}  // namespace

static void EnsureStarted() {
  if (!state.players.empty()) return;
  try {
    Input::Start("input/controls");
  } catch (const std::exception& error) {
    Log::Error(std::string("No key does anything. ") + error.what());
    // This player keeps the list from being empty, so the failed reading is not tried and logged
    // again on the next call.
    state.players.push_back(std::make_unique<InputPlayer>(state.configuration, InputConfiguration::Player()));
  }
}

InputPlayer& Input::Player(int id) {
  for (const auto& player : Players()) {
    if (player->id == id) return *player;
  }
  throw std::out_of_range("content/input/controls has no player " + std::to_string(id));
}

const std::vector<std::unique_ptr<InputPlayer>>& Input::Players() {
  EnsureStarted();
  return state.players;
}

const InputConfiguration& Input::Configuration() {
  EnsureStarted();
  return state.configuration;
}

// Called in frame 100 this gives 102, so frames 100 and 101 are captured.
void Input::Capture() { state.capturedUntil = Time::FrameCount() + 2; }
bool Input::IsCaptured() { return Time::FrameCount() < state.capturedUntil; }

static bool AnyKeyboard(bool (Controller::*test)(int) const, Key key) {
  if (Input::IsCaptured()) return false;
  for (const auto& controller : state.controllers) {
    if (controller->kind == ControllerKind::Keyboard && ((*controller).*test)(int(key))) return true;
  }
  return false;
}

bool Input::Pressed(Key key) { return AnyKeyboard(&Controller::WasPressed, key); }
bool Input::Held(Key key) { return AnyKeyboard(&Controller::IsHeld, key); }
bool Input::Released(Key key) { return AnyKeyboard(&Controller::WasReleased, key); }
bool Input::BackPressed() { return Pressed(Key::Backspace); }

bool Input::AnyButtonPressed() {
  return !IsCaptured() && std::any_of(state.controllers.begin(), state.controllers.end(),
                                      [](const auto& controller) { return controller->WasAnyPressed(); });
}

const std::vector<Touch>& Input::Touches() { return state.touches; }

std::vector<Touch> Input::TouchesOn(std::string_view element) {
  std::vector<Touch> found;
  // Keeps the order of state.touches, where new fingers go to the end.
  std::ranges::copy_if(state.touches, std::back_inserter(found), [&](const Touch& touch) {
    return std::ranges::any_of(state.touchControls, [&](const TouchControl* control) {
      return control->IsFedBy(touch.finger, element);
    });
  });
  return found;
}

Vector2 Input::MousePosition() { return state.mouse; }
const std::vector<Touch>& Input::Pointers() { return state.pointers; }

float Input::WheelTurned() {
  const Controller* mouse = FindConnected(ControllerKind::Mouse);
  return mouse ? mouse->Value(int(MouseElement::WheelUp)) - mouse->Value(int(MouseElement::WheelDown)) : 0;
}

const std::vector<std::unique_ptr<Controller>>& Input::Controllers() { return state.controllers; }
Controller* Input::LastActive() { return state.lastActive; }

void Input::Start(const std::string& path) {
  // If reading throws, the players are already gone while the old configuration stays.
  state.players.clear();
  state.configuration = InputConfiguration::Read(path);
  for (const auto& player : state.configuration.players) {
    state.players.push_back(std::make_unique<InputPlayer>(state.configuration, player));
  }
}

static void ReadDevices() {
  EnsureStarted();
  ReadFingers();
  // Comes after ReadFingers, which may have just plugged this controller in, and before
  // BeginFrame, so that what a control feeds it counts in this frame.
  if (Controller* touch = FindConnected(ControllerKind::Touch)) {
    // Walks a copy, so that Add and Remove during the loop do not invalidate it.
    for (TouchControl* control : std::vector(state.touchControls))
      control->ReadTouches(state.touches, *touch);
  }
  Controller* used = nullptr;
  for (const auto& controller : state.controllers) {
    // BeginFrame comes first because an unplugged controller still has to take in the zeros from
    // LetGo.
    if (!controller->BeginFrame() || !controller->connected) continue;
    // A key that is pressed while the mouse moves is meant for the keyboard.
    const bool onlyMoved = controller->kind == ControllerKind::Mouse && !controller->WasAnyPressed();
    // The last used controller in the list wins, except that a mouse that only moved does not
    // displace an earlier one.
    if (!used || !onlyMoved) used = controller.get();
  }
  if (used) MakeActive(*used);
  ReadPointers();
  for (const auto& player : state.players) player->BeginFrame(Time::Scale() == 0);
}

static void BeginPhysicsStep() {
  for (const auto& player : state.players) player->BeginPhysicsStep();
}

static void Reset() {
  state = {};
  Input::LastActiveChanged.Clear();
  Input::Connected.Clear();
  Input::Disconnected.Clear();
}

static AtStage readDevices(Stage::Input, ReadDevices);
static AtStage beginPhysicsStep(Stage::PhysicsBegin, BeginPhysicsStep);
static AtStage reset(Stage::Reset, Reset);

// Revives an unplugged controller of the same kind and name, or makes a new one. If one is
// returned because it is still plugged in, Connected is not raised.
Controller& Input::Plug(ControllerKind kind, const std::string& name) {
  Controller* controller = nullptr;
  for (const auto& known : state.controllers) {
    if (known->kind != kind || known->name != name) continue;
    // Of two equal gamepads each is a controller of its own.
    if (known->connected && kind != ControllerKind::Gamepad) return *known;
    if (!known->connected) controller = known.get();
  }
  if (!controller) {
    auto elements = ElementNames(kind, Configuration());
    state.controllers.push_back(std::make_unique<Controller>(kind, name, std::move(elements)));
    controller = state.controllers.back().get();
  }
  controller->connected = true;
  Connected(*controller);
  // With none active, a newly plugged controller becomes active before it is used, unless it is a
  // mouse.
  if (!state.lastActive && kind != ControllerKind::Mouse) MakeActive(*controller);
  return *controller;
}

void Input::Unplug(Controller& controller) {
  if (!controller.connected) return;
  controller.LetGo();
  // The motors are driven only while connected is true, so this has to come before it is cleared.
  controller.StopVibration();
  controller.connected = false;
  Disconnected(controller);
  if (state.lastActive != &controller) return;
  state.lastActive = nullptr;
  for (auto kind : {ControllerKind::Keyboard, ControllerKind::Gamepad}) {
    Controller* next = FindConnected(kind);
    // A keyboard is preferred; a gamepad gets its turn only if no keyboard is connected. With
    // neither, none is active.
    if (next && !state.lastActive) MakeActive(*next);
  }
}

void Input::MoveMouse(Vector2 position) { state.mouse = position; }
void Input::PutFinger(int finger, Vector2 position) {
  state.fingerChanges.push_back({finger, position, true});
}
// The position is left empty because a lift leaves the touch where it was last.
void Input::LiftFinger(int finger) { state.fingerChanges.push_back({finger, {}, false}); }

void Input::Add(TouchControl& control) { state.touchControls.push_back(&control); }
void Input::Remove(TouchControl& control) { std::erase(state.touchControls, &control); }
const std::vector<TouchControl*>& Input::TouchControls() { return state.touchControls; }

}  // namespace engine
