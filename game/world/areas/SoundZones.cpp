// Places that change the sound while the player walks through them. Nothing else refers to them.

#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/services/sound/AudioProperties.h"
#include "game/services/sound/SoundComponents.h"
#include "game/world/areas/Interactable_OnEnterExit.h"

namespace VesperinYsra {

/// A trigger that knows the player by the colliders of her emitter. Records without a name are skipped.
class Interactable_Sound : public Interactable_OnEnterExit {
 public:
  // Control runs from here through StartActivation to OnTriggerEnterAction and then OnEntered,
  // where the subclasses run their sound records.
  void OnTriggerEnter(Collider2D&, Collider2D& other) override {
    if (!Answers(other)) return;
    const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
    // When the zone insists on the ground state and she is not in it, nothing is activated here; a
    // routine is started instead.
    if (forceGroundForTrigger && player->currentState != player->groundState) {
      Restart(currentReturnPlayerToGround, ReturnPlayerToGround(player));
    } else {
      StartActivation(player);
    }
  }
  void OnTriggerExit(Collider2D&, Collider2D& other) override {
    if (Answers(other)) StartActivationOnExit(PlayerBehaviour::Instance);
  }
  void OnTriggerEnterAction(Ref<PlayerBehaviour> caller) override {
    // The base goes first, so the zone's game action is started before its sound.
    Interactable_OnEnterExit::OnTriggerEnterAction(caller);
    OnEntered();
  }
  void OnTriggerExitAction(Ref<PlayerBehaviour> caller) override {
    Interactable_OnEnterExit::OnTriggerExitAction(caller);
    OnLeft();
  }

 protected:
  // Empty by default, so a zone without a sound for one direction leaves that hook alone.
  virtual void OnEntered() {}
  virtual void OnLeft() {}
  // The name is the part of the record that must be filled in; if it is empty, the record is not
  // executed.
  void Run(SoundAction& record, const std::string& name) {
    if (!name.empty()) record.ExecuteAction(*object);
  }

 private:
  bool Answers(Collider2D& other) const {
    AudioProperties* emitter =
        PlayerBehaviour::Instance ? PlayerBehaviour::Instance->GetAudioProperties() : nullptr;
    // The same test serves entry and exit, so once used is set, leaving goes unanswered too. It
    // also proves that the player exists, which both callers rely on.
    return emitter && isTrigger && !used && std::ranges::count(emitter->Colliders(), Ref<Collider2D>(other));
  }
};
COMPONENT(Interactable_Sound, Interactable_OnEnterExit) {}

/// When it goes, its bank goes.
class Interactable_Sound_Bank : public Interactable_Sound {
 public:
  SoundBank w_bank;

  void OnEntered() override { Run(w_bank, w_bank.bankName); }
  void OnDestroyed() override { w_bank.UnloadOwnBank(); }
};
COMPONENT(Interactable_Sound_Bank, Interactable_Sound) { FIELD(w_bank); }

// Entry and exit have separate records, and either may be left without an ID.
class Interactable_Sound_CallEvent : public Interactable_Sound {
 public:
  SoundEvent w_eventOnEnter, w_eventOnExit;

  void OnEntered() override { Run(w_eventOnEnter, w_eventOnEnter.eventID); }
  void OnLeft() override { Run(w_eventOnExit, w_eventOnExit.eventID); }
};
COMPONENT(Interactable_Sound_CallEvent, Interactable_Sound) {
  FIELD(w_eventOnEnter);
  FIELD(w_eventOnExit);
}

class Interactable_Sound_MusicTrigger : public Interactable_Sound {
 public:
  SoundTrigger w_trigger;

  void OnEntered() override { Run(w_trigger, w_trigger.triggerID); }
};
COMPONENT(Interactable_Sound_MusicTrigger, Interactable_Sound) { FIELD(w_trigger); }

class Interactable_Sound_SetRtpc : public Interactable_Sound {
 public:
  SoundRtpc w_rtpc, onExitRtpc;

