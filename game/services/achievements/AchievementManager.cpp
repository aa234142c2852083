/*
 * Turns what happens in play into achievements. Register calls raise counters in the save, and an
 * achievement unlocks either in the moment a counter meets its target or in a later Check call.
 * Timers live in members instead and are moved on by OnFrame or by a routine. Every unlock passes
 * through UnlockAchievement, which stores it under its name first and then reports it. OnCreated
 * must have run before that, because it fills the table of names.
 */
#include "game/services/achievements/AchievementManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/platform/services/GameServices.h"
#include "engine/scene/Scene.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/saves/SaveManager.h"
#include "game/narrative/diary/Diary.h"
#include "game/narrative/diary/DiaryView.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/actions/services/AchievementActions.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

RECORD(AchievementAsset::Achievement) {
  FIELD(type);
  FIELD(ps4Id);
  FIELD(xboxOneId);
  FIELD(steamId);
  FIELD(gogId);
  FIELD(win10Id);
}
RECORD(AchievementAsset, Asset) {
  FIELD(achievements);
  FIELD(interactableHollowkins);
}
COMPONENT(AchievementManager, Component) {
  FIELD(achievementAsset);
  FIELD(secondsToSit);
  FIELD(secondsToLead);
  FIELD(rhytmicTimerMaxWaitTime);
  FIELD(numberOfConvos);
  FIELD(numberOfDresses);
  FIELD(numberOfScrappersHollowkins);
  FIELD(numberOfBooks);
  FIELD(numberOfHollowkinsToInstill);
  FIELD(numberOfSeats);
  FIELD(numberOfWingjumps);
  FIELD(numberOfSteps);
  FIELD(firstFewMomentos);
  FIELD(halfOfMomentos);
  FIELD(AllMomentos);
  FIELD(numberOfLostPicesContacts);
  FIELD(minDoorsToGetThrough);
  FIELD(minDistillings);
  FIELD(eavesdropperSaveName);
  FIELD(stageActressSaveName);
  FIELD(detectiveYsraSaveName);
  FIELD(bookwormSaveName);
  FIELD(almaMaterSaveName);
  FIELD(instilledPrefix);
  FIELD(quietObserverSaveName);
  FIELD(towerHawkSaveName);
  FIELD(stairMasterSaveName);
  FIELD(failedToMakeAllJumps);
  FIELD(stealthySaveName);
  FIELD(cartographerSaveName);
  FIELD(pascifistSaveName);
  STATE(reflectionsTimer);
  STATE(inTheLeadTimer);
  STATE(rhytmicTimerFailed);
}
COMPONENT(LeadingCheck_InTheLeadAchievement, Component) {}

namespace {

using enum AchievementManager::AchievementType;
using enum KeyValueData::KeyType;

// Compared with the name of the scene the player's area is in, so renaming that scene means
// changing this too.
constexpr std::string_view sceneOfTheWayHome = "Level_4_2_RebelHideoutRevisited";
constexpr int pagesForDiarist = 10;
constexpr float completeProgress = 100;  ///< percent

SaveManager& Saves() { return *SaveManager::Instance; }

// Answers the value after the increment, so the first call on a counter at 0 gives 1.
int Increment(std::string_view key, KeyValueData::KeyType keyType) {
  Saves().IncrementKeyValue(key, keyType);
  return Saves().GetValue(key, keyType);
}

// Clears the total and also the key named after each object that carries the counting action.
// Objects with the same name share one key.
template <class CountingAction>
void ResetCounter(const std::string& key) {
  Saves().SetKeyValue(key, 0, Provisional);
  for (const Ref<CountingAction>& action : SceneObject::FindAll<CountingAction>(true)) {
    Saves().SetKeyValue(action->object->name, 0, Provisional);
  }
}

void LogReport(bool success, const std::string& /*error*/) {
  if (success) return Log::Info("Acheivement on Android: unlocked successfully!");
  // Playing without an account is no fault.
  constexpr const char* failed = "Acheivement on Android: unlock failed!";
  // The text is the same either way; only the level differs.
  GameServices::IsSignedIn() ? Log::Error(failed) : Log::Info(failed);
}

}  // namespace

