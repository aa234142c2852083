/*
 * Keeps a cylinder's fill as a single state and passes each change on to its pipe sprites and its
 * scripted actions. A completed transfer kicks the carrying body first and then flips the state
 * through Activate or Deactivate. Scripts, effectors and restored saves use the same two methods.
 * Outline reactions arrive through the Zuvi's events, subscribed to on the first frame.
 */
#include "game/zuvi/targets/ZuviCylinder.h"

#include "engine/object/TypeTable.h"
#include "engine/physics/Rigidbody2D.h"
#include "game/core/saves/SavedList.h"
#include "game/player/PlayerBehaviour.h"
#include "game/rendering/sprites/SpriteAnimaHint.h"
#include "game/scripting/EventAction.h"
#include "game/services/sound/SmallSoundEmitters.h"

namespace VesperinYsra {

COMPONENT(ZuviCylinder, OutlinedZuviTarget) {
  FIELD(levelAreaSubscription);
  FIELD(zuviTargetState);
  FIELD(transferTime);
  FIELD(actionsOnInstillable);
  FIELD(actionsOnDistillable);
  FIELD(actionsOnInstillStart);
  FIELD(actionsOnDistillStart);
  FIELD(instillTorqueDelay);
  FIELD(instillTorque);
  FIELD(distillTorqueDelay);
  FIELD(distillTorque);
  FIELD(animaVisionSprites);
  OPERATION(Deactivate);
  OPERATION(ChangeZuviTargetState);
  OPERATION(SetAnimaFillAmount);
  OPERATION(SetInteractiveState);
  STATE(IsFull);
}

COMPONENT(SavedObject_Cylinder, SerializableBehaviour) { FIELD(cylinders); }

namespace {
using enum Zuvi::ZuviTargetState;
constexpr float torquePerImpact = 14;
}  // namespace

void ZuviCylinder::OnCreated() {
  OutlinedZuviTarget::OnCreated();
  // Any state other than DistillableWindUp, the default Distillable included, counts as empty
  // here. This runs the actions for the starting state, but not those for filling or emptying.
  ChangeZuviTargetState(IsFull() ? DistillableWindUp : InstillableWindUp);
  SetAnimaFillAmount(IsFull() ? 1 : 0);
}

void ZuviCylinder::OnFirstFrame() {
  audioImpact = GetComponentInParent<AudioImpact>();
  Zuvi* zuvi = Zuvi::Instance.Get();
  // Without a Zuvi there are no events to follow, but the cylinder can still be filled and
  // emptied.
  if (!zuvi) return;
  zuvi->AnimaVisionStopped.Add(this, &ZuviCylinder::AnimaVisionStopped);
  zuvi->OnSnappingStart.Add(this, &ZuviCylinder::OnZuviSnappingStart);
  zuvi->OnSnappingExit.Add(this, &ZuviCylinder::OnZuviSnappingExit);
}

// --- Full and empty

void ZuviCylinder::Activate(Ref<PlayerBehaviour> caller) {
  GameAction::Activate(caller);
  // The state changes before the actions run, so an action that asks IsFull() gets the new answer.
  zuviTargetState = DistillableWindUp;
  SetAnimaFillAmount(1);
  ActivateAllGameActions(actionsOnInstillStart);
}

void ZuviCylinder::Deactivate() {
  zuviTargetState = InstillableWindUp;
  SetAnimaFillAmount(0);
  ActivateAllGameActions(actionsOnDistillStart);
}

void ZuviCylinder::ChangeZuviTargetState(Zuvi::ZuviTargetState newState) {
  if (newState == InstillableWindUp) ActivateAllGameActions(actionsOnInstillable);
  if (newState == DistillableWindUp) ActivateAllGameActions(actionsOnDistillable);
}

void ZuviCylinder::SetAnimaFillAmount(float amount) {
  for (const Ref<SpriteAnimaHintFlickering>& sprite : animaVisionSprites) {
    const Ref<SpriteAnimaFlickerPipe> pipe = sprite.As<SpriteAnimaFlickerPipe>();
    // Sprites of other kinds show no fill level and are passed over.
    if (!pipe) continue;
    pipe->fillAmount = amount;
    pipe->UpdateMaterialPropertyBlock(false);
  }
}

void ZuviCylinder::SetInteractiveState(bool interactive) {
  const SpriteEventAction action =
      interactive ? SpriteEventAction::BecomeInteractable : SpriteEventAction::BecomeNonInteractable;
  for (const Ref<SpriteAnimaHintFlickering>& sprite : animaVisionSprites) {
    if (sprite) sprite->TriggerEventAction(action);
  }
}

// --- With the Zuvi

void ZuviCylinder::AnimaVisionStopped(Zuvi&) {
  SetInteractiveState(false);
  DisperseOutline(true);
}

void ZuviCylinder::TransferCompleted(Zuvi&) {
  // Must come before the flip: the kick picks its torque and delay by the old state, so a full
  // cylinder uses the distill values.
  WindUpCompleted();
  IsFull() ? Deactivate() : Activate();
  SetInteractiveState(false);
}

void ZuviCylinder::WindUpCompleted() {
  if (!transform->Parent() || (!IsFull() && zuviTargetState != InstillableWindUp)) return;
  const Ref<Rigidbody2D> body = transform->Parent()->object->GetComponent<Rigidbody2D>();
  if (!body) return;
  // Pushes according to the side the player is on: with a torque of 250, a cylinder at x = 5 gets
  // +250 from a player at 3, and -250 from one at 7.
  const float side = transform->Position().x > PlayerBehaviour::Instance->transform->Position().x ? 1 : -1;
  const float torque = side * (IsFull() ? distillTorque : instillTorque);
  // Torque and delay are settled now, because the state will have flipped by the time the kick
  // lands.
  CallLater(IsFull() ? distillTorqueDelay : instillTorqueDelay, "Kick", [=, this] { Kick(*body, torque); });
}

void ZuviCylinder::Kick(Rigidbody2D& body, float torque) {
  body.AddTorque(torque);
  // The sign only gives the direction, so loudness takes the magnitude: 250 / 14 is about 17.9.
  if (audioImpact) audioImpact->Trigger(std::abs(torque) / torquePerImpact);
}

// --- Saving

void SavedObject_Cylinder::Serialize(SerializedDataContainer& container) {
  SerializeEach(
      container, cylinders, [](const ZuviCylinder& cylinder) { return cylinder.zuviTargetState; },
      [](ZuviCylinder& cylinder, Zuvi::ZuviTargetState state) {
        // Going through these methods brings the pipes into line with the stored state, and also
        // runs the fill or empty actions.
        state == InstillableWindUp ? cylinder.Deactivate() : cylinder.Activate();
      });
}

}  // namespace VesperinYsra
