/*
 * Ties a character to the player and the Zuvi: turns him, lets the player pass through him while
 * their areas differ, and moves him between full and emptied. The player and the Zuvi are looked
 * for in each frame until they are found, and from then on call back through events. In this code
 * a completed transfer is what changes his state, and it does so before the actions run, so that
 * they meet the new one. Person reads that state and shows it.
 */
#include "game/npc/characters/StaticNPC.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "game/core/levels/LevelArea.h"
#include "game/npc/characters/Hollowkin.h"
#include "game/player/PlayerBehaviour.h"
#include "game/rendering/sprites/SpriteAnimaHint.h"
#include "game/scripting/EventAction.h"
#include "game/services/achievements/AchievementManager.h"

namespace VesperinYsra {

using TargetState = Zuvi::ZuviTargetState;

COMPONENT(StaticNPC, OutlinedZuviTarget) {
  FIELD(targetable);
  FIELD(levelAreaSubscription);
  FIELD(zuviTargetState);
  FIELD(transferTime);
  FIELD(revivable);
  FIELD(useReviveEffect);
  FIELD(animaVisionSprites);
  FIELD(onHoverEnterState);
  FIELD(onHoverExitState);
  FIELD(onForcedHoverExit);
  FIELD(onStartTransferState);
  FIELD(onStopTransferState);
  FIELD(onCompleteTransferState);
  FIELD(onCompleteTransferStateRevived);
  FIELD(actionsOnTargetLocked);
  FIELD(alwaysFaceYsra);
  FIELD(leftInteractionPoint);
  FIELD(rightInteractionPoint);
  FIELD(activeLevelArea);
  OPERATION(Flip);
  OPERATION(Face);
  OPERATION(FaceYsra);
  OPERATION(SetTargetableState);
  STATE(FacingRight);
}

void StaticNPC::OnCreated() {
  OutlinedZuviTarget::OnCreated();
  zuviTargetCollider = GetComponent<BoxCollider2D>();
  if (!zuviTargetCollider) {
    // The lines below use the collider without a check, so one is made if the object has none.
    zuviTargetCollider = object->AddComponent<BoxCollider2D>();
    Log::Error("No Collider2D on " + object->name + ". BoxCollider2D has automatically been added", this);
  }
  zuviTargetCollider->isTrigger = true;
  zuviTargetCollider->SetEnabled(targetable);
  if (targetable || !outlineParticles) return;
  outlineParticles->Stop();
  outlineParticles->Clear();
}

void StaticNPC::OnEnabled() {
  OutlinedZuviTarget::OnEnabled();
  ListenToZuvi();
}

void StaticNPC::OnFirstFrame() { ListenToPlayer(); }

void StaticNPC::OnFrame() {
  ListenToPlayer();
  ListenToZuvi();
  if (alwaysFaceYsra && !StaysAsHeIs()) FaceYsra();
}

void StaticNPC::OnDisabled() {
  OutlinedZuviTarget::OnDisabled();
  // Forgetting the Zuvi lets ListenToZuvi subscribe again when he is next enabled; were it still
  // set, that method would return at once and he would hear nothing more.
  const Ref<Zuvi> zuvi = std::exchange(knownZuvi, nullptr);
  if (!zuvi) return;
  zuvi->AnimaVisionStarted.RemoveAll(this);
  zuvi->AnimaVisionStopped.RemoveAll(this);
  zuvi->OnSnappingStart.RemoveAll(this);
  zuvi->OnSnappingExit.RemoveAll(this);
}

void StaticNPC::ListenToPlayer() {
  // This runs in each frame, so the known player also guards against a second subscription. While
  // there is no player yet, the next frame tries again.
  if (knownPlayer || !PlayerBehaviour::Instance) return;
  knownPlayer = PlayerBehaviour::Instance;
  knownPlayer->ActiveAreaChanged.Add(this, &StaticNPC::UpdateCollisionIgnoreFlags);
}

void StaticNPC::ListenToZuvi() {
  if (knownZuvi || !Zuvi::Instance) return;
  knownZuvi = Zuvi::Instance;
  knownZuvi->AnimaVisionStarted.Add(this, &StaticNPC::AnimaVisionStarted);
  knownZuvi->AnimaVisionStopped.Add(this, &StaticNPC::AnimaVisionStopped);
  knownZuvi->OnSnappingStart.Add(this, &StaticNPC::SnappingStarted);
  knownZuvi->OnSnappingExit.Add(this, &StaticNPC::SnappingExited);
}

// --- Facing

void StaticNPC::Flip() {
  // Half a turn about y swaps near and far as well as left and right: a sprite at local z 0.2
  // would come to lie at -0.2. The rig therefore negates its depths in the same step.
  transform->SetLocalAngles(transform->LocalAngles() + Vector3{0, 180, 0});
  FlipSpriteSortingOrder();
}

void StaticNPC::Face(bool right) {
  if (FacingRight() != right) Flip();
}

void StaticNPC::FaceYsra() {
  if (!PlayerBehaviour::Instance) return;
  const float ahead = PlayerBehaviour::Instance->transform->Position().x - transform->Position().x;
  // At exactly the same x he keeps the side that he has.
  if (ahead != 0) Face(ahead > 0);
}

void StaticNPC::FlipSpriteSortingOrder() {
  if (const Ref<Hollowkin> rig = GetComponentInChildren<Hollowkin>()) rig->FlipSpriteSortingOrder();
}

void StaticNPC::UpdateCollisionIgnoreFlags(Ref<LevelArea> playerLevelArea) {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  // With no area, or one from another scene, the flags stay as they were last set.
  if (!player || !playerLevelArea || playerLevelArea->object->GetScene() != object->GetScene()) return;
  for (const Ref<Collider2D>& collider : GetComponentsInChildren<Collider2D>(true)) {
    Physics2D::IgnoreCollision(collider, player->legsCollider, activeLevelArea != playerLevelArea);
  }
}

// --- What the Zuvi does to him

void StaticNPC::Run(const Actions& actions) {
  // Walks a copy, because an action may change the very list that it stands in, which would
  // invalidate the iterators of this loop.
  for (const Ref<EventAction>& action : Actions(actions)) {
    if (action) ActivateAllGameActions(action);
  }
}

void StaticNPC::SetTargetableState(bool canBeTargeted) {
  targetable = canBeTargeted;
  if (outlineParticles && outlineParticles->IsPlaying()) outlineParticles->Stop();
  if (zuviTargetCollider) zuviTargetCollider->SetEnabled(targetable);
}

void StaticNPC::SetInteractiveState(bool interactive) {
  const auto action =
      interactive ? SpriteEventAction::BecomeInteractable : SpriteEventAction::BecomeNonInteractable;
  for (const Ref<SpriteAnimaHintFlickering>& sprite : animaVisionSprites) {
    if (sprite) sprite->TriggerEventAction(action);
  }
}

void StaticNPC::ShowState(Zuvi::AnimaAmount animaAmount) {
  const bool isFull = animaAmount == Zuvi::AnimaAmount::Full;
  // With a full amount, a Distillable target is the one marked as not interactable; with any other
  // amount it is an Instillable one. A Locked target is marked interactable in both cases.
  SetInteractiveState(zuviTargetState != (isFull ? TargetState::Distillable : TargetState::Instillable));
  ClearOutline();
}

void StaticNPC::AnimaVisionStarted(Zuvi&) {
  if (!targetable) ClearOutline();
}

void StaticNPC::AnimaVisionStopped(Zuvi&) {
  if (!targetable || !outlineParticles) return;
  SetInteractiveState(false);
  DisperseOutline(true);
}

void StaticNPC::SnappingStarted(IZuviTarget& target) {
  // He stays subscribed while he cannot be targeted, so that is checked here and not where the
  // event is added.
  if (targetable) OnZuviSnappingStart(target);
}

void StaticNPC::SnappingExited(IZuviTarget& target) {
  if (targetable) OnZuviSnappingExit(target);
}

void StaticNPC::TransferStarted(Zuvi&) {
  StartShrinkingShape();
  // A locked target shrinks its shape like the others, but runs its own list in place of the usual
  // one.
  Run(zuviTargetState == TargetState::Locked ? actionsOnTargetLocked : onStartTransferState);
}

void StaticNPC::TransferStopped(Zuvi&) {
  Run(onStopTransferState);
  SetInteractiveState(false);
  DisperseOutline(true);
}

void StaticNPC::TransferCompleted(Zuvi&) {
  // The else matters: a revivable target becomes Instillable in the first branch, and a second
  // separate check would fill him again in the same call. One who is not revivable becomes Locked,
  // which neither branch leaves.
  if (zuviTargetState == TargetState::Distillable) {
    zuviTargetState = revivable ? TargetState::Instillable : TargetState::Locked;
    // Being Locked alone does not make Person show him emptied, since he may be locked while full.
    // This flag tells the two apart, and Person clears it when it takes up the change.
    isEmptiedForGood = !revivable;
    Run(onCompleteTransferState);
  } else if (zuviTargetState == TargetState::Instillable) {
    zuviTargetState = TargetState::Distillable;
    if (AchievementManager::Instance) AchievementManager::Instance->RegisterInstilledHollowkin(object->name);
    Run(onCompleteTransferStateRevived);
  }
  SetInteractiveState(false);
}

}  // namespace VesperinYsra
