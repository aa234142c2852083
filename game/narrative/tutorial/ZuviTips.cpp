// The tips that teach the Zuvi and the machines.

#include "engine/object/TypeTable.h"
#include "game/circuits/elements/CircuitElement_Diverter.h"
#include "game/common/InputNames.h"
#include "game/narrative/tutorial/Tutorial_Tip.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/CallbackTrigger.h"
#include "game/scripting/EventAction.h"
#include "game/zuvi/targets/IZuviTarget.h"

namespace VesperinYsra {

namespace {

using TargetState = Zuvi::ZuviTargetState;

// Needs a player with a Zuvi. Tutorial_TipPolled tests IsInRange before Applies, and that is false
// without a player, so the conditions below may call this untested.
Zuvi& PlayersZuvi() { return *PlayerBehaviour::Instance->zuvi; }
bool IsScanning() { return PlayersZuvi().state == Zuvi::ZuviState::Scanning; }
bool IsControlling() { return PlayersZuvi().state == Zuvi::ZuviState::Controlling; }

// Compares with two states, so that a target still counts while it winds up. Without a target it
// is false.
bool TargetIs(TargetState state, TargetState orState) {
  const Ref<IZuviTarget> target = PlayersZuvi().zuviTarget;
  return target && (target->GetZuviTargetState() == state || target->GetZuviTargetState() == orState);
}
bool TargetIsDistillable() { return TargetIs(TargetState::Distillable, TargetState::DistillableWindUp); }
bool TargetIsInstillable() { return TargetIs(TargetState::Instillable, TargetState::InstillableWindUp); }
// A diverter is known by its component, whatever state the target reports.
bool TargetIsDiverter() {
  const Ref<IZuviTarget> target = PlayersZuvi().zuviTarget;
  return target && target->TargetComponent().GetComponent<CircuitElement_Diverter>();
}

}  // namespace

// --- Anima vision

class Tutorial_EnterZuviView : public Tutorial_TipPolledOnce {
  // Tested in each frame, so the tip goes as soon as a dialogue starts or the Zuvi leaves its
  // Default state, and comes back if neither holds any more.
  bool Applies() const override {
    return !IsDialogPlaying() && PlayersZuvi().state == Zuvi::ZuviState::Default;
  }
};
COMPONENT(Tutorial_EnterZuviView, Tutorial_TipPolledOnce) {}

/// Shows until a target of its kind is selected.
class Tutorial_HighlightObject : public Tutorial_TipPolled {
 public:
  enum class TypeOfHighLightedObject { Instillable = 0, Distillable = 1, Controllable = 2 };
  TypeOfHighLightedObject objectType = TypeOfHighLightedObject::Instillable;

 private:
  bool Applies() const override { return IsScanning() && !IsWantedTarget(); }
  bool IsWantedTarget() const {
    if (objectType == TypeOfHighLightedObject::Instillable) return TargetIsInstillable();
    if (objectType == TypeOfHighLightedObject::Distillable) return TargetIsDistillable();
    // Here a single state counts, hence the same one twice.
    return TargetIs(TargetState::Controllable, TargetState::Controllable);
  }
};
COMPONENT(Tutorial_HighlightObject, Tutorial_TipPolled) { FIELD(objectType); }

// --- Transfers

/// `nextEvent` runs at every Done, also when the tip was hidden by then, as it is during a transfer.
class Tutorial_TipWithEvent : public Tutorial_TipPolled {
 public:
  Ref<EventAction> nextEvent;

  void Done() override {
    // Returns early while the tip is inactive. The area then stays on and the tip can show again,
    // but nextEvent still runs. When it is active, nextAction runs before nextEvent.
    Tutorial_TipTriggered::Done();
    GameAction::ActivateAllGameActions(nextEvent);
  }

