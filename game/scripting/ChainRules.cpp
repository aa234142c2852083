// What the level checker asks of chains of actions: nothing waits for what never completes.

#include <map>
#include <string_view>

#include "engine/scene/ContentCheck.h"
#include "game/scripting/EventAction.h"
#include "game/scripting/EventActionChainTrigger.h"
#include "game/scripting/actions/flow/FlowActions.h"
#include "game/scripting/actions/motion/PathActions.h"
#include "game/scripting/progression/GameState.h"
#include "game/scripting/progression/ProgressionEvent.h"

namespace VesperinYsra {

static std::string NeverCompletes(const ProgressionEventObject& action) {
  const bool couldBeSet = dynamic_cast<const Interactable*>(&action);
  return std::string("never completes") + (couldBeSet ? " without setCompletedOnInteraction=true" : "");
}

static void CheckAwaited(const Ref<ProgressionEventObject>& action, ContentReport& report,
                         const char* field) {
  if (!action || action->EverCompletes()) return;
  report.Add("it waits for the " + action->type->name + " of /" + action->object->Path() + ", which " +
                 NeverCompletes(*action),
             field);
}

/// References without which an action fails when it starts; none of them is used with usePlayer=true.
static const std::map<std::string_view, const char*> neededReferences{
    {"EventAction_BlockUnblockControllableIndex", "controllable"},
    {"EventAction_CancelEventAction", "eventActionToCancel"},
    {"EventAction_ChangePanoramaCamera", "panoramaCamera"},
    {"EventAction_ChangeZuviTargetState", "npc"},
    {"EventAction_DisableEnableColliderCollision", "colliders2"},
    {"EventAction_ExitInteractionCamera", "interactionCamera"},
    {"EventAction_FaceDirection", "character"},
    {"EventAction_FlipNPC", "npc"},
    {"EventAction_GridObjectController", "gridObject"},
    {"EventAction_MoveElevator", "elevator"},
    {"EventAction_ResetAnimatorTriggers", "animator"},
    {"EventAction_RotateObject", "kinematicObject"},
    {"EventAction_SetDialogueStartingPoint", "dialogueArea"},
    {"EventAction_StopDialogue", "dialogObject"},
};

static const ContentRule<EventAction> hasWhatItWorksOn([](const EventAction& self, ContentReport& report) {
  const auto needed = neededReferences.find(self.type->name);
  const Field* forPlayer = self.type->FindField("usePlayer");
  const bool worksOnPlayer = forPlayer && forPlayer->type->GetInteger(forPlayer->In(&self));
  if (needed != neededReferences.end() && !worksOnPlayer) report.Need(needed->second);
});

static const ContentRule<GameAction> followersStart([](const GameAction& self, ContentReport& report) {
  const bool hasFollowers = !self.activateWhenCompleted.empty() || !self.gameStatesOnComplete.empty() ||
                            !self.gameConditionsOnComplete.empty() || !self.keyValueSettersOnComplete.empty();
  if (hasFollowers && !self.EverCompletes())
    report.Add("what follows it never starts: it " + NeverCompletes(self), "activateWhenCompleted");
});

static const ContentRule<EventActionChainTrigger> chainEnds([](const EventActionChainTrigger& self,
                                                               ContentReport& report) {
  CheckAwaited(self.lastEventActionInChain, report, "lastEventActionInChain");
  const EventAction* last = self.lastEventActionInChain.Get();
  if (last && last->oneShot && !self.oneShot)
    report.Add("from its second use on it is never busy, and never completes: its last action is oneShot",
               "lastEventActionInChain");
});

static const ContentRule<GameFlow::GameState> stateEnds([](const GameFlow::GameState& self,
                                                           ContentReport& report) {
  CheckAwaited(self.completingGameAction, report, "completingGameAction");
});

static const ContentRule<EventAction_ActionOrderListener> orderEnds(
    [](const EventAction_ActionOrderListener& self, ContentReport& report) {
      for (const auto& action : self.actionsToActivateInOrder)
        CheckAwaited(action, report, "actionsToActivateInOrder");
    });

static const ContentRule<EventAction_WaypointSystem> holdsEnd([](const EventAction_WaypointSystem& self,
                                                                 ContentReport& report) {
  for (const auto& waypoint : self.waypoints) {
    if (waypoint.wait) CheckAwaited(waypoint.waitUntilCompleted, report, "waypoints");
  }
});

static const ContentRule<ProgressionEvent> stepEnds([](const ProgressionEvent& self, ContentReport& report) {
  for (const auto& action : self.needsToBeCompletedGA) CheckAwaited(action, report, "needsToBeCompletedGA");
});

}  // namespace VesperinYsra
