/*
 * Shows the subtitles of a talk in a graph window and lets them be edited in place. The
 * constructor stores the address of each line's subtitle list and DrawWindow writes through it, so
 * the lists must stay where they are while the node lives.
 */
#include "game/scripting/graph/DialogNode.h"

#include "engine/object/TypeTable.h"
#include "engine/ui/DebugWindow.h"
#include "game/narrative/dialogue/PlayingDialogEvent.h"

namespace VesperinYsra {

DialogNode::DialogNode(Ref<SceneObject> object, DialogNode* attachedNode, DialogState dialogState)
    : EventSystemNode(object),
      dialogState(dialogState),
      playingDialogEvent(object->GetComponent<PlayingDialogEvent>()) {
  if (attachedNode) attachedNodes[attachedNode] = dialogState;
  for (DialogObject& line : playingDialogEvent->dialogs) {
    dialogSubtitles[&line.subtitles] = line.speakerName;
    lineAmount += int(line.subtitles.size());
  }
}

void DialogNode::SetWindowRect(const Rect& rect) {
  constexpr float subtitleHeight = 22;
  windowRect = rect;
  // Counts from the rect passed in, so repeated calls do not add up: with 3 subtitles the top edge
  // moves up by 66.
  windowRect.min.y -= subtitleHeight * float(lineAmount);
}

void DialogNode::DrawWindow(DebugWindow& window) {
  constexpr float margin = 10, frameHeight = 75, commentHeight = 100, durationWidth = 50;
  if (!playingDialogEvent) return;
  window.BoldText(attachedObject->name);
  window.BeginArea("Lines", {windowRect.Width() - margin,
                             windowRect.Height() - frameHeight - (showComment ? commentHeight : 0)});
  int number = 0;
  for (const auto& [subtitles, label] : dialogSubtitles) {
    window.Text(label);
    for (DialogSubtitle& subtitle : *subtitles) {
      // The number runs on from line to line and so keeps the field ids distinct.
      const std::string id = std::to_string(++number);
      window.Field("##duration" + id, subtitle.durationOnScreen, durationWidth);
      window.SameRow();
      window.Field("##text" + id, subtitle.text);
    }
  }
  window.EndArea();
  DrawCommentsWindow(window);
}

}  // namespace VesperinYsra