void AchievementManager::OnCreated() {
  Instance = this;
  // Who leaves her game while she sits does not earn it in the menu.
  if (GameManager* game = GameManager::Instance.Get())
    game->OnHardLoadReset.Add(this, &AchievementManager::InterruptReflectionsTimer);
  // The enum runs from 0 without gaps, so each number here is a valid type: 8, for one, gives
  // "Eavesdropper". The lookups use at(), which throws for a number that was not filled in.
  for (int value = 0; value < achievementCount; ++value) {
    achievementTypeLookup[value] = ValueTypeOf<AchievementType>().NameOf(value);
  }
}

// --- Unlocking

void AchievementManager::UnlockAchievement(AchievementType type) {
  // Makes repeated calls harmless: an achievement already held is neither saved nor reported
  // again.
  if (CheckUnlockedAchievement(type)) return;
  const std::string& name = achievementTypeLookup.at(int(type));
  // Stored before the report goes out, so a failed report does not lose the achievement, and
  // UnlockAllAcquiredAchievementsOnServer can send it again from this key.
  Saves().SetKeyValue(name, 1, Persistent);
  Saves().SaveBackupData();
  Log::Info(Quote(name) + " Achievement unlocked!");
  UnlockAchievementOnServer(type);
}

bool AchievementManager::CheckUnlockedAchievement(AchievementType type) const {
  return Saves().GetValue(achievementTypeLookup.at(int(type)), Persistent) != 0;
}

void AchievementManager::UnlockAchievementOnServer(AchievementType type) {
  if (!achievementAsset) return;
  if (!std::ranges::count(achievementAsset->achievements, type, &AchievementAsset::Achievement::type)) return;
  // Sent as complete at once; the counters' partial progress is not reported.
  GameServices::ReportProgress(achievementTypeLookup.at(int(type)), completeProgress, {this, LogReport});
}

void AchievementManager::UnlockAllAcquiredAchievementsOnServer() {
  for (int value = 0; value < achievementCount; ++value) {
    if (CheckUnlockedAchievement(AchievementType(value))) UnlockAchievementOnServer(AchievementType(value));
  }
}

// --- Counters

void AchievementManager::CountTowards(AchievementType type, const std::string& key,
                                      KeyValueData::KeyType keyType, int target) {
  // Unlocks only on the step that lands on the target: with 3, the counts 1 and 2 do nothing, 3
  // unlocks, and 4 does nothing. If a target is lowered to 4 while a save already holds 5, the
  // next count is 6 and the target is passed over until a reset.
  if (Increment(key, keyType) == target) UnlockAchievement(type);
}

// Adds one on each call, so the caller must see to it that the same conversation is not reported
// twice.
void AchievementManager::RegisterOverhearingConvo() {
  CountTowards(Eavesdropper, eavesdropperSaveName, Provisional, numberOfConvos);
}

void AchievementManager::ResetOverhearingConvos() {
  ResetCounter<EventAction_EavesdropperAchievement>(eavesdropperSaveName);
}

void AchievementManager::RegisterTriedDress() {
  CountTowards(StageActress, stageActressSaveName, Provisional, numberOfDresses);
}

void AchievementManager::ResetTriedDresses() {
  ResetCounter<EventAction_StageActressAchievement>(stageActressSaveName);
}

void AchievementManager::RegisterTalkingWithScrappersHollowkin() {
  CountTowards(DetectiveYsra, detectiveYsraSaveName, Provisional, numberOfScrappersHollowkins);
}

void AchievementManager::ResetTalkingWithScrappersHollowkins() {
  ResetCounter<EventAction_DetectiveYsraAchievement>(detectiveYsraSaveName);
}

void AchievementManager::RegisterBookRead() {
  CountTowards(Bookworm, bookwormSaveName, Provisional, numberOfBooks);
}

void AchievementManager::ResetBooksReaded() {
  ResetCounter<EventAction_BookwormAchievement>(bookwormSaveName);
}

