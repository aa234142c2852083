#include "engine/animation/Animator.h"
#include "engine/scene/ContentCheck.h"
#include "game/narrative/dialogue/PlayingDialogEvent.h"

namespace VesperinYsra {

/// Adds an action or an animator's trigger to a line of the node beside it. The lines come from a template,
/// which cannot point into the scene.
class DialogCue : public Component {
 public:
  int line = 1;          ///< from 1
  float timeOffset = 0;  ///< seconds after its start
  Ref<EventAction> eventAction;
  Ref<Animator> animator;
  AnimatorParameterName triggerName;

  void OnCreated() override {
    DialogObject& dialog = GetComponent<PlayingDialogEvent>()->dialogs.at(size_t(line - 1));
    if (eventAction) dialog.eventActions.push_back({eventAction, timeOffset});
    if (animator) dialog.animatorTriggerActions.push_back({{animator, false, timeOffset}, triggerName});
  }
};

COMPONENT(DialogCue, Component) {
  FIELD(line);
  FIELD(timeOffset);
  FIELD(eventAction);
  FIELD(animator);
  FIELD(triggerName);
}

static const ContentRule<DialogCue> lineExists([](const DialogCue& cue, ContentReport& report) {
  const Ref<PlayingDialogEvent> node = cue.GetComponent<PlayingDialogEvent>();
  if (!node || cue.line < 1 || size_t(cue.line) > node->dialogs.size())
    report.Add("no node beside it has this line", "line");
  if (!cue.animator) report.Need("eventAction");
});

}  // namespace VesperinYsra