 protected:
  /// The first time that it comes while she is in the area.
  void CompleteOn(Zuvi::ZuviEvent Zuvi::*transferEvent) {
    // Without a player nothing is subscribed, and no transfer will complete the tip later.
    if (!PlayerBehaviour::Instance) return;
    (PlayersZuvi().*transferEvent).Add(this, [this, transferEvent](Zuvi& zuvi) {
      // A transfer made elsewhere does not count, and the listener stays for the next one.
      if (!IsInRange()) return;
      (zuvi.*transferEvent).RemoveAll(this);
      // The listener is off by now, so a later transfer does not run nextEvent a second time
      // through it.
      Done();
    });
  }
};
COMPONENT(Tutorial_TipWithEvent, Tutorial_TipPolled) { FIELD(nextEvent); }

class Tutorial_Distill : public Tutorial_TipWithEvent {
 public:
  enum class Completion { OnTransferCompleted = 0, OnTransferStopped = 1 };
  Completion completionType = Completion::OnTransferCompleted;

  void OnFirstFrame() override {
    // The choice is made once, on the first frame; changing completionType afterwards has no
    // effect on the subscription.
    CompleteOn(completionType == Completion::OnTransferCompleted ? &Zuvi::AnimaTransferComplete
                                                                 : &Zuvi::AnimaTransferStopped);
  }

 private:
  bool Applies() const override { return IsScanning() && TargetIsDistillable(); }
};
COMPONENT(Tutorial_Distill, Tutorial_TipWithEvent) { FIELD(completionType); }

class Tutorial_Instill : public Tutorial_TipWithEvent {
 public:
  void OnFirstFrame() override { CompleteOn(&Zuvi::AnimaTransferComplete); }

 private:
  bool Applies() const override { return IsScanning() && TargetIsInstillable(); }
};
COMPONENT(Tutorial_Instill, Tutorial_TipWithEvent) {}

class Tutorial_MakeDistillChoice : public Tutorial_TipOnEntry {};
COMPONENT(Tutorial_MakeDistillChoice, Tutorial_TipOnEntry) {}

// --- Control from afar

class Tutorial_Control : public Tutorial_TipPolled {
  bool Applies() const override {
    const Ref<IZuviTarget> target = PlayersZuvi().zuviTarget;
    // Goes by the tag of the target's object, not by its state as TargetIs does. The tag has to be
    // spelled exactly like this in the scenes.
    return IsScanning() && target && target->TargetComponent().object->HasTag("ControlableZuviObject");
  }
};
COMPONENT(Tutorial_Control, Tutorial_TipPolled) {}

class Tutorial_ControlDiverter : public Tutorial_TipPolled {
  bool Applies() const override { return IsScanning() && TargetIsDiverter(); }
};
COMPONENT(Tutorial_ControlDiverter, Tutorial_TipPolled) {}

class Tutorial_HighlightDiverter : public Tutorial_TipPolled {
 public:
  void OnFrame() override {
    // Comes before the poll: in the Controlling state Applies is false, so the poll would hide the
    // tip and Done would find it inactive.
    if (IsInRange() && IsControlling()) Done();
    Tutorial_TipPolled::OnFrame();
  }

 private:
  bool Applies() const override { return IsScanning() && !TargetIsDiverter(); }
};
COMPONENT(Tutorial_HighlightDiverter, Tutorial_TipPolled) {}

class Tutorial_RotateDiverter : public Tutorial_TipPolled {
 public:
  void OnFrame() override {
    // Comes before the input test. If she no longer controls anything, the poll hides the tip, and
    // movement in that same frame does not count as having turned the diverter.
    Tutorial_TipPolled::OnFrame();
    // Asked in each frame, but Done returns unless the tip is active. In the pause menu Axis gives
    // 0.
    if (Axis(InputNames::horizontal) != 0) Done();
  }

