/*
 * Starts the game again and again for a signed-in player with one game in the cloud and mostly
 * another on the device, presses things at random, ends it at a random moment and looks for both
 * games in the files. StartOnSecondDevice writes the two stores, PressAnything gives the input,
 * and RunFrames notes which answers were pressed. A store may have changed its game only if the
 * matching answer was noted, and the replaced game then has to lie in a file of its own. A second
 * test signs the player in while a level begins to load.
 */
#include <nlohmann/json.hpp>

#include <cstdlib>
#include <fstream>
#include <random>

#include "engine/input/Controller.h"
#include "engine/input/TestDevices.h"
#include "engine/input/internal/TouchPlaces.h"
#include "engine/platform/NativeDialog.h"
#include "engine/platform/services/GameServices.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "game/core/saves/AndroidAdapter.h"
#include "game/core/saves/SaveCipher.h"
#include "game/frontend/start/MainMenuCommands.h"
#include "game/frontend/start/StartScreenManager.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

// A player who is signed in starts on a second device. Whatever he presses, and whenever the game is killed, neither of
// his two games is lost. YSRA_RANDOM_ROUNDS=100 makes it some minutes.

class TwoSavedGamesTest : public GameWorld {
 public:
  static constexpr const char* onDevice = "Level_2_1_Works";
  static constexpr const char* inCloud = "Level_1_2_Rooftops";
  // The seed is fixed, but the generator runs on from round to round, so the rounds differ from
  // each other and a whole run can be repeated.
  std::minstd_rand random{7};
  TestDevices input;
  Ref<Button> answers[3];
  bool wasAsked = false;
  bool mayTakeCloud = false, mayKeepDevice = false;  ///< a button that says so was pressed

  // Range(1, 12) gives 1 to 11. `max` has to be greater than `min`, since the remainder by zero is
  // undefined.
  int Range(int min, int max) { return min + int(random() % unsigned(max - min)); }  ///< without max

  static std::string GameIn(const std::string& scene) {
    MasterSaveData data;
    data.activeSaveSlotIndex = 0;
    data.saveSlots.emplace_back(0).checkpointData() = {.name = "Arrival", .currentScene = scene};
    return SaveCipher::EncryptString(data.ToJson());
  }
  static std::string SceneOf(const std::string& storedText) {
    MasterSaveData data;
    data.ReadJson(SaveCipher::DecryptString(storedText));
    return data.ActiveSaveSlot()->checkpointData().currentScene;
  }
  // A missing file gives an empty name, which equals neither of the two scenes.
  static std::string SceneIn(const std::filesystem::path& file) {
    return std::filesystem::exists(file) ? SceneOf(ReadWholeFile(file)) : "";
  }
  std::string Cloud() {
    return nlohmann::json::parse(ReadWholeFile(folder / "services/cloud.json"))[AndroidAdapter::saveFileName];
  }

  void StartOnSecondDevice(bool hasGame) {
    // The old game ends before its folder is removed, so that it cannot write into the new one.
    // The folder goes as a whole because a copy left from the last round would satisfy the checks
    // of this one.
    FrameLoop::Reset();
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder / "services");
    if (hasGame) WriteFileSafely(AndroidAdapter::SaveFilePath(), GameIn(onDevice));
    std::ofstream(folder / "services/games.json") << R"({"signedIn":true})";
    std::ofstream(folder / "services/cloud.json")
        << nlohmann::json{{AndroidAdapter::saveFileName, GameIn(inCloud)}};
    wasAsked = mayTakeCloud = mayKeepDevice = false;
    Manager::StartGame("StartScreen");
    NativeDialog::SetAnswerer([](const std::string&, const std::vector<std::string>&) { return ""; });
  }

  void RunFrames(int count) {
    for (; count > 0; --count) {
      // Asked before the frame: the press that answers may close the question within it, and
      // afterwards it would seem that nobody had asked. The buttons are looked up once, when the
      // question is first seen.
      const bool isAsking = NativeDialog::Waiting();
      if (isAsking && !std::exchange(wasAsked, true)) WatchAnswers();
      Frames();
      mayTakeCloud |= isAsking && Input::Player().PressedThoughCaptured("Interact");
      mayKeepDevice |= isAsking && Input::Player().PressedThoughCaptured("Menu");
    }
  }

  void WatchAnswers() {
    for (const Ref<Button>& button : SceneObject::FindAll<Button>()) {
      const std::string& name = button->object->name;
      if (button->object->Path().find("Question/") == std::string::npos) continue;
      // First is 0, Middle is 1 and whatever else belongs to the question is 2. The third has no
      // flag, because it allows no change to either game.
      answers[name == "First" ? 0 : name == "Middle" ? 1 : 2] = button;
    }
    answers[0]->Clicked.Add(answers[0].Get(), [this] { mayTakeCloud = true; });
    answers[1]->Clicked.Add(answers[1].Get(), [this] { mayKeepDevice = true; });
  }

  void PressAnything() {
    static constexpr TestDevices::Kind kinds[] = {TestDevices::Kind::Keyboard, TestDevices::Kind::Gamepad,
                                                  TestDevices::Kind::Touch};
    // One call in four changes the device. A third of the calls then tap, a quarter of the rest
    // press a bare key, and the others press an action from the configuration.
    if (Range(0, 4) == 0) input.Use(kinds[Range(0, 3)]);
    if (Range(0, 3) == 0) return Touch();
    if (Range(0, 4) == 0) return PressKey();
    const auto& actions = Input::Configuration().actions;
    const std::string& action = actions[size_t(Range(0, int(actions.size())))].name;
    if (!action.starts_with("Debug")) input.Press(action);
  }
  /// One that no action has, among them the phone's back key.
  void PressKey() {
    static constexpr Key keys[] = {Key::Escape, Key::Return, Key::Backspace};
    const auto keyboard = Input::Player().FirstController(ControllerKind::Keyboard);
    if (!keyboard) return;
    const int key = int(keys[Range(0, 3)]);
    keyboard->Feed(key, 1);
    // RunFrames and not Frames, so that an answer given by this very key is noted as well.
    RunFrames(1);
    keyboard->Feed(key, 0);
  }
  void Touch() {
    Vector2 place{float(Range(0, Screen::Width())), float(Range(0, Screen::Height()))};
    // Two taps in three aim at an answer. If that button is gone or switched off, the random place
    // stays.
    if (Range(0, 3)) {
      const Ref<Button>& answer = answers[Range(0, 3)];
      if (answer && answer->IsActiveAndEnabled())
        place = MiddleOnScreen(*answer->GetComponent<RectTransform>());
    }
    input.Tap(place);
  }
};

