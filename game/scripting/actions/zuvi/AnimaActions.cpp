/*
 * Lets scripts send out anima particles, set what a person offers the Zuvi, and steer the flow in
 * pipes. The particles take time and run as a routine, which a new activation restarts; the other
 * two act at once.
 */
#include "game/scripting/actions/zuvi/AnimaActions.h"

#include "engine/object/TypeTable.h"
#include "game/circuits/elements/AnimaPipe.h"
#include "game/npc/characters/StaticNPC.h"
#include "game/zuvi/effects/AnimaParticle.h"

namespace VesperinYsra {

COMPONENT(EventAction_ShootAnimaParticles, EventAction) {
  FIELD(particleTemplate);
  FIELD(source);
  FIELD(target);
  FIELD(sortingLayerName);
  FIELD(sortingOrder);
  FIELD(particleFlyTime);
  FIELD(particleShootInterval);
  FIELD(particleShootDuration);
}

COMPONENT(EventAction_ChangeZuviTargetState, EventAction) {
  FIELD(npc);
  FIELD(newState);
}

COMPONENT(EventAction_PipeController, EventAction) {
  FIELD(pipeAction);
  FIELD(animaPipe);
  FIELD(flowSpeed);
}

Routine EventAction_ShootAnimaParticles::ShootAnimaParticles() {
  // Counts intervals, not measured time. With an interval of 0.5 and a duration of 2, particles
  // leave at 0, 0.5, 1 and 1.5, and the action is done at 2. The interval must be above zero for
  // the loop to end. While source or target is missing, the count goes on without shots.
  for (float elapsed = 0; elapsed < particleShootDuration; elapsed += particleShootInterval) {
    if (source && target) ShootOneAnimaParticle();  // both may be destroyed meanwhile
    co_await Seconds(particleShootInterval);
  }
  ActionCompleted();
}

void EventAction_ShootAnimaParticles::ShootOneAnimaParticle() {
  SceneObject& particle = Copy(*particleTemplate, source->Position());
  SortRenderers(particle, sortingLayerName.empty() ? "Default" : sortingLayerName, sortingOrder + 1);
  particle.GetComponent<AnimaParticle>()->StartFlying(*source, *target, particleFlyTime);
}

void EventAction_ChangeZuviTargetState::ActivationTime() {
  npc->zuviTargetState = newState;
  ActionCompleted();
}

void EventAction_PipeController::ActivationTime() {
  if (!animaPipe) return;
  switch (pipeAction) {
    case PipeAction::Emptying:
      return animaPipe->StartEmptyingPipeSystem(flowSpeed);
    case PipeAction::Filling:
      return animaPipe->StartFillingPipeSystem(flowSpeed);
    case PipeAction::StopFlow:
      return animaPipe->StopPipeSystem();
  }
}

}  // namespace VesperinYsra
