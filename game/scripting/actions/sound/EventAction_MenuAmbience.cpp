#include "engine/object/TypeTable.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

/// Stops the sounds of the start screen, or starts them again: for pages of the menu that have their own.
class EventAction_MenuAmbience : public EventAction {
 public:
  bool play = true;

 protected:
  void ActivationTime() override {
    StartScreenManager& screen = *StartScreenManager::Instance;
    play ? screen.StartMenuMusicAndAmbiance() : screen.StopMenuMusicAndAmbiance();
    ActionCompleted();
  }
};

COMPONENT(EventAction_MenuAmbience, EventAction) { FIELD(play); }

}  // namespace VesperinYsra
