// What the level checker asks of chains of actions: nothing waits for what never completes.

#include <tuple>

#include "engine/scene/ContentCheck.h"
#include "game/scripting/EventAction.h"
#include "game/scripting/EventActionChainTrigger.h"
#include "game/scripting/actions/camera/CameraActions.h"
#include "game/scripting/actions/flow/FlowActions.h"
#include "game/scripting/actions/machines/ElevatorActions.h"
#include "game/scripting/actions/machines/MoverActions.h"
#include "game/scripting/actions/motion/PathActions.h"
#include "game/scripting/actions/motion/PlacementActions.h"
#include "game/scripting/actions/motion/TransformActions.h"
#include "game/scripting/actions/npc/NPCActions.h"
#include "game/scripting/actions/objects/ObjectActions.h"
#include "game/scripting/actions/story/DialogueActions.h"
#include "game/scripting/actions/zuvi/AnimaActions.h"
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

/// The action fails when it starts without this reference.
template <auto reference>
struct Needs;
template <class Action, class Target, Ref<Target> Action::*reference>
struct Needs<reference> : ContentRule<Action> {
  Needs()
      : ContentRule<Action>([](const Action& self, ContentReport& report) {
          self.type->EachField([&](const Field& field) {
            if (field.In(&self) == &(self.*reference)) report.Need(field.name);
          });
        }) {}
};

static const std::tuple<
    Needs<&EventAction_BlockUnblockControllableIndex::controllable>,
    Needs<&EventAction_CancelEventAction::eventActionToCancel>,
    Needs<&EventAction_ChangePanoramaCamera::panoramaCamera>, Needs<&EventAction_ChangeZuviTargetState::npc>,
    Needs<&EventAction_DisableEnableColliderCollision::colliders2>,
    Needs<&EventAction_ExitInteractionCamera::interactionCamera>,
    Needs<&EventAction_FaceDirection::character>, Needs<&EventAction_FlipNPC::npc>,
    Needs<&EventAction_GridObjectController::gridObject>, Needs<&EventAction_MoveElevator::elevator>,
    Needs<&EventAction_RotateObject::kinematicObject>,
    Needs<&EventAction_SetDialogueStartingPoint::dialogueArea>,
    Needs<&EventAction_StopDialogue::dialogObject>>
    neededReferences;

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
