#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "game/core/Engine.h"
#include "game/services/InputEmulation.h"

namespace VesperinYsra {

class TouchControls;

enum class KeyboardMapTags { Localization = 0, Platform = 1 };

/// What the player's hands ask for, by named actions. Each reading can be blocked, or answered by a script instead.
class InputManager : public Component {
 public:
  /// Gameplay hears every block and every script, menus only the blocks of everything, the rest nothing.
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

  Ref<TouchControls> touchControls;
  bool InputBlocked = false;
  std::vector<BlockedInput> blockedInputsFromState;
  std::vector<BlockedInput> blockedInputsFromEA;

  bool GetButtonDown(std::string_view name, InputType type) const;
  bool GetButton(std::string_view name, InputType type) const;
  bool GetButtonUp(std::string_view name, InputType type) const;
  float GetAxis(std::string_view name, InputType type) const;
  bool IsUsingTouchInput() const;

  bool CheckForBlockedInput(BlockedInput input) const;
  bool CheckForBlockedInput(std::string_view name) const;
  void BlockAllInputForOneFrame();
  void BlockInputForOneFrame(BlockedInput input);

  bool isEmulatingInput() const { return !emulation.emulatedInputs.empty(); }
  void RegisterEmulatedInput(InputEmulation::ActionRef action);
  void RemoveEmulatedInput(const InputEmulation::ActionRef& action);
  bool ContainsEmulatedInput(const InputEmulation::ActionRef& action) const;

  void StopVibration() {}
  void SwitchKeyboardMap(int, KeyboardMapTags) {}

  void OnCreated() override;

 private:
  /// An answer that does not come from the hands.
  std::optional<bool> AnswerFor(std::string_view name, InputType type,
                                bool (InputEmulation::*emulated)(std::string_view) const) const;
  Routine ReleaseOneFrameInputBlock();
  Routine BlockForOneFrame(BlockedInput input);
  Routine WaitForInputToEnd(InputEmulation::ActionRef action);

  bool m_inputBlockedForOneFrame = false;
  InputEmulation emulation;
};

}  // namespace VesperinYsra
