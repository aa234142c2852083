#include "game/scripting/actions/services/EndingActions.h"

#include "engine/object/TypeTable.h"
#include "game/frontend/extras/Credits.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/phone/RateAppManager.h"

namespace VesperinYsra {

COMPONENT(EventAction_RollCredits, EventAction) {}
COMPONENT(EventAction_ShowRateApp, EventAction) {}

void EventAction_RollCredits::ActivationTime() { StartRoutine(Roll()); }

Routine EventAction_RollCredits::Roll() {
  const Ref<CreditsRoll> roll = GraphicsManager::Instance->creditsParent->object->GetComponent<CreditsRoll>();
  roll->Roll();
  co_await Until([roll] { return roll->HasEnded(); });
  ActionCompleted();
}

void EventAction_ShowRateApp::ActivationTime() {
  RateAppManager::Instance->RateApp();
  ActionCompleted();
}

}  // namespace VesperinYsra
