// What others do to her: locks, physics, parents, visibility.

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/render/SpriteRenderer.h"
#include "game/common/YsraAnimator.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/PlayerHold.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/traversal/TraversalState.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

// Both kinds of lock come through here. If she is already held by either flag or by autoMovement,
// nothing is done, so a second lock does not repeat the stop, the vignette or the event. Callers
// must set their own flag after this call; set before it, the flag would make Lock return at once.
void PlayerBehaviour::Lock(bool showVignette) {
  if (movementLocked || playingEventMovementLocked || autoMovement) return;
  CancelCalls();
  ResetVelocity();
  rigidBody2D->freeze.x = true;
  moveValueX = moveValueY = 0;
  if (showVignette && GraphicsManager::Instance) GraphicsManager::Instance->ShowVignette(false);
  // Off the ground the movement state is left as it was.
  if (currentState == groundState) SetMovementState(CharacterMovementState::Idle);
  MovementLockedEvent();
}

void PlayerBehaviour::Unlock(bool hideVignette) {
  if (hideVignette && GraphicsManager::Instance) GraphicsManager::Instance->HideVignette(false);
  MovementUnlockedEvent();
}

// The lock is a flag and not a count: however many calls came before, one UnlockMovement opens it.
// A later call while locked still replaces lockedBy, so the newest holder is the one named.
void PlayerBehaviour::LockMovement(bool showVignette, Ref<Component> holder) {
  lockedBy = holder;
  if (movementLocked) return;
  Lock(showVignette);
  movementLocked = true;
  // This has to follow the flag, because HolderPaths names lockedBy only while movementLocked is
  // true.
  Log::Info("Lock movement by " + HolderPaths(), this);
}

// Without a lock of this kind nothing happens. MovementUnlockedEvent runs inside Unlock, while
// movementLocked is still true.
void PlayerBehaviour::UnlockMovement(bool hideVignette) {
  if (!movementLocked) return;
  Log::Info("Unlock movement", this);
  Unlock(hideVignette);
  movementLocked = false;
  rigidBody2D->freeze = rotationOnly;
}

bool PlayerBehaviour::IsHeldBy(const Component& holder) const {
  return std::ranges::any_of(playingEventHolds, [&](const auto& hold) { return hold.holder == &holder; });
}

// Each holder is listed once, and a repeated call from it changes nothing, not even isDialog. The
// first hold locks her; later ones join the list.
void PlayerBehaviour::LockPlayingEventMovement(Component& holder, bool isDialog) {
  if (IsHeldBy(holder)) return;
  playingEventHolds.push_back({holder, isDialog});
  playingDialogEventMovementLocked |= isDialog;
  if (playingEventMovementLocked) return;
  Lock(true);
  playingEventMovementLocked = true;
  Log::Info("lock playingevent movement by " + HolderPaths(), this);
}

void PlayerBehaviour::UnlockPlayingEventMovement(const Component& holder) {
  if (!IsHeldBy(holder)) return;
  // Holds whose holder no longer exists go too, or the list might not become empty and she would
  // stay locked.
  std::erase_if(playingEventHolds, [&](const auto& hold) { return !hold.holder || hold.holder == &holder; });
  // Worked out anew from the holds that remain. If a dialog and a plain event hold her and the
  // dialog lets go, this turns false while the movement lock stays for the event.
  playingDialogEventMovementLocked = std::ranges::any_of(playingEventHolds, &PlayingEventHold::isDialog);
  if (playingEventHolds.empty()) ReleaseFromPlayingEvents();
}

// Drops the holds of all events at once, whoever owns them. It serves both the last holder letting
// go and ResetMovementToDefault, which does not wait for holders.
void PlayerBehaviour::ReleaseFromPlayingEvents() {
  playingEventHolds.clear();
  playingDialogEventMovementLocked = false;
  if (!playingEventMovementLocked) return;
  Log::Info("Unlock playingevent movement", this);
  Unlock(true);
  playingEventMovementLocked = false;
}

