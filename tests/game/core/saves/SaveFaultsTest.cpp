/*
 * Breaks the saves, the data folder, the account or the cloud on purpose, restarts the game and
 * checks what it goes on with and what it leaves untouched. The tests work through tables: Prepare
 * lays out a fresh folder, the row does its damage, Start runs the game on it, and playing on
 * gives the game the chance to overwrite something. Copies are told apart by the number under
 * "count", or by their whole text where nothing may have changed. The cloud and the account are
 * files in the same folder, so they must be written after Prepare, which empties it.
 */
#include <fstream>
#include <functional>

#include "engine/platform/NativeDialog.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/services/CloudStore.h"
#include "engine/platform/services/GameServices.h"
#include "game/core/saves/AndroidAdapter.h"
#include "game/core/saves/SaveCipher.h"
#include "game/services/localization/LocalizationManager.h"
#include "tests/support/GameWorld.h"

// The ways to lose a save at the start, with the disk and the cloud made to fail.

using namespace VesperinYsra;
namespace fs = std::filesystem;
using Status = SaveManager::GameDataStatus;

class SaveFaultsTest : public GameWorld {
 public:
  static constexpr auto provisional = KeyValueData::KeyType::Provisional;
  // Four different numbers, so that the count after a start tells which copy was read. 0 means
  // that the game began anew.
  static constexpr int inEarlier = 7, inSave = 8, inCloud = 50, playedOn = 100;
  // Set by Prepare, so it has to run before a test uses them.
  fs::path save, earlier, cloud;
  // Start sets it back to 0, so it must be checked before the next Start.
  int alerts = 0;

  /// Saves are told apart by one key.
  static std::string SaveWith(int count, const std::string& checkpoint = "") {
    // Separately made results are compared as text further down, so the same arguments have to
    // give the same text.
    MasterSaveData data;
    data.activeSaveSlotIndex = 0;
    SaveSlot& slot = data.saveSlots.emplace_back(0);
    slot.provisionalKeyValues().SetKeyValue("count", count);
    slot.checkpointData().name = checkpoint;
    return SaveCipher::EncryptString(data.ToJson());
  }
  static void Write(const fs::path& file, const std::string& text) {
    // After Prepare has emptied the folder, neither it nor "services" exists, and a stream does
    // not make folders.
    fs::create_directories(file.parent_path());
    // The stream is a temporary: the file is closed at the end of the statement, before a game can
    // read it.
    std::ofstream(file) << text;
  }
  /// A link to itself, which the system refuses to read.
  void MakeInaccessible(const fs::path& file) {
    // A link cannot be made under a name that is taken. If there is nothing to remove, this does
    // nothing.
    fs::remove(file);
    fs::create_symlink(file, file);
  }
  void SignInWith(const std::string& cloudText) {
    Write(folder / "services/games.json", R"({"signedIn": true})");
    // The text goes into the JSON as it is, so it must not hold quotes or backslashes.
    Write(cloud, std::string(R"({"VesperinYsra-Save.json": ")") + cloudText + "\"}");
  }

