#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/common/Engine.h"
#include "game/services/input/InputEmulation.h"

namespace engine {
class Controller;
class InputPlayer;
struct ControllerMap;
}  // namespace engine

namespace VesperinYsra {

class TouchControls;

/// Groups of maps of which one is on: the tags of their categories in content/input/controls.
enum class KeyboardMapTags { Localization = 0, Platform = 1 };

/// The player's input, by named actions.
/// Each reading can be blocked, or answered by a script instead.
class InputManager : public Component {
 public:
  /// Gameplay obeys every block and emulated input, menus only the blocks of all input, the rest none of it.
  enum class InputType { Gameplay = 0, Menu = 1, Unblockable = 2 };
  /// Forward and back go by where the player looks.
  enum class BlockedInput {
    Interact = 0,
    Jump = 1,
    Zuvi = 2,
    Menu = 3,
    Forward = 4,
    Back = 5,
    Up = 6,
    Down = 7,
    WingsMode = 8
  };

  static inline Ref<InputManager> Instance;

  // --- Reading
  /// A key that is both "Settings" and "Return" or "ExitMenu" (Esc) leads back as long as somebody asks for one of
  /// those two in each frame, and to the settings otherwise.
  bool GetButtonDown(std::string_view name, InputType type) const;
  bool GetButton(std::string_view name, InputType type) const;
  bool GetButtonUp(std::string_view name, InputType type) const;
  float GetAxis(std::string_view name, InputType type) const;  ///< -1 to 1

  // --- Blocks
  bool InputBlocked = false;
  /// Replaced as a whole by what the player does at the moment.
  std::vector<BlockedInput> blockedInputsFromState;
  std::vector<BlockedInput> blockedInputsFromEA;  ///< by scripts; who adds one takes one away
  bool CheckForBlockedInput(BlockedInput input) const;
  bool CheckForBlockedInput(std::string_view name) const;
  void BlockAllInputForOneFrame();  ///< for the rest of this frame
  void BlockInputForOneFrame(BlockedInput input);

  // --- Emulated input. Each input ends by itself, after its duration.
  bool isEmulatingInput() const { return !emulation.emulatedInputs.empty(); }
  void RegisterEmulatedInput(InputEmulation::ActionRef action);
  void RemoveEmulatedInput(const InputEmulation::ActionRef& action);
  bool ContainsEmulatedInput(const InputEmulation::ActionRef& action) const;

  // --- Devices. Keyboard and mouse count as a controller: they hide the touch controls.
  bool IsUsingTouchInput() const;
  Controller* GetLastActiveController() const;
  bool IsActiveControllerValid() const;  ///< a gamepad, whose buttons can be shown
  /// The name of what does an action there, for its picture: "Space", "South". Empty if nothing does.
  /// Keyboard and mouse are one.
  std::string GetInputElementIdentifier(const Controller& controller, std::string_view action) const;
  static bool IsPlayStationControllerName(std::string_view name);
  static bool IsXboxControllerName(std::string_view name);
  Event<Controller&> ActiveControllerChanged;
  Event<> OnTouchInputChanged;
  Event<> ControllerMapsUpdated;
  Event<int> ControlSchemeChanged;  ///< with the new player's number

  /// Whose scheme of controls is read.
  InputPlayer& playerInput() const;
  bool isUsingMouse = false;  ///< that player has a mouse
  void SwitchPlayerControlScheme(int playerId, bool initializing);
  /// Of the keyboard's maps with this tag, only this one stays on.
  void SwitchKeyboardMap(int mapId, KeyboardMapTags tag);
  std::vector<ControllerMap*> GetKeyboardMapsFromTag(KeyboardMapTags tag) const;
  /// Of `joystickMaps`, only that of the category "PS4 Asia" stays on.
  void ConfigurePS4ControlsForAsia();
  std::vector<ControllerMap*> joystickMaps;  ///< a console's layouts; none in this edition

  void Vibrate(float force);  ///< 0 to 1, until it is stopped
  float GetVibrationValue() const;
  void StopVibration();

  Ref<TouchControls> touchControls;

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;
  void OnFocusChanged(bool hasFocus) override;

 private:
  bool IsBlocked(InputType type) const;
  /// An answer that does not come from a device.
  std::optional<bool> AnswerFor(std::string_view name, InputType type,
                                bool (InputEmulation::*emulated)(std::string_view) const) const;
  bool IsStrayClick(std::string_view name, InputType type) const;
  bool IsTakenByOtherAction(std::string_view name) const;
  Routine ReleaseOneFrameInputBlock();
  Routine BlockForOneFrame(BlockedInput input);
  Routine WaitForInputToEnd(InputEmulation::ActionRef action);
  void LastActiveControllerChanged(Controller& controller);
  void OnControllerDisconnected(Controller& controller);

  bool m_inputBlockedForOneFrame = false;
  InputEmulation emulation;
  int playerId = 0;
  mutable uint64_t backIsHeardUntil = 0, settingsTakeKeyUntil = 0;  ///< frame counts, exclusive
  Ref<Controller> lastActiveController;
  bool currentIsUsingTouchInputValue = false;  ///< as it was announced last
};

}  // namespace VesperinYsra
