// The tips that teach moving, jumping, climbing and the wings.

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "engine/scene/ContentCheck.h"
#include "game/common/InputNames.h"
#include "game/narrative/tutorial/TutorialMobileOverlay.h"
#include "game/narrative/tutorial/Tutorial_Tip.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/scripting/CallbackTrigger.h"
#include "game/traversal/stairs/VerticalStairs.h"

namespace VesperinYsra {

using State = Character::CharacterMovementState;

// Dereferences without a check. Where she may be missing, test PlayerBehaviour::Instance first, as
// Tutorial_Move::OnFrame does.
static PlayerBehaviour& Player() { return *PlayerBehaviour::Instance; }

static void HideTouchOverlay() {
  if (TutorialMobileOverlay::Instance) TutorialMobileOverlay::Instance->HideOverlay();
}

// --- Shown by a script

class Tutorial_Move : public Tutorial_Tip {
 public:
  void Show() override {
    constexpr float overlayDelay = 2.8f;  // seconds in which she may find it out alone
    // Asked before the base call, while the tip still counts as idle. Each call to PulsateLeftArea
    // restarts the delay and starts another pulsating routine, so a repeated Show must not get
    // that far.
    if (IsIdle() && TutorialMobileOverlay::Instance)
      TutorialMobileOverlay::Instance->PulsateLeftArea(overlayDelay);
    Tutorial_Tip::Show();
  }
  void Hide() override {
    // An idle tip leaves the overlay alone, since it is shared and may be pulsating for another
    // tip.
    if (!IsIdle()) HideTouchOverlay();
    Tutorial_Tip::Hide();
  }
  void Done() override {
    HideTouchOverlay();
    Tutorial_Tip::Done();
  }
  void OnFrame() override {
    if (!active || !PlayerBehaviour::Instance) return;
    const PlayerStateGrounded& ground = *Player().groundState;
    // The absolute value lets either direction count. A push exactly at the threshold is not
    // enough yet.
    if (std::abs(Player().moveValueX) > ground.walkThreholdMobile || ground.mobileWalkEnabled) Done();
  }
};
COMPONENT(Tutorial_Move, Tutorial_Tip) {}

class Tutorial_Float : public Tutorial_Tip {};
COMPONENT(Tutorial_Float, Tutorial_Tip) {}

// --- Shown in an area

class Tutorial_Crouch : public Tutorial_TipOnEntry {
 public:
  void Done() override {
    StopListening();
    Tutorial_Tip::Done();
  }
};
COMPONENT(Tutorial_Crouch, Tutorial_TipOnEntry) {}

/// Its area is off until a script switches it on.
class Tutorial_Sneak : public Tutorial_Tip {
 public:
  Ref<CallbackTrigger> sneakTrigger;

  // The listeners are added before the area goes off, so a script only has to switch it on. While
  // her legs are inside, TriggerStay calls Show again and again, and leaving calls Hide.
  void OnFirstFrame() override {
    sneakTrigger->TriggerStay.Add(this, [this](Collider2D& other) {
      if (IsLegs(other)) Show();
    });
    sneakTrigger->TriggerExit.Add(this, [this](Collider2D& other) {
      if (IsLegs(other)) Hide();
    });
    sneakTrigger->object->SetActive(false);
  }
  void Done() override {
    // While the tip is not active this does nothing and keeps the listeners, so the area can still
    // show it later.
    if (!active) return;
    Tutorial_Tip::Done();
    sneakTrigger->TriggerStay.RemoveAll(this);
    sneakTrigger->TriggerExit.RemoveAll(this);
  }
};
COMPONENT(Tutorial_Sneak, Tutorial_Tip) { FIELD(sneakTrigger); }

class Tutorial_Stairs : public Tutorial_TipTriggered {
 public:
  Ref<VerticalStairsTrigger> climbTrigger;

  void OnFirstFrame() override {
    // Leaves before the parent's setup as well, so a tip without its stairs does not get its area
    // listeners from there.
    if (!climbTrigger) return Log::Error("Missing reference to VerticalStairsTrigger!", this);
    Tutorial_TipTriggered::OnFirstFrame();
    climbTrigger->OnStartedWalkingOnStairs.Add(this, &Tutorial_Tip::Complete);
  }
  // The area is disabled last, after the parent has finished the tip.
  void Done() override {
    Tutorial_TipTriggered::Done();
    DisableTrigger();
  }
};
COMPONENT(Tutorial_Stairs, Tutorial_TipTriggered) { FIELD(climbTrigger); }
static const ContentRule<Tutorial_Stairs> hasStairs([](const Tutorial_Stairs&, ContentReport& report) {
  report.Need("climbTrigger");
});

/// Looks at the player in each physics step in which she is in the area, and not busy.
class Tutorial_TipWatching : public Tutorial_TipTriggered {
 public:
  void OnFirstFrame() override {
    Tutorial_TipTriggered::OnFirstFrame();
    // Without an area there is no physics step to hear of, and Watch is not called.
    if (!tutorialTrigger) return;
    tutorialTrigger->TriggerStay.Add(this, [this](Collider2D& other) {
      // Any collider of an object tagged "Player" counts, not just her legs as in Tutorial_Sneak.
      // What she does while doingAction is set neither shows nor finishes the tip.
      if (other.object->HasTag("Player") && PlayerBehaviour::Instance && !Player().doingAction) Watch();
    });
  }

