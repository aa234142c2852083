#pragma once

#include <map>
#include <vector>

#include "game/scripting/graph/EventSystemNode.h"

namespace VesperinYsra {

class PlayingDialogEvent;
struct DialogSubtitle;

/// A node of a talk, with its subtitles and their durations to edit.
class DialogNode : public EventSystemNode {
 public:
  enum class DialogState { Main, Answer1, Answer2, OnCompleted };

  DialogNode(Ref<SceneObject> object, DialogNode* attachedNode, DialogState dialogState);

  void SetWindowRect(const Rect& rect) override;  ///< and makes it higher for each subtitle

  DialogState dialogState;
  std::map<DialogNode*, DialogState> attachedNodes;
  Ref<PlayingDialogEvent> playingDialogEvent;
  std::map<std::vector<DialogSubtitle>*, std::string> dialogSubtitles;  ///< of each line, with its label
  int lineAmount = 0;                                                   ///< subtitles, of all its lines

 private:
  void DrawWindow(DebugWindow& window) override;
};

}  // namespace VesperinYsra