TEST_F(TwoSavedGamesTest, NoButtonAndNoKillLosesOne) {
  // Some rounds go on into a level, and these saves know nothing of its story.
  for (const char* error : {"SaveManager: ", "never end up here", "HowToPlay"}) AllowError(error);
  const char* wanted = std::getenv("YSRA_RANDOM_ROUNDS");
  // 8 rounds by default; a value of 100 makes 800.
  const int rounds = 8 * (wanted ? std::atoi(wanted) : 1);
  int taken = 0, kept = 0;
  for (int round = 0; round < rounds; ++round) {
    SCOPED_TRACE("round " + std::to_string(round));
    // Rounds 3, 7, 11 and so on start without a game on the device. There nothing may be asked.
    const bool hasGame = round % 4 != 3;
    StartOnSecondDevice(hasGame);
    // Whatever was pressed last, the game is killed while the question is open or soon after it.
    for (int presses = Range(1, 12); presses > 0 && (!wasAsked || NativeDialog::Waiting()); --presses) {
      // One pause in three has 45 to 89 frames, which is more than the 42 of 0.7 seconds. The
      // short ones are presses that come too early.
      RunFrames(Range(0, 3) ? Range(1, 20) : Range(45, 90));  // only a press after 0.7 quiet seconds counts
      PressAnything();
    }
    // Up to 149 more frames, so that the end may fall before, within or after the writing of the
    // files.
    RunFrames(Range(1, 150));
    FrameLoop::Reset();
    EXPECT_LE(wasAsked, hasGame);
    const std::string device = SceneIn(AndroidAdapter::SaveFilePath());
    const std::string cloud = SceneOf(Cloud());
    // The cloud keeps its own game unless keeping the device's was chosen, and in that case the
    // old one has to be in the copy. The device is checked in the same way below.
    EXPECT_TRUE(cloud == inCloud || (cloud == onDevice && mayKeepDevice)) << cloud;
    if (cloud == onDevice) EXPECT_EQ(SceneIn(folder / "VesperinYsra-Cloud1.json"), inCloud);
    if (!hasGame) continue;
    EXPECT_TRUE(device == onDevice || (device == inCloud && mayTakeCloud)) << device;
    if (device == inCloud) EXPECT_EQ(SceneIn(folder / "VesperinYsra-Device1.json"), onDevice);
    taken += device == inCloud;
    kept += cloud == onDevice;
  }
  // A long run also has to show that both answers were really reached: of 800 rounds, more than 16
  // each. Eight rounds are too few to ask for that.
  if (wanted) EXPECT_GT(std::min(taken, kept), rounds / 50);
}

TEST_F(TwoSavedGamesTest, NothingIsAskedOverALevelThatLoads) {
  StartOnSecondDevice(true);
  // Signed out, the player gets to the menu without a question. The sign-in comes only after
  // Continue has been selected, when a level is already on its way.
  GameServices::SignOut({});
  const auto menu = [] {
    return StartScreenManager::Instance ? StartScreenManager::Instance->startMenuRootView : nullptr;
  };
  for (int frame = 0; frame < 300 && !(menu() && menu()->IsInteractable()); ++frame) Frames();
  menu()->Hide();
  MainMenuContinue::Instance->Select();
  GameServices::SignIn({});
  Frames();
  Game().UserLoggedIn();
  for (int frame = 0; frame < 60; ++frame) {
    Frames();
    EXPECT_TRUE(SceneLoadingManager::IsInMainMenu());
    EXPECT_FALSE(NativeDialog::IsAsking());
  }
  // The difference between the two games is not settled in passing; the status still says that it
  // is open.
  EXPECT_EQ(Saves().gameDataStatus, SaveManager::GameDataStatus::CloudUnsynced);
}
