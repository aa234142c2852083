#pragma once

#include "game/scripting/EventAction.h"

// Scripts that move and change the Zuvi's view on the screen.

namespace VesperinYsra {

class Zuvi;

/// Slides the view in or out, and is done when it is there. Where it is so already, it is never done.
class EventAction_ShowHideZuvi : public EventAction {
 public:
  enum class ZuviMovement { MoveIn = 0, MoveOut = 1 };

  ZuviMovement zuviMovement = ZuviMovement::MoveIn;
  bool autoMoveOut = true;  ///< a view that came in leaves again, unless anima vision begins
  float moveOutDelay = 5;   ///< seconds

  void ActionCompleted() override;
  void CancelEventAction() override;
  void OnFirstFrame() override;
  void OnDestroyed() override { CancelEventAction(); }

 protected:
  void ActivationTime() override;

 private:
  void AnimaVisionStarted(Zuvi&);
  void ZuviView_ZuviIsIn();
  void ZuviView_ZuviIsOut();
  void StopWaiting();
  void MoveOut();

  bool isWaiting = false;
};

/// Keeps the view in until it is unlocked again.
class EventAction_LockUnlockZuviView : public EventAction {
 public:
  bool lockZuviView = true;
  float moveZuviViewOutDelay = 0;  ///< seconds

 protected:
  void ActivationTime() override;
};

class EventAction_ShowHideZuviCrystal : public EventAction {
 public:
  bool showCrystal = true;

 protected:
  void ActivationTime() override;
};

/// Plays nothing, and is done at once.
class EventAction_PlayAnimationOnZuviTargetUI : public EventAction {
 public:
  std::string triggerName;

 protected:
  void ActivationTime() override { ActionCompleted(); }
};

}  // namespace VesperinYsra