void AchievementManager::RegisterInstilledHollowkin(const std::string& name) {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player || !player->ActiveLevelArea) return;
  if (player->ActiveLevelArea->object->GetScene()->name != sceneOfTheWayHome) return;
  // Each name has its own key, "Instilled_" plus the name by default. It is marked before
  // counting, so a second call with that name stops here.
  if (Saves().GetValue(instilledPrefix + name, Provisional) != 0) return;
  Saves().SetKeyValue(instilledPrefix + name, 1, Provisional);
  CountTowards(AlmaMater, almaMaterSaveName, Provisional, numberOfHollowkinsToInstill);
}

void AchievementManager::ResetInstilledHollowkins() {
  // The total needs its own place in the list, since "InstilledHollowkins" does not begin with
  // "Instilled_". Keys are gathered first and written afterwards, so the loop does not walk the
  // dictionary while its values are being set.
  std::vector<std::string> keys{almaMaterSaveName};
  for (const KeyValueData::KeyValuePair& pair : Saves().GetKeyValueDictionary(Provisional)) {
    if (pair.key.starts_with(instilledPrefix)) keys.push_back(pair.key);
  }
  for (const std::string& key : keys) Saves().SetKeyValue(key, 0, Provisional);
}

void AchievementManager::RegisterSeatSatOn() {
  Log::Info("Ysra sat on a unique seat!");
  CountTowards(QuietObserver, quietObserverSaveName, Meta, numberOfSeats);
}

void AchievementManager::RegisterWingJump() {
  CountTowards(TowerHawk, towerHawkSaveName, Meta, numberOfWingjumps);
}

void AchievementManager::RegisterStairStep() {
  CountTowards(StairMaster, stairMasterSaveName, Meta, numberOfSteps);
}

// Three targets share one counter, and each is met by an exact count. The checks are separate, so
// targets of equal size unlock together.
int AchievementManager::RegisterCollectedMemento() {
  const int count = Increment(collectableCountKey, Meta);
  if (count == firstFewMomentos) UnlockAchievement(Explorer);
  if (count == halfOfMomentos) UnlockAchievement(GrabIt);
  if (count == AllMomentos) UnlockAchievement(TrueCollector);
  return count;
}

// --- Checks

void AchievementManager::RegisterFailOnRooftops() {
  // Writes a plain 1 instead of counting, since a single fall is enough to lose the achievement.
  Saves().SetKeyValue(failedToMakeAllJumps, 1, Provisional);
}

void AchievementManager::CheckFailsOnRooftops() {
  if (Saves().GetValue(failedToMakeAllJumps, Provisional) == 0) UnlockAchievement(Traceuse);
}

void AchievementManager::RegisterContactWithLostPieces() { Increment(stealthySaveName, Provisional); }

void AchievementManager::CheckContactWithLostPieces() {
  // The limit itself still passes: with 2 allowed, 0 to 2 contacts unlock and 3 do not.
  if (Saves().GetValue(stealthySaveName, Provisional) <= numberOfLostPicesContacts)
    UnlockAchievement(Stealthy);
}

void AchievementManager::ResetContactWithLostPieces() {
  Saves().SetKeyValue(stealthySaveName, 0, Provisional);
}

void AchievementManager::RegisterSewerDoor() { Increment(cartographerSaveName, Provisional); }

void AchievementManager::CheckSewerDoors() {
  // Must match exactly when the check is made: with a target of 4, both 3 and 5 doors fail.
  if (Saves().GetValue(cartographerSaveName, Provisional) == minDoorsToGetThrough)
    UnlockAchievement(Cartographer);
}

void AchievementManager::ResetSewerDoors() { Saves().SetKeyValue(cartographerSaveName, 0, Provisional); }

void AchievementManager::RegisterDistilledHollowkin() { Increment(pascifistSaveName, Provisional); }

void AchievementManager::CheckDistilledAnyHollowkins() {
  // With a target of 0, a single distilled hollowkin is enough to miss it.
  if (Saves().GetValue(pascifistSaveName, Provisional) == minDistillings) UnlockAchievement(Pascifist);
}