  /// No game runs, and the folder holds a save and an earlier one.
  void Prepare() {
    FrameLoop::Reset();
    // Links are removed and not followed, so this also clears away a folder that a row has
    // replaced by a link to itself. Write makes a real one again.
    fs::remove_all(folder);
    save = AndroidAdapter::SaveFilePath();
    earlier = AndroidAdapter::EarlierSaveFilePath();
    cloud = folder / "services/cloud.json";
    Write(save, SaveWith(inSave));
    Write(earlier, SaveWith(inEarlier));
  }
  void Start() {
    // The answerer is set after the restart and before the first frames, so the questions of these
    // ten frames are counted and answered with their last button.
    Restart();
    alerts = 0;
    NativeDialog::SetAnswerer([this](const std::string&, const std::vector<std::string>& buttons) {
      ++alerts;
      return buttons.back();
    });
    Frames(10);
  }
  int Count() { return Saves().GetValue("count", provisional); }
  // Three rounds, so that a wrong save has the chance to push out the current copy and also the
  // one before it. The 360 frames of a round are long enough for a failed save to be tried again.
  void PlayOn() {
    for (int saves = 0; saves < 3; ++saves) {
      Saves().SetKeyValue("count", playedOn, provisional);
      Saves().SaveGameData();
      Frames(60 * 6);
      Saves().SaveBackUpDataNonThreaded();
    }
  }
  /// In any file of the folder, or in the cloud.
  bool IsKept(const std::string& text) {
    // The link itself is asked for its kind, not its target: following a link to itself would
    // throw. The cloud's file lies in the folder too, so it is searched with the rest.
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
      if (fs::is_regular_file(entry.symlink_status()) && ReadWholeFile(entry).find(text) != text.npos) {
        return true;
      }
    }
    return false;
  }
};

TEST_F(SaveFaultsTest, NothingIsWrittenOverThatWasNotReadOrSetAside) {
  AllowError("Save: ");
  AllowError("cloud.json cannot be read");
  struct Case {
    const char* what;
    std::function<void()> damage;
    // The count after the first start.
    int startsWith;
    // Counted over the start and the playing on.
    int alerts;
    // Whether the next start finds 100. If not, it must find startsWith again, because nothing was
    // written.
    bool savesAgain;
    // Rows that leave nothing worth keeping go without it.
    std::function<bool()> isSafe = [] { return true; };
  };
  const auto isLink = [](const fs::path& file) { return fs::is_symlink(fs::symlink_status(file)); };
  // Takes the thousand names under which an unreadable save could be set aside. The damaged save
  // then has to stay where it is, and nothing may be saved over it.
  const auto takeAllNames = [&] {
    for (int n = 1; n <= 1000; ++n)
      std::ofstream(folder / ("VesperinYsra-Unreadable" + std::to_string(n) + ".json"));
  };
  // Take the damaged save: Prepare wrote 8 and 7, the 8 is overwritten, so the game starts with 7
  // and one alert, and after playing on the next start reads 100. A missing save is no reason for
  // an alert, a damaged one is. Where a folder blocks the name ending in ".new", the game starts
  // with 8, its saves fail, and the next start reads 8 again.
  const Case cases[] = {
      {"nothing is wrong", [] {}, inSave, 0, true},
      {"the save is missing", [&] { fs::remove(save); }, inEarlier, 0, true},
      {"the save is damaged", [&] { Write(save, "damaged"); }, inEarlier, 1, true,
       [&] { return IsKept("damaged"); }},
      {"only a damaged earlier copy is there", [&] { fs::remove(save), Write(earlier, "damaged"); }, 0, 1,
       true, [&] { return IsKept("damaged"); }},
      {"the save cannot be read", [&] { MakeInaccessible(save); }, inEarlier, 1, true,
       [&] { return isLink(folder / "VesperinYsra-Unreadable1.json"); }},
      {"neither copy can be read", [&] { MakeInaccessible(save), MakeInaccessible(earlier); }, 0, 1, false,
       [&] { return isLink(save) && isLink(earlier); }},
      {"a damaged save cannot be set aside", [&] { Write(save, "damaged"), takeAllNames(); }, inEarlier, 1,
       false, [&] { return ReadWholeFile(save) == "damaged" && IsKept(SaveWith(inEarlier)); }},
      {"no save can be written", [&] { fs::create_directory(save.string() + ".new"); }, inSave, 1, false,
       [&] { return IsKept(SaveWith(inSave)) && IsKept(SaveWith(inEarlier)); }},
      {"the data folder is no folder", [&] { fs::remove_all(folder), MakeInaccessible(folder); }, 0, 1,
       false},
      {"the account is damaged", [&] { Write(folder / "services/games.json", R"({"signedIn": "yes"})"); },
       inSave, 0, true},
      {"a new device meets the cloud",
       [&] { fs::remove(save), fs::remove(earlier), SignInWith(SaveWith(inCloud)); }, 0, 0, true,
       [&] { return Saves().gameDataStatus == Status::CloudUnsynced && IsKept(SaveWith(inCloud)); }},
      {"damaged saves meet the cloud",
       [&] { Write(save, "damaged"), fs::remove(earlier), SignInWith(SaveWith(inCloud)); }, 0, 1, true,
       [&] { return Saves().gameDataStatus == Status::CloudUnsynced && IsKept(SaveWith(inCloud)); }},
      {"the cloud cannot be read", [&] { SignInWith(""), MakeInaccessible(cloud); }, inSave, 0, true,
       [&] { return isLink(cloud); }},
  };
  AllowError("Nothing can be saved in");
  // The system's words for a link that leads to itself.
  AllowError("cannot be read: Too many levels");
  for (const Case& fault : cases) {
    SCOPED_TRACE(fault.what);
    Prepare();
    fault.damage();
    Start();
    // Even with no readable file there has to be a profile, and the rest of the row plays on in
    // it.
    ASSERT_TRUE(Saves().ActiveSaveSlot());
    EXPECT_EQ(Count(), fault.startsWith);
    PlayOn();
    EXPECT_EQ(alerts, fault.alerts);
    EXPECT_TRUE(fault.isSafe());
    Start();
    EXPECT_EQ(Count(), fault.savesAgain ? playedOn : fault.startsWith);
  }
}