// Joins the paths with commas for the log. Movement lock holders come first, then those of playing
// events; empty references add nothing, so the result can be an empty string.
std::string PlayerBehaviour::HolderPaths() const {
  std::string paths;
  const auto add = [&paths](const Ref<Component>& holder) {
    if (holder) paths += (paths.empty() ? "" : ", ") + holder->object->Path();
  };
  if (movementLocked) {
    add(lockedBy);
    for (const PlayerHold* hold : holds) {
      if (hold->changes.lock || hold->changes.hidden) add(hold->owner);
    }
  }
  for (const PlayingEventHold& hold : playingEventHolds) {
    // A DialogManager holds on behalf of a dialog, so the dialog is named in its place.
    const Ref<DialogManager> talks = hold.holder.As<DialogManager>();
    add(talks ? Ref<Component>(talks->HoldingDialog()) : hold.holder);
  }
  return paths;
}

void PlayerBehaviour::HidePlayer(Ref<Component> holder) {
  LockMovement(false, holder);
  if (spriteRenderer) spriteRenderer->SetEnabled(false);
  if (mouthObject) mouthObject->SetActive(false);
}

// Undoes HidePlayer, but its unlock opens the movement lock whoever asked for it last.
void PlayerBehaviour::ShowPlayer() {
  if (spriteRenderer) spriteRenderer->SetEnabled(true);
  if (mouthObject) mouthObject->SetActive(true);
  UnlockMovement(true);
}

void PlayerBehaviour::SetShadowValues(float alpha, float duration) {
  // FadeShadow uses the shadow without a test of its own, so this guard has to come first.
  if (!shadow) return;
  Restart(currentSetShadow, FadeShadow(alpha, duration));
}

// The colour at the start is kept, and each step is reckoned from it; only alpha changes. From
// alpha 1 to 0.2, half way gives 0.6.
Routine PlayerBehaviour::FadeShadow(float alpha, float duration) {
  const Color color = shadow->color;
  const auto fade = [&](float progress) { shadow->color = color.WithAlpha(Lerp(color.a, alpha, progress)); };
  co_await Tween(duration, fade, TweenWait::NotAfterLastStep);
}

void PlayerBehaviour::DisablePhysics() {
  // A kinematic body goes on moving with the velocity it has, so that is cleared first.
  ResetVelocity();
  rigidBody2D->bodyType = BodyType::Kinematic;
}

void PlayerBehaviour::UnParent() {
  if (!transform->Parent()) return;
  transform->SetParent(nullptr);
  // Only the one player is kept across scenes; a clone is not Instance and is passed over.
  if (Instance.Get() == this) object->KeepAcrossScenes();
  // The sign of x carries her facing, so a plain scale of 1 would turn her when she faces left.
  transform->SetLocalScale({facingRight ? 1.0f : -1.0f, 1, 1});
}

// Brings her back to standing idle from whatever held or moved her. The order matters: transitions
// and the Zuvi end first, then traversal lets go, then the locks open, and last physics, facing
// and animation are set over what those steps left behind.
void PlayerBehaviour::ResetMovementToDefault() {
  PlayerHold::InterruptTransitions(*this);
  if (zuvi) zuvi->EndUseIfInUse();
  const Vector3 place = transform->Position();  // the caller may have put her there already
  TraversalState::LetGoOfAll(*this);
  // Letting go may move her, so the place noted before it is put back.
  transform->SetPosition(place);
  CancelCalls();
  UnlockMovement(true);
  ReleaseFromPlayingEvents();
  StopAutomovement();
  ResetGravity();
  EnablePhysics();
  ResetVelocity();
  // UnlockMovement restores this only if its own flag was set, so it is done here for the other
  // cases.
  rigidBody2D->freeze = rotationOnly;
  SetFlip(false);
  SetMovementState(CharacterMovementState::Idle);
  characterAnimator->SetTrigger(YsraAnimator::toIdle);
}

}  // namespace VesperinYsra
