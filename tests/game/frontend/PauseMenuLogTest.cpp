/*
 * Fills the conversation log of the overlay and checks its entries, its scroll position and its
 * place behind the pause menu. The first test calls the overlay directly, the second gets to the
 * log by keys alone. In both, position 0 is the end of the log and 1 its beginning.
 */
#include "game/frontend/pause/PauseMenuLog.h"

#include "engine/scene/Content.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/core/GameManager.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "tests/support/MenuWorld.h"

using namespace VesperinYsra;

/// The real overlay, and a player with a keyboard.
class PauseMenuLogTest : public MenuWorld {
 protected:
  // The base adds its managers first, then the overlay is copied below the same object. The tests
  // reach it through GraphicsManager::Instance.
  void AddManagers(SceneObject& managers) override {
    MenuWorld::AddManagers(managers);
    managers.AddComponent<LocalizationManager>().loadUIText = true;
    managers.AddComponent<DialogManager>();
    Copy(Template::Named("overlay/Overlay"), &managers.GetTransform());
  }
};

TEST_F(PauseMenuLogTest, TheLogKeepsWhatWasSaidAndScrolls) {
  GraphicsManager& overlay = *GraphicsManager::Instance;
  Game().Pause();
  // Only the last of the 40 entries is marked as an answer, so its colour can be compared with
  // that of an ordinary one.
  for (int i = 0; i < 40; ++i) overlay.SpawnLogEntry("Dez", "line " + std::to_string(i), i == 39);
  Frames();
  const Transform& lines = *overlay.logView->content->transform;
  // An assertion, because Child(39) below needs all the entries to be there.
  ASSERT_EQ(lines.ChildCount(), 40u);
  const Ref<Text> answer = lines.Child(39).object->Find("Text")->GetComponent<Text>();
  EXPECT_EQ(answer->text, "line 39");
  EXPECT_EQ(answer->color, overlay.logAnswerColor);
  EXPECT_NE(lines.Child(0).object->Find("Text")->GetComponent<Text>()->color, overlay.logAnswerColor);

  // One step is about 0.05. From 0.98 a step up would give 1.03 and is held at 1, and the step
  // back then gives 0.95.
  overlay.logView->SetScrollPosition({0, 0.98f});
  overlay.MoveScrollView(1);
  EXPECT_NEAR(overlay.logView->ScrollPosition().y, 1, 1e-3f);
  overlay.MoveScrollView(-1);
  EXPECT_NEAR(overlay.logView->ScrollPosition().y, 0.95f, 1e-2f);
  overlay.ClearLogEntries();
  Frames();
  EXPECT_EQ(lines.ChildCount(), 0u);
}

TEST_F(PauseMenuLogTest, ItOpensAtItsEndAndKeysScrollIt) {
  GraphicsManager& overlay = *GraphicsManager::Instance;
  // The entries are there before the pause, so opening the log has to find its end by itself.
  for (int i = 0; i < 40; ++i) overlay.SpawnLogEntry("Dez", "line " + std::to_string(i), false);
  Game().Pause();
  Frames(20);
  // One step down from the first entry and a choice are expected to open the log.
  Press("MenuDown");
  Press("Interact");
  Frames(60);
  ASSERT_TRUE(overlay.logView->object->IsActiveInHierarchy());
  EXPECT_NEAR(overlay.logView->ScrollPosition().y, 0, 0.01f);
  input.Hold("MenuUp");
  // Half a second of holding must already move the view well away from the end. The 120 frames
  // after it reach the beginning and must stay there.
  Frames(30);
  EXPECT_GT(overlay.logView->ScrollPosition().y, 0.2f);
  Frames(120);
  EXPECT_NEAR(overlay.logView->ScrollPosition().y, 1, 0.01f);
  input.LetGoOfAll();
  Press("ExitMenu");
  Frames(60);
  EXPECT_FALSE(overlay.logView->object->IsActiveInHierarchy());
  // Leaving the log goes back one level only, and the game is still paused.
  EXPECT_TRUE(Game().InPauseMenu);
}
