/*
 * Draws graph windows that tell who triggers an object and what it carries. The base DrawWindow
 * writes the activator, if there is one, and the object's name; the derived versions call it
 * first, add their own rows and end with the comment button, which the base leaves to them. The
 * neighbours in attachedNodes supply the words for how the object is started.
 */
#include "game/scripting/graph/EventNode.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Texture.h"
#include "engine/scene/Assets.h"
#include "engine/ui/DebugWindow.h"
#include "game/narrative/dialogue/PlayingDialogEvent.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

namespace {

// Indexed with int(state), so the order has to be that of CallState: Activator is 4 and gives the
// fifth text.
constexpr const char* callStateNames[] = {"Main",           "OnCompleted", "TriggerWhenTriggered",
                                          "FromEventChain", "Activator",   "FromDialog"};
constexpr Color actionColor{1, 0.35f, 0.35f}, interactableColor{0, 1, 0};

void DrawRow(DebugWindow& window, const char* icon, const std::string& label, Color color) {
  constexpr Vector2 iconSize{14, 14};
  window.Picture(*Assets::Find<Texture>(icon), iconSize);
  window.SameRow();
  window.Text(label, color);
}

}  // namespace

EventNode::EventNode(Ref<SceneObject> object, CallState callState, EventNode* attachedNode)
    : EventSystemNode(object), callState(callState) {
  if (attachedNode) attachedNodes[attachedNode] = callState;
}

void EventNode::DrawWindow(DebugWindow& window) {
  constexpr float spaceBefore = 2, spaceAfter = 5;
  const Ref<GameAction> action = attachedObject->GetComponent<GameAction>();
  if (action && !action->activator.empty()) DrawActivator(window, action->activator);
  window.Space(spaceBefore);
  window.BoldText(attachedObject->name);
  window.Space(spaceAfter);
}

void EventNode::DrawActivator(DebugWindow& window, const GameFlow::GameActions& activators) {
  const bool hasChoice = attachedNodes.size() > 1;
  if (hasChoice && selected) {
    if (window.Button("Switch")) ++activatorCounter;
    window.SameRow();
  }
  // Wraps round after the last one: with 3 activators the counter goes from 2 to 3 and here to 0.
  // A list that has become shorter is covered too. The caller has ruled out an empty list, which
  // would mean a division by zero.
  activatorCounter %= int(activators.size());
  const Ref<GameAction> activator = activators[size_t(activatorCounter)];
  if (!activator) return;
  if (!hasChoice) return window.Text("Triggered by: " + activator->type->name);
  std::string how = "Triggered by";
  for (const auto& [node, state] : attachedNodes) {
    // Without a neighbour for this activator the text stays "Triggered by".
    if (node->attachedObject.Get() == activator->object) how = callStateNames[int(state)];
  }
  window.Text(how + ": " + activator->object->name);
}

EventNode_EventAction::EventNode_EventAction(Ref<SceneObject> object, CallState callState,
                                             EventNode* attachedNode)
    : EventNode(object, callState, attachedNode), eventActions(object->GetComponents<EventAction>()) {
  scriptsAttached = int(eventActions.size());
  if (callState != CallState::Activator) return;
  const float rise = scriptTextHeight * float(scriptsAttached);
  // Both edges move by the same amount, so the window goes down and keeps its height: 3 actions
  // shift it by 51.
  windowRect.min.y += rise;
  windowRect.max.y += rise;
}

void EventNode_EventAction::DrawWindow(DebugWindow& window) {
  EventNode::DrawWindow(window);
  for (const Ref<EventAction>& action : eventActions) {
    if (action) DrawRow(window, "EventIcon", action->type->name, actionColor);
  }
  DrawCommentsWindow(window);
}

void EventNode_ZuviTarget::DrawWindow(DebugWindow& window) {
  EventNode::DrawWindow(window);
  DrawRow(window, "ZuviIcon", "ZuviTarget", Color::White());
  DrawCommentsWindow(window);
}

void EventNode_Interactable::DrawWindow(DebugWindow& window) {
  EventNode::DrawWindow(window);
  if (const Ref<GameAction> first = attachedObject->GetComponent<GameAction>())
    DrawRow(window, "EventIcon", first->type->name, interactableColor);
  // Without a talk on the object, && stops before the button is drawn. A press passes this node to
  // the subscribers of ButtonPress.
  if (attachedObject->GetComponent<PlayingDialogEvent>() && window.Button("Show Dialog")) {
    Log::Info("press");
    ButtonPressEvent();
  }
  DrawCommentsWindow(window);
}

}  // namespace VesperinYsra
