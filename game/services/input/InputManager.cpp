/*
 * Answers what the player presses from one of three sources: a block, a script's emulated input,
 * or the devices of the player whose scheme is in use. The button readings go through AnswerFor,
 * which settles blocks and emulation first; GetAxis keeps the same order itself, because a blocked
 * direction takes away only half an axis. Blocks for one frame and emulated inputs are taken back
 * by routines. Changes of controller come in from Input and go out as events, on which the
 * interface redraws its signs. OnCreated has to come first, since it sets Instance and picks the
 * player.
 */
#include "game/services/input/InputManager.h"

#include <algorithm>
#include <cctype>

#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/Platform.h"
#include "engine/render/Screen.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/GameSettings.h"
#include "game/frontend/touch/TouchControls.h"
#include "game/player/PlayerBehaviour.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(InputManager, Component) {
  FIELD(touchControls);
  STATE(InputBlocked);
  STATE(isUsingMouse);
  STATE(IsUsingTouchInput);
  STATE(isEmulatingInput);
}

void InputManager::OnCreated() {
  Instance = this;
  SwitchPlayerControlScheme(0, true);
  // Recorded before the subscription, so that the first change already has a controller to be
  // compared with.
  lastActiveController = GetLastActiveController();
  Input::LastActiveChanged.Add(this, &InputManager::LastActiveControllerChanged);
  Input::Disconnected.Add(this, &InputManager::OnControllerDisconnected);
  Input::ConfineMouse(true);
}

void InputManager::OnFirstFrame() {
  if (GameManager* game = GameManager::Instance.Get()) {
    // Vibrate sets no end, so motors running at a hard reset would otherwise go on after it.
    game->OnHardLoadReset.Add(this, &InputManager::StopVibration);
  }
}

void InputManager::OnFrame() {
  // It can be plugged in at any time.
  isUsingMouse = playerInput().FirstController(ControllerKind::Mouse) != nullptr;
  // The Zuvi's finder follows the mouse without end; menus and questions need the pointer.
  const bool isAiming = Zuvi::Instance && Zuvi::Instance->IsAnimaVisionOn() && !IsUsingTouchInput();
  Input::HidePointer(isAiming && !GameManager::IsTimeFrozen() && !Input::IsCaptured());
  // Without listeners the change is kept for those who come later.
  if (IsUsingTouchInput() == currentIsUsingTouchInputValue || !OnTouchInputChanged.HasSubscribers()) return;
  // The announced value starts as false. A game that begins with touch, or with no controller
  // known, is therefore announced in the first frame that has a subscriber.
  OnTouchInputChanged();
  currentIsUsingTouchInputValue = IsUsingTouchInput();
}

void InputManager::OnFocusChanged(bool hasFocus) {
  if (hasFocus) Input::ConfineMouse(true);
}

// --- Reading

bool InputManager::IsBlocked(InputType type) const {
  return type != InputType::Unblockable && (InputBlocked || m_inputBlockedForOneFrame);
}

// An empty result means that the device decides; a result of false is a final no. Emulation comes
// before the single blocks, so a script can still make the player jump while Jump is blocked for
// the real devices.
std::optional<bool> InputManager::AnswerFor(std::string_view name, InputType type,
                                            bool (InputEmulation::*emulated)(std::string_view) const) const {
  if (IsBlocked(type)) return false;
  if (type != InputType::Gameplay) return {};
  if (isEmulatingInput()) return (emulation.*emulated)(name);
  if (CheckForBlockedInput(name)) return false;
  return {};
}

// Where a click uses things, one in a menu belongs to what lies under the mouse, and one outside the window
// to nobody.
bool InputManager::IsStrayClick(std::string_view name, InputType type) const {
  const Controller* controller = GetLastActiveController();
  // This goes by the controller used last, not by what triggered the action.
  if (name != InputNames::interact || !controller || controller->kind != ControllerKind::Mouse) return false;
  const Vector2 mouse = Input::MousePosition();
  return type == InputType::Menu || mouse.x < 0 || mouse.y < 0 || mouse.x > float(Screen::Width()) ||
         mouse.y > float(Screen::Height());
}