 protected:
  virtual void Watch() = 0;

  // Show comes first even when she is already doing it: if she jumps in her very first step
  // inside, the tip is shown and done within one call. As this runs in each watched step, an
  // overriding Show has to bear repetition.
  void ShowUntil(bool hasDoneIt) {
    Show();
    if (hasDoneIt) Done();
  }
};
COMPONENT(Tutorial_TipWatching, Tutorial_TipTriggered) {}

class Tutorial_FenceJump : public Tutorial_TipWatching {
  void Watch() override { ShowUntil(Player().movementState == State::OnFence); }
};
COMPONENT(Tutorial_FenceJump, Tutorial_TipWatching) {}

class Tutorial_Jump : public Tutorial_TipWatching {
 public:
  void Show() override {
    // Watch calls Show in every step, so without the idle test the fade would restart each time
    // and pulsating routines would pile up. The delay is 0 here, so the hint comes at once.
    if (IsIdle() && TutorialMobileOverlay::Instance) TutorialMobileOverlay::Instance->PulsateRightArea(0);
    Tutorial_Tip::Show();
  }
  void Hide() override {
    HideTouchOverlay();
    Tutorial_Tip::Hide();
  }
  void Done() override {
    if (active) HideTouchOverlay();  // also when another tip has replaced this one
    Tutorial_TipTriggered::Done();
  }

 private:
  void Watch() override { ShowUntil(Player().movementState == State::Jumping); }
};
COMPONENT(Tutorial_Jump, Tutorial_TipWatching) {}

class Tutorial_LongJump : public Tutorial_TipWatching {
  // Two ways count. Going from Sprinting straight to Jumping does, and so does pressing jump while
  // sprint is held. A jump from a standstill without the sprint button only keeps the tip on
  // screen.
  void Watch() override {
    // A finger sprints with the stick, and holds no button.
    const bool leftSprint =
        Player().previousMovementState == State::Sprinting && Player().movementState == State::Jumping;
    ShowUntil(leftSprint || (Held(InputNames::sprint) && Pressed(InputNames::jump)));
  }
};
COMPONENT(Tutorial_LongJump, Tutorial_TipWatching) {}

class Tutorial_Sprint : public Tutorial_TipWatching {
  void Watch() override { ShowUntil(Player().movementState == State::Sprinting); }
};
COMPONENT(Tutorial_Sprint, Tutorial_TipWatching) {}

/// Shows while she holds on to something, and is done when she leaves it in the way that it teaches.
class Tutorial_TipHolding : public Tutorial_TipWatching {
 public:
  // A tip that is not active cannot be done, so leaving in the right way before it was shown does
  // not use it up. Once done, its whole object is switched off.
  void Done() override {
    if (!active) return;
    Tutorial_TipTriggered::Done();
    object->SetActive(false);
  }

 protected:
  void ShowWhile(State holding, State leaving) {
    const bool hasLeft = Player().previousMovementState == holding && Player().movementState == leaving;
    // Must be tested before ShowIf. By now she is no longer in the holding state, so ShowIf would
    // take the tip away, and Done ignores a tip that is not active.
    if (IsInRange() && hasLeft) return Done();
    ShowIf(IsInRange() && Player().movementState == holding);
  }
};
COMPONENT(Tutorial_TipHolding, Tutorial_TipWatching) {}

class Tutorial_HangAndDrop : public Tutorial_TipHolding {
  // Going from Hanging to Falling finishes it. Going from Hanging to any other state only hides it
  // until she hangs again.
  void Watch() override { ShowWhile(State::Hanging, State::Falling); }
};
COMPONENT(Tutorial_HangAndDrop, Tutorial_TipHolding) {}

class Tutorial_SideLadderJump : public Tutorial_TipHolding {
  void Watch() override { ShowWhile(State::Climbing, State::Jumping); }
};
COMPONENT(Tutorial_SideLadderJump, Tutorial_TipHolding) {}

// --- Wings

class Tutorial_ActivateWings : public Tutorial_TipPolledOnce {
  // The opposite of the wing test in Tutorial_WingsJump, so at most one of the two applies at a
  // time, and neither does during a dialog.
  bool Applies() const override { return !IsDialogPlaying() && !Player().wings->WingsActivated(); }
};
COMPONENT(Tutorial_ActivateWings, Tutorial_TipPolledOnce) {}

class Tutorial_WingsJump : public Tutorial_TipPolledOnce {
 public:
  void OnFrame() override {
    // Calls the polling of Tutorial_TipPolled by name, passing over the direct parent, and then
    // looks for the jump itself.
    Tutorial_TipPolled::OnFrame();
    // Applies is asked again here, so a jump with the wings not activated, or during a dialog,
    // does not finish the tip.
    if (IsInRange() && Applies() && Player().movementState == State::Jumping) Done();
  }

 private:
  bool Applies() const override { return !IsDialogPlaying() && Player().wings->WingsActivated(); }
};
COMPONENT(Tutorial_WingsJump, Tutorial_TipPolledOnce) {}

}  // namespace VesperinYsra
