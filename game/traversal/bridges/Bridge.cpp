/*
 * Walks the player to whichever end trigger she used, then passes both end positions, the
 * direction and the speed to her on-bridge state. While she walks, that state reports her progress
 * to TriggerActions, which feeds the depth reverb and fires the step-up or step-down actions as
 * she passes triggerPercentage. OnFirstFrame has to come before a walk, because it measures the
 * ends and finds the reverb. StartWalk also needs activatingPlayer: EndUsed sets it, while
 * ArrivedAtFront and ArrivedAtBack expect it to be there.
 */
#include "game/traversal/bridges/Bridge.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/edges/EdgeSnapper.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/scripting/EventAction.h"
#include "game/services/sound/AudioProperties.h"
#include "game/services/sound/SoundReverbZone.h"
#include "game/traversal/Markers.h"
#include "game/traversal/bridges/PlayerStateOnBridge.h"
#include "game/traversal/stairs/VerticalStairs.h"

namespace VesperinYsra {

COMPONENT(Bridge, Component) {
  FIELD(frontTrigger);
  FIELD(backTrigger);
  FIELD(bridgeMovementSpeed);
  FIELD(cameraFollowSpeedX);
  FIELD(cameraFollowSpeedY);
  FIELD(cameraFollowSpeedZ);
  FIELD(actionsOnReachedBack);
  FIELD(actionsOnReachedFront);
  FIELD(triggerPercentage);
  FIELD(actionsOnStepUp);
  FIELD(actionsOnStepDown);
  FIELD(frontTriggerEdgeSnapper);
  FIELD(backTriggerEdgeSnapper);
  FIELD(frontConnectedStairs);
  FIELD(backConnectedStairs);
}

static const ContentRule<Bridge> complete([](const Bridge& self, ContentReport& report) {
  if (!self.frontTrigger || !self.backTrigger) report.Add("a bridge needs its frontTrigger and backTrigger");
  if (!self.GetComponent<DepthReverb>()) report.Add("a bridge needs a DepthReverb beside it");
});

void Bridge::OnFirstFrame() {
  frontTrigger->InteractableTriggered.Add(this, &Bridge::EndUsed);
  backTrigger->InteractableTriggered.Add(this, &Bridge::EndUsed);
  frontPosition = Markers::FloorAt(*frontTrigger);
  backPosition = Markers::FloorAt(*backTrigger);
  depthReverb = GetComponent<DepthReverb>();
  // Needs both end positions, so it comes after they are measured.
  depthReverb->CalculateStartingValue(frontPosition, backPosition);
}

// --- Getting on

void Bridge::EndUsed(Interactable& trigger) {
  const bool back = &trigger == backTrigger.Get();
  const Ref<PlayerBehaviour> player = trigger.activatingPlayer;
  if (back && player->currentState != player->groundState) return;
  if (!Markers::StandsAt(*player, trigger, back ? *frontTrigger : *backTrigger)) return;
  activatingPlayer = player;
  StartRoutine(WalkToEnd(trigger.transform->Position(), back));
  // A clone walks the bridge too, but the flags stay untouched, as her state does not call
  // TriggerActions for a clone.
  if (player->isClone) return;
  // Only the actions of the direction in which she sets out are due.
  triggeredActionsOnUp = back;
  triggeredActionOnDown = !back;
}

Routine Bridge::WalkToEnd(Vector3 place, bool back) {
  // Starting at the back means facing the front, so `back` serves as `facingFront`. If the walk to
  // the end fails, no bridge walk begins.
  if (co_await activatingPlayer->WalkTo(place)) StartWalk(back);
}

void Bridge::StartWalk(bool facingFront) {
  activatingPlayer->onBridgeState->StartWalkingOnBridge(frontPosition, backPosition, facingFront, this,
                                                        bridgeMovementSpeed);
  depthReverb->EnableInterpolation();
}

// --- On the way

void Bridge::TriggerActions(bool facingFront, float currentPercentage) {
  if (!Near(currentPercentage, lastPositionPercentage)) {
    lastPositionPercentage = currentPercentage;
    depthReverb->UpdateAuxSends(*activatingPlayer->GetAudioProperties(), currentPercentage / 100);
  }
  // With a trigger at 50, a walk from the front fires the step-up actions at 51, which blocks them
  // and arms the step-down ones. Those fire if she turns and gets to 49. Exactly 50 fires neither.
  const bool isDue = facingFront ? !triggeredActionOnDown && currentPercentage < triggerPercentage
                                 : !triggeredActionsOnUp && currentPercentage > triggerPercentage;
  if (!isDue) return;
  triggeredActionsOnUp = !facingFront;
  triggeredActionOnDown = facingFront;
  GameAction::ActivateAllGameActions(facingFront ? actionsOnStepDown : actionsOnStepUp);
}

// Also runs when the bridge is disabled, perhaps before anyone has walked on it, hence the tests.
// The -1 lies outside 0 to 100, so the first report of the next walk reaches the reverb.
void Bridge::StoppedWalkingOnBridge() {
  lastPositionPercentage = -1;
  if (depthReverb && activatingPlayer)
    depthReverb->DisableInterpolation(*activatingPlayer->GetAudioProperties());
}

void Bridge::ActivateFrontActions() { GameAction::ActivateAllGameActions(actionsOnReachedFront); }

void Bridge::ActivateBackActions() { GameAction::ActivateAllGameActions(actionsOnReachedBack); }

}  // namespace VesperinYsra
