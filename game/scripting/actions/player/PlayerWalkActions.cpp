#include "game/scripting/actions/player/PlayerWalkActions.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/common/YsraAnimator.h"
#include "game/npc/characters/BaseNPC.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(EventAction_MoveCharacterToPosition, EventAction) {
  FIELD(canRun);
  FIELD(minWalkDistanceToTarget);
  FIELD(onStartTriggerIdle);
  FIELD(lookLeft);
  FIELD(showVignette);
  FIELD(localTargetPosition);
}

COMPONENT(EventAction_MovePlayerToNPC, EventAction) {
  FIELD(npc);
  FIELD(side);
}

static const ContentRule<EventAction_MovePlayerToNPC> needsPerson([](const EventAction_MovePlayerToNPC& self,
                                                                     ContentReport& report) {
  if (!self.npc) report.Add("it needs the person that she walks to", "npc");
});

Routine EventAction_MoveCharacterToPosition::Walk() {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  if (onStartTriggerIdle) player->characterAnimator->SetTrigger(YsraAnimator::toIdle);
  if (showVignette && GraphicsManager::Instance) GraphicsManager::Instance->ShowVignette(false);
  const WalkManner manner{.canRun = canRun, .walkThreshold = minWalkDistanceToTarget};
  isWalking = true;
  if (co_await player->WalkTo(GetWorldTargetPosition(), manner)) {
    OnTargetReached(*player);
  } else {
    BreakOff();
  }
}

void EventAction_MoveCharacterToPosition::OnTargetReached(Character& character) {
  if (character.facingRight == lookLeft) character.FlipCharacter();
  HideVignette();  // before what follows, which may show its own
  ActionCompleted();
}

void EventAction_MoveCharacterToPosition::BreakOff() {
  if (!isWalking) return;
  HideVignette();
  GiveUp();
}

void EventAction_MoveCharacterToPosition::HideVignette() {
  isWalking = false;
  if (showVignette && GraphicsManager::Instance) GraphicsManager::Instance->HideVignette(false);
}

void EventAction_MoveCharacterToPosition::CancelEventAction() {
  BreakOff();
  EventAction::CancelEventAction();
}

void EventAction_MoveCharacterToPosition::OnDeactivated() {
  EventAction::OnDeactivated();
  BreakOff();
}

Routine EventAction_MovePlayerToNPC::Walk() {
  if (EndsWithout(npc)) co_return;
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  const Vector3 offset = side == Side::Right ? npc->rightInteractionPoint : npc->leftInteractionPoint;
  if (co_await player->WalkTo(npc->transform->Position() + offset)) {
    HandleArrivedAtTarget(*player);
  } else {
    GiveUp();
  }
}

void EventAction_MovePlayerToNPC::HandleArrivedAtTarget(Character& character) {
  if (character.facingRight == (side == Side::Right)) character.FlipCharacter();
  ActionCompleted();
}

}  // namespace VesperinYsra
