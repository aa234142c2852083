#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/narrative/tutorial/Tutorial_Tip.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

class EventAction_ShowHideTutorialTip : public EventAction {
 public:
  Ref<Tutorial_Tip> tutorialTip;
  bool hide = false;

 protected:
  void ActivationTime() override {
    hide ? tutorialTip->Hide() : tutorialTip->Show();
    ActionCompleted();
  }
};

COMPONENT(EventAction_ShowHideTutorialTip, EventAction) {
  FIELD(tutorialTip);
  FIELD(hide);
}

static const ContentRule<EventAction_ShowHideTutorialTip> hasTip([](const EventAction_ShowHideTutorialTip&,
                                                                    ContentReport& report) {
  report.Need("tutorialTip");
});

}  // namespace VesperinYsra
