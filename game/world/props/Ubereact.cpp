/*
 * Starts a chain of scripted actions by its first link, on behalf of a player or a script, and
 * reports the use.
 */
#include "game/world/props/Ubereact.h"

#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/services/achievements/AnalyticsManager.h"

namespace VesperinYsra {

RECORD(Ubereact::UberAction) {
  FIELD(action);
  FIELD(name);
  FIELD(editorOpened);
}

RECORD(Ubereact::UberBlock) {
  FIELD(container);
  FIELD(actions);
  FIELD(name);
  FIELD(description);
  FIELD(waitPrevious);
}

COMPONENT(Ubereact, Interactable) {
  FIELD(interactable);
  FIELD(sequenceBlocks);
  OPERATION(StartUbereactSequence);
}

void Ubereact::StartActivation(Ref<PlayerBehaviour> caller) {
  if (!isTrigger && caller) {
    const Vector3 position = caller->transform->Position();
    AnalyticsManager::SendHeatmapEvent("Interacted", position.x, position.y, float(Time::Now()));
  }
  // The order matters: the actions find a one-shot already deactivated, and completion is reported
  // after they were started.
  if (oneShot) Deactivate();
  StartUbereactSequence();
  if (setCompletedOnInteraction) ActionCompleted();
}

void Ubereact::StartUbereactSequence() {
  // front() of an empty vector is undefined, hence both checks. If the first action is missing,
  // later ones are not tried.
  if (sequenceBlocks.empty() || sequenceBlocks.front().actions.empty()) return;
  if (const Ref<EventAction> first = sequenceBlocks.front().actions.front().action)
    ActivateAllGameActions(first);
}

}  // namespace VesperinYsra
