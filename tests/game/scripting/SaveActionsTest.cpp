/*
 * Checks the actions that load a chapter or write the settings, by what the save manager holds
 * afterwards. SetUp initializes the saves and lets a frame pass, and IsDone starts an action and
 * tells whether it completed within two frames.
 */
#include "game/scripting/actions/story/SaveActions.h"

#include <fstream>

#include "engine/scene/Content.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

class SaveActionsTest : public GameWorld {
 protected:
  void SetUp() override {
    GameWorld::SetUp();
    Saves().Initialize(true);
    Frames();
  }
  template <class Action>
  bool IsDone(Action& action) {
    bool done = false;
    // The listener refers to the local done, so the answer covers only the two frames waited here.
    action.ActionIsDone.Add(&action, [&done](GameAction&) { done = true; });
    action.Activate();
    Frames(2);
    return done;
  }
};

// Scenes write the path with either kind of separator.
TEST_F(SaveActionsTest, AChapterIsFoundWhicheverWayItsPathIsWritten) {
  const std::filesystem::path file = folder / "ChapterSaveFiles/Chapter1/Start.json";
  std::filesystem::create_directories(file.parent_path());
  std::filesystem::create_directories(folder / "content/scenes");
  std::ofstream(folder / "content/scenes/Level_1_2_Rooftops.scene")
      << "Story: ProgressionEventManager\nDoor: CheckPoint\n";
  // The chapter names a scene and a checkpoint in it, so a scene with that name and a Door is laid
  // over the content before the chapter is loaded.
  Content::LayOver(folder / "content");
  MasterSaveData chapter;
  SaveSlot& slot = chapter.CreateNewSaveSlot();
  slot.progressionScene() = "Level_1_2_Rooftops";
  slot.checkpointData() = {.name = "Door", .currentScene = "Level_1_2_Rooftops"};
  std::ofstream(file) << chapter.ToJson();
  EventAction_LoadChapter& action = Make<EventAction_LoadChapter>();
  // The file was made with forward slashes; here the separator is a backslash, and the same file
  // must be found.
  action.chapterSavefilePath = "Chapter1\\Start.json";
  // Loading a chapter does not report completion, even when it succeeds; the checkpoint in the
  // active slot is the proof.
  EXPECT_FALSE(IsDone(action));
  EXPECT_EQ(Saves().ActiveSaveSlot()->checkpointData().name, "Door");
  Content::Refresh();
}

TEST_F(SaveActionsTest, AMissingChapterChangesNothing) {
  ExpectError("Could not find Chapter Save File");
  Saves().ActiveSaveSlot()->checkpointData().name = "Here";
  EventAction_LoadChapter& action = Make<EventAction_LoadChapter>();
  action.chapterSavefilePath = "Nowhere.json";
  EXPECT_FALSE(IsDone(action));
  EXPECT_TRUE(Logged("Could not find Chapter Save File"));
  EXPECT_EQ(Saves().ActiveSaveSlot()->checkpointData().name, "Here");
}

TEST_F(SaveActionsTest, ChangedSettingsAreKeptWhenThePlayThroughIsGivenUp) {
  GameManager::GameSettings().SetSkipDialog(true);
  EXPECT_TRUE(IsDone(Make<EventAction_FlushGameSettings>()));
  // The flush must reach the backup data too, since that is where this test looks for the changed
  // setting.
  EXPECT_TRUE(Saves().GetBackupSaveData().gameSettings.SkipDialog());
}
