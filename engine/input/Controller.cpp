/*
 * Keeps the state of one device, frame by frame. Feed, FeedMotion and LetGo only queue changes;
 * BeginFrame turns the queue into values and keeps the former ones in valuesBefore, and the
 * queries for presses and releases compare the two. An element's number is the index into
 * elements, values, valuesBefore and switched alike.
 */
#include "engine/input/Controller.h"

#include <algorithm>
#include <cmath>

namespace engine {

// From this value on an axis counts as a held button.
constexpr float heldFrom = 0.5f;

// A mouse that trembles on the table is not in use.
constexpr float noticedPixels = 4;

/// The phone's back key is part of playing on its screen.
static bool IsBackKey(ControllerKind kind, int element) {
  return kind == ControllerKind::Keyboard && element == int(Key::Backspace);
}

static bool IsAtEnd(float value) { return value == 0 || std::abs(value) == 1; }

Controller::Controller(ControllerKind kind, std::string name, std::vector<std::string> elements)
    : kind(kind), name(std::move(name)), elements(std::move(elements)) {
  // Without this-> it would be the parameter, which has been moved from by now.
  values.resize(this->elements.size());
  valuesBefore.resize(this->elements.size());
  switched.resize(this->elements.size());
}

float Controller::Value(int element) const {
  return element >= 0 && element < ElementCount() ? values[element] : 0;
}

bool Controller::IsHeld(int element) const { return std::abs(Value(element)) >= heldFrom; }

bool Controller::WasPressed(int element) const {
  // The range needs no check of its own: Value gives 0 outside it, so IsHeld is already false.
  return IsHeld(element) && std::abs(valuesBefore[element]) < heldFrom;
}

bool Controller::WasReleased(int element) const {
  // A number out of range reads as not held, so here it has to be ruled out before valuesBefore is
  // indexed.
  return element >= 0 && element < ElementCount() && !IsHeld(element) &&
         std::abs(valuesBefore[element]) >= heldFrom;
}

bool Controller::WasAnyPressed() const {
  for (int element = 0; element < ElementCount(); ++element) {
    if (!IsMouseMove(element) && WasPressed(element)) return true;
  }
  return false;
}

bool Controller::IsMouseMove(int element) const {
  // MoveX and every mouse element numbered after it count as movement.
  return kind == ControllerKind::Mouse && element >= int(MouseElement::MoveX);
}

const std::string& Controller::ElementName(int element) const {
  static const std::string none;
  return element >= 0 && element < ElementCount() ? elements[element] : none;
}

int Controller::FindElement(std::string_view name) const {
  auto found = std::find(elements.begin(), elements.end(), name);
  return found == elements.end() ? -1 : int(found - elements.begin());
}

void Controller::SetVibration(int motor, float level) {
  if (motor < 0 || motor > 1) return;
  motors[motor] = std::clamp(level, 0.0f, 1.0f);
  if (driveMotors && connected) driveMotors(motors[0], motors[1]);
}

float Controller::Vibration(int motor) const { return motor == 0 || motor == 1 ? motors[motor] : 0; }

void Controller::StopVibration() {
  motors[0] = motors[1] = 0;
  if (driveMotors && connected) driveMotors(0, 0);
}

void Controller::Feed(int element, float value) {
  if (element >= 0 && element < ElementCount()) changes.push_back({element, value, false});
}

void Controller::FeedMotion(int element, float amount) {
  if (element >= 0 && element < ElementCount()) changes.push_back({element, amount, true});
}

void Controller::LetGo() {
  changes.clear();
  // The zeros go through the queue, so the next BeginFrame shows each held element as released.
  for (int element = 0; element < ElementCount(); ++element) {
    if (values[element] != 0) Feed(element, 0);
  }
}

bool Controller::BeginFrame() {
  valuesBefore = values;
  // Motion lasts for one frame. This comes after the copy, so valuesBefore still has the old
  // amount.
  for (int element : moved) values[element] = 0;
  moved.clear();
  switched.assign(switched.size(), false);

  bool wasUsed = false;
  std::vector<Change> postponed;
  for (const Change& change : changes) {
    int element = change.element;
    if (change.isMotion) {
      values[element] += change.value;
      wasUsed |= std::abs(values[element]) >= (IsMouseMove(element) ? noticedPixels : 1);
      if (std::find(moved.begin(), moved.end(), element) == moved.end()) moved.push_back(element);
      continue;
    }
    // A stick may tremble around any value: only what jumps between its ends is kept apart.
    bool isSwitch = IsAtEnd(values[element]) && IsAtEnd(change.value) && values[element] != change.value;
    // Fed 1, 0, 1 from rest, a key goes down in this frame, up in the next and down again in the
    // third. The 0 waits because the element has already switched. The last 1 equals the current
    // value and is no switch, so only the loop below holds it back.
    bool waits = isSwitch && switched[element];
    // What follows a postponed change of the same element has to wait behind it.
    for (const Change& earlier : postponed) waits |= earlier.element == element;
    if (waits) {
      postponed.push_back(change);
      continue;
    }
    values[element] = change.value;
    if (isSwitch) switched[element] = true;
    // Going back to 0 does not count as using the device.
    wasUsed |= change.value != 0 && !IsBackKey(kind, element);
  }
  changes = std::move(postponed);
  return wasUsed;
}

}  // namespace engine
