#pragma once

#include <vector>

#include "game/scripting/EventAction.h"
#include "game/services/input/InputEmulation.h"

// Scripts that press buttons in the player's place, wait for one, or take the controls off the screen.

namespace VesperinYsra {

/// Moves Ysra as if the player did. Real input is ignored until the last of these inputs has ended.
class EventAction_EmulateInput : public EventAction {
 public:
  std::vector<InputEmulation::Action> inputActions;  ///< a held button counts as pressed, too

  void OnFirstFrame() override;

 protected:
  void ActivationTime() override;

 private:
  void Prepare();
  Routine ActionCompletedFrameDelay();

  std::vector<InputEmulation::ActionRef> prepared;
};

/// Done when the player presses a button.
class EventAction_InputReceiver : public EventAction {
 public:
  enum class Input { Interact = 0, Zuvi = 1, Menu = 2, Jump = 3 };

  Input input = Input::Jump;
  /// So does a push of the stick, a jump, or the call for the diary; and a script that walks her away.
  bool orWantsToGo = false;
  Ref<EventAction> actionsOnInputReceived;
  bool activated = false;  ///< it waits

  /// The one that waits at the moment: fingers get the whole screen for "Interact".
  static inline Ref<EventAction_InputReceiver> currentInputReceiver;
  static bool IsWaitingFor(Input input) {
    return currentInputReceiver && currentInputReceiver->input == input;
  }

  /// She is held, and the buttons are for a thought or a question; on a seat, for any talk or film.
  bool IsTalkFirst() const;

  void CancelEventAction() override;

 protected:
  void ActivationTime() override;
  GameFlow::GameActions AlsoStarts() const override { return {actionsOnInputReceived}; }

 private:
  Routine InputListener();
  bool IsPressed() const;
  bool WantsToGo();
  void StopBeingCurrent();

  uint64_t answeredFrame = 0;
  bool isHeld = false;       ///< by a talk, a thought or a film, which listens instead
  bool stickRested = false;  ///< since it waits: she may have come with it held
};

/// Takes the joystick and the jump button off the screen, or puts them back.
class EventAction_EnableDisableTouchItem : public EventAction {
 public:
  enum class TouchItem { Controls = 0 };

  TouchItem touchItem = TouchItem::Controls;
  bool enableItem = false;

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
