/*
 * Gives graph nodes their window and a comment field. Draw opens the window and leaves its content
 * to the DrawWindow of the derived node, which calls DrawCommentsWindow itself; a press on the
 * button there changes the layout that the next drawing uses.
 */
#include "game/scripting/graph/EventSystemNode.h"

#include "engine/object/TypeTable.h"
#include "engine/ui/DebugWindow.h"
#include "game/scripting/progression/ProgressionEvent.h"

namespace VesperinYsra {

COMPONENT(EventSystemObject, ProgressionEventObject) { FIELD(comment); }

void EventSystemNode::Draw() {
  if (!attachedObject) return;
  // What follows "###" tells two windows of one title apart, and is not shown.
  DebugWindow window(attachedObject->name + "###" + std::to_string(reinterpret_cast<uintptr_t>(this)),
                     windowRect);
  DrawWindow(window);
}

void EventSystemNode::DrawCommentsWindow(DebugWindow& window) {
  constexpr Vector2 buttonSize{20, 20};
  constexpr float growth = 90, areaHeight = 80, margin = 10, buttonMargin = 3;
  constexpr int lines = 4;

  Ref<EventSystemObject> holder = attachedObject->GetComponent<EventSystemObject>();
  if (showComment) {
    // The component is added when the field is first shown, so mere viewing leaves the object as
    // it was.
    if (!holder) holder = attachedObject->AddComponent<EventSystemObject>();
    window.BeginArea("Comment", {windowRect.Width() - margin, areaHeight});
    window.Field("##comment", holder->comment, lines);
    window.EndArea();
  }
  const bool hasComment = holder && !holder->comment.empty();
  // Bottom left corner: in a window 400 high the button starts at 400 - 20 - 3 = 377.
  window.MoveTo({buttonMargin, windowRect.Height() - buttonSize.y - buttonMargin});
  if (window.Button("?", buttonSize, hasComment ? Color{0, 1, 0} : Color::White())) {
    showComment = !showComment;
    // The top edge goes up on opening and back by the same 90 on closing, while the bottom edge
    // stays put.
    windowRect.min.y += showComment ? -growth : growth;
  }
}

ProgressionEventNode::ProgressionEventNode(const Rect& rect, EventSystemNode* attachedNode,
                                           ProgressionEvent& progressionEvent)
    : EventSystemNode(progressionEvent.object),
      attachedNode(attachedNode),
      progressionEvent(progressionEvent) {
  windowRect = rect;
}

void ProgressionEventNode::DrawWindow(DebugWindow& window) {
  window.Text(attachedObject->name);
  // The button depends on who listens: with a subscriber to ShowEventTree the first appears,
  // otherwise the second.
  if (ShowEventTree.HasSubscribers()) {
    if (window.Button("Show Completing Event")) ShowEventTree(*this);
  } else if (window.Button("Show Progression Events")) {
    ShowProgressionEvents(*this);
  }
  DrawCommentsWindow(window);
}

}  // namespace VesperinYsra
