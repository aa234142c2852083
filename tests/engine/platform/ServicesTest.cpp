/*
 * Checks the platform services as a game would use them: sign-in, cloud store, dialogs,
 * preferences, file writing and language rules. Many tests hand a service a callback on the Asker
 * component, let frames run and then read the counters that the callback raised. The services are
 * static and keep their records below the data folder, so the fixture points that folder at a
 * place of its own and empties it around a test. A check placed before Frames() sees the counts
 * from before the answer.
 */
#include <filesystem>
#include <fstream>

#include "engine/platform/Culture.h"
#include "engine/platform/NativeDialog.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/services/CloudStore.h"
#include "engine/platform/services/GameServices.h"
#include "engine/platform/services/OnlineServices.h"
#include "tests/support/World.h"

using namespace engine;

namespace {

// Counts what it is told. The three methods raise answers, the two that carry a flag add it to
// successes as 0 or 1, and changes is raised by the lambda in the cloud test. A failure therefore
// shows as answers growing while successes stands still.
struct Asker : Component {
  std::string answer, error;
  int answers = 0, successes = 0, changes = 0;
  void OnAnswer(const std::string& button) { answer = button, ++answers; }
  void OnResult(bool success, const std::string& what) { successes += success, error = what, ++answers; }
  void OnSynchronized(bool success) { successes += success, ++answers; }
};
COMPONENT(Asker, Component) {}

class ServicesTest : public World {
 protected:
  void SetUp() override {
    World::SetUp();
    // Process numbers come round again, so an earlier run that broke off may have left a folder of
    // this name. A missing folder is no error for remove_all.
    std::filesystem::remove_all(folder);
    Folders::SetData(folder);
    asker = &Make<Asker>();
  }
  void TearDown() override {
    // The world goes first, so that whatever is written while it is torn down disappears with the
    // folder.
    World::TearDown();
    std::filesystem::remove_all(folder);
  }
  // The process number keeps test programs that run at the same time out of each other's records.
  const std::filesystem::path folder =
      std::filesystem::path(testing::TempDir()) / ("services-" + std::to_string(getpid()));
  Ref<Asker> asker;
};

TEST_F(ServicesTest, AnswersComeInALaterFrameAndOnlyToTheLiving) {
  GameServices::SignIn({asker.Get(), &Asker::OnResult});
  EXPECT_EQ(asker->answers, 0);
  Frames();
  EXPECT_EQ(asker->successes, 1);
  EXPECT_TRUE(GameServices::IsSignedIn());
  EXPECT_FALSE(GameServices::Alias().empty());
  GameServices::SignOut({asker.Get(), &Asker::OnResult});
  // The receiver is destroyed while its answer is still due. The sign-out must take effect all the
  // same, and the frames must pass without a call into the dead component; asker is not read after
  // this.
  Destroy(Ref(asker->object));
  Frames(3);
  EXPECT_FALSE(GameServices::IsSignedIn());
}

TEST_F(ServicesTest, AchievementsAreKeptAndFailuresReported) {
  GameServices::ReportProgress("Diarist", 100, {asker.Get(), &Asker::OnResult});
  Frames();
  EXPECT_EQ(asker->successes, 0);  // nobody is signed in
  // Signing in without a callback leaves the counters alone, so the success counted below can only
  // come from the second report.
  GameServices::SignIn({});
  Frames();
  GameServices::ReportProgress("Diarist", 100, {asker.Get(), &Asker::OnResult});
  Frames();
  EXPECT_EQ(asker->successes, 1);
  EXPECT_EQ(GameServices::ReportedProgress("Diarist"), 100);
  // The answer has to come after frame 20 but by frame 40. With frames of a sixtieth of a second,
  // half a second ends at about frame 30. The two earlier reports account for the 2 answers
  // expected before that.
  GameServices::condition = {.state = ServiceCondition::Failing, .seconds = 0.5f};
  GameServices::ReportProgress("Explorer", 100, {asker.Get(), &Asker::OnResult});
  Frames(20);
  EXPECT_EQ(asker->answers, 2);
  Frames(20);
  EXPECT_EQ(asker->answers, 3);
  EXPECT_FALSE(asker->error.empty());
}

TEST_F(ServicesTest, TheCloudBringsWhatAnotherDeviceWrote) {
  // Both signals lead to the same method, so the 2 successes expected below are one for Initialize
  // and one for the first Synchronize.
  CloudStore::Initialized.Add(asker.Get(), &Asker::OnSynchronized);
  CloudStore::Synchronized.Add(asker.Get(), &Asker::OnSynchronized);
  CloudStore::ChangedOutside.Add(asker.Get(),
                                 [this](CloudStore::Reason reason, const std::vector<std::string>& keys) {
                                   EXPECT_EQ(reason, CloudStore::Reason::ChangedOnServer);
                                   EXPECT_EQ(keys, std::vector<std::string>{"save"});
                                   ++asker->changes;
                                 });
  CloudStore::Initialize();
  Frames();
  CloudStore::Set("save", "mine");
  CloudStore::Synchronize();
  Frames();
  EXPECT_EQ(asker->successes, 2);
  // Writing one's own value must not be reported as a change from outside.
  EXPECT_EQ(asker->changes, 0);

  // The temporary stream is closed at the end of the statement, so the text is on disk before
  // Synchronize reads it. A stream creates no folders: this relies on the first Synchronize having
  // made "services".
  std::ofstream(folder / "services/cloud.json") << R"({"save": "theirs"})";
  CloudStore::Synchronize();
  Frames();
  EXPECT_EQ(CloudStore::Get("save"), "theirs");
  EXPECT_EQ(asker->changes, 1);

  // What another device wrote is never replaced unseen.
  std::ofstream(folder / "services/cloud.json") << R"({"save": "theirs again"})";
  // Now both sides have changed since the last exchange. The value from outside wins, "mine again"
  // is dropped, and the listener hears of it as the second change.
  CloudStore::Set("save", "mine again");
  CloudStore::Synchronize();
  Frames();
  EXPECT_EQ(CloudStore::Get("save"), "theirs again");
  EXPECT_EQ(asker->changes, 2);
}

TEST_F(ServicesTest, QuestionsAreAnsweredFromAFileOrWithTheLastButton) {
  // The file lies beside the data folder, not in it, so TearDown would not remove it. The test
  // deletes it before the first question, which also shows that AnswerFromFile has already read
  // it.
  std::ofstream(folder.string() + ".answers") << "Rate us: Rate\n";
  NativeDialog::AnswerFromFile(folder.string() + ".answers");
  std::filesystem::remove(folder.string() + ".answers");
  // The same question is asked twice. The single line in the file answers the first with "Rate";
  // nothing is left for the second, which gets the last button, "Not now".
  for (const char* expected : {"Rate", "Not now"}) {
    NativeDialog::Ask("Rate us", "Please", {"Rate", "Not now"}, {asker.Get(), &Asker::OnAnswer});
    EXPECT_TRUE(NativeDialog::IsAsking());
    Frames();
    EXPECT_EQ(asker->answer, expected);
    EXPECT_FALSE(NativeDialog::IsAsking());
  }
}

TEST_F(ServicesTest, PreferencesOutliveTheRunAndADamagedFile) {
  ExpectError("preferences.json is damaged");
  EXPECT_EQ(Preferences::GetInt("RatedApp"), 0);
  Preferences::Set("RatedApp", 1);
  Preferences::Set("Name", "Ysra");
  // Stands for a new start of the game: the values must now come from the file.
  FrameLoop::Reset();
  EXPECT_EQ(Preferences::GetInt("RatedApp"), 1);
  EXPECT_EQ(Preferences::GetText("Name"), "Ysra");
  // A text read as a number gives the fallback, here 7.
  EXPECT_EQ(Preferences::GetInt("Name", 7), 7);
  // The file changes behind the back of Preferences, and the very next read must notice: the
  // stored 1 gives way to the default 0. Setting a value afterwards has to work again.
  std::ofstream(folder / "preferences.json") << "{ broken";
  EXPECT_EQ(Preferences::GetInt("RatedApp"), 0);
  Preferences::Set("RatedApp", 1);
  EXPECT_EQ(Preferences::GetInt("RatedApp"), 1);
}

TEST_F(ServicesTest, OneBrokenByteCostsOnlyItself) {
  std::filesystem::create_directories(folder);
  // In UTF-8 the byte e4 opens a sequence of three, but a quote follows. Only that byte may become
  // U+FFFD; if the quote were swallowed with it, the text would not end and RatedApp would be
  // lost.
  std::ofstream(folder / "preferences.json") << "{\"Name\": \"Ysr\xe4\", \"RatedApp\": 1}";
  EXPECT_EQ(Preferences::GetInt("RatedApp"), 1);
  EXPECT_EQ(Preferences::GetText("Name"), "Ysr\uFFFD");
  // Here c3 announces a second byte and the text ends instead.
  Preferences::Set("Broken", "half a letter: \xc3");
  EXPECT_EQ(Preferences::GetText("Broken"), "half a letter: \uFFFD");
  EXPECT_EQ(Preferences::GetInt("RatedApp"), 1);
  EXPECT_NO_THROW(Analytics::Send("SawIntro", {{"Answer", "\xff"}}));
}

TEST_F(ServicesTest, WhatCannotBeReadIsNotWrittenOver) {
  ExpectError("cannot be read");
  std::filesystem::create_directories(folder / "services");
  // As on a disk that is not there at the moment.
  for (const char* file : {"preferences.json", "services/games.json"})
    std::filesystem::create_symlink("away/file", folder / file);
  // Both links point into a folder "away" that does not exist, so the files can be neither read
  // nor created through them. The sign-in must still answer, once and with a failure.
  Preferences::Set("RatedApp", 1);
  GameServices::SignIn({asker.Get(), &Asker::OnResult});
  Frames();
  EXPECT_EQ(asker->answers, 1);
  EXPECT_EQ(asker->successes, 0);
  // is_symlink looks at the link itself. A new file moved into its place would have removed the
  // link, and with it the way back to the real records.
  for (const char* file : {"preferences.json", "services/games.json"})
    EXPECT_TRUE(std::filesystem::is_symlink(folder / file)) << file;
}

// The game goes on, whatever is missing: each service in each state, with a read-only folder for its records.
TEST_F(ServicesTest, NothingMissingStopsTheGame) {
  ExpectError("/proc/nothing");
  // One row for each service. The condition is a reference, so assigning to it in the loop changes
  // the service itself. The preferences row refers to the condition of StorePage.
  struct {
    const char* what;
    ServiceCondition& condition;
    void (*use)(Asker& asker);
  } services[] = {
      {"cloud", CloudStore::condition,
       [](Asker&) { CloudStore::Initialize(), CloudStore::Set("a", "b"), CloudStore::Synchronize(); }},
      {"games", GameServices::condition,
       [](Asker& asker) {
         GameServices::SignIn({&asker, &Asker::OnResult});
         GameServices::ReportProgress("Diarist", 100, {&asker, &Asker::OnResult});
       }},
      {"analytics", Analytics::condition,
       [](Asker&) {
         Analytics::Send("SawIntro", {{"Answer", "Yes"}});
       }},
      {"social", SocialEvents::condition,
       [](Asker&) {
         SocialEvents::Initialize({}), SocialEvents::ActivateApp(), SocialEvents::Send("SawIntro");
       }},
      {"notifications", PushNotifications::condition,
       [](Asker&) { PushNotifications::Start({}), PushNotifications::Receive("Hello"); }},
      {"store", StorePage::condition, [](Asker&) { StorePage::Open("https://example.com"); }},
      {"preferences", StorePage::condition, [](Asker&) { Preferences::Set("RatedApp", 1); }},
  };
  // Nothing can be created below /proc, which makes the second folder unwritable. Two folders,
  // seven services and three states give 42 rounds.
  for (const char* data : {folder.c_str(), "/proc/nothing"}) {
    Folders::SetData(data);
    for (auto& service : services) {
      for (auto state : {ServiceCondition::Working, ServiceCondition::Absent, ServiceCondition::Failing}) {
        // The short delay lets an answer arrive within the three frames of its round.
        service.condition = {.state = state, .seconds = 0.02f};
        EXPECT_NO_THROW(service.use(*asker)) << service.what;
        Frames(3);
        service.condition = {};
      }
    }
  }
  Frames(3);
}

TEST_F(ServicesTest, AFileIsReplacedAsAWholeOrNotAtAll) {
  std::filesystem::path file = Folders::Data() / "save.json";
  WriteFileSafely(file, "old");
  // Whatever keeps the new file from being written.
  std::filesystem::create_directory(file.string() + ".new");
  // The directory occupies save.json.new, so the new text cannot be written there. The call must
  // throw before it touches save.json, which still holds "old".
  EXPECT_THROW(WriteFileSafely(file, "new"), std::runtime_error);
  EXPECT_EQ(ReadWholeFile(file), "old");
  std::filesystem::remove(file.string() + ".new");
  WriteFileSafely(file, "new");
  EXPECT_EQ(ReadWholeFile(file), "new");
}

TEST(CultureTest, WritesAsEachLanguageDoes) {
  std::tm time{};
  // tm_year counts from 1900 and tm_mon from 0, so this is 9 March 2026, 15:04:05.
  time.tm_year = 126, time.tm_mon = 2, time.tm_mday = 9, time.tm_hour = 15, time.tm_min = 4, time.tm_sec = 5;
  struct {
    const char *name, *nativeName, *date;
  } cases[] = {{"en-US", "English (United States)", "3/9/2026, 3:04:05 PM"},
               {"de-AT", "Deutsch (Österreich)", "9.3.2026, 15:04:05"},
               {"tr", "Türkçe", "09.03.2026 15:04:05"}};
  for (const auto& row : cases) {
    Culture culture(row.name);
    EXPECT_TRUE(culture.IsKnown());
    EXPECT_EQ(culture.NativeName(), row.nativeName);
    EXPECT_EQ(culture.DateAndTime(time), row.date);
  }
  // Plain ASCII rules would fail here: the Turkish capital of i keeps its dot, and ß becomes two
  // letters, which makes the text longer.
  EXPECT_EQ(Culture("tr").Upper("istanbul"), "İSTANBUL");
  EXPECT_EQ(Culture("de").Upper("straße"), "STRASSE");
  EXPECT_EQ(Culture("de").UpperFirst("österreich"), "Österreich");
  EXPECT_EQ(Culture("de-AT").Parent().NativeName(), "Deutsch");
  EXPECT_FALSE(Culture("xx").IsKnown());
  // Swedish places ö after z as a letter of its own, while German sorts it with o.
  EXPECT_LT(Culture("sv").Compare("z", "ö"), 0);
  EXPECT_GT(Culture("de").Compare("z", "ö"), 0);

  // The region decides between the two kinds of Chinese; in the other rows the language alone
  // gives the name.
  struct {
    const char *locale, *name;
  } languages[] = {{"de-AT", "German"},
                   {"zh-TW", "ChineseTraditional"},
                   {"zh-CN", "ChineseSimplified"},
                   {"nb-NO", "Norwegian"},
                   {"pt-BR", "Portuguese"}};
  for (const auto& language : languages) {
    Platform::SetLocale(language.locale);
    EXPECT_EQ(Platform::LanguageName(), language.name);
  }
  // The locale is static, so the last row's pt-BR must not stay behind for later tests.
  Platform::SetLocale("");
}

}  // namespace