// Shares one key between two actions by frame counts. If "Return" is read in frame 100,
// backIsHeardUntil is 102, and "Settings" loses the key in frames 100 and 101. Without another
// such reading, "Settings" gets it in frame 102 and sets settingsTakeKeyUntil to 103, so a
// "Return" read later in frame 102 is refused and one press does not do both.
bool InputManager::IsTakenByOtherAction(std::string_view name) const {
  const uint64_t frame = Time::FrameCount();
  if (name == "Return" || name == "ExitMenu") {
    backIsHeardUntil = frame + 2;  // the listener may come later in a frame than the reader of "Settings"
    return frame < settingsTakeKeyUntil;
  }
  const InputPlayer& player = playerInput();
  if (name != "Settings" || !player.Pressed(name) || !player.Pressed("Return")) return false;
  // A second reader of "Settings" in the same frame gets the same answer as the first, even if
  // "Return" was read in between.
  if (frame < settingsTakeKeyUntil) return false;
  if (frame < backIsHeardUntil) return true;
  settingsTakeKeyUntil = frame + 1;
  return false;
}

bool InputManager::GetButtonDown(std::string_view name, InputType type) const {
  // Comes before the blocks, so that a reader of "Return" counts as listening even while its input
  // is blocked or emulated.
  if (IsTakenByOtherAction(name)) return false;
  // The test is whether there is an answer, not whether it is true: a blocked button ends here
  // with false.
  if (const auto answer = AnswerFor(name, type, &InputEmulation::CheckForButtonDown)) return *answer;
  return playerInput().Pressed(name) && !IsStrayClick(name, type);
}

bool InputManager::GetButton(std::string_view name, InputType type) const {
  const auto answer = AnswerFor(name, type, &InputEmulation::CheckForButtonHold);
  return answer ? *answer : playerInput().Held(name);
}

bool InputManager::GetButtonUp(std::string_view name, InputType type) const {
  const auto answer = AnswerFor(name, type, &InputEmulation::CheckForButtonRelease);
  return answer ? *answer : playerInput().Released(name);
}

float InputManager::GetAxis(std::string_view name, InputType type) const {
  if (IsBlocked(type)) return 0;
  float value = 0;
  if (type == InputType::Gameplay && isEmulatingInput()) {
    // The result can be ignored, as the value is set to 0 if nothing is found. While a script only
    // holds a button, each gameplay axis thus reads 0.
    emulation.CheckForAxis(name, value);
    return value;
  }
  value = playerInput().Axis(name);
  // A menu that opens while the player may not walk on must still be moved through.
  if (type != InputType::Gameplay) return value;
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  // Cuts off one direction and leaves the other. With Forward blocked and the player facing right,
  // 0.8 becomes 0 and -0.8 stays; facing left, it is the other way round.
  const auto without = [value](bool positive) {
    return positive ? std::min(value, 0.f) : std::max(value, 0.f);
  };
  if (name == InputNames::horizontal && player) {
    if (CheckForBlockedInput(BlockedInput::Forward)) return without(player->facingRight);
    if (CheckForBlockedInput(BlockedInput::Back)) return without(!player->facingRight);
  } else if (name == InputNames::vertical) {
    if (CheckForBlockedInput(BlockedInput::Up)) return without(true);
    if (CheckForBlockedInput(BlockedInput::Down)) return without(false);
  }
  return value;
}

// --- Blocks

bool InputManager::CheckForBlockedInput(BlockedInput input) const {
  const auto holds = [input](const auto& list) {
    return std::find(list.begin(), list.end(), input) != list.end();
  };
  // The lists are separate because the state's list is replaced as a whole, which would wipe out
  // the blocks of scripts.
  return holds(blockedInputsFromState) || holds(blockedInputsFromEA);
}

bool InputManager::CheckForBlockedInput(std::string_view name) const {
  static constexpr std::pair<std::string_view, BlockedInput> blockedInputLookUp[] = {
      {InputNames::interact, BlockedInput::Interact},
      {InputNames::jump, BlockedInput::Jump},
      {InputNames::zuvi, BlockedInput::Zuvi},
      {InputNames::menu, BlockedInput::Menu},
      {"Up", BlockedInput::Up},
      {"Down", BlockedInput::Down},
      {"Forward", BlockedInput::Forward},
      {"Back", BlockedInput::Back},
      {InputNames::wingsMode, BlockedInput::WingsMode}};
  for (const auto& [known, input] : blockedInputLookUp) {
    if (known == name) return CheckForBlockedInput(input);
  }
  // A name outside the table is stopped only by the blocks of all input.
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
  // Takes away one entry, not all equal ones. If a script already blocks Jump, the list holds it
  // twice during this frame and once afterwards, so the script's block survives. The entry may
  // also be gone by now.
  const auto one = std::find(blockedInputsFromEA.begin(), blockedInputsFromEA.end(), input);
  if (one != blockedInputsFromEA.end()) blockedInputsFromEA.erase(one);
}

