#include "game/scripting/actions/services/AchievementActions.h"

#include "game/core/saves/SaveManager.h"

namespace VesperinYsra {

COMPONENT(AchievementOptionAction, EventAction) { FIELD(option); }
COMPONENT(EventAction_UnlockAchievement, EventAction) { FIELD(achievement); }
COMPONENT(EventAction_ReflectionsTimerAchievement, EventAction) { FIELD(activateTimer); }
COMPONENT(EventAction_QuietObserverAchievement, EventAction) {}
COMPONENT(EventAction_PascifistAchievement, EventAction) {}
COMPONENT(EventAction_DiaristAchievement, EventAction) {}
COMPONENT(EventAction_CartographerAchievement, AchievementOptionAction) {}
COMPONENT(EventAction_DetectiveYsraAchievement, AchievementOptionAction) {}
COMPONENT(EventAction_EavesdropperAchievement, AchievementOptionAction) {}
COMPONENT(EventAction_StageActressAchievement, AchievementOptionAction) {}
COMPONENT(EventAction_BookwormAchievement, AchievementOptionAction) {}
COMPONENT(EventAction_OldFriends, AchievementOptionAction) {}
COMPONENT(EventAction_RhythmicAchievement, AchievementOptionAction) {}
COMPONENT(EventAction_StealthyAchievement, AchievementOptionAction) {}
COMPONENT(EventAction_TraceuseAchievement, AchievementOptionAction) {}
COMPONENT(EventAction_AlmaMaterAchievement, AchievementOptionAction) {}

static AchievementManager& Achievements() { return *AchievementManager::Instance; }

void AchievementAction::CountOnce(Step count, KeyValueData::KeyType keyType) {
  SaveManager& saves = *SaveManager::Instance;
  if (saves.GetValue(object->name, keyType) != 0) return;
  (Achievements().*count)();
  saves.SetKeyValue(object->name, 1, keyType);
}

void AchievementOptionAction::ActivationTime() {
  using enum AchievementManager::EA_Option;
  if (option == Increment && steps.countsOnce)
    return CountOnce(steps.increment, KeyValueData::KeyType::Provisional);
  const Step step = option == Check ? steps.check : option == Increment ? steps.increment : steps.reset;
  if (step) (Achievements().*step)();
}

EventAction_CartographerAchievement::EventAction_CartographerAchievement()
    : AchievementOptionAction({.check = &AchievementManager::CheckSewerDoors,
                               .increment = &AchievementManager::RegisterSewerDoor,
                               .reset = &AchievementManager::ResetSewerDoors}) {}

EventAction_DetectiveYsraAchievement::EventAction_DetectiveYsraAchievement()
    : AchievementOptionAction({.increment = &AchievementManager::RegisterTalkingWithScrappersHollowkin,
                               .reset = &AchievementManager::ResetTalkingWithScrappersHollowkins,
                               .countsOnce = true}) {}

EventAction_EavesdropperAchievement::EventAction_EavesdropperAchievement()
    : AchievementOptionAction({.increment = &AchievementManager::RegisterOverhearingConvo,
                               .reset = &AchievementManager::ResetOverhearingConvos,
                               .countsOnce = true}) {}

EventAction_StageActressAchievement::EventAction_StageActressAchievement()
    : AchievementOptionAction({.increment = &AchievementManager::RegisterTriedDress,
                               .reset = &AchievementManager::ResetTriedDresses,
                               .countsOnce = true}) {}

EventAction_BookwormAchievement::EventAction_BookwormAchievement()
    : AchievementOptionAction({.increment = &AchievementManager::RegisterBookRead,
                               .reset = &AchievementManager::ResetBooksReaded,
                               .countsOnce = true}) {}

EventAction_OldFriends::EventAction_OldFriends()
    : AchievementOptionAction({.check = &AchievementManager::CheckIfDistilledDovozid,
                               .increment = &AchievementManager::RegisterDistilledDovozid}) {}

EventAction_RhythmicAchievement::EventAction_RhythmicAchievement()
    : AchievementOptionAction({.check = &AchievementManager::StopRhytmicTimer,
                               .increment = &AchievementManager::RunRhytmicTimer,
                               .reset = &AchievementManager::ResetRhytmicTimer}) {}

EventAction_StealthyAchievement::EventAction_StealthyAchievement()
    : AchievementOptionAction({.check = &AchievementManager::CheckContactWithLostPieces,
                               .reset = &AchievementManager::ResetContactWithLostPieces}) {}

EventAction_TraceuseAchievement::EventAction_TraceuseAchievement()
    : AchievementOptionAction({.check = &AchievementManager::CheckFailsOnRooftops,
                               .increment = &AchievementManager::RegisterFailOnRooftops,
                               .reset = &AchievementManager::ResetFailsOnRooftops}) {}

EventAction_AlmaMaterAchievement::EventAction_AlmaMaterAchievement()
    : AchievementOptionAction({.reset = &AchievementManager::ResetInstilledHollowkins}) {}

void EventAction_UnlockAchievement::ActivationTime() { Achievements().UnlockAchievement(achievement); }

void EventAction_ReflectionsTimerAchievement::ActivationTime() {
  activateTimer ? Achievements().BeginReflectionsTimer() : Achievements().InterruptReflectionsTimer();
}

void EventAction_QuietObserverAchievement::ActivationTime() {
  CountOnce(&AchievementManager::RegisterSeatSatOn, KeyValueData::KeyType::Meta);
}

void EventAction_PascifistAchievement::ActivationTime() { Achievements().CheckDistilledAnyHollowkins(); }

}  // namespace VesperinYsra
