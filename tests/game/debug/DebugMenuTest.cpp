/*
 * Runs the real game without a player and works its debug menu through fed keys, button clicks and
 * direct calls. The fixture starts a scene on a temporary data folder and finds entries by walking
 * down the nested lists by label. Single tests cover the activation sequence, screenshots, the
 * movement lock and the arrow keys. After them a table of entries drives one parameterized test,
 * which activates each row first in a level and then on the start screen. A row names the way to
 * its entry, the label expected afterwards and a condition on the state of the game.
 */
#include <filesystem>

#include "engine/app/Window.h"
#include "engine/audio/Sound.h"
#include "engine/base/Background.h"
#include "engine/base/LogFilter.h"
#include "engine/input/Input.h"
#include "engine/input/TestDevices.h"
#include "engine/physics/PhysicsStep.h"
#include "engine/platform/Platform.h"
#include "engine/render/Light.h"
#include "engine/scene/Content.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/camera/zones/CameraZone.h"
#include "game/core/Manager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/debug/menu/DebugManager.h"
#include "game/debug/menu/DebugViewItem.h"
#include "game/debug/menu/DebugViewList.h"
#include "game/frontend/framework/MainMenuView.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/scripting/keys/KeyVariable.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

namespace {

class DebugMenuTest : public World {
 protected:
  TestDevices input;

