/*
 * Lets animations act on her and on the Zuvi when their states begin or end: they switch
 * interaction off and on, hold back or release the flow of anima, or write to the log. The
 * interaction behaviours look for the player beside their animator, while the anima pair goes
 * through PlayerBehaviour::Instance.
 */
#include "game/player/animation/PlayerStateBehaviours.h"

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "game/player/PlayerBehaviour.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

RECORD(DisablePlayerInteractionBehaviour, StateBehaviour) {}
RECORD(EnablePlayerInteractionBehaviour, StateBehaviour) {}
RECORD(StateMachinePauseAnimaTransfer, StateBehaviour) {}
RECORD(StateMachineResumeAnimaTransfer, StateBehaviour) {}
RECORD(PlayAnimationBehaviour, StateBehaviour) {
  FIELD(animationName);
  FIELD(initialAnimation);
  FIELD(transitionAnimations);
}
RECORD(ClimbingStatePullUpBehaviour, StateBehaviour) {}
RECORD(StopWingModeBehaviour, StateBehaviour) {}
RECORD(EndSideStairMovementBehaviour, StateBehaviour) {}

// Leaving the state sets both to true, whatever they were when it began. Having no player or no
// Zuvi is allowed for.
void DisablePlayerInteractionBehaviour::Allow(bool on) {
  const Ref<PlayerBehaviour> player = animator->GetComponent<PlayerBehaviour>();
  if (!player) return;
  player->canInteract = on;
  if (player->zuvi) player->zuvi->active = on;
}

// Restores canInteract alone; the Zuvi's active flag is left as it is.
void EnablePlayerInteractionBehaviour::OnStateEnter(const AnimatorState&) {
  if (const Ref<PlayerBehaviour> player = animator->GetComponent<PlayerBehaviour>())
    player->canInteract = true;
}

// The pause outlasts this state and ends when a state with StateMachineResumeAnimaTransfer begins.
// The player instance and her Zuvi must exist.
void StateMachinePauseAnimaTransfer::OnStateEnter(const AnimatorState&) {
  const Ref<Zuvi> zuvi = PlayerBehaviour::Instance->zuvi;
  zuvi->pauseTransfer = true;
  zuvi->StopAnimaParticleShooter();
}

void StateMachineResumeAnimaTransfer::OnStateEnter(const AnimatorState&) {
  PlayerBehaviour::Instance->zuvi->pauseTransfer = false;
}

void PlayAnimationBehaviour::OnStateEnter(const AnimatorState&) {
  Log::Info("Entered state: " + animationName, animator);
}
void PlayAnimationBehaviour::OnStateExit(const AnimatorState&) {
  Log::Info("Exit state: " + animationName, animator);
}

}  // namespace VesperinYsra