// --- Emulated input

void InputManager::RegisterEmulatedInput(InputEmulation::ActionRef action) {
  emulation.emulatedInputs.push_back(action);
  StartRoutine(WaitForInputToEnd(action));
}

// The action is taken by value: the routine outlives the call that started it, and its share keeps
// the action alive until the wait is over.
Routine InputManager::WaitForInputToEnd(InputEmulation::ActionRef action) {
  // Real time, so that the input also ends while the game's time is frozen or slowed.
  co_await Seconds(action->duration, Time::RealClock());
  RemoveEmulatedInput(action);
}

// Compares the pointers, not the contents: two actions with equal fields are different inputs. One
// registered twice has two entries and two timers, and each call removes one entry. If a script
// removed it earlier, the timer finds nothing and does no harm.
void InputManager::RemoveEmulatedInput(const InputEmulation::ActionRef& action) {
  auto& inputs = emulation.emulatedInputs;
  const auto first = std::find(inputs.begin(), inputs.end(), action);
  if (first != inputs.end()) inputs.erase(first);
}

bool InputManager::ContainsEmulatedInput(const InputEmulation::ActionRef& action) const {
  const auto& inputs = emulation.emulatedInputs;
  return std::find(inputs.begin(), inputs.end(), action) != inputs.end();
}

// --- Devices

bool InputManager::IsUsingTouchInput() const {
  const Controller* controller = GetLastActiveController();
  // As long as no controller is known, touch is assumed.
  return !controller || controller->kind == ControllerKind::Touch;
}

Controller* InputManager::GetLastActiveController() const { return Input::LastActive(); }

bool InputManager::IsActiveControllerValid() const {
  const Controller* controller = GetLastActiveController();
  return controller && controller->kind == ControllerKind::Gamepad;
}

std::string InputManager::GetInputElementIdentifier(const Controller& controller,
                                                    std::string_view action) const {
  const InputPlayer& player = playerInput();
  if (controller.kind == ControllerKind::Touch || controller.kind == ControllerKind::Gamepad) {
    return player.GlyphName(action, controller);
  }
  // Whichever of the two was passed in, the keyboard is asked first. An action on both a key and a
  // mouse button is shown as the key; the mouse counts only if no key does it.
  for (ControllerKind kind : {ControllerKind::Keyboard, ControllerKind::Mouse}) {
    const Controller* each = player.FirstController(kind);
    const std::string element = each ? player.GlyphName(action, *each) : "";
    if (!element.empty()) return element;
  }
  return "";
}

// Upper and lower case are the same here, since drivers may spell a device's name differently.
static bool ContainsWord(std::string_view text, std::string_view word) {
  return ToLower(text).find(ToLower(word)) != std::string::npos;
}

bool InputManager::IsPlayStationControllerName(std::string_view name) {
  return ContainsWord(name, "DualShock 4") || ContainsWord(name, "DualShock 3");
}

bool InputManager::IsXboxControllerName(std::string_view name) { return ContainsWord(name, "Xbox"); }

void InputManager::LastActiveControllerChanged(Controller& controller) {
  Log::Info("NEW CONTROLLER " + controller.name);
  // Keyboard and mouse are used together: nothing changes for the pictures on the screen.
  const bool isKeyboardAndMouse = controller.kind == ControllerKind::Mouse && lastActiveController &&
                                  lastActiveController->kind == ControllerKind::Keyboard;
  // Recorded even if nobody is told, and before the listeners run, so that the next change is
  // judged against the device really used last.
  lastActiveController = &controller;
  if (!isKeyboardAndMouse) ActiveControllerChanged(controller);
}

