#pragma once

#include "game/scripting/EventAction.h"
#include "game/services/achievements/AchievementManager.h"

// Actions that unlock achievements, count towards them, and check whether they are earned.

namespace VesperinYsra {

/// The base of them. None is ever done.
class AchievementAction : public EventAction {
 public:
  bool EverCompletes() const override { return false; }

 protected:
  using Step = void (AchievementManager::*)();
  /// Counts, unless an action on an object of this name has counted before.
  void CountOnce(Step count, KeyValueData::KeyType keyType);
};

/// One that checks, counts or resets, as the scene says.
class AchievementOptionAction : public AchievementAction {
 public:
  AchievementManager::EA_Option option = AchievementManager::EA_Option::Check;

  AchievementOptionAction() = default;

 protected:
  /// What each option does; nothing where there is no step.
  struct Steps {
    Step check = nullptr, increment = nullptr, reset = nullptr;
    bool countsOnce = false;  ///< in a play-through, by the name of its object
  };
  explicit AchievementOptionAction(Steps steps) : steps(steps) {}
  void ActivationTime() override;

 private:
  const Steps steps{};
};

class EventAction_UnlockAchievement : public AchievementAction {
 public:
  AchievementManager::AchievementType achievement = AchievementManager::AchievementType::AfraidOfTheDark;

 protected:
  void ActivationTime() override;
};

/// Counts doorways, each time.
class EventAction_CartographerAchievement : public AchievementOptionAction {
 public:
  EventAction_CartographerAchievement();
};

/// Counts a person whom she talked to.
class EventAction_DetectiveYsraAchievement : public AchievementOptionAction {
 public:
  EventAction_DetectiveYsraAchievement();
};

/// Counts a talk that she overheard.
class EventAction_EavesdropperAchievement : public AchievementOptionAction {
 public:
  EventAction_EavesdropperAchievement();
};

/// Counts a costume.
class EventAction_StageActressAchievement : public AchievementOptionAction {
 public:
  EventAction_StageActressAchievement();
};

/// Counts a book.
class EventAction_BookwormAchievement : public AchievementOptionAction {
 public:
  EventAction_BookwormAchievement();
};

/// Increment notes that Dovozid was emptied.
class EventAction_OldFriends : public AchievementOptionAction {
 public:
  EventAction_OldFriends();
};

/// Reset is the first step, Increment each further one, Check the last.
class EventAction_RhythmicAchievement : public AchievementOptionAction {
 public:
  EventAction_RhythmicAchievement();
};

/// The player counts the contacts herself.
class EventAction_StealthyAchievement : public AchievementOptionAction {
 public:
  EventAction_StealthyAchievement();
};

/// Increment notes a fall.
class EventAction_TraceuseAchievement : public AchievementOptionAction {
 public:
  EventAction_TraceuseAchievement();
};

/// Only resets: whoever is woken counts himself.
class EventAction_AlmaMaterAchievement : public AchievementOptionAction {
 public:
  EventAction_AlmaMaterAchievement();
};

/// Starts or stops the time that she sits.
class EventAction_ReflectionsTimerAchievement : public AchievementAction {
 public:
  bool activateTimer = false;

 protected:
  void ActivationTime() override;
};

/// Counts a seat, once for a profile.
class EventAction_QuietObserverAchievement : public AchievementAction {
 protected:
  void ActivationTime() override;
};

/// Checks that nobody was emptied.
class EventAction_PascifistAchievement : public AchievementAction {
 protected:
  void ActivationTime() override;
};

/// Does nothing: the diary checks whenever a page is read.
class EventAction_DiaristAchievement : public AchievementAction {};

}  // namespace VesperinYsra
