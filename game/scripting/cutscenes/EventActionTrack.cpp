/*
 * Runs chunks of scripted actions in an order set by what waits for what. Play first hooks the
 * chunks to the actions they wait for and then starts the front one. An action that ends reports
 * to its connection; a connection with enough reports asks its target chunk to start, which it
 * does once none of its own incoming connections is open. A starting chunk releases its dialogue
 * line and then runs its actions, whose ends feed other chunks.
 */
#include "game/scripting/cutscenes/EventActionTrack.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "game/narrative/dialogue/PlayingDialogEvent.h"

namespace VesperinYsra::CutsceneDirector {

RECORD(EventActionTimeChunk::ActivationConnection) {
  FIELD(activatorTimeChunk);
  FIELD(targetTimeChunck);
  FIELD(completingEventActions);
}
RECORD(EventActionTimeChunk::DialogueLineActivator) {
  FIELD(dialogueEvent);
  FIELD(lineID);
}
COMPONENT(EventActionTimeChunk, Component) {
  FIELD(name);
  FIELD(track);
  FIELD(eventActions);
  FIELD(incomingConnections);
  FIELD(dialogueLineActivator);
  OPERATION(Activate);
}
COMPONENT(EventActionTrack, Component) {
  FIELD(name);
  FIELD(timeChunks);
  OPERATION(Play);
}

void EventActionTrack::Play() {
  // Listening comes before the first start: an action may end inside its own Activate call, and a
  // chunk that subscribed later would miss that end.
  for (const Ref<EventActionTimeChunk>& chunk : timeChunks) {
    if (chunk && chunk->IsActiveAndEnabled()) chunk->SubscribeToGameActionDone();
  }
  if (timeChunks.empty() || !timeChunks.front()) return;
  if (timeChunks.front()->incomingConnections.empty()) timeChunks.front()->Activate();
}

// Reaches disabled chunks too. Subscriptions stay, and isSubscribed keeps a second Play from
// doubling them.
void EventActionTrack::CancelActions() {
  for (const Ref<EventActionTimeChunk>& chunk : timeChunks) {
    if (!chunk) continue;
    for (const Ref<EventAction>& action : chunk->eventActions) {
      if (action) action->CancelEventAction();
    }
    // Half of what a chunk waits for may be done. The next time, all of it counts anew.
    for (EventActionTimeChunk::ActivationConnection& connection : chunk->incomingConnections)
      connection.Reset();
  }
}

Ref<CutsceneTrack<EventActionTimeChunk>> EventActionTimeChunk::Track() const { return track; }

void EventActionTimeChunk::SetTrack(Ref<CutsceneTrack<EventActionTimeChunk>> newTrack) {
  track = newTrack.As<EventActionTrack>();
}

void EventActionTimeChunk::SetDialogueLineActivation(Ref<PlayingDialogEvent> dialogueEvent,
                                                     const std::string& lineID) {
  dialogueLineActivator = {dialogueEvent, lineID};
}

void EventActionTimeChunk::SubscribeToGameActionDone() {
  if (std::exchange(isSubscribed, true)) return;
  for (size_t index = 0; index < incomingConnections.size(); ++index) {
    ActivationConnection& connection = incomingConnections[index];
    if (!connection.targetTimeChunck) connection.targetTimeChunck = this;
    for (const Ref<EventAction>& action : connection.completingEventActions) {
      // Captures the index, as a reference would dangle once incomingConnections grew and moved
      // its elements. Removing or reordering connections after this would make the index name
      // another one or at() throw.
      action->ActionIsDone.Add(
          this, [this, index](GameAction& done) { incomingConnections.at(index).GameActionIsDone(done); });
    }
  }
}

void EventActionTimeChunk::Activate() {
  dialogueLineActivator.Activate();
  for (const Ref<EventAction>& action : eventActions) {
    if (!action) continue;
    // Read before Activate, which may change these flags. An action that could not run and is not
    // under way has its end announced here, or the chunks counting on it would keep waiting.
    const bool canRun = !action->used && action->inUse && action->object->IsActiveInHierarchy();
    action->Activate();
    // The next chunk, and a line behind it, may wait for its end.
    if (!canRun && action && !action->IsUnderWay()) action->ActionIsDone(*action);
  }
}

void EventActionTimeChunk::ActivationConnectionCompleted() {
  if (!std::ranges::all_of(incomingConnections, &ActivationConnection::isCompleted)) return;
  Activate();
  for (ActivationConnection& connection : incomingConnections) connection.Reset();
}

void EventActionTimeChunk::ActivationConnection::GameActionIsDone(GameAction& action) {
  completedEventActions.push_back(Ref<GameAction>(action).As<EventAction>());
  // With three completing actions the first two reports return here and the third goes on. The
  // list stays full while the target starts, so a further report in that time makes four of three
  // and is dropped here as well.
  if (completedEventActions.size() != completingEventActions.size()) return;
  isCompleted = true;
  targetTimeChunck->ActivationConnectionCompleted();
  completedEventActions.clear();
}

void EventActionTimeChunk::ActivationConnection::Reset() {
  isCompleted = false;
  completedEventActions.clear();
}

void EventActionTimeChunk::DialogueLineActivator::Activate() const {
  if (dialogueEvent) dialogueEvent->ActivateWaitingDialogueLine(lineID);
}

}  // namespace VesperinYsra::CutsceneDirector
