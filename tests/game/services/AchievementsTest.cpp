/*
 * Plays out the rule of each listed achievement twice in a new world, first one step short or
 * spoiled, then in full, and expects an unlock after the full play alone. Rules() pairs a type
 * with a function that works through event actions or direct calls on the manager. The fixture
 * lowers the thresholds to keep plays short, and Begin() must follow every Restart(), because it
 * makes the manager that holds them. The other tests cover resets, storing and reporting.
 */
#include "engine/platform/services/GameServices.h"
#include "game/core/levels/LevelArea.h"
#include "game/scripting/actions/services/AchievementActions.h"
#include "tests/support/PlayerWorld.h"

using namespace VesperinYsra;
using enum AchievementManager::AchievementType;
using enum AchievementManager::EA_Option;

namespace {

constexpr int target = 3;  ///< of every counter
constexpr int secondOfFrames = 60;

AchievementManager& Achievements() { return *AchievementManager::Instance; }

// The option must be set before Activate(), which acts on it. The name matters to counters that
// tell things apart by name.
template <class Action>
void Do(AchievementManager::EA_Option option, const std::string& name = "Action") {
  Action& action = World::Make<Action>(name);
  action.option = option;
  action.Activate();
}

}  // namespace

class AchievementsTest : public PlayerWorld {
 public:
  AchievementAsset asset;

  void SetUp() override {
    PlayerWorld::SetUp();
    Begin();
  }
  void Begin() {
    AchievementManager& manager = Make<AchievementManager>();
    manager.achievementAsset = &asset;
    manager.secondsToSit = manager.secondsToLead = 1;
    for (int* number :
         {&manager.numberOfConvos, &manager.numberOfDresses, &manager.numberOfScrappersHollowkins,
          &manager.numberOfBooks, &manager.numberOfHollowkinsToInstill, &manager.numberOfSeats,
          &manager.numberOfWingjumps, &manager.numberOfSteps, &manager.firstFewMomentos,
          &manager.numberOfLostPicesContacts, &manager.minDoorsToGetThrough}) {
      *number = target;
    }
    // Three memento achievements share one counter, so their thresholds must differ: 3, 6 and 9.
    manager.halfOfMomentos = 2 * target;
    manager.AllMomentos = 3 * target;
    if (!Saves().IsInitialized()) Saves().Initialize(true);
    Frames(2);
  }
  // Puts the player in an area whose scene has this name; AlmaMater depends on where she is.
  void StandIn(const char* sceneName) {
    LevelArea& area = Make<LevelArea>();
    area.object->MoveToScene(Scenes::Create(sceneName));
    ysra->ActiveLevelArea = area;
  }
};

