/*
 * Answers what the player is pressing, by the name of the action. A button reading goes first to
 * AnswerFor, which settles it by a block or by a script's emulated input, and only an unsettled
 * one reaches the device. GetAxis follows the same order, but cuts off the blocked direction
 * instead of the whole axis. Blocks come from two flags and two lists, and the one-frame blocks
 * and emulated inputs are taken back by routines started along with them.
 */
#include "game/services/InputManager.h"

#include <algorithm>

#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

COMPONENT(InputManager, Component) {
  STATE(InputBlocked);
  STATE(IsUsingTouchInput);
  STATE(isEmulatingInput);
}

void InputManager::OnCreated() { Instance = this; }

// An empty result means "ask the device", while false is a final answer. The order matters: a
// block of everything silences scripts too, but emulation comes before the single blocks, so a
// script can press Jump while Jump is blocked for the player.
std::optional<bool> InputManager::AnswerFor(std::string_view name, InputType type,
                                            bool (InputEmulation::*emulated)(std::string_view) const) const {
  if (type != InputType::Unblockable && (InputBlocked || m_inputBlockedForOneFrame)) return false;
  if (type != InputType::Gameplay) return {};
  // One registered input is enough to take all Gameplay buttons from the player, including those
  // the script does not press.
  if (isEmulatingInput()) return (emulation.*emulated)(name);
  if (CheckForBlockedInput(name)) return false;
  return {};
}

bool InputManager::GetButtonDown(std::string_view name, InputType type) const {
  const auto answer = AnswerFor(name, type, &InputEmulation::CheckForButtonDown);
  // Tests whether there is an answer, not what it says: a blocked button gives false here and does
  // not fall through to the device.
  return answer ? *answer : Input::Player().Pressed(name);
}

bool InputManager::GetButton(std::string_view name, InputType type) const {
  const auto answer = AnswerFor(name, type, &InputEmulation::CheckForButtonHold);
  return answer ? *answer : Input::Player().Held(name);
}

bool InputManager::GetButtonUp(std::string_view name, InputType type) const {
  const auto answer = AnswerFor(name, type, &InputEmulation::CheckForButtonRelease);
  return answer ? *answer : Input::Player().Released(name);
}

float InputManager::GetAxis(std::string_view name, InputType type) const {
  if (type != InputType::Unblockable && (InputBlocked || m_inputBlockedForOneFrame)) return 0;
  if (type == InputType::Gameplay && isEmulatingInput()) {
    float value = 0;
    emulation.CheckForAxis(name, value);
    return value;
  }
  const float value = Input::Player().Axis(name);
  if (blockedInputsFromState.empty() && blockedInputsFromEA.empty()) return value;
  // Without a player, right counts as forward.
  const bool facesRight = !PlayerBehaviour::Instance || PlayerBehaviour::Instance->facingRight;
  if (name == "Horizontal" && CheckForBlockedInput(BlockedInput::Forward)) {
    // Facing right with Forward blocked, 0.8 becomes 0 and -0.8 passes; facing left it is the
    // other way round.
    return facesRight ? std::min(value, 0.f) : std::max(value, 0.f);
  }
  if (name == "Horizontal" && CheckForBlockedInput(BlockedInput::Back)) {
    return facesRight ? std::max(value, 0.f) : std::min(value, 0.f);
  }
  // Up is the positive side: with Up blocked, 0.6 becomes 0 and -0.6 passes.
  if (name == "Vertical" && CheckForBlockedInput(BlockedInput::Up)) return std::min(value, 0.f);
  if (name == "Vertical" && CheckForBlockedInput(BlockedInput::Down)) return std::max(value, 0.f);
  return value;
}

bool InputManager::IsUsingTouchInput() const {
  const Controller* controller = Input::LastActive();
  return !controller || controller->kind == ControllerKind::Touch;
}

bool InputManager::CheckForBlockedInput(BlockedInput input) const {
  auto holds = [input](const auto& list) { return std::find(list.begin(), list.end(), input) != list.end(); };
  return holds(blockedInputsFromState) || holds(blockedInputsFromEA);
}

// A name outside this table is not blocked singly. The axis names are not in it, which is why
// GetAxis asks by direction.
bool InputManager::CheckForBlockedInput(std::string_view name) const {
  static constexpr std::pair<std::string_view, BlockedInput> blockable[] = {
      {"Interact", BlockedInput::Interact}, {"Jump", BlockedInput::Jump}, {"Zuvi", BlockedInput::Zuvi},
      {"Menu", BlockedInput::Menu},         {"Up", BlockedInput::Up},     {"Down", BlockedInput::Down},
      {"Forward", BlockedInput::Forward},   {"Back", BlockedInput::Back}, {"WingsMode", BlockedInput::WingsMode}};
  for (const auto& [known, input] : blockable) {
    if (known == name) return CheckForBlockedInput(input);
  }
  return false;
}

void InputManager::BlockAllInputForOneFrame() {
  m_inputBlockedForOneFrame = true;
  StartRoutine(ReleaseOneFrameInputBlock());
}

Routine InputManager::ReleaseOneFrameInputBlock() {
  co_await EndOfFrame();
  m_inputBlockedForOneFrame = false;
}

void InputManager::BlockInputForOneFrame(BlockedInput input) { StartRoutine(BlockForOneFrame(input)); }

Routine InputManager::BlockForOneFrame(BlockedInput input) {
  blockedInputsFromEA.push_back(input);
  co_await NextFrame();
  // Searches afresh, as the list may have changed during the wait. Only one entry goes, so of two
  // overlapping blocks of Jump the later one still holds.
  const auto one = std::find(blockedInputsFromEA.begin(), blockedInputsFromEA.end(), input);
  if (one != blockedInputsFromEA.end()) blockedInputsFromEA.erase(one);
}

void InputManager::RegisterEmulatedInput(InputEmulation::ActionRef action) {
  emulation.emulatedInputs.push_back(action);
  StartRoutine(WaitForInputToEnd(action));
}

Routine InputManager::WaitForInputToEnd(InputEmulation::ActionRef action) {
  co_await Seconds(action->duration, Time::RealClock());
  RemoveEmulatedInput(action);
}

// Does nothing for an action that is already gone, so the wait in WaitForInputToEnd may run out
// after an early removal.
void InputManager::RemoveEmulatedInput(const InputEmulation::ActionRef& action) {
  auto& inputs = emulation.emulatedInputs;
  const auto first = std::find(inputs.begin(), inputs.end(), action);
  if (first != inputs.end()) inputs.erase(first);
}

bool InputManager::ContainsEmulatedInput(const InputEmulation::ActionRef& action) const {
  const auto& inputs = emulation.emulatedInputs;
  return std::find(inputs.begin(), inputs.end(), action) != inputs.end();
}

}  // namespace VesperinYsra
