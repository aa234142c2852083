#include "game/core/GameManager.h"
#include "game/core/Manager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

class StartTest : public World {};

TEST_F(StartTest, TheManagersOutliveTheStartScreenAndStayAlone) {
  Manager::StartGame("StartScreen");
  ASSERT_TRUE(log.empty()) << log.front();
  ASSERT_TRUE(Manager::Instance && GameManager::Instance && SaveManager::Instance &&
              SceneLoadingManager::Instance);
  EXPECT_TRUE(SceneLoadingManager::IsInMainMenu());
  EXPECT_FALSE(SaveManager::Instance->IsInitialized());  // the start screen does it after its splash
  EXPECT_TRUE(SaveManager::Instance->Keys.branding);
  EXPECT_TRUE(SceneLoadingManager::Instance->levelInfoResources);

  const Ref<Manager> first = Manager::Instance;
  const Ref<GameManager> game = GameManager::Instance;
  Scenes::LoadNow("StartScreen");
  Frames(2);
  EXPECT_EQ(Manager::Instance, first);
  EXPECT_EQ(GameManager::Instance, game);
  EXPECT_EQ(SceneObject::FindAll<Manager>(true).size(), 1u);
  EXPECT_EQ(SceneObject::FindAll<GameManager>(true).size(), 1u);
}