namespace {

/// How an achievement is earned, or just missed.
struct Rule {
  AchievementManager::AchievementType type;
  std::function<void(AchievementsTest& world, bool earns)> play;
};

/// A miss counts the same name twice.
std::string NameOfOne(int number, bool earns) {
  // With target 3 an earning play yields One0, One1, One2. A miss yields One1, One1, One2: as many
  // calls, but two different names.
  return "One" + std::to_string(earns ? number : std::max(1, number));
}

template <class Action>
void CountByName(AchievementsTest&, bool earns) {
  for (int i = 0; i < target; ++i) Do<Action>(Increment, NameOfOne(i, earns));
}

template <class Step>
auto Repeat(Step step, int times) {
  // Captures by copy because the returned function outlives this call. A miss starts at 1 and
  // makes one call fewer, such as 5 instead of 6 for GrabIt.
  return [=](AchievementsTest&, bool earns) {
    for (int i = earns ? 0 : 1; i < times; ++i) (Achievements().*step)();
  };
}

std::vector<Rule> Rules() {
  std::vector<Rule> rules = {
      {Eavesdropper, CountByName<EventAction_EavesdropperAchievement>},
      {StageActress, CountByName<EventAction_StageActressAchievement>},
      {DetectiveYsra, CountByName<EventAction_DetectiveYsraAchievement>},
      {Bookworm, CountByName<EventAction_BookwormAchievement>},
      {TowerHawk, Repeat(&AchievementManager::RegisterWingJump, target)},
      {StairMaster, Repeat(&AchievementManager::RegisterStairStep, target)},
      {Explorer, Repeat(&AchievementManager::RegisterCollectedMemento, target)},
      {GrabIt, Repeat(&AchievementManager::RegisterCollectedMemento, 2 * target)},
      {TrueCollector, Repeat(&AchievementManager::RegisterCollectedMemento, 3 * target)},
      {QuietObserver,
       [](AchievementsTest&, bool earns) {
         for (int i = 0; i < target; ++i)
           World::Make<EventAction_QuietObserverAchievement>(NameOfOne(i, earns)).Activate();
       }},
      {AlmaMater,
       [](AchievementsTest& world, bool earns) {
         // Neither this call nor the one named Elsewhere may count. A miss adds two different
         // names later, so one early call that counted would bring it to 3.
         Achievements().RegisterInstilledHollowkin("Without a player");
         world.Stand(0);
         world.StandIn("Level_2_2_Underpass");
         Achievements().RegisterInstilledHollowkin("Elsewhere");
         world.StandIn("Level_4_2_RebelHideoutRevisited");
         for (int i = 0; i < target; ++i) Achievements().RegisterInstilledHollowkin(NameOfOne(i, earns));
       }},
      {Reflections,
       [](AchievementsTest&, bool earns) {
         auto& action = World::Make<EventAction_ReflectionsTimerAchievement>();
         action.activateTimer = true;
         action.Activate();
         // 62 frames pass the one second asked for, 58 fall short. The frames after the timer is
         // switched off must add nothing, or the miss would be earned late.
         World::Frames(secondOfFrames + (earns ? 2 : -2));
         action.activateTimer = false;
         action.Activate();
         World::Frames(secondOfFrames);
       }},
      {InTheLead,
       [](AchievementsTest& world, bool earns) {
         Transform& mark = *World::Make<LeadingCheck_InTheLeadAchievement>().transform;
         World::Frames();  // without a player
         world.Stand(-5);
         // The player stands at -5, so a mark at -9 is behind her. Three stays of 40 frames make
         // 120 and pass the 60 needed. In a miss, one frame at 9 splits them, and neither 40 is
         // enough alone.
         for (const float x : {-9.0f, earns ? -9.0f : 9.0f, -9.0f}) {
           mark.SetPosition(Vector2{x, 0});
           World::Frames(x < 0 ? secondOfFrames * 2 / 3 : 1);
         }
         // A sleeping mark must not go on counting: 40 frames plus these 60 would earn a missed
         // play.
         mark.object->SetActive(false);
         World::Frames(secondOfFrames);
       }},
      {Rhythmic,
       [](AchievementsTest&, bool earns) {
         Do<EventAction_RhythmicAchievement>(Reset);
         // Just this first wait differs, 2.45 seconds against 2.55, so six frames decide the
         // outcome.
         World::Frames(earns ? 147 : 153);
         Do<EventAction_RhythmicAchievement>(Increment);
         World::Frames(147);
         Do<EventAction_RhythmicAchievement>(Check);
       }},
      {Traceuse,
       [](AchievementsTest&, bool earns) {
         // One Increment spoils this achievement, and the Reset after it does not make up for
         // that.
         if (!earns) Do<EventAction_TraceuseAchievement>(Increment);
         Do<EventAction_TraceuseAchievement>(Reset);
         Do<EventAction_TraceuseAchievement>(Check);
       }},
      {Stealthy,
       [](AchievementsTest&, bool earns) {
         // The Reset must forget this contact. Three contacts after it are still allowed and a
         // fourth is too many; starting at -1 adds it.
         Achievements().RegisterContactWithLostPieces();
         Do<EventAction_StealthyAchievement>(Reset);
         for (int i = earns ? 0 : -1; i < target; ++i) Achievements().RegisterContactWithLostPieces();
         Do<EventAction_StealthyAchievement>(Check);
       }},
      {Cartographer,
       [](AchievementsTest&, bool earns) {
         Do<EventAction_CartographerAchievement>(Increment);
         Do<EventAction_CartographerAchievement>(Reset);
         for (int i = earns ? 0 : -1; i < target; ++i) Do<EventAction_CartographerAchievement>(Increment);
         Do<EventAction_CartographerAchievement>(Check);
       }},
      {OldFriends,
       [](AchievementsTest&, bool earns) {
         if (!earns) Do<EventAction_OldFriends>(Increment);
         Do<EventAction_OldFriends>(Check);
       }},
      {Pascifist,
       [](AchievementsTest& world, bool earns) {
         world.Saves().SetKeyValue(earns ? "Ego/1_2_Promise" : "Force/1_1_Vadod_Distill", 1,
                                   KeyValueData::KeyType::Provisional);
         World::Make<EventAction_PascifistAchievement>().Activate();
       }},
  };
  for (const auto type : {AfraidOfTheDark, Investigator, LonelyEnforcer, ReluctantHelper, PlotThickens,
                          HideAndSeek, GoodCopBadCop, LaunchSite, Companionship, NothingButTheScentOfSummer,
                          Harmonious, HiddenThespian, Nostalgia, Empathic, RememberYsra}) {
    // The type is copied, as the loop variable is gone when the function runs. A miss unlocks
    // Diarist, which must leave this type locked.
    rules.push_back({type, [type](AchievementsTest&, bool earns) {
                       auto& action = World::Make<EventAction_UnlockAchievement>();
                       action.achievement = earns ? type : Diarist;
                       action.Activate();
                     }});
  }
  return rules;
}

}  // namespace