TEST_F(SaveFaultsTest, TheCloudKeepsWhatThisDeviceHasNotSeen) {
  AllowError("the current one stays");
  // The status marks the cloud's copy as the chosen one, so it is set before the reload.
  const auto takeCloudCopy = [&] {
    Saves().gameDataStatus = Status::CloudPendingSync;
    Saves().ReloadGameData();
  };
  struct Case {
    const char* what;
    std::string cloudText;
    std::function<void()> then;
    std::string kept;
    Status status;
  };
  // It is enough that the cloud's text survives somewhere: in the cloud, or in a file if this
  // device's game has replaced it. In the last row both sides hold 8 at the start and agree. The
  // 50 appears while the game runs and has to be noticed then.
  const Case cases[] = {
      {"the user keeps this device's copy", SaveWith(inCloud),
       [&] { Saves().gameDataStatus = Status::Default; }, SaveWith(inCloud), Status::Default},
      {"the chosen cloud copy cannot be read", "of a newer version", takeCloudCopy, "of a newer version",
       Status::CloudPutOff},
      {"the user signs out during a conflict", SaveWith(inCloud), [&] { Game().UserLoggedOut(); },
       SaveWith(inCloud), Status::Default},
      {"another device saves meanwhile", SaveWith(inSave), [&] { SignInWith(SaveWith(inCloud)); },
       SaveWith(inCloud), Status::CloudUnsynced},
  };
  for (const Case& fault : cases) {
    SCOPED_TRACE(fault.what);
    Prepare();
    SignInWith(fault.cloudText);
    Start();
    fault.then();
    PlayOn();
    EXPECT_TRUE(IsKept(fault.kept));
    EXPECT_EQ(Saves().gameDataStatus, fault.status);
  }

  // The chosen cloud copy becomes the file, and is not asked about again.
  Prepare();
  SignInWith(SaveWith(inCloud));
  Start();
  takeCloudCopy();
  Frames(20);
  Start();
  EXPECT_EQ(Count(), inCloud);
  EXPECT_EQ(Saves().gameDataStatus, Status::Default);
  // The device's own 8 was set aside unchanged before the 50 took its place.
  EXPECT_EQ(ReadWholeFile(folder / "VesperinYsra-Device1.json"), SaveWith(inSave));

  // Also when the disk refuses it, and the cloud is compared once more.
  AllowError("The game could not be saved");
  Prepare();
  SignInWith(SaveWith(inCloud));
  Start();
  // A folder under this name makes the writing fail: the chosen 50 is in the running game, while
  // the file still holds 8.
  fs::create_directory(save.string() + ".new");
  takeCloudCopy();
  Frames(20);
  // Signing in again compares the cloud once more. The old 8 in the file must neither raise the
  // question again nor replace the 50.
  Game().UserLoggedOut();
  Game().UserLoggedIn();
  Frames(20);
  EXPECT_EQ(CloudStore::Get(AndroidAdapter::saveFileName), SaveWith(inCloud));
  EXPECT_EQ(Saves().gameDataStatus, Status::Default);
}

