#pragma once

#include "game/player/PlayerHold.h"
#include "game/world/switches/Interactable_Actuator.h"

namespace VesperinYsra {

class Character;

/// An actuator with a handle. The player holds "Interact" all the while: she walks to it, grabs it and moves it
/// with the stick. When she lets go, she and the handle find their way back from wherever they are.
class HeldActuator : public Interactable_Actuator {
 public:
  static constexpr float k_inputAxisThreshold = 0.5f;  ///< a stick beyond it moves the handle

  bool movingToPosition = false;  ///< she walks to it
  bool grabbing = false;          ///< her hand is on its way to the handle
  bool playerInPosition = false;  ///< she holds the handle
  bool canMoveHandle = false;

  void OnFrame() override;

 protected:
  /// It is busy from here until the hold ends.
  void TakePlayer(Ref<PlayerBehaviour> player, bool disableCollider);
  void WalkToHandle(Vector3 place);
  /// Await it. Letting go meanwhile stops the operation, and `undo` plays from the matching moment.
  Routine Grab(AnimatorName state, AnimatorName undo);
  void InterruptMovingToPosition();
  void InterruptGrabbing();
  /// Ends the operation after one of her last clips.
  void GivePlayerBack();

  /// Begins her transition and the operation.
  virtual void PlayerArrived() = 0;
  /// In each frame in which she holds the handle and the button.
  virtual void FollowStick() = 0;
  /// She held the handle, and lets go.
  virtual void InterruptInPosition() = 0;
  /// The hold was interrupted: she is free already, and the handle has to come to rest.
  virtual void PlayerWasLost() = 0;
  virtual bool CanInterruptGrabbing() const { return true; }

  /// 1 or -1 beyond the threshold, else 0.
  static int StickDirection(std::string_view axis);

  PlayerHold hold;
  RoutineHandle operation;  ///< what she does at the moment

 private:
  Routine Walk(Vector3 place);
  Routine UndoGrab(float normalizedTime);
  void OnMovementLocked(Character& character);
  Routine LetGoOfButton();

  AnimatorName grabState, grabUndoState;
};

}  // namespace VesperinYsra
