// What the level checker asks of chains of actions: nothing waits for what never completes.

#include <tuple>

#include "engine/scene/ContentCheck.h"
#include "game/scripting/EventAction.h"
#include "game/scripting/EventActionChainTrigger.h"
#include "game/scripting/actions/animation/FollowingAnimationActions.h"
#include "game/scripting/actions/camera/CameraActions.h"
#include "game/scripting/actions/camera/CameraSequenceActions.h"
#include "game/scripting/actions/effects/ParticleActions.h"
#include "game/scripting/actions/flow/FlowActions.h"
#include "game/scripting/actions/machines/CircuitActions.h"
#include "game/scripting/actions/machines/ElevatorActions.h"
#include "game/scripting/actions/machines/MoverActions.h"
#include "game/scripting/actions/machines/ValueComparer.h"
#include "game/scripting/actions/motion/PathActions.h"
#include "game/scripting/actions/motion/PlacementActions.h"
#include "game/scripting/actions/motion/TransformActions.h"
#include "game/scripting/actions/npc/NPCActions.h"
#include "game/scripting/actions/objects/ObjectActions.h"
#include "game/scripting/actions/story/DialogueActions.h"
#include "game/scripting/actions/zuvi/AnimaActions.h"
#include "game/scripting/keys/KeySelection.h"
#include "game/scripting/keys/KeyValues.h"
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

/// The action fails when it starts without this field, or does nothing.
template <auto member>
struct Needs;
template <class Action, class Value, Value Action::*member>
struct Needs<member> : ContentRule<Action> {
  Needs()
      : ContentRule<Action>([](const Action& self, ContentReport& report) {
          self.type->EachField([&](const Field& field) {
            if (field.In(&self) == &(self.*member)) report.Need(field.name);
          });
        }) {}
};

static const std::tuple<
    Needs<&EventAction_ActivateDeactivateConnectedObject::controllableObjects>,
    Needs<&EventAction_BlockUnblockControllableIndex::controllable>,
    Needs<&EventAction_CameraZoneWaypointSystem::cameraZoneWaypoints>,
    Needs<&EventAction_CancelEventAction::eventActionToCancel>,
    Needs<&EventAction_ChangePanoramaCamera::panoramaCamera>, Needs<&EventAction_ChangeTransform::target>,
    Needs<&EventAction_ChangeZuviTargetState::npc>,
    Needs<&GameFlow::EventAction_CheckKeyValue::keyValueChecker>,
    Needs<&EventAction_Circuit_PowerOnOffCircuitElement::circuitElementPort>,
    Needs<&EventAction_Circuit_TurnDiverter::diverter>,
    Needs<&EventAction_ControllableMoveToPosition::controllableObject>,
    Needs<&EventAction_DeactivateNormalizedAnimationPairs::normalizedAnimationPairs>,
    Needs<&EventAction_DisableEnableColliderCollision::colliders2>,
    Needs<&EventAction_EnableDisableObjects::objects>,
    Needs<&EventAction_ExitInteractionCamera::interactionCamera>,
    Needs<&EventAction_FaceDirection::character>, Needs<&EventAction_FlipNPC::npc>,
    Needs<&EventAction_GridObjectController::gridObject>, Needs<&EventAction_InstantiateObject::obj>,
    Needs<&EventAction_ManipulateValueComparer::valueComparerManager>,
    Needs<&EventAction_MoveCameraToPosition::newPosition>, Needs<&EventAction_MoveElevator::elevator>,
    Needs<&EventAction_NPCStateChange::npc>, Needs<&EventAction_NPCStateChange::probabilityStates>,
    Needs<&EventAction_ParabolicJump::animator>,
    Needs<&EventAction_ParticleColorOverLifetime::particleSystem>,
    Needs<&EventAction_ParticleMain::particleSystem>, Needs<&EventAction_RotateObject::kinematicObject>,
    Needs<&GameFlow::EventAction_SelectKeyValue::keyValues>,
    Needs<&EventAction_SetDialogueStartingPoint::dialogueArea>,
    Needs<&GameFlow::EventAction_SetKeyValue::keyValueSetter>, Needs<&EventAction_StopDialogue::dialogObject>,
    Needs<&EventAction_ValueComparerPhaseShift::valueComparerManager>>
    neededFields;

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
  const bool waitsForNothing = self.needsToBeCompletedGA.empty() && self.needsToBeCompletedBranches.empty();
  if (waitsForNothing && self.nextProgressionEvent)
    report.Add("the next step never begins: this one needs its needsToBeCompletedGA", "nextProgressionEvent");
});

}  // namespace VesperinYsra
