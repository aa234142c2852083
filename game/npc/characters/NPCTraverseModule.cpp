/*
 * Lists the fields of the traverse modules and of their older forms for the type table, where a
 * derived type names just what it adds to its base; the one thing that runs here is an event
 * module setting off its actions.
 */
#include "game/npc/characters/NPCTraverseModule.h"

#include "game/npc/characters/GridNPC.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(NPCTraverseModule, Component) {
  FIELD(title);
  FIELD(type);
  FIELD(speed);
  FIELD(curve);
  FIELD(anticipationHash);
  FIELD(anticipationTime);
  FIELD(anticipationFixedTime);
  FIELD(traversalHash);
  FIELD(followThroughHash);
  FIELD(followThroughTime);
  FIELD(followThroughFixedTime);
  FIELD(waitAnimation);
  FIELD(pivotOffset);
  FIELD(followThroughModule);
}

RECORD(NPCTraverseEntry) {
  FIELD(point);
  FIELD(animationHash);
  FIELD(animationName);
}

RECORD(NPCEventModule) {
  FIELD(point);
  FIELD(actions);
}

COMPONENT(TraversalModule, Component) {
  FIELD(parent);
  FIELD(title);
  FIELD(speed);
  FIELD(curve);
  FIELD(traversalHash);
}

COMPONENT(LinearTranslateModule, TraversalModule) {}

COMPONENT(CurveTranslateModule, TraversalModule) {
  FIELD(anticipationHash);
  FIELD(anticipationTime);
  FIELD(followThroughHash);
  FIELD(followThroughTime);
}

// Goes through the actions in list order and passes over empty entries, so that a gap does not
// stop the later ones.
void NPCEventModule::TriggerActions() const {
  for (const Ref<EventAction>& action : actions) {
    if (action) action->Activate();
  }
}

}  // namespace VesperinYsra
