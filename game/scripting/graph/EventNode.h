/*
 * Declares the graph windows for objects with actions, which differ in the rows they draw below a
 * common head. A node records through which neighbour and in which role it was reached, and hands
 * itself to the subscribers of its events.
 */
#pragma once

#include <map>
#include <vector>

#include "game/scripting/graph/EventSystemNode.h"

namespace VesperinYsra {

class EventAction;

/// An object with actions: who starts it, and its name.
class EventNode : public EventSystemNode {
 public:
  /// How a node was reached from its neighbour.
  enum class CallState { Main, OnCompleted, TriggerWhenTriggered, FromEventChain, Activator, FromDialog };
  using EventNodeCallBack = Event<EventNode&>;

  EventNode(Ref<SceneObject> object, CallState callState, EventNode* attachedNode);

  void ButtonPressEvent() { ButtonPress(*this); }
  void SwitchActivatorEvent() { SwitchActivator(*this); }

  CallState callState;
  EventNodeCallBack ButtonPress, SwitchActivator;
  // Pointers without ownership: drawing the activator reads the neighbours' objects, so they have
  // to outlive this node's last drawing.
  std::map<EventNode*, CallState> attachedNodes;
  // Replaced in derived constructors: EventNode_EventAction puts its number of actions here,
  // EventNode_ZuviTarget 2.
  int scriptsAttached = 1;
  int activatorCounter = 0;  ///< which of those who start it is named

 protected:
  void DrawWindow(DebugWindow& window) override;

 private:
  void DrawActivator(DebugWindow& window, const GameFlow::GameActions& activators);
};

class EventNode_EventAction : public EventNode {
 public:
  EventNode_EventAction(Ref<SceneObject> object, CallState callState, EventNode* attachedNode);

  // Collected once, in the constructor; actions added to the object afterwards do not appear here.
  std::vector<Ref<EventAction>> eventActions;
  float scriptTextHeight = 17;

 private:
  void DrawWindow(DebugWindow& window) override;
};

class EventNode_ZuviTarget : public EventNode {
 public:
  EventNode_ZuviTarget(Ref<SceneObject> object, CallState callState, EventNode* attachedNode)
      : EventNode(object, callState, attachedNode) {
    scriptsAttached = 2;
  }

 private:
  void DrawWindow(DebugWindow& window) override;
};

class EventNode_Interactable : public EventNode {
 public:
  using EventNode::EventNode;

 private:
  void DrawWindow(DebugWindow& window) override;
};

}  // namespace VesperinYsra