 private:
  bool Applies() const override { return IsControlling(); }
};
COMPONENT(Tutorial_RotateDiverter, Tutorial_TipPolled) {}

// Keeps the empty OnFirstFrame of Tutorial_TipPolled, so it does not subscribe to a transfer as
// Tutorial_Distill and Tutorial_Instill do.
class Tutorial_ControlGate : public Tutorial_TipWithEvent {
  bool Applies() const override { return IsControlling(); }
};
COMPONENT(Tutorial_ControlGate, Tutorial_TipWithEvent) {}

// --- Machines

class Tutorial_LeverInteract : public Tutorial_TipPolledOnce {
  // The counterpart of Tutorial_LeverPull: outside dialogues one of the two conditions holds at a
  // time, so on a shared area the hints change places when the button is pressed or let go.
  bool Applies() const override { return !IsDialogPlaying() && !Held(InputNames::interact); }
};
COMPONENT(Tutorial_LeverInteract, Tutorial_TipPolledOnce) {}

class Tutorial_LeverPull : public Tutorial_TipPolledOnce {
  bool Applies() const override { return !IsDialogPlaying() && Held(InputNames::interact); }
};
COMPONENT(Tutorial_LeverPull, Tutorial_TipPolledOnce) {}

class Tutorial_ActivateControlPanel : public Tutorial_TipOnEntry {
 public:
  void Done() override {
    Tutorial_Tip::Done();
    // Runs even if the tip was inactive, so a panel used before its hint appears stops the hint
    // for good, including one still waiting for its delays.
    StopListening();
  }

 private:
  // Hides for whatever collider leaves, not just for the legs.
  void OnAreaExit(Collider2D&) override { Hide(); }
};
COMPONENT(Tutorial_ActivateControlPanel, Tutorial_TipOnEntry) {}

class Tutorial_DeactivateControlPanel : public Tutorial_Tip {};
COMPONENT(Tutorial_DeactivateControlPanel, Tutorial_Tip) {}

/// Shows only to one who enters with a full Zuvi, and not while she gives her spark.
class Tutorial_PowerStation : public Tutorial_TipOnEntry {
 public:
  void Done() override {
    Tutorial_Tip::Done();
    // The area goes off whether or not the tip was active at Done.
    trigger->object->SetActive(false);
  }

  void OnFrame() override {
    if (!PlayerBehaviour::Instance) return;
    const bool isFull = PlayersZuvi().animaAmount == Zuvi::AnimaAmount::Full;
    const Zuvi::ZuviState state = PlayersZuvi().state;
    const bool givesSpark = state == Zuvi::ZuviState::WindingUp || state == Zuvi::ZuviState::Instilling;
    // Only an active tip is interrupted; one still in its delays is left alone. Example: she winds
    // up with a full Zuvi, so the tip hides and isInterrupted is set. While she goes on, neither
    // branch runs. If she lets go and the Zuvi is still full, the tip starts again with its
    // delays; if it has been emptied, the flag is just cleared.
    if (active && (givesSpark || !isFull)) {
      Hide();
      isInterrupted = true;
    } else if (isInterrupted && !givesSpark) {
      isInterrupted = false;
      if (isFull) Show();  // she has let go too early
    }
  }

 private:
  void OnAreaEnter(Collider2D& other) override {
    // IsLegs comes first because it is false without a player, which PlayersZuvi needs.
    if (IsLegs(other) && PlayersZuvi().animaAmount == Zuvi::AnimaAmount::Full) Show();
  }
  void OnAreaExit(Collider2D& other) override {
    // Otherwise, letting go after she has left would bring the tip up outside the area.
    if (IsLegs(other)) isInterrupted = false;
    Tutorial_TipOnEntry::OnAreaExit(other);
  }

  bool isInterrupted = false;
};
COMPONENT(Tutorial_PowerStation, Tutorial_TipOnEntry) {}

class Tutorial_UseDispenser : public Tutorial_ActivateControlPanel {
 public:
  void OnFrame() override {
    const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
    // The test of active matters: the inherited Done stops listening even for an inactive tip, so
    // a player already in this state would lose the hint before seeing it.
    if (active && player && player->movementState == Character::CharacterMovementState::ZuviDefault) Done();
  }
};
COMPONENT(Tutorial_UseDispenser, Tutorial_ActivateControlPanel) {}

}  // namespace VesperinYsra