  // The data folder, the test content and the debug mode are set before the game starts, so that
  // it comes up with them. On the start screen this then waits, for 900 frames at most, until the
  // menu takes input; in other scenes that loop ends at once.
  void Start(const char* scene, bool inDebugMode = true) {
    Background::SetExact(true);
    Folders::SetData(temporary.path);
    Content::LayOver("tests/content");
    DebugManager::startsActive = inDebugMode;
    Manager::StartGame(scene);
    input.Use(TestDevices::Kind::Keyboard);
    Frames(30);
    for (int frame = 0; StartScreenManager::Instance && frame < 900 && !MenuTakesInput(); ++frame) Frames();
  }
  static DebugManager& Debug() { return *DebugManager::Instance; }
  // Call it only while there is a start screen, since the instance is used unchecked.
  static bool MenuTakesInput() {
    const Ref<MainMenuView> view = StartScreenManager::Instance->activeMainMenuView;
    return view && view->IsInteractable();
  }
  void Press(const char* action, int frames = 2) {
    input.Press(action);
    Frames(frames);
  }
  // The key goes down and up again before the next frame runs, so the game has to notice a press
  // that is shorter than a frame. Call it after Start, which chooses the keyboard.
  void PressKey(Key key) {
    Controller& keyboard = *Input::Player().FirstController(ControllerKind::Keyboard);
    keyboard.Feed(int(key), 1);
    keyboard.Feed(int(key), 0);
    Frames(6);
  }
  /// Opens the menu and selects an entry, by the beginnings of the labels on the way. None where the way ends early.
  Ref<DebugViewItem> Find(const std::vector<std::string>& way) {
    // This toggles, so the menu must be closed when Find is called. It stays open afterwards, also
    // where nothing was found.
    Debug().ToggleDebugMenu();
    Ref<DebugViewItem> item;
    for (const std::string& label : way) {
      // Expands the entry of the round before. The last entry on the way is therefore selected but
      // neither expanded nor activated, which is left to the caller.
      if (item) Debug().ExpandNextMenu();
      Frames(5);
      const auto& items = Debug().currentList->items;
      // The first match wins, so an empty label takes the first entry of the list.
      const auto found =
          std::ranges::find_if(items, [&](const auto& one) { return one->Label().starts_with(label); });
      if (found == items.end()) return nullptr;
      Debug().currentList->SetCurrentItem(item = *found);
    }
    return item;
  }
};

TEST_F(DebugMenuTest, NothingButTheSequenceReachesAGameWithoutDebugMode) {
  Start("DebugYard", false);
  const Vector3 place = PlayerBehaviour::Instance->transform->Position();
  // Two steps of the sequence are among these actions; alone they must do nothing.
  for (const char* action : {"DebugMenu", "DebugLiftUp", "DebugPuppetMode", "DebugCode2", "DebugCode4"})
    Press(action);
  PressKey(Key::P);
  EXPECT_FALSE(Debug().IsMenuOpen());
  EXPECT_FALSE(Debug().toggleDebugMenuButton->object->IsActiveSelf());
  EXPECT_FALSE(std::filesystem::exists(temporary.path / "Screenshot 1.png"));
  EXPECT_EQ(PlayerBehaviour::Instance->transform->Position(), place);

  // The pause follows DebugCode2, whose digit is action[9]. After 35 frames the sequence is
  // broken, after 25 it still counts, and entering it a second time switches debug mode off again.
  for (const auto& [pause, isOn] : {std::pair{35, false}, {25, true}, {25, false}}) {
    for (const char* action : {"DebugCode1", "DebugCode3", "DebugCode2", "DebugCode3", "DebugCode4"})
      Press(action, action[9] == '2' ? pause : 2);
    EXPECT_EQ(Debug().isActive, isOn) << pause;
    EXPECT_EQ(LogFilter::IsInfoPrinted(), isOn);
    // Longer than the pause that breaks a sequence, so no step of this round counts in the next.
    Frames(40);
  }
}

TEST_F(DebugMenuTest, AScreenshotTakesTheFirstFreeNumber) {
  Window::Open("test", 160, 90, Window::Mode::Hidden);
  Start("DebugYard");
  // Takes the first number, so the screenshot has to move on to 2 and leave this file as it is.
  WriteFileSafely(temporary.path / "Screenshot 1.png", "mine");
  PressKey(Key::P);
  EXPECT_EQ(ReadWholeFile(temporary.path / "Screenshot 1.png"), "mine");
  EXPECT_TRUE(std::filesystem::exists(temporary.path / "Screenshot 2.png"));
  FrameLoop::Reset();
  Window::Close();
}

TEST_F(DebugMenuTest, ClosingGivesBackOnlyTheLockThatItTook) {
  Start("DebugYard");
  // The unlocked round has to come first, because the second one leaves the player locked.
  for (const bool lockedBefore : {false, true}) {
    if (lockedBefore) PlayerBehaviour::Instance->LockMovement(false);
    Debug().toggleDebugMenuButton->Click();
    EXPECT_TRUE(PlayerBehaviour::Instance->movementLocked);
    Debug().toggleDebugMenuButton->Click();
    EXPECT_EQ(PlayerBehaviour::Instance->movementLocked, lockedBefore);
  }
}

TEST_F(DebugMenuTest, TheStartScreenWaitsForItAndGoesOnAfterAnEntryThatClosesIt) {
  Start("StartScreen");
  const Ref<DebugViewItem> scheme = Find({"Ysra", "Control schemes", "Ysra X"});
  EXPECT_FALSE(MenuTakesInput());
  scheme->Activate();
  Frames(2);
  // Activating the entry has closed the debug menu. The Find below relies on that, as its toggle
  // would otherwise close the menu instead of opening it.
  EXPECT_TRUE(MenuTakesInput());
  // An activated label is bold for a moment. Here the menu closes during that moment, and the
  // label must not stay bold.
  EXPECT_EQ(Find({"Ysra", "Control schemes", "Ysra X"})->LabelText().fontStyle, FontStyle::Normal);
}

TEST_F(DebugMenuTest, ArrowsStepOnADesktopAndHastyOnesLeaveEveryLabelItsSize) {
  Platform::SetKind(PlatformKind::Linux);
  Start("DebugYard");
  Press("DebugMenu", 6);
  PressKey(Key::Up);
  // Up from the freshly opened menu selects this entry. Right then goes into its list, and Left
  // comes back out.
  EXPECT_EQ(Debug().SelectedLabel(), "System >>");
  PressKey(Key::Right);
  PressKey(Key::Down);
  Press("Interact");
  EXPECT_EQ(Debug().SelectedLabel(), "Speed: 2");
  PressKey(Key::Left);
  // Leaves a list 0, 1, 2 and 3 frames after the selection moved, so that a change of label size
  // is cut off at different points. All labels must still end at 30.
  for (int round = 0; round < 4; ++round) {
    Debug().ExpandNextMenu();
    Debug().currentList->DecrementIndex();
    Frames(round);
    Debug().ReturnToPreviousMenu();
  }
  Debug().CloseMenu();
  for (const auto& item : SceneObject::FindAll<DebugViewItem>(true))
    EXPECT_EQ(item->LabelText().fontSize, 30);
}

TEST_F(DebugMenuTest, EntriesOfOtherEditionsOnlyFlash) {
  Start("DebugYard");
  for (const char* name :
       {"DebugViewItemToggleMovieGUI", "DebugViewItemToggleSwitchGUI", "DebugViewItemToggleXboxGUI",
        "DebugViewItemToggleDebugJoystickButtons", "DebugViewItemUnlockDoubleJump"}) {
    Text& label = Make<Text>();
    // The type is looked up by its name at run time. The name must be registered, because the
    // result is dereferenced at once. The label stands alone here, outside any list of the menu.
    label.object->AddComponent(*engine::Types::Find(name));
    label.GetComponent<DebugViewItem>()->Activate();
    EXPECT_EQ(label.fontStyle, FontStyle::Bold) << name;
    Frames(10);
    EXPECT_EQ(label.fontStyle, FontStyle::Normal) << name;
  }
}

struct Entry {
  // Beginnings of labels from the main list downwards. At least two are needed, since the test
  // names way[1] in its trace.
  std::vector<std::string> way;
  // Compared as a beginning; empty accepts any label, also that of an entry which is gone after
  // the click.
  std::string labelAfter;  ///< in a level
  // Looked at 40 frames after the click. It is a plain function pointer, so a lambda here cannot
  // capture anything.
  bool (*holds)() = [] { return true; };
  // The message of an error that the entry is expected to log; null where none is expected.
  const char* error = nullptr;
};

// False both for a scene that is not there and for one that is still loading.
bool IsLoaded(const char* name) {
  const Ref<Scene> scene = Scenes::Find(name);
  return scene && scene->isLoaded;
}

// Runs up to 600 frames until the condition holds, and none where it holds already. For work that
// takes longer than the 40 frames after a click, such as loading a level.
bool Soon(bool (*holds)()) {
  for (int frame = 0; frame < 600 && !holds(); ++frame) World::Frames();
  return holds();
}

// At namespace scope, so that the lambdas in the table can use it without a capture.
constexpr const char* lastLevel = "Level_4_2_RebelHideoutRevisited";

/// Objects, steps, zones and banks of a level; all other entries are on the start screen too.
bool NeedsLevel(const Entry& entry) {
  // Compares whole labels, not beginnings. A new row for an entry that only a level has must use
  // one of these labels, or this list has to grow; otherwise the test expects to find the entry on
  // the start screen.
  return std::ranges::any_of(entry.way, [](const std::string& label) {
    return label == "DebugYard" || label == "CameraRig" || label == "Player" || label == "Edit: Near";
  });
}

// Fetched anew for each check and not kept, because some entries change the active slot.
const DiaryData& SavedDiary() { return SaveManager::Instance->ActiveSaveSlot()->diaryData; }

// The position of a row is its test parameter, so inserting one renumbers the tests after it. The
// values 5 and 7 of the key Seen are set in Activate.
const Entry entries[] = {
    {{"Scenes", "Loaded scenes", "DebugYard"}, "DebugYard -isLoaded: True (ACTIVE)"},
    {{"Scenes", "Films", ""}, "", [] { return GraphicsManager::Instance->moviePlayer->isPlaying; }},
    {{"Scenes", "Load a scene", "Level_4_2"}, "", [] { return Soon([] { return IsLoaded(lastLevel); }); }},
    {{"Scenes", "Add or unload", "Level_4_2"},
     "",
     [] { return Soon([] { return IsLoaded(lastLevel); }) && IsLoaded("DebugYard"); }},
    {{"Scenes", "Reload"},
     "",
     [] {
       // The yard counts as loaded before the reload too, so the wait also needs Seen to fall from
       // 5 to 0. In between, the save manager or its slot may be absent.
       return Soon([] {
         const SaveSlot* slot = SaveManager::Instance ? SaveManager::Instance->ActiveSaveSlot() : nullptr;
         return IsLoaded("DebugYard") && slot && slot->provisionalKeyValues().GetValue("Seen") == 0;
       });
     }},
    {{"Story", "DebugYard", "progressionevent_Well"},
     "progressionevent_Well C",
     [] { return PlayerBehaviour::Instance->transform->Position().x == 20; }},
    {{"Edit: Near", "Zoom +"},
     "Zoom +",
     [] { return SceneObject::FindByPath("Yard/Near")->GetComponent<CameraZone_Bounds>()->zoomZ == -290; }},
    {{"Saves", "Files of chapter 1", "Chapter1"},
     "",
     [] { return Soon([] { return IsLoaded("Level_1_1_YsrasHouse"); }); }},
    {{"Saves", "Copy this"}, "", [] { return SaveManager::Instance->ActiveSaveSlot()->index == 1; }},
    {{"Saves", "Delete"},
     "",
     [] { return SaveManager::Instance->ActiveSaveSlot()->provisionalKeyValues().GetValue("Seen") == 0; }},
    {{"Saves", "Write"}, "", [] { return true; }, "Progression scene name is empty!"},
    {{"Key values", "Global", "Key: Seen"}, "Key: Seen Value: 5"},
    {{"Key values", "First", "Key: Seen"}, "Key: Seen Value: 7"},
    {{"Key values", "Flip", "1_2_Door"},
     "1_2_Door = TRUE",
     [] { return DebugManager::Instance->currentList->items.size() == 1; }},
    {{"Ysra", "Fill Zuvi"}, "Empty Zuvi"},
    {{"Ysra", "Skipping", "AllSkippable"},
     "",
     [] {
       return DialogManager::Instance->skipDialogueBehaviour ==
              DialogManager::SkippableDialogueBehaviour::AllSkippable;
     }},
    {{"Ysra", "Enable Wings"}, "Disable Wings"},
    {{"Ysra", "Diary", "Story pages", "1_2_Wings"},
     "1_2_Wings",
     [] { return SavedDiary().storyPageDataList.at(0).name == "1_2_Wings"; }},
    {{"Ysra", "Diary", "Collectables", "2_1_Card"},
     "2_1_Card",
     [] { return SavedDiary().collectablePageDataList.at(0).unlockedCollectables.at(0) == "2_1_Card"; }},
    {{"Ysra", "Diary", "Unlock all story"}, "", [] { return SavedDiary().storyPageDataList.size() == 14; }},
    {{"Ysra", "Diary", "Unlock all collect"},
     "",
     [] {
       // Both records have to agree that everything is unlocked: the pages in the diary and the
       // separate count kept as a key value.
       return SavedDiary().collectablePageDataList.size() == 7 &&
              SaveManager::Instance->GetValue("Collectables", KeyValueData::KeyType::Meta) == 14;
     }},
    {{"Ysra", "Diary", "Deactivate"}, "Activate"},
    {{"Objects", "Kept objects", "CameraRig", "Focus"}, "Focus: False"},
    {{"Picture", "Lights of", "DebugYard", "Lights On: True"},
     "Lights On: False",
     [] { return !SceneObject::FindByPath("Yard/Lamp")->GetComponent<Light>()->IsEnabled(); }},
    {{"Picture", "Pixel Light"}, "Pixel Light Count: 0", [] { return Light::mostInPicture == 0; }},
    {{"Picture", "Global Fog"}, "Global Fog: OFF"},
    {{"Picture", "Shader"}, "Shader: GF - "},
    {{"Picture", "Camera components", "Bloom"}, "Bloom : False"},
    {{"Picture", "DOF"}, "DOF Quality: High"},
    {{"Picture", "Motion blur"}, "Motion blur: Camera"},
    {{"Picture", "Disable Opacity"}, "Disable Opacity 0 Sprites: False"},
    {{"Picture", "Deactivate HUD"}, "Activate HUD/UI"},
    {{"Picture", "V Sync"}, "V Sync: 2"},
    {{"Picture", "Cursor"}, "Cursor: OFF"},
    {{"Picture", "Show colliders"},
     "",
     [] { return SceneObject::FindByPath("Manager/Managers/Colliders")->IsActiveSelf(); }},
    {{"Counters", "Times"}, "Times: True"},
    {{"Counters", "Loading"}, "Loading: True"},
    {{"System", "Speed"}, "Speed: 2", [] { return Time::Scale() == 2; }},
    {{"System", "Physics Auto"}, "Physics Auto Simulation: False", [] { return !PhysicsStep::runsSolver; }},
    {{"System", "Physics Jobs"}, "Physics Jobs: True"},
    {{"System", "Logging"}, "Logging OFF", [] { return !LogFilter::IsInfoPrinted(); }},
    {{"System", "Deactivate Music"},
     "Activate Music",
     [] { return Sound::Parameter("rtpc_mixer_music_volume") == 0; }},
    {{"System", "Sound banks", "Player"}, "Player --- refcount: 1"},
    {{"System", "Voices"}, "Voices -isLoaded: True"},
    {{"System", "GC Loop"}, "GC Loop: ON"},
    {{"System", "Unload unused"}, ""},
    {{"System", "Allocate 16 MB native"}, "", [] { return true; }, "Alloc'ed 16.00mb native memory"},
    {{"System", "Allocate 16 MB managed"}, "", [] { return true; }, "Alloc'ed 16.00mb managed memory"},
    {{"System", "<< Back"},
     "",
     [] { return DebugManager::Instance->currentList == DebugManager::Instance->mainList; }},
};

class DebugEntryTest : public DebugMenuTest, public testing::WithParamInterface<size_t> {
 protected:
  // Members and not locals of Activate: the debug manager is given their addresses, and frames
  // still run after Activate has returned.
  GameFlow::KeysAsset keys;
  GameFlow::KeyVariable door, other;