TEST_F(AchievementsTest, EachIsEarnedByItsRuleAndJustMissed) {
  for (const Rule& rule : Rules()) {
    for (const bool earns : {false, true}) {
      // Each play gets a new folder, or an unlock saved by one would still be there in the next.
      // The frame loop is reset below while the folder still exists.
      const TemporaryFolder saves;
      Folders::SetData(saves.path);
      Restart();
      Begin();
      Block(-20, 0, 40, 1);
      rule.play(*this, earns);
      EXPECT_EQ(Achievements().CheckUnlockedAchievement(rule.type), earns)
          << Achievements().achievementTypeLookup[int(rule.type)];
      FrameLoop::Reset();
    }
  }
}

TEST_F(AchievementsTest, WhoLeavesTheGameDoesNotGoOnSitting) {
  // 30 frames before the reset and 60 after it exceed the 60 that earn it, so the timer has to
  // stop with the game.
  Achievements().BeginReflectionsTimer();
  Frames(secondOfFrames / 2);
  Game().PerformHardLoadReset();
  Frames(secondOfFrames);
  EXPECT_FALSE(Achievements().CheckUnlockedAchievement(Reflections));
}

TEST_F(AchievementsTest, AfterAResetTheSameThingsCountAgain) {
  Do<EventAction_BookwormAchievement>(Increment, "One1");
  Do<EventAction_BookwormAchievement>(Increment, "One2");
  // Without this Reset, One0 would be the third different name. One1 and One2 count again later,
  // so the remembered names must go along with the number.
  Do<EventAction_BookwormAchievement>(Reset);
  Do<EventAction_BookwormAchievement>(Increment, "One0");
  EXPECT_FALSE(Achievements().CheckUnlockedAchievement(Bookworm));
  CountByName<EventAction_BookwormAchievement>(*this, true);
  EXPECT_TRUE(Achievements().CheckUnlockedAchievement(Bookworm));
}

TEST_F(AchievementsTest, AnUnlockIsStoredOnceAndReportedOnlyIfListed) {
  asset.achievements = {{.type = Nostalgia}};
  Achievements().UnlockAchievement(Nostalgia);
  Achievements().UnlockAchievement(Empathic);
  EXPECT_TRUE(Saves().HasUnwrittenSave());
  // Time for the save to be written; otherwise the check after the second unlock could not tell a
  // new save from the old one.
  Frames(10);
  Achievements().UnlockAchievement(Nostalgia);
  EXPECT_FALSE(Saves().HasUnwrittenSave());

  Restart();
  Begin();
  GameServices::SignIn({});
  Frames(2);
  Achievements().UnlockAllAcquiredAchievementsOnServer();
  Frames(2);
  EXPECT_EQ(GameServices::ReportedProgress("Nostalgia"), 100);
  EXPECT_EQ(GameServices::ReportedProgress("Empathic"), 0);
}
