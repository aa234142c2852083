/*
 * Decides when her wings are open and draws them on her back. Owning them, being allowed them, a
 * full Zuvi and the player's input are separate conditions, which WingsActivated joins. OnFrame
 * hands that answer to her own animator, and OnLateFrame drives the animator of the pair, where a
 * flight once begun outlasts the button. The on-screen toggle is flipped in OnFrame and falls back
 * when the Zuvi has run empty.
 */
#include "game/player/Wings.h"

#include "engine/animation/Animator.h"
#include "engine/animation/AnimatorNeeds.h"
#include "engine/animation/Figure.h"
#include "engine/object/TypeTable.h"
#include "game/common/InputNames.h"
#include "game/common/YsraAnimator.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/services/sound/SoundManager.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(Wings, Component) {
  FIELD(hasWings);
  FIELD(graphics);
  OPERATION(GiveWings);
  OPERATION(TakeWings);
  STATE(WingsEnabled);
  STATE(WingsActivated);
}

namespace {

using MovementState = Character::CharacterMovementState;

const AnimatorName wingsMode = YsraAnimator::Parameter("WingsMode");
AnimatorNeeds<Wings> pair(&Wings::graphics);
// The same name as wingsMode, but on the animator of the pair and not on hers.
const AnimatorName areOpen = pair.Parameter("WingsMode");
const AnimatorName inAir = pair.Parameter("InAir");
constexpr float upHerBack = 0.5f;  ///< where they are fastened, from her waist to her neck

}  // namespace

void Wings::OnCreated() {
  // There must be a PlayerBehaviour to find, because player is used without a test from here on.
  player = GetComponentInParent<PlayerBehaviour>();
  if (player->isClone) {
    // Cleared before EnableWings runs, which then leaves a clone's wings disabled.
    hasWings = false;
    object->SetActive(false);
  }
  EnableWings();
}

// --- Having them

void Wings::EnableWings() {
  if (hasWings) wingsEnabled = true;
}

// Takes away the permission but leaves hasWings, so EnableWings can bring them back. After
// TakeWings it cannot, until GiveWings.
void Wings::DisableWings() {
  if (hasWings) wingsEnabled = false;
}

void Wings::GiveWings() { hasWings = wingsEnabled = true; }

void Wings::TakeWings() { hasWings = wingsEnabled = false; }

// Asked to activate while she neither stands nor is on side stairs, it goes to Standby. Other
// states are taken as they are.
void Wings::SetState(WingsState newState) {
  const bool stands =
      player->currentState == player->groundState || player->movementState == MovementState::OnSideStairs;
  state = newState == WingsState::Activating && !stands ? WingsState::Standby : newState;
}

// --- Opening them

bool Wings::WingsInputEnabled(InputManager::InputType inputType) const {
  const InputManager* input = InputManager::Instance.Get();
  // On a touch screen the toggle decides and inputType has no part; otherwise the button has to be
  // held.
  return input &&
         (input->IsUsingTouchInput() ? wingsToggledOn : input->GetButton(InputNames::wingsMode, inputType));
}

bool Wings::WingsActivated() const {
  return WingsEnabled() && Zuvi::Instance && Zuvi::Instance->animaAmount == Zuvi::AnimaAmount::Full &&
         WingsInputEnabled(InputManager::InputType::Gameplay) && !player->PlayerLocked() &&
         !player->jumpingState->jumpLocked;
}

void Wings::OnFrame() {
  const InputManager* input = InputManager::Instance.Get();
  // Before the toggle is read, so a tap while time is frozen does not flip it.
  if (GameManager::IsTimeFrozen()) return;
  if (input && input->IsUsingTouchInput() &&
      input->GetButtonUp(InputNames::wingsToggle, InputManager::InputType::Gameplay)) {
    wingsToggledOn = !wingsToggledOn;
    if (SoundManager::Instance) SoundManager::Instance->PlayPlayerEvent("fol_wings_hide");
  }
  player->characterAnimator->SetBool(wingsMode, WingsActivated());
}

void Wings::ListenToZuvi() {
  if (!Zuvi::Instance) return;
  // Both OnEnabled and OnFirstFrame come here, the second for a Zuvi that did not exist at the
  // first. Removing before adding keeps the callback from being registered twice.
  Zuvi::Instance->AnimaTransferComplete.RemoveAll(this);
  Zuvi::Instance->AnimaTransferComplete.Add(this, &Wings::ZuviTransferCompleted);
}

void Wings::OnDisabled() {
  if (Zuvi::Instance) Zuvi::Instance->AnimaTransferComplete.RemoveAll(this);
}

void Wings::ZuviTransferCompleted(Zuvi& zuvi) {
  player->characterAnimator->SetBool(wingsMode, WingsActivated());
  // Otherwise the wings would open by themselves as soon as the Zuvi is full again.
  if (zuvi.animaAmount == Zuvi::AnimaAmount::Empty) wingsToggledOn = false;
}

// --- Showing them

void Wings::OnLateFrame() {
  if (!graphics || GameManager::IsTimeFrozen()) return;
  const MovementState movement = player->movementState;
  const JumpType jump = player->jumpingState->currentJumpType;
  const bool takesOff = movement == MovementState::Jumping &&
                        (jump == JumpType::JumpWingsUp || jump == JumpType::JumpWingsForward);
  // Wider than the test in SetState: looking through the Zuvi counts as standing too.
  const bool stands = player->currentState == player->groundState ||
                      player->currentState == player->zuviState || movement == MovementState::OnSideStairs;
  // A winged jump or a soft fall begins the flight, and plain falling only prolongs it.
  // JumpWingsUp followed by Falling stays true until another movement comes; an ordinary jump
  // followed by Falling stays false.
  areInFlight =
      takesOff || movement == MovementState::SoftFall || (areInFlight && movement == MovementState::Falling);
  const Ref<Figure> figure = player->spriteRenderer.As<Figure>();
  // They are drawn from the side only.
  const bool canBeSeen = figure->IsEnabled() && figure->CurrentPose().view == FigureView::Side;
  // Only a jump that begins with them is carried by them; in any other they would seem to fail her. Where she holds on
  // they are in her way.
  graphics->SetBool(areOpen, canBeSeen && (areInFlight || (WingsActivated() && stands)));
  graphics->SetBool(inAir, canBeSeen && areInFlight);

  // Half way between chest and head: with these at heights 1.2 and 1.6 the pair sits at 1.4. Depth
  // comes from this object, not from the bones.
  const Vector3 back = Lerp(figure->PlaceOf(Bone::Chest), figure->PlaceOf(Bone::Head), upHerBack);
  graphics->transform->SetPosition({back.x, back.y, transform->Position().z});
  graphics->transform->SetLocalScale({figure->CurrentPose().turned ? -1.0f : 1.0f, 1, 1});
}

}  // namespace VesperinYsra