  std::string labelAfter;

  /// False where the way has no such entry.
  bool Activate(const char* scene) {
    const Entry& entry = entries[GetParam()];
    Start(scene);
    // Puts a chapter file into the temporary data folder, for the row that loads one from the list
    // of chapter 1.
    std::filesystem::create_directories(temporary.path / "CustomSaveFiles/Chapter1");
    WriteFileSafely(temporary.path / "CustomSaveFiles/Chapter1/Chapter1.json",
                    ReadWholeFile(SaveManager::ChapterSaveDirectory() + "/Chapter1.json"));
    door.variableName = "1_2_Door";
    other.variableName = "1_Door_2";
    // Only door starts with two numbers, so the row "Flip" expects a list of exactly one entry.
    // The other variable is there to be left out.
    keys.variables = {&other, &door};
    Debug().keyVariables = &keys;
    // Two different values, so that the rows "Global" and "First" can tell the current key values
    // from the original ones.
    SaveManager::Instance->ActiveSaveSlot()->provisionalKeyValues().SetKeyValue("Seen", 5);
    SaveManager::Instance->ActiveSaveSlot()->originalGameplayKeyValues.SetKeyValue("Seen", 7);
    // Makes the entry begin as "Enable Wings". The start screen has no player.
    if (PlayerBehaviour::Instance) PlayerBehaviour::Instance->wings->hasWings = false;
    if (entry.error) ExpectError(entry.error);
    const Ref<DebugViewItem> item = Find(entry.way);
    if (!item) return false;
    item->button->Click();
    Frames(40);
    // The click may have replaced the scene or the list, and the entry with it, so the reference
    // is tested a second time.
    labelAfter = item ? item->Label() : "";
    return true;
  }
};

TEST_P(DebugEntryTest, DoesItsWorkInALevelAndNoHarmOnTheStartScreen) {
  const Entry& entry = entries[GetParam()];
  SCOPED_TRACE(entry.way[1]);
  ASSERT_TRUE(Activate("DebugYard"));
  EXPECT_TRUE(labelAfter.starts_with(entry.labelAfter)) << labelAfter;
  EXPECT_TRUE(entry.holds());

  // Ends the game of the first half and drops its input devices, so that the start screen begins
  // from nothing.
  FrameLoop::Reset();
  input = {};
  EXPECT_EQ(Activate("StartScreen"), !NeedsLevel(entry));
  // Unless it has left the start screen, or covers it with a film, the menu below goes on.
  if (!StartScreenManager::Instance || SceneLoadingManager::IsLoadingOrFading) return;
  // Needed also where the entry was not found, because Find leaves the menu open and the start
  // screen takes no input under it.
  Debug().CloseMenu();
  EXPECT_TRUE(Soon(MenuTakesInput));
}
// Passes row numbers from 0 up to, but not including, the number of rows; the tests look the row
// up themselves.
INSTANTIATE_TEST_SUITE_P(Entries, DebugEntryTest, testing::Range(size_t(0), std::size(entries)));

}  // namespace