  void OnEntered() override { Run(w_rtpc, w_rtpc.rtpcID); }
  void OnLeft() override { Run(onExitRtpc, onExitRtpc.rtpcID); }
};
COMPONENT(Interactable_Sound_SetRtpc, Interactable_Sound) {
  FIELD(w_rtpc);
  FIELD(onExitRtpc);
}

// The group ID decides whether the record runs. There is no exit record, so leaving sends no
// state.
class Interactable_Sound_SetState : public Interactable_Sound {
 public:
  SoundState w_state;

  void OnEntered() override { Run(w_state, w_state.groupID); }
};
COMPONENT(Interactable_Sound_SetState, Interactable_Sound) { FIELD(w_state); }

class Interactable_Sound_SetSwitch : public Interactable_Sound {
 public:
  SoundSwitch w_switch;

  void OnEntered() override { Run(w_switch, w_switch.groupID); }
};
COMPONENT(Interactable_Sound_SetSwitch, Interactable_Sound) { FIELD(w_switch); }

/// A box that sets a parameter by how far the player, or an object, has come from its left edge to its right.
class Sound_TrackObjectRtpc : public Component {
 public:
  enum class TrackedObjectType { Player = 0, SceneObject = 1 };
  enum class TriggerMode {
    OnTriggerStay = 0,  ///< while inside; whatever leaves the box sends 0
    OnUpdateLoop = 1,   ///< in every frame
  };

  Color triggerColor{0, 1, 0, 1};  ///< in the level editor
  TrackedObjectType trackedObjectType = TrackedObjectType::Player;
  TriggerMode triggerMode = TriggerMode::OnTriggerStay;
  Ref<SceneObject> sceneObject;
  Ref<BoxCollider2D> boxCollider;
  float maxRtpcValue = 100;
  SoundRtpc w_rtpc;

  float GetRtpcValue(Vector3 position) const {
    const float width = boxCollider->size.x;
    // Local x minus the box's offset, plus half the width, is the distance from the left edge.
    // With width 10, offset 2 and a local x of 4.5, that is 4.5 - 2 + 5 = 7.5, or 0.75 of the
    // width, which gives 75 at a maximum of 100.
    return Progress(transform->ToLocal(position).x - boxCollider->offset.x + width / 2, width) * maxRtpcValue;
  }

  // This replaces a boxCollider set in the level; GetRtpcValue needs the one on this object.
  void OnCreated() override { boxCollider = GetComponent<BoxCollider2D>(); }
  void OnFrame() override {
    if (triggerMode == TriggerMode::OnUpdateLoop && Tracked()) Send(GetRtpcValue(TrackedPosition()));
  }
  void OnTriggerStay(Collider2D&, Collider2D& other) override {
    if (triggerMode == TriggerMode::OnTriggerStay && other.object == Tracked())
      Send(GetRtpcValue(TrackedPosition()));
  }
  void OnTriggerExit(Collider2D&, Collider2D&) override {
    if (triggerMode == TriggerMode::OnTriggerStay) Send(0);
  }

 private:
  // Null when no scene object is set or no player exists. TrackedPosition dereferences the same
  // references, so its callers ask here first.
  SceneObject* Tracked() const {
    if (trackedObjectType == TrackedObjectType::SceneObject) return sceneObject.Get();
    return PlayerBehaviour::Instance ? PlayerBehaviour::Instance->object : nullptr;
  }
  Vector3 TrackedPosition() const {
    if (trackedObjectType == TrackedObjectType::SceneObject) return sceneObject->GetTransform().Position();
    // The player is measured at her sound emitter, although it is her object that is compared with
    // the collider's.
    return PlayerBehaviour::Instance->GetAudioProperties()->GetPosition();
  }
  void Send(float value) {
    // The value travels inside the record, so one set there in the level is overwritten by the
    // first call.
    w_rtpc.rtpcValue = value;
    w_rtpc.ExecuteAction(*object);
  }
};
COMPONENT(Sound_TrackObjectRtpc, Component) {
  FIELD(triggerColor);
  FIELD(trackedObjectType);
  FIELD(triggerMode);
  FIELD(sceneObject);
  FIELD(boxCollider);
  FIELD(maxRtpcValue);
  FIELD(w_rtpc);
}

}  // namespace VesperinYsra