void AchievementManager::CheckIfDistilledDovozid() {
  if (!haveDistilledDovozid) UnlockAchievement(OldFriends);
}

void AchievementManager::CheckHaveReadTenStoryPages() {
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (!overlay || !overlay->diaryView) return;
  const auto isRead = [](const Ref<StoryPage>& page) { return page->isRead; };
  const auto pages = overlay->diaryView->diary->StoryTab()->GetUnlockedPages();
  // Pages may go on being read before anyone checks, so this is a lower bound: 9 read pages fail,
  // 10 and 12 pass. Only unlocked pages are looked at.
  if (std::ranges::count_if(pages, isRead) >= pagesForDiarist) UnlockAchievement(Diarist);
}

// --- Timers

void AchievementManager::OnFrame() {
  if (startReflectionsTimer) {
    reflectionsTimer += Time::Delta();
    // Frames rarely land on the target, so passing it counts: 4.99 seconds plus a frame of 0.02
    // reaches 5. The flag is cleared so that this happens once for each sitting.
    if (reflectionsTimer >= secondsToSit) {
      startReflectionsTimer = false;
      UnlockAchievement(Reflections);
    }
  }
  if (startInTheLeadTimer) {
    inTheLeadTimer += Time::Delta();
    Log::Info(std::to_string(inTheLeadTimer));
    if (inTheLeadTimer >= secondsToLead) {
      startInTheLeadTimer = false;
      UnlockAchievement(InTheLead);
    }
  }
}

void AchievementManager::BeginReflectionsTimer() {
  // An interruption only clears the flag and leaves the old time standing, so a new sitting has to
  // start from 0 here.
  reflectionsTimer = 0;
  startReflectionsTimer = true;
}

// The time is cleared here and not in BeginInTheLeadTimer, which is called again in every frame of
// the lead and would otherwise hold it at 0. Falling behind thus costs all the time gained.
void AchievementManager::InterruptInTheLeadTimer() {
  inTheLeadTimer = 0;
  startInTheLeadTimer = false;
}

void AchievementManager::RunRhytmicTimer() {
  // Each step in time throws away the running countdown and starts a full one. After a failure,
  // steps are ignored until ResetRhytmicTimer.
  if (!rhytmicTimerFailed) Restart(rhytmicTimerRoutine, RhytmicTimerCountDown());
}

void AchievementManager::StopRhytmicTimer() {
  // Stopped first, so that the countdown cannot mark a failure after the last step.
  rhytmicTimerRoutine.Stop();
  if (!rhytmicTimerFailed) UnlockAchievement(Rhythmic);
}

void AchievementManager::ResetRhytmicTimer() {
  // Must be cleared before the call below, which does nothing while the attempt counts as failed.
  rhytmicTimerFailed = false;
  RunRhytmicTimer();
}

// Reaches its end only if no step restarts or stops it in time. With the limit at 2.5 and frames
// of 0.5 seconds, five rounds bring it to 2.5, and the attempt fails when the fifth wait is over.
Routine AchievementManager::RhytmicTimerCountDown() {
  for (float waited = 0; waited < rhytmicTimerMaxWaitTime;) {
    waited += Time::Delta();
    co_await NextFrame();
  }
  rhytmicTimerFailed = true;
  Log::Info("Rhytmic achievement failed!");
}

// Compares positions in every frame, and standing level with the mark is not a lead. While there
// is no player, the timer is neither begun nor interrupted.
void LeadingCheck_InTheLeadAchievement::OnFrame() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  AchievementManager* achievements = AchievementManager::Instance.Get();
  if (!player || !achievements) return;
  const bool leads = player->transform->Position().x > transform->Position().x;
  leads ? achievements->BeginInTheLeadTimer() : achievements->InterruptInTheLeadTimer();
}

void LeadingCheck_InTheLeadAchievement::OnDisabled() {
  // A lead that was too short when the race ended must not run on.
  if (AchievementManager::Instance) AchievementManager::Instance->InterruptInTheLeadTimer();
}

}  // namespace VesperinYsra
