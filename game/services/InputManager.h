#pragma once

#include <string_view>
#include <vector>

#include "game/core/Engine.h"

namespace VesperinYsra {

class TouchControls;

enum class KeyboardMapTags { Localization = 0, Platform = 1 };

/// What the player's hands ask for, by named actions.
class InputManager : public Component {
 public:
  enum class InputType { Gameplay = 0, Menu = 1, Unblockable = 2 };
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

  bool GetButtonDown(std::string_view, InputType) const { return false; }
  bool GetButton(std::string_view, InputType) const { return false; }
  bool GetButtonUp(std::string_view, InputType) const { return false; }
  bool IsUsingTouchInput() const { return false; }
  float GetAxis(std::string_view, InputType) const { return 0; }
  void BlockAllInputForOneFrame() {}
  void SwitchKeyboardMap(int, KeyboardMapTags) {}
};

}  // namespace VesperinYsra