// Each row is a device, each column of letters a cloud. "=" both are the same. "m" the cloud gets this device's game,
// which holds everything that it had. "t" the cloud's game is taken, as this device has none. "?" the player is asked,
// and until then, "-" for good, the cloud stays as it is.
TEST_F(SaveFaultsTest, TheCloudIsOnlyReplacedByWhatHasGrownOutOfIt) {
  AllowError("Save: ");
  AllowError("StartScreenManager: ");  // it has no overlay here
  Prepare();
  const std::string oldest = SaveWith(6, "Bed"), before = SaveWith(inEarlier, "Bed"),
                    newest = SaveWith(inSave, "Bed"), foreign = SaveWith(inCloud, "Bed");
  // In the order of the letters in the rows below, one letter for each.
  const std::pair<const char*, std::string> clouds[] = {
      {"this device's newest save", newest},
      {"the save before it", before},
      {"an older one", oldest},
      {"another device's", foreign},
      {"nothing", ""},
      {"a newer version's", "of a newer version"},
  };
  const fs::path history = folder / "VesperinYsra-Save.history";
  // One fingerprint to a line, the oldest first. The order counts: when the save before is put
  // back, the newest one in the cloud is asked about, although its fingerprint is in the list.
  std::string past;
  for (const std::string& text : {oldest, before, newest}) past += SaveCipher::Fingerprint(text) + '\n';
  const std::string withoutProfile = SaveWith(0);
  // The path is copied when the table is built, so Prepare must have set it by then. That is why
  // it is already called above.
  const auto damage = [](const fs::path& file) { return [=] { Write(file, "damaged"); }; };
  const auto nothing = [] {};
  const struct {
    const char* device;
    std::function<void()> prepare;
    const char* atOnce;  ///< the cloud is there at the next start
    const char* later;   ///< only after she has played on without it
  } rows[] = {
      {"the save is read", nothing, "=mm?m?", "mmm?m?"},
      {"nothing is known of its past", [&] { fs::remove(history); }, "=???m?", "m???m?"},
      {"its past is another game's", damage(history), "=???m?", "m???m?"},
      {"the save is missing", [&] { fs::remove(save); }, "?=??m?", "?m??m?"},
      {"the save is damaged", damage(save), "?=??m?", "?m??m?"},
      {"both are missing", [&] { fs::remove(save), fs::remove(earlier); }, "ttttm-", "????m?"},
      {"both are damaged", [&] { Write(save, "damaged"), Write(earlier, "damaged"); }, "ttttm-", "????m?"},
      {"an old save was put back", [&] { Write(save, before), fs::remove(earlier); }, "?=m?m?", "?mm?m?"},
      {"its profile was deleted",
       [&] { Write(save, withoutProfile), Write(history, past + SaveCipher::Fingerprint(withoutProfile)); },
       "ttttm-", "mmm?m?"},
  };
  // After this the device has a game of its own. Where both files are missing, the cloud's game is
  // taken at once, but asked about once she has played.
  const auto play = [&](int count) {
    Saves().SetKeyValue("count", count, provisional);
    Saves().ActiveSaveSlot()->checkpointData().name = "Bed";
    Saves().SaveGameData();
    Frames(5);
  };
  for (const auto& row : rows) {
    for (const bool isLater : {false, true}) {
      for (size_t column = 0; column < std::size(clouds); ++column) {
        const auto& [what, cloudText] = clouds[column];
        SCOPED_TRACE(std::string(row.device) + (isLater ? ", she plays on" : "") + ", the cloud holds " +
                     what);
        Prepare();
        // Prepare wrote saves without a checkpoint. They are replaced by the ones whose
        // fingerprints make up the history.
        Write(earlier, before);
        Write(save, newest);
        Write(history, past);
        row.prepare();
        // She plays while signed out, so the cloud is first met at the start after that.
        if (isLater) {
          Start();
          play(playedOn);
        }
        SignInWith(cloudText);
        Start();
        Make<LocalizationManager>();
        // Has to follow Start, whose own answerer would settle the question with the last button.
        NativeDialog::SetAnswerer([](const std::string&, const std::vector<std::string>&) { return ""; });
        const auto inTheCloud = [] { return CloudStore::Get(AndroidAdapter::saveFileName); };
        // Read before the alert and the frames, because "t" means that a game has appeared since.
        const bool hadGame = Saves().masterSaveData.HasGame();
        if (Saves().gameDataStatus == Status::CloudUnsynced) Saves().ShowCloudUnsyncedAlert();
        Frames(5);
        // The order matters. A cloud whose game was taken still holds its old text, so "t" is
        // checked before "=". What is left over is "m": the cloud's text has changed.
        const char outcome = Saves().ShowingUnsyncAlert                        ? '?'
                             : Saves().gameDataStatus == Status::CloudUnsynced ? '-'
                             : !hadGame && Saves().masterSaveData.HasGame()    ? 't'
                             : inTheCloud() == cloudText                       ? '='
                                                                               : 'm';
        EXPECT_EQ(outcome, (isLater ? row.later : row.atOnce)[column]);
        // 101, so that this save differs from the one she may have made before.
        play(playedOn + 1);
        const bool isKept = outcome == '?' || outcome == '-';
        EXPECT_EQ(inTheCloud(), isKept ? cloudText : ReadWholeFile(save));
      }
    }
  }
}

