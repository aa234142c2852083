#pragma once

#include <string>

#include "engine/object/ContentName.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

class CallbackTrigger;
class EventAction;

inline constexpr const char* tipKind = "tip";

/// Decides when one hint is shown, hidden and done. Only one is on the screen: a new one replaces it, and it
/// comes back when the new one goes.
class Tutorial_Tip : public Component {
 public:
  ContentName<&tipKind> tutorialObjectName;  ///< of a template in the overlay's TutorialView
  float displayDelay = 0;                    ///< seconds from Show until it is on the screen
  float activationDelay = 0;                 ///< and until it can be done; at least as many
  bool useTime = false;  ///< it is done by itself, `showForSeconds` after it came on the screen
  float showForSeconds = 1;
  Ref<EventAction> nextAction;  ///< when it is done

  bool active = false;

  virtual void Show();
  virtual void Hide();
  /// Only while it is active.
  virtual void Done();
  void Complete() { Done(); }
  /// Takes it off the screen at once.
  void Remove();
  bool IsCurrent() const;

  void OnDeactivated() override { Withdraw(); }
  void OnDestroyed() override { Withdraw(); }

 protected:
  /// Neither waiting, nor on the screen, nor active: only then does Show do anything.
  bool IsIdle() const { return !active && !delays.IsRunning() && !IsCurrent(); }
  void ShowIf(bool isWanted) { isWanted ? Show() : Hide(); }
  /// Once its area tells it nothing more: it may still be on its way to the screen.
  void HideUnlessActive() {
    if (!active) Hide();
  }

  // What tips ask about.
  static bool IsLegs(const Collider2D& collider);
  static bool IsDialogPlaying();
  static bool Pressed(std::string_view action);
  static bool Held(std::string_view action);
  static float Axis(std::string_view action);

 private:
  // Both count in real time, but for pauses: some tips show while anima vision halts game time.
  Routine WaitForDelays();
  Routine CompleteInTime();
  void Display();
  void LeaveScreen();
  void Withdraw();

  RoutineHandle delays, timeOut;
};

/// A tip that shows while the player is in an area.
class Tutorial_TipTriggered : public Tutorial_Tip {
 public:
  Ref<CallbackTrigger> tutorialTrigger;

  /// Also switches the area off.
  void Done() override;
  void OnFirstFrame() override;

 protected:
  bool IsInRange() const;
  void DisableTrigger();

 private:
  void OnAreaEnter(Collider2D& other);
  void OnAreaExit(Collider2D& other);
};

/// A tip that shows in its area for as long as a condition holds, which it tests in each frame.
class Tutorial_TipPolled : public Tutorial_TipTriggered {
 public:
  void OnFirstFrame() override {}
  void OnFrame() override { ShowIf(IsInRange() && Applies()); }

 protected:
  virtual bool Applies() const = 0;
};

/// One of those that never comes back after Done, even if it was hidden then.
class Tutorial_TipPolledOnce : public Tutorial_TipPolled {
 public:
  void Done() override;
  void OnDisabled() override { Hide(); }
};

/// A tip whose area listens only to the player's legs.
class Tutorial_TipOnEntry : public Tutorial_Tip {
 public:
  Ref<CallbackTrigger> trigger;

  void OnFirstFrame() override;

 protected:
  virtual void OnAreaEnter(Collider2D& other);
  virtual void OnAreaExit(Collider2D& other);
  void StopListening();
};

}  // namespace VesperinYsra
