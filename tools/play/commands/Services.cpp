// Achievements, and the phone's services as a play wants them to behave.

#include "engine/platform/NativeDialog.h"
#include "engine/platform/services/GameServices.h"
#include "game/services/achievements/AchievementManager.h"
#include "tools/play/Command.h"

namespace play {

namespace {

using namespace VesperinYsra;

// Searches the game's own table, which is keyed by value, for the name. An unknown name throws, so
// a misspelt achievement stops the play and does not read as one not yet earned.
AchievementManager::AchievementType NeedAchievement(const std::string& name) {
  for (const auto& [value, known] : AchievementManager::Instance->achievementTypeLookup) {
    if (known == name) return AchievementManager::AchievementType(value);
  }
  throw std::runtime_error("there is no achievement " + name);
}

// Asks the game's own record, where "reported" asks the services. The two can differ, for instance
// while the services are set to fail.
const NamedFact earned("earned(NAME)", [](const std::string& name) -> Value {
  return AchievementManager::Instance->CheckUnlockedAchievement(NeedAchievement(name));
});

const NamedFact reported("reported(NAME)", [](const std::string& name) -> Value {
  // Called only for its exception, and the result is dropped. The services are asked by plain
  // name, so nothing else here would notice a misspelling.
  NeedAchievement(name);
  // Progress above zero is enough, so this does not tell whether the achievement was reported as
  // complete.
  return GameServices::ReportedProgress(name) > 0;
});

const Command earn("earn NAME", [](Play& play, const Line& line) {
  play.NeedGame();
  AchievementManager::Instance->UnlockAchievement(NeedAchievement(line["NAME"]));
});

const Command gameServices("game services work|fail", [](Play& play, const Line& line) {
  play.NeedGame();
  GameServices::condition.state = line.Has("fail") ? ServiceCondition::Failing : ServiceCondition::Working;
});

/// Without it, a play takes the last answer to each question at once.
const Command showQuestions("show questions", [](Play& play, const Line&) {
  play.NeedEngine();
  NativeDialog::SetAnswerer(
      [](const std::string&, const std::vector<std::string>&) { return std::string(); });
});

// Gives the title of the question that waits, or the word "nothing", so that a play can also check
// that none is open.
const NamedFact question("question", [](const std::string&) -> Value {
  const NativeDialog::Question* waiting = NativeDialog::Waiting();
  return waiting ? waiting->title : std::string("nothing");
});

const Command switchObject("switch on|off PATH", [](Play& play, const Line& line) {
  play.NeedGame();
  NeedObject(line["PATH"])->SetActive(line.Has("on"));
});

}  // namespace

}  // namespace play
