/*
 * Plays the part of a person at a keyboard, a gamepad or a touch screen. Apply looks up what the
 * player's enabled maps bind to an action on the device in use, then feeds that element or, for
 * touch, has TouchScreen put a finger on the control. What is down is remembered by action name in
 * held, and LetGo uses that entry to undo it. Several actions can share the one thumb on a
 * joystick, so MoveThumb works out its place from all entries together.
 */
#include "engine/input/TestDevices.h"

#include <cmath>

#include "engine/input/TouchControl.h"
#include "engine/input/TouchJoystick.h"

namespace engine {

// Kept apart so that a tap never moves a finger that is holding something.
static constexpr int tappingFinger = 0, leftThumb = 1, firstOtherFinger = 2;

static ControllerKind KindOf(TestDevices::Kind kind) {
  switch (kind) {
    case TestDevices::Kind::Keyboard:
      return ControllerKind::Keyboard;
    case TestDevices::Kind::Gamepad:
      return ControllerKind::Gamepad;
    case TestDevices::Kind::Touch:
      return ControllerKind::Touch;
  }
  return ControllerKind::Keyboard;
}

static const char* NameOf(TestDevices::Kind kind) {
  switch (kind) {
    case TestDevices::Kind::Keyboard:
      return "Keyboard";
    case TestDevices::Kind::Gamepad:
      return "Xbox Test Controller";
    case TestDevices::Kind::Touch:
      return "Screen";
  }
  return "";
}

// A device is known by its name, so the names from NameOf must differ from each other.
Controller* TestDevices::Find(Kind kind) const {
  for (const auto& controller : Input::Controllers()) {
    if (controller->connected && controller->name == NameOf(kind)) return controller.get();
  }
  return nullptr;
}

void TestDevices::Plug(Kind kind) {
  if (Find(kind)) return;
  Controller& controller = Input::Plug(KindOf(kind), NameOf(kind));
  // Does nothing, but lets code that drives the motors run without a device.
  if (kind == Kind::Gamepad) controller.driveMotors = [](float, float) {};
  if (kind == Kind::Keyboard) Input::Plug(ControllerKind::Mouse, "Mouse");
}

void TestDevices::Unplug(Kind kind) {
  if (Controller* controller = Find(kind)) Input::Unplug(*controller);
  if (kind == used) LetGoOfAll();
}

// What is held has to go before used changes, because LetGo looks for the controller of the kind
// in use.
void TestDevices::Use(Kind kind) {
  LetGoOfAll();
  used = kind;
  Plug(kind);
  // The game shows its controls to fingers that it has seen. This one touches nothing.
  if (kind == Kind::Touch) Tap({-1, -1});
}

bool TestDevices::Hold(std::string_view action) { return Apply(action, 1); }
bool TestDevices::Push(std::string_view axis, float value) { return Apply(axis, value); }

// Down and up are fed in one call, without waiting for a frame between them.
bool TestDevices::Press(std::string_view action) {
  if (!Apply(action, 1)) return false;
  LetGo(action);
  return true;
}

// Whatever the action held before is let go first, even if nothing is found afterwards. The first
// binding that can carry the value wins. Sign and half are applied to get the raw value: a push of
// -1 skips a key with sign 1, since its raw value is -1, and takes the one with sign -1, whose raw
// value is 1.
bool TestDevices::Apply(std::string_view action, float value) {
  LetGo(action);
  int id = Input::Configuration().FindAction(action);
  for (const ControllerMap& map : Input::Player().maps) {
    if (!map.enabled || map.controller != KindOf(used)) continue;
    for (const ElementMap& element : map.elements) {
      if (element.actionId != id) continue;
      float raw = value * float(element.sign);
      if (element.half != 0) raw *= float(element.half);
      if (used == Kind::Touch) {
        if (TouchScreen(action, element.element, raw)) return true;
        continue;
      }
      bool isStick = used == Kind::Gamepad && element.element >= int(GamepadElement::LeftX) &&
                     element.element <= int(GamepadElement::RightY);
      // Only sticks go below 0; for a key, button or trigger the search goes on to another
      // binding.
      if (raw < 0 && !isStick) continue;
      Controller* controller = Find(used);
      if (!controller) return false;
      // Rounding up makes a push of 0.3 a full press on anything but a stick.
      controller->Feed(element.element, isStick ? raw : std::ceil(raw));
      held[std::string(action)] = {element.element};
      return true;
    }
  }
  return false;
}

bool TestDevices::TouchScreen(std::string_view action, int element, float value) {
  for (const TouchControl* control : Input::TouchControls()) {
    Vector2 down, then;
    if (!control->FindPlace(element, value, down, then)) continue;
    if (dynamic_cast<const TouchJoystick*>(control)) {
      // The thumb comes down once, and further pushes start from the same place.
      if (!thumbStart) Input::PutFinger(leftThumb, *(thumbStart = down));
      held[std::string(action)] = {element, leftThumb, then - down};
      MoveThumb();
      return true;
    }
    if (const auto place = fingerPlaces.find(action); place != fingerPlaces.end()) down = place->second;
    int finger = firstOtherFinger;
    // One above the highest finger in use: with fingers 1 and 2 held, the new one is 3.
    for (const auto& [name, control] : held) finger = std::max(finger, control.finger + 1);
    Input::PutFinger(finger, down);
    held[std::string(action)] = {element, finger};
    return true;
  }
  return false;
}

// Pushes add up: one of (60, 0) and one of (0, 60) put the thumb at its start plus (60, 60). When
// no action steers any more it is lifted, or goes back to its start if thumbRests is set. Needs
// thumbStart to be set unless it lifts the thumb.
void TestDevices::MoveThumb() {
  const auto steers = [](const auto& item) { return item.second.finger == leftThumb; };
  if (!thumbRests && std::ranges::none_of(held, steers)) {
    thumbStart.reset();
    return Input::LiftFinger(leftThumb);
  }
  Vector2 place = *thumbStart;
  for (const auto& [name, control] : held) place = place + control.push;
  Input::PutFinger(leftThumb, place);
}

void TestDevices::LetGo(std::string_view action) {
  auto found = held.find(action);
  if (found == held.end()) return;
  Held control = found->second;
  // Erased before MoveThumb runs, which would otherwise still count this push. That is why the
  // entry is copied first.
  held.erase(found);
  if (control.finger == leftThumb) {
    MoveThumb();
  } else if (control.finger >= 0) {
    Input::LiftFinger(control.finger);
  } else if (Controller* controller = Find(used)) {
    controller->Feed(control.element, 0);
  }
}

// LetGo erases the entry, so each round takes the first one that is left.
void TestDevices::LetGoOfAll() {
  while (!held.empty()) LetGo(std::string(held.begin()->first));
}

void TestDevices::MoveMouse(Vector2 pixels) {
  Controller& mouse = Input::Plug(ControllerKind::Mouse, "Mouse");
  mouse.FeedMotion(int(MouseElement::MoveX), pixels.x);
  mouse.FeedMotion(int(MouseElement::MoveY), pixels.y);
}

void TestDevices::Tap(Vector2 place) {
  if (used == Kind::Touch) {
    Input::PutFinger(tappingFinger, place);
    Input::LiftFinger(tappingFinger);
    return;
  }
  Controller& mouse = Input::Plug(ControllerKind::Mouse, "Mouse");
  // Moved first, so that the click lands at the place.
  Input::MoveMouse(place);
  mouse.Feed(int(MouseElement::LeftButton), 1);
  mouse.Feed(int(MouseElement::LeftButton), 0);
}

}  // namespace engine
