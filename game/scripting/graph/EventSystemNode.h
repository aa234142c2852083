#pragma once

#include <string>

#include "engine/math/Rect.h"
#include "game/scripting/GameAction.h"

namespace engine {
class DebugWindow;
}

namespace VesperinYsra {

class ProgressionEvent;

/// Holds a designer's comment on the wiring of its object.
class EventSystemObject : public ProgressionEventObject {
 public:
  std::string comment;
};

/// One window in the designers' graph of actions, talks and story steps. Whoever lays out the graph draws it in each frame.
class EventSystemNode {
 public:
  explicit EventSystemNode(Ref<SceneObject> attachedObject) : attachedObject(attachedObject) {}
  virtual ~EventSystemNode() = default;

  virtual void SetWindowRect(const Rect& rect) { windowRect = rect; }
  /// Draws nothing once its object is gone.
  void Draw();

  bool selected = false;
  Rect windowRect;  ///< in pixels; it grows downwards
  Ref<SceneObject> attachedObject;
  bool showComment = false;

 protected:
  virtual void DrawWindow(DebugWindow& window) = 0;
  void DrawCommentsWindow(DebugWindow& window);
};

class ProgressionEventNode : public EventSystemNode {
 public:
  using ProgressionEventEvent = Event<ProgressionEventNode&>;

  ProgressionEventNode(const Rect& rect, EventSystemNode* attachedNode, ProgressionEvent& progressionEvent);

  ProgressionEventEvent ShowEventTree, ShowProgressionEvents;
  EventSystemNode* attachedNode;
  ProgressionEventNode* attachedProgressionEventNode = nullptr;
  Ref<ProgressionEvent> progressionEvent;

 private:
  void DrawWindow(DebugWindow& window) override;
};

}  // namespace VesperinYsra