TEST_F(SaveFaultsTest, LeavingForTheMenuKeepsASaveThatIsOnlyRequested) {
  Frames(3);
  Saves().SetKeyValue("count", playedOn, provisional);
  Saves().SaveGameData();
  // No frame has run since the request, so its save has not begun. The count must not fall back to
  // what was there before.
  Game().SaveBackUpData();
  EXPECT_EQ(Count(), playedOn);
}

TEST_F(SaveFaultsTest, NumbersOfFilesAreBroughtIntoRange) {
  MasterSaveData data;
  // The time is the largest 64-bit number and has to come out below half of it, which leaves room
  // to add to it. 1e39 is more than a float can hold and becomes 1, like the gamma of a million,
  // and -5 becomes 0.
  data.ReadJson(R"({"saveSlots": [{"timePlayed": 9223372036854775807}],
                    "gameSettings": {"m_masterVolume": 1e39, "m_musicVolume": -5, "m_gamma": 1e6}})");
  EXPECT_LT(data.saveSlots[0].timePlayed, INT64_MAX / 2);
  EXPECT_EQ(data.gameSettings.MasterVolume(), 1);
  EXPECT_EQ(data.gameSettings.MusicVolume(), 0);
  EXPECT_EQ(data.gameSettings.Gamma(), 1);
  Write(folder / "preferences.json", R"({"checkedFPS": 1e300})");
  // 1e300 fits no int, so the given default of 3 is returned.
  EXPECT_EQ(Preferences::GetInt("checkedFPS", 3), 3);
}

TEST_F(SaveFaultsTest, TheDataFolderIsLockedOnce) {
  EXPECT_TRUE(Folders::LockData());
  Folders::UnlockData();
  EXPECT_TRUE(Folders::LockData());
  // The second lock is refused although the same process holds the first.
  EXPECT_FALSE(Folders::LockData());
}