void InputManager::OnControllerDisconnected(Controller& controller) {
  // That console wants the game to wait for the controller.
  if (Platform::Kind() != PlatformKind::PS4 || controller.kind != ControllerKind::Gamepad) return;
  // Another gamepad of this player is enough to play on.
  if (SceneLoadingManager::IsInMainMenu() || playerInput().FirstController(ControllerKind::Gamepad)) return;
  UserEngagement::DisengageUser(UserEngagement::EngagementType::GamePausedScreen);
}

// Looked up anew at each call, so a switch of scheme counts from the next reading on. Do not keep
// the reference across a switch.
InputPlayer& InputManager::playerInput() const { return Input::Player(playerId); }

void InputManager::SwitchPlayerControlScheme(int player, bool initializing) {
  playerId = Input::Player(player).id;
  // OnFrame would do this too, but only later; listeners of ControlSchemeChanged must not see the
  // former player's mouse.
  isUsingMouse = playerInput().FirstController(ControllerKind::Mouse) != nullptr;
  if (!initializing) ControlSchemeChanged(player);
}

// Gives at most one map for each category with the tag: the player's first keyboard map in it. The
// pointers lead to the player's own maps, not to copies, which is how SwitchKeyboardMap can turn
// them on and off.
std::vector<ControllerMap*> InputManager::GetKeyboardMapsFromTag(KeyboardMapTags tag) const {
  std::vector<ControllerMap*> found;
  for (const InputMapCategory& category : Input::Configuration().categories) {
    if (category.id == 0 || !category.HasTag(tag == KeyboardMapTags::Platform ? "Platform" : "Localization"))
      continue;
    auto& maps = playerInput().maps;
    const auto map = std::find_if(maps.begin(), maps.end(), [&](const ControllerMap& each) {
      return each.controller == ControllerKind::Keyboard && each.categoryId == category.id;
    });
    if (map != maps.end()) found.push_back(&*map);
  }
  return found;
}

void InputManager::SwitchKeyboardMap(int mapId, KeyboardMapTags tag) {
  // With maps 4 and 7 under the tag, a mapId of 7 turns 4 off and 7 on; an id that is not among
  // them turns both off. Maps with other tags keep their state.
  for (ControllerMap* map : GetKeyboardMapsFromTag(tag)) map->enabled = map->id == mapId;
  // Sent to redraw the signs for keys, though the keyboard need not be the controller in use.
  // Listeners that want that one have to ask GetLastActiveController.
  if (Controller* keyboard = playerInput().FirstController(ControllerKind::Keyboard))
    ActiveControllerChanged(*keyboard);
}

void InputManager::ConfigurePS4ControlsForAsia() {
  const std::vector<InputMapCategory>& categories = Input::Configuration().categories;
  // May find nothing. The loop therefore tests for the end before it reads the id, and then turns
  // each of the maps off.
  const auto asia = std::ranges::find(categories, "PS4 Asia", &InputMapCategory::name);
  for (ControllerMap* map : joystickMaps)
    map->enabled = asia != categories.end() && map->categoryId == asia->id;
  ControllerMapsUpdated();
}

// --- Vibration

void InputManager::Vibrate(float force) {
  // The setting is checked only when a vibration starts; one already running needs StopVibration.
  if (!GameManager::GameSettings().Vibration()) return;
  for (Controller* gamepad : playerInput().Controllers(ControllerKind::Gamepad)) {
    if (!gamepad->CanVibrate()) continue;
    // Both motors get the same force, and values out of range are cut: 1.4 counts as 1, -0.2 as 0.
    for (int motor : {0, 1}) gamepad->SetVibration(motor, std::clamp(force, 0.f, 1.f));
  }
}

float InputManager::GetVibrationValue() const {
  for (const Controller* gamepad : playerInput().Controllers(ControllerKind::Gamepad)) {
    // Motor 0 is enough, because Vibrate drives both alike. The first gamepad that shakes gives
    // the value.
    if (gamepad->Vibration(0) > 0) return gamepad->Vibration(0);
  }
  return 0;
}

// Also when the player just switched vibration off: what shakes would never end.
void InputManager::StopVibration() {
  for (Controller* gamepad : playerInput().Controllers(ControllerKind::Gamepad)) gamepad->StopVibration();
}

}  // namespace VesperinYsra
