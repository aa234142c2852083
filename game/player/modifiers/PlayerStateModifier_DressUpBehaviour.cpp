/*
 * Puts an animated costume over the player and limits her to walking while it is worn. Activate
 * creates the costume, subscribes it to her movement and stair events, clips her own figure and
 * starts the routine that listens for gestures; Deactivate undoes each of these. The costume plays
 * its own clips on level ground and copies her figure elsewhere, a choice made anew in each late
 * frame. Gestures and doors set isBlockingMovement, which keeps the movement events and that
 * copying away from the costume until their clip has ended.
 */
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"

#include "engine/animation/AnimatorNeeds.h"
#include "engine/animation/Figure.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/narrative/thoughts/ThoughtText.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/animation/IdleStateBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateZuvi.h"
#include "game/rendering/sorting/DrawWith.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/traversal/stairs/PlayerStateClimbingStairs.h"
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"

namespace VesperinYsra {

namespace {

using Disguise = PlayerStateModifier_DressUpBehaviour;
using MovementState = Character::CharacterMovementState;

constexpr Vector3 costumePlace{0, 0.5f, -0.1f};  ///< below its parent

// The state names below are taken through this object, which is tied to the costume prefab and not
// to the player's own animator.
AnimatorNeeds<Disguise> costume(&Disguise::dressUpCostumePrefab);
const AnimatorName idle = costume.State("Ysra_Disguise_Idle");
const AnimatorName walk = costume.State("Ysra_Disguise_Walk");
const AnimatorName nod = costume.State("Ysra_Disguise_Gesture01");
const AnimatorName shakeHead = costume.State("Ysra_Disguise_Gesture02");
const AnimatorName wave = costume.State("Ysra_Disguise_Gesture03");
const AnimatorName openDoor = costume.State("Ysra_Disguise_OpenDoor");
const AnimatorName stairsBack = costume.State("Ysra_Disguise_Stair_Back");
const AnimatorName stairsFront = costume.State("Ysra_Disguise_Stair_Front");
const AnimatorName stairsBackIdle = costume.State("Ysra_Disguise_Stair_Back_idle");
const AnimatorName stairsFrontIdle = costume.State("Ysra_Disguise_Stair_Front_Idle");

// One row for each event of the side stairs, so that subscribing and unsubscribing run over the
// same list. The two End events lead to the walk.
const std::pair<Event<> PlayerStateOnSideStairs::*, AnimatorName> onSideStairs[] = {
    {&PlayerStateOnSideStairs::StartGoingUp, costume.State("Ysra_Disguise_Stair_Side_Up_Start")},
    {&PlayerStateOnSideStairs::StartGoingDown, costume.State("Ysra_Disguise_Stair_Side_Down_Start")},
    {&PlayerStateOnSideStairs::GoingUp, costume.State("Ysra_Disguise_Stair_Side_Up")},
    {&PlayerStateOnSideStairs::GoingDown, costume.State("Ysra_Disguise_Stair_Side_Down")},
    {&PlayerStateOnSideStairs::IdleUp, costume.State("Ysra_Disguise_Stair_Side_Idle_Up")},
    {&PlayerStateOnSideStairs::IdleDown, costume.State("Ysra_Disguise_Stair_Side_Idle_Down")},
    {&PlayerStateOnSideStairs::StopGoingUp, costume.State("Ysra_Disguise_Stair_Side_Up_Stop")},
    {&PlayerStateOnSideStairs::StopGoingDown, costume.State("Ysra_Disguise_Stair_Side_Down_Stop")},
    {&PlayerStateOnSideStairs::EndGoingUp, walk},
    {&PlayerStateOnSideStairs::EndGoingDown, walk},
};

bool IsPressed(std::string_view action) {
  return InputManager::Instance->GetButtonDown(action, InputManager::InputType::Gameplay);
}

}  // namespace

COMPONENT(PlayerStateModifier_DressUpBehaviour, PlayerStateModifier) {
  FIELD(dressUpCostumeParent);
  FIELD(dressUpCostumePrefab);
  STATE(IsBlockingMovement);
  STATE(GesturesAreBlocked);
}

Disguise::PlayerStateModifier_DressUpBehaviour() = default;
// Defined here because the header only declares Material, and destroying the unique_ptr to it
// needs the complete type.
Disguise::~PlayerStateModifier_DressUpBehaviour() = default;

// --- On and off

void Disguise::Activate() {
  // The costume has to exist before the events are subscribed, as their handlers use it without a
  // check. The listener may run before isActive is set below; it then just waits for the next
  // frame.
  if (isActive) return;
  RestrictMovement(true);
  PutOnCostume();
  player->MovementStateChanged.Add(this, &Disguise::MovementStateChanged);
  FollowStairs(true);
  ClipOwnFigure(true);
  StartRoutine(ListenForGestures());
  HasActivatedTutorial = isActive = true;
}

void Disguise::Deactivate() {
  if (!isActive) return;
  RestrictMovement(false);
  player->MovementStateChanged.RemoveAll(this);
  FollowStairs(false);
  Destroy(Ref<SceneObject>(dressUpCostumeInstance->object));
  ClipOwnFigure(false);
  // This may cut off a gesture or a door halfway. PlayOnCostume then never reaches the line that
  // clears isBlockingMovement, so it is cleared by hand below, and the gesture's event is not
  // raised.
  StopAllRoutines();
  isBlockingMovement = isActive = false;
}

void Disguise::RestrictMovement(bool on) {
  player->zuviState->zuviStatus =
      on ? PlayerStateZuvi::ZuviStatus::Locked : PlayerStateZuvi::ZuviStatus::Normal;
  AllowJumping(!on);
  player->groundState->SetCanRun(!on);
  player->groundState->canSprint = player->groundState->lookAnimationEnabled = !on;
  // The idle scheme is kept by name and removed while the disguise is on. Without an idle
  // behaviour the limits above still apply.
  const Ref<IdleStateBehaviour> habits = player->characterAnimator->GetBehaviour<IdleStateBehaviour>();
  if (!habits) return;
  habits->CanTriggerInteractionIdle = !on;
  if (on) {
    originalIdleStateBehaviour = habits->GetCurrentIdleSchemeName();
    habits->RemoveCurrentIdleScheme();
  } else {
    habits->ChangeCurrentIdleScheme(originalIdleStateBehaviour);
  }
}

// --- The costume

void Disguise::PutOnCostume() {
  dressUpCostumeInstance = CopyOf(*dressUpCostumePrefab, dressUpCostumeParent.Get());
  dressUpCostumeInstance->transform->SetLocalScale({1, 1, 1});  // it turns with her
  dressUpCostumeInstance->transform->SetLocalPosition(costumePlace);
  // The event reports changes only, so the new costume is brought by hand to the walk or idle she
  // is already in.
  MovementStateChanged(*player);
}

void Disguise::ClipOwnFigure(bool clipped) {
  const Ref<Figure> figure = player->spriteRenderer.As<Figure>();
  if (!figure) return;
  if (!clipped) {
    figure->material = ownMaterial;
    figure->rim = ownRim;
    return;
  }
  // Her material and rim are kept for the way back, and a null material is kept as null, although
  // the clone is then made from the default one. The figure gets a plain pointer to the clone,
  // which clippedMaterial owns, so her own material must be back in place before the clone is
  // replaced or destroyed.
  ownMaterial = figure->material;
  ownRim = std::exchange(figure->rim, nullptr);
  clippedMaterial = (ownMaterial ? *ownMaterial : Material::Default()).Clone();
  clippedMaterial->SetKeyword("GF_Clip", true);
  figure->material = clippedMaterial.get();
}

void Disguise::MovementStateChanged(Character&) {
  // A gesture or a door would otherwise be cut short by walk or idle. Movement states other than
  // these two start nothing here.
  if (isBlockingMovement) return;
  if (player->movementState == MovementState::Walking) dressUpCostumeInstance->Play(walk);
  if (player->movementState == MovementState::Idle) dressUpCostumeInstance->Play(idle);
}

void Disguise::FollowStairs(bool follows) {
  // One helper both adds and removes, so that an event added to this list is also released on the
  // way out. RemoveAll drops every handler this object has on the event.
  const auto follow = [&](Event<>& event, auto play) {
    follows ? void(event.Add(this, play)) : event.RemoveAll(this);
  };
  PlayerStateClimbingStairs& stairs = *player->climbingStairsState;
  follow(stairs.StartGoingUp, [this] { dressUpCostumeInstance->Play(stairsBack); });
  follow(stairs.StartGoingDown, [this] { dressUpCostumeInstance->Play(stairsFront); });
  // The direction is read when the event arrives, not when the handler is added.
  follow(stairs.StartIdle, [this] {
    dressUpCostumeInstance->Play(player->climbingStairsState->goingUp ? stairsBackIdle : stairsFrontIdle);
  });
  for (const auto& row : onSideStairs) {
    follow((*player->onSideStairsState).*row.first,
           [this, state = row.second] { dressUpCostumeInstance->Play(state, 0, 0.0f); });
  }
}

void Disguise::OnLateFrame() {
  if (!dressUpCostumeInstance) return;
  const Ref<Figure> own = player->spriteRenderer.As<Figure>();
  const Ref<Figure> worn = dressUpCostumeInstance->GetComponent<Figure>();
  if (!own || !worn) return;
  worn->SetEnabled(own->IsEnabled());
  DrawWith(*worn, *own);
  // Only her own clips know where the steps of a stair, or the handle of a door, are.
  const MovementState state = player->movementState;
  const bool isOnLevelGround = state == MovementState::Idle || state == MovementState::Walking;
  // Standing or walking without a turn, the costume keeps its own clip; on a stair or during a
  // turn it takes over her figure. While isBlockingMovement is set it keeps its own clip in any
  // state.
  if (!isBlockingMovement && (!isOnLevelGround || player->Flip())) worn->StandLike(*own);
}

// The caller sets isBlockingMovement first; this routine clears it at the end.
Routine Disguise::PlayOnCostume(AnimatorName state) {
  dressUpCostumeInstance->Play(state, 0.0f);
  // The length is read after this wait, so that it belongs to the state just started and not to
  // the one before.
  co_await EndOfFrame();
  co_await Seconds(dressUpCostumeInstance->GetState().length);
  // Cleared before the call below, which would return at once otherwise and leave the costume in
  // its last pose.
  isBlockingMovement = false;
  MovementStateChanged(*player);
}

// --- Gestures and doors

bool Disguise::GesturesAreBlocked() const {
  // IsPermitted lifts just the lock of a playing event; movementLocked and the other conditions
  // block regardless. The overlay and the game manager may be absent, and then block nothing.
  const MovementState state = player->movementState;
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  const GameManager* game = GameManager::Instance.Get();
  // A gesture makes her stand, which would take her off a ladder, a bridge or the like.
  return state == MovementState::MovementTransition || player->currentState.As<TraversalState>() ||
         state == MovementState::OnSideStairs || player->movementLocked || player->AutoMovement() ||
         (player->playingEventMovementLocked && !IsPermitted) ||
         (overlay && overlay->thoughtText && overlay->thoughtText->displayingThought) ||
         (game && game->InPauseMenu) || GameManager::InDiary() || !HasActivatedTutorial;
}

// Each gesture is awaited, so this loop reads no button until it has ended. The interact button
// nods only where she touches nothing to interact with.
Routine Disguise::ListenForGestures() {
  for (;; co_await NextFrame()) {
    if (!isActive || GesturesAreBlocked()) continue;
    if (IsPressed(InputNames::interact) && !player->TouchingInteractable())
      co_await PlayGesture(nod, &YesAction);
    if (IsPressed(InputNames::zuvi)) co_await PlayGesture(shakeHead, &NoAction);
    if (IsPressed(InputNames::jump)) co_await PlayGesture(wave, &WaveAction);
  }
}

Routine Disguise::PlayGesture(AnimatorName state, Event<>* notification) {
  // Set before the change to Idle, so that MovementStateChanged does not start the idle clip on
  // the costume.
  isBlockingMovement = true;
  player->SetMovementState(MovementState::Idle);
  // No movement state acts meanwhile, so none would stop her.
  if (player->grounded) player->ResetVelocity();
  co_await PlayOnCostume(state);
  (*notification)();
}

void Disguise::GoThroughFrontDoor() {
  if (isActive) StartRoutine(OpenDoor());
}

Routine Disguise::OpenDoor() {
  // Set before the wait, so that walking or stopping during her turn starts no clip on the
  // costume. PlayOnCostume lifts it after the door clip.
  isBlockingMovement = true;
  co_await Until([this] { return !player->Flip(); });
  co_await PlayOnCostume(openDoor);
}

}  // namespace VesperinYsra
