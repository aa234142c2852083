#include <fstream>
#include <functional>

#include "engine/platform/NativeDialog.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/services/CloudStore.h"
#include "engine/platform/services/GameServices.h"
#include "game/core/saves/AndroidAdapter.h"
#include "game/core/saves/SaveCipher.h"
#include "tests/support/GameWorld.h"

// The ways to lose a save at the start, with the disk and the cloud made to fail.

using namespace VesperinYsra;
namespace fs = std::filesystem;
using Status = SaveManager::GameDataStatus;

class SaveFaultsTest : public GameWorld {
 public:
  static constexpr auto provisional = KeyValueData::KeyType::Provisional;
  static constexpr int inEarlier = 7, inSave = 8, inCloud = 50, playedOn = 100;
  fs::path save, earlier, cloud;
  int alerts = 0;

  /// Saves are told apart by one key.
  static std::string SaveWith(int count) {
    MasterSaveData data;
    data.activeSaveSlotIndex = 0;
    data.saveSlots.emplace_back(0).provisionalKeyValues().SetKeyValue("count", count);
    return SaveCipher::EncryptString(data.ToJson());
  }
  static void Write(const fs::path& file, const std::string& text) {
    fs::create_directories(file.parent_path());
    WriteFileSafely(file, text);
  }
  /// A link to itself, which the system refuses to read.
  void MakeInaccessible(const fs::path& file) {
    fs::remove(file);
    fs::create_symlink(file, file);
  }
  void SignInWith(const std::string& cloudText) {
    Write(folder / "services/games.json", R"({"signedIn": true})");
    Write(cloud, std::string(R"({"VesperinYsra-Save.json": ")") + cloudText + "\"}");
  }

  /// No game runs, and the folder holds a save and an earlier one.
  void Prepare() {
    FrameLoop::Reset();
    fs::remove_all(folder);
    save = AndroidAdapter::SaveFilePath();
    earlier = AndroidAdapter::EarlierSaveFilePath();
    cloud = folder / "services/cloud.json";
    Write(save, SaveWith(inSave));
    Write(earlier, SaveWith(inEarlier));
  }
  void Start() {
    Restart();
    alerts = 0;
    NativeDialog::SetAnswerer([this](const std::string&, const std::vector<std::string>& buttons) {
      ++alerts;
      return buttons.back();
    });
    Frames(10);
  }
  int Count() { return Saves().GetValue("count", provisional); }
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
    int startsWith;
    int alerts;
    bool savesAgain;
    std::function<bool()> isSafe = [] { return true; };
  };
  const auto isLink = [](const fs::path& file) { return fs::is_symlink(fs::symlink_status(file)); };
  const auto takeAllNames = [&] {
    for (int n = 1; n <= 1000; ++n)
      std::ofstream(folder / ("VesperinYsra-Unreadable" + std::to_string(n) + ".json"));
  };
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
  AllowError("cannot be read: Too many levels");
  for (const Case& fault : cases) {
    SCOPED_TRACE(fault.what);
    Prepare();
    fault.damage();
    Start();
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
  EXPECT_EQ(ReadWholeFile(folder / "VesperinYsra-Device1.json"), SaveWith(inSave));
}

TEST_F(SaveFaultsTest, LeavingForTheMenuKeepsASaveThatIsOnlyRequested) {
  Frames(3);
  Saves().SetKeyValue("count", playedOn, provisional);
  Saves().SaveGameData();
  Game().SaveBackUpData();
  EXPECT_EQ(Count(), playedOn);
}

TEST_F(SaveFaultsTest, NumbersOfFilesAreBroughtIntoRange) {
  MasterSaveData data;
  data.ReadJson(R"({"saveSlots": [{"timePlayed": 9223372036854775807}],
                    "gameSettings": {"m_masterVolume": 1e39, "m_musicVolume": -5, "m_gamma": 1e6}})");
  EXPECT_LT(data.saveSlots[0].timePlayed, INT64_MAX / 2);
  EXPECT_EQ(data.gameSettings.MasterVolume(), 1);
  EXPECT_EQ(data.gameSettings.MusicVolume(), 0);
  EXPECT_EQ(data.gameSettings.Gamma(), 1);
  Write(folder / "preferences.json", R"({"checkedFPS": 1e300})");
  EXPECT_EQ(Preferences::GetInt("checkedFPS", 3), 3);
}

TEST_F(SaveFaultsTest, TheDataFolderIsLockedOnce) {
  EXPECT_TRUE(Folders::LockData());
  EXPECT_FALSE(Folders::LockData());
}
