#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/object/TypeTable.h"
#include "game/common/Engine.h"
#include "game/core/saves/KeyValueData.h"

namespace VesperinYsra {

class AchievementAsset;

/// Keeps the achievements, and the counters and timers that earn them. An achievement is unlocked once for
/// the whole save: it is a Persistent key, and is reported to the phone's game services.
class AchievementManager : public Component {
 public:
  /// These names are the keys in the save and the identifiers at the game services: never rename one.
  enum class AchievementType {
    AfraidOfTheDark = 0,
    Investigator,
    LonelyEnforcer,
    Reflections,
    ReluctantHelper,
    PlotThickens,
    HideAndSeek,
    GoodCopBadCop,
    Eavesdropper,
    LaunchSite,
    StageActress,
    DetectiveYsra,
    Traceuse,
    Stealthy,
    Cartographer,
    Rhythmic,
    Companionship,
    NothingButTheScentOfSummer,
    Harmonious,
    AlmaMater,
    InTheLead,
    HiddenThespian,
    OldFriends,
    Nostalgia,
    Bookworm,
    Empathic,
    QuietObserver,
    TowerHawk,
    StairMaster,
    RememberYsra,
    Diarist,
    Explorer,
    GrabIt,
    TrueCollector,
    Pascifist,
  };
  static constexpr int achievementCount = int(AchievementType::Pascifist) + 1;
  /// What an achievement's action does.
  enum class EA_Option { Check = 0, Increment = 1, Reset = 2 };

  static inline Ref<AchievementManager> Instance;

  void UnlockAchievement(AchievementType type);
  bool CheckUnlockedAchievement(AchievementType type) const;
  /// A report that fails is not repeated before the next sign-in.
  void UnlockAchievementOnServer(AchievementType type);
  void UnlockAllAcquiredAchievementsOnServer();

  // Counters of a play-through, which unlock in the moment when they reach their target. A reset also lets
  // the counting actions of the loaded scenes count again.
  void RegisterOverhearingConvo();
  void ResetOverhearingConvos();
  void RegisterTriedDress();
  void ResetTriedDresses();
  void RegisterTalkingWithScrappersHollowkin();
  void ResetTalkingWithScrappersHollowkins();
  void RegisterBookRead();
  void ResetBooksReaded();
  /// Counts each name once, and only on the way home.
  void RegisterInstilledHollowkin(const std::string& name);
  void ResetInstilledHollowkins();

  // Counters of a profile.
  void RegisterSeatSatOn();
  void RegisterWingJump();
  void RegisterStairStep();
  int RegisterCollectedMemento();  ///< answers how many there are now

  // What is noted along the way, and checked at its end.
  void RegisterFailOnRooftops();
  void CheckFailsOnRooftops();
  void ResetFailsOnRooftops() {}  ///< a fall counts for the whole play-through
  void RegisterContactWithLostPieces();
  void CheckContactWithLostPieces();
  void ResetContactWithLostPieces();
  void RegisterSewerDoor();
  void CheckSewerDoors();
  void ResetSewerDoors();
  void RegisterDistilledHollowkin();
  void CheckDistilledAnyHollowkins();
  void RegisterDistilledDovozid() { haveDistilledDovozid = true; }
  void CheckIfDistilledDovozid();
  void CheckHaveReadTenStoryPages();

  // Timers, in game time. They are not saved.
  void BeginReflectionsTimer();
  void InterruptReflectionsTimer() { startReflectionsTimer = false; }
  void BeginInTheLeadTimer() { startInTheLeadTimer = true; }
  void InterruptInTheLeadTimer();
  void RunRhytmicTimer();    ///< one step; the next must follow in time
  void StopRhytmicTimer();   ///< the last step
  void ResetRhytmicTimer();  ///< the first step of a new attempt

  Ref<AchievementAsset> achievementAsset;
  std::map<int, std::string> achievementTypeLookup;

  // Targets. A counter whose target is 0 never unlocks.
  float secondsToSit = 0, secondsToLead = 0;
  float rhytmicTimerMaxWaitTime = 2.5f;  ///< seconds between two steps
  int numberOfConvos = 0, numberOfDresses = 0, numberOfScrappersHollowkins = 0, numberOfBooks = 0;
  int numberOfHollowkinsToInstill = 0;
  int numberOfSeats = 0, numberOfWingjumps = 0, numberOfSteps = 0;
  int firstFewMomentos = 0, halfOfMomentos = 0, AllMomentos = 0;
  int numberOfLostPicesContacts = 0;                 ///< at most
  int minDoorsToGetThrough = 0, minDistillings = 0;  ///< exactly

  // The keys of the counters.
  std::string eavesdropperSaveName = "OverhearingConvos";
  std::string stageActressSaveName = "TriedDresses";
  std::string detectiveYsraSaveName = "TalkingWithScrappersHollowkins";
  std::string bookwormSaveName = "BooksRead";
  std::string almaMaterSaveName = "InstilledHollowkins", instilledPrefix = "Instilled_";
  std::string quietObserverSaveName = "SeatsSatOn";
  std::string towerHawkSaveName = "WingJumps";
  std::string stairMasterSaveName = "StairSteps";
  std::string failedToMakeAllJumps = "FailedRooftopChase";
  std::string stealthySaveName = "LostPicesContacts";
  std::string cartographerSaveName = "numberOfPassedDoors";
  std::string pascifistSaveName = "Distilled";
  static constexpr const char* collectableCountKey = "Collectables";

  bool startReflectionsTimer = false, startInTheLeadTimer = false;
  float reflectionsTimer = 0, inTheLeadTimer = 0;  ///< seconds so far
  bool rhytmicTimerFailed = false;
  bool haveDistilledDovozid = false;  ///< since the program started

  void OnCreated() override;
  void OnFrame() override;

 private:
  void CountTowards(AchievementType type, const std::string& key, KeyValueData::KeyType keyType, int target);
  Routine RhytmicTimerCountDown();

  RoutineHandle rhytmicTimerRoutine;
};

/// The achievements that the game services know. One that is not listed is stored, and never reported.
class AchievementAsset : public Asset {
 public:
  struct Achievement {
    AchievementManager::AchievementType type{};
    // Its identifiers on other platforms.
    int ps4Id = 0;
    std::string xboxOneId, steamId, gogId, win10Id;
  };

  std::vector<Achievement> achievements;
  std::vector<std::string> interactableHollowkins;  ///< speakers who count as met when a line of theirs plays
};

/// The mark that Ysra must stay to the right of to be in the lead.
class LeadingCheck_InTheLeadAchievement : public Component {
 public:
  void OnFrame() override;
  void OnDisabled() override;
};

}  // namespace VesperinYsra
